import type { BrowserWindow } from "./window.ts";

const WORLD = "pq-drops";

/**
 * Pages do not learn where a dropped file lies, DevTools does. The script runs in a world of its own, which page
 * scripts cannot reach, and keeps the files until they are asked for.
 */
const SCRIPT = `if (window === window.top) {
  let files = [];
  const takeDropped = () => files.splice(0);
  const last = (event) => {
    if (event.defaultPrevented) return;
    event.preventDefault();
    if (event.type !== "drop") return void (event.dataTransfer.dropEffect = "none");
    files = [...event.dataTransfer.files];
    if (files.length > 0) pqDropped(String(files.length));
  };
  for (const type of ["dragover", "drop"]) {
    // Added anew at each event, it runs after all listeners of the page.
    window.addEventListener(type, () => {
      window.removeEventListener(type, last);
      window.addEventListener(type, last);
    }, true);
  }
  globalThis.takeDropped = takeDropped;
}`;

export async function watchDrops(window: BrowserWindow): Promise<void> {
  const { session } = window.page;
  session.on("Runtime.bindingCalled", ({ name, payload, executionContextId }) => {
    if (name !== "pqDropped") return;
    readPaths(window, executionContextId, Number(payload)).then(
      (paths) => window.onDrop(paths.filter(Boolean)),
      () => {},
    );
  });
  await Promise.all([
    session.send("Runtime.addBinding", { name: "pqDropped", executionContextName: WORLD }),
    session.send("Page.addScriptToEvaluateOnNewDocument", { source: SCRIPT, worldName: WORLD }),
  ]);
}

async function readPaths(window: BrowserWindow, contextId: number, count: number): Promise<string[]> {
  const { session } = window.page;
  const list = await session.send("Runtime.evaluate", { expression: "takeDropped()", contextId });
  const paths: string[] = [];
  for (let i = 0; i < count; i++) {
    const { result } = await session.send("Runtime.callFunctionOn", {
      objectId: list.result.objectId,
      functionDeclaration: `function () { return this[${i}]; }`,
    });
    if (result.objectId) paths.push((await session.send("DOM.getFileInfo", { objectId: result.objectId })).path);
  }
  return paths;
}
