import { Renderer } from "#runtime/renderer/index.ts";
import { guiLog } from "./log.ts";

/** Old versions of this userscript write damaged projects. It announces itself by a global object. */
const userscript = { globalName: "zorbelEditorUserscript", name: "Zorbel Editor Userscript", lastBroken: 3 };

/** Whoever puts this into the address knows what may happen. */
const ACKNOWLEDGEMENT = "i_understand_that_it_can_corrupt_my_project";

const once = <Result>(compute: () => Result): (() => Result) => {
  let result: { value: Result } | undefined;
  return () => (result ??= { value: compute() }).value;
};

/** Whether the page may make functions from text, as the compiler does. */
export const canCompileGeneratedCode = once(() => {
  try {
    new Function("");
    return true;
  } catch {
    return false;
  }
});

export const isRendererSupported = once(() => Renderer.isSupported());

/** What to tell about installed userscripts that damage projects. */
export function findUnsupportedUserscripts(page: object = globalThis, query = globalThis.location?.search): string[] {
  const installed = (page as Record<string, { version?: unknown } | undefined>)[userscript.globalName];
  const version = Number.parseFloat(String(installed?.version));
  if (!(version <= userscript.lastBroken)) return [];
  const message = `Your version of "${userscript.name}" is known to corrupt projects. Disable or uninstall it, or update it to version ${userscript.lastBroken + 1}.`;
  if (new URLSearchParams(query).get("ignore_unsupported_userscripts") === ACKNOWLEDGEMENT) {
    guiLog.error("Ignoring unsupported userscripts", [message]);
    return [];
  }
  return [message];
}

let isBlocked = false;

/** Once the editor was blocked it stays so: a userscript may have damaged the project before it went. */
export function isBrowserSupported(): boolean {
  isBlocked ||= !canCompileGeneratedCode() || !isRendererSupported() || findUnsupportedUserscripts().length > 0;
  return !isBlocked;
}
