import { foreignNames } from "./foreign.ts";
import { runSource } from "./source.ts";

/** Names by which a script may ask for the page. */
const pageNames = ["window", "self", "globalThis", "top", "parent", "frames"];

/** What the page does only for itself, not for something that stands in its place. */
const ownFunctions = new Set<PropertyKey>([
  "atob",
  "btoa",
  "fetch",
  "open",
  "alert",
  "confirm",
  "prompt",
  "addEventListener",
  "removeEventListener",
  "dispatchEvent",
  "setTimeout",
  "clearTimeout",
  "setInterval",
  "clearInterval",
  "requestAnimationFrame",
  "cancelAnimationFrame",
  "queueMicrotask",
  "postMessage",
  "matchMedia",
  "getComputedStyle",
  "blur",
  "cancelIdleCallback",
  "close",
  "createImageBitmap",
  "find",
  "focus",
  "getSelection",
  "moveBy",
  "moveTo",
  "print",
  "queryLocalFonts",
  "reportError",
  "requestIdleCallback",
  "resizeBy",
  "resizeTo",
  "scroll",
  "scrollBy",
  "scrollTo",
  "showDirectoryPicker",
  "showOpenFilePicker",
  "showSaveFilePicker",
  "stop",
  "structuredClone",
]);

/** Runs a script that alone sees `own`, as if those were names of the page. It sees the rest of the page as it is. */
export function runPrivately(source: string, url: string, own: Record<string, unknown>): void {
  const names: Record<PropertyKey, unknown> = { ...own };
  const page = new Proxy(globalThis as unknown as Record<PropertyKey, unknown>, {
    has: (target, name) => Object.hasOwn(names, name) || name in target,
    get(target, name) {
      if (Object.hasOwn(names, name)) return names[name];
      const value = target[name];
      return ownFunctions.has(name) && typeof value === "function" ? value.bind(target) : value;
    },
    set(target, name, value) {
      (Object.hasOwn(names, name) ? names : target)[name] = value;
      return true;
    },
  });
  for (const name of pageNames) names[name] = page;
  // The inner function lets the script declare the same names for itself. Scripts written for other programs leave their
  // extension in a variable, which would end with it.
  const left = foreignNames.map((name) => `if (typeof ${name} !== "undefined") window.${name} = ${name};`).join(" ");
  const text = `(function (${Object.keys(names)}) { (function () {${source}\n;${left}}).call(window); })`;
  const run = runSource(text, url) as (...values: unknown[]) => void;
  run(...Object.values(names));
}
