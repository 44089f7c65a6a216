import type { BrowserWindow } from "./window.ts";

const WORLD = "pq-drops";

/**
 * Pages do not learn where a dropped file lies, DevTools does. The script runs in a world of its own, which page
 * scripts cannot reach, and keeps the files until they are asked for.
 */
const SCRIPT = `if (window === window.top) {
  let files = [];
  const takeDropped = () => files.splice(0);
  // Dragged text goes into fields. Anywhere else the window would follow a link.
  const isForField = (event) =>
    !event.dataTransfer?.types.includes("Files") && event.composedPath()[0].matches?.(":read-write");
  const last = (event) => {
    if (event.defaultPrevented || isForField(event)) return;
    event.preventDefault();
    if (event.type !== "drop") return;
    files = [...event.dataTransfer.files];
    if (files.length > 0) window.dispatchEvent(new Event("pq-dropped"));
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
  // The bridge script hears the event and calls this. A page that makes the event up gets no file by it.
  window.handle("shell.dropped", async () => window.onDrop(await readPaths(window)));
  await window.page.session.send("Page.addScriptToEvaluateOnNewDocument", { source: SCRIPT, worldName: WORLD });
}

async function readPaths(window: BrowserWindow): Promise<string[]> {
  const { session, targetId } = window.page;
  const world = await session.send("Page.createIsolatedWorld", { frameId: targetId, worldName: WORLD });
  const contextId = world.executionContextId;
  const objectGroup = WORLD;
  const list = await session.send("Runtime.evaluate", { expression: "takeDropped()", contextId, objectGroup });
  const paths: string[] = [];
  for (let i = 0; ; i++) {
    const { result } = await session.send("Runtime.callFunctionOn", {
      objectId: list.result.objectId,
      functionDeclaration: `function () { return this[${i}]; }`,
      objectGroup,
    });
    if (!result.objectId) break;
    paths.push((await session.send("DOM.getFileInfo", { objectId: result.objectId })).path);
  }
  // The page would keep the files until it is loaded anew.
  await session.send("Runtime.releaseObjectGroup", { objectGroup });
  return paths.filter(Boolean);
}
