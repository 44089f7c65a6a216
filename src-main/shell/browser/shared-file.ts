import fs from "node:fs/promises";
import { type Bytes, PLACE_SIZE } from "#bridge/wire.ts";
import type { BrowserWindow } from "./window.ts";

/**
 * Large arrays of bytes come in a file of the page's private storage. DevTools tells where that lies on the disk. The
 * returned function takes bytes back that nobody needs any more: fresh memory costs more time than reading the file.
 */
export function takeSharedBytes(window: BrowserWindow, keep: (name: string, bytes: Uint8Array) => void) {
  let file = "";
  const used = new WeakSet<ArrayBufferLike>();
  const free: Buffer[] = [];
  window.handle("shell.locateFile", async (name: string) => {
    file = await locate(window, name);
  });
  window.handle("shell.takeBytes", async (name: string, at: number, size: number) => {
    const handle = await fs.open(file);
    try {
      const room = free.pop() ?? Buffer.allocUnsafeSlow(PLACE_SIZE);
      const { bytesRead } = await handle.read(room, 0, size, at);
      if (bytesRead !== size) throw new Error("The shared file is too short");
      used.add(room.buffer);
      keep(name, room.subarray(0, size));
    } finally {
      await handle.close();
    }
  });
  return (bytes: Bytes): void => {
    if (bytes instanceof Uint8Array && used.delete(bytes.buffer)) free.push(Buffer.from(bytes.buffer));
  };
}

async function locate({ page: { session, targetId } }: BrowserWindow, name: string): Promise<string> {
  const world = await session.send("Page.createIsolatedWorld", { frameId: targetId, worldName: "pq-shared-file" });
  // This older way to the same storage gives files that know their path.
  const { result } = await session.send("Runtime.evaluate", {
    contextId: world.executionContextId,
    awaitPromise: true,
    expression: `new Promise((resolve, reject) => {
      const find = ({ root }) => root.getFile(${JSON.stringify(name)}, {}, (entry) => entry.file(resolve, reject), reject);
      webkitRequestFileSystem(TEMPORARY, 0, find, reject);
    })`,
  });
  const objectId = result.objectId!;
  const { path } = await session.send("DOM.getFileInfo", { objectId });
  // The page would keep it until it is loaded anew.
  await session.send("Runtime.releaseObject", { objectId });
  if (!path) throw new Error("The browser does not tell where its files lie");
  return path;
}
