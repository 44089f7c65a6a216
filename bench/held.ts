import fs from "node:fs";
import { goOn, type LongUse, rest } from "./acts.ts";

/** What the editor's page holds, in the state in which it began. */
export interface Held {
  /** Of its process alone, in megabytes. Only Linux tells it. */
  memory: number;
  /** Elements and texts that are in no page and that something still refers to. */
  detached: number;
  listeners: number;
}

interface Piece {
  children?: Piece[];
}

export async function held(use: LongUse): Promise<Held> {
  await rest(use);
  const { page, session } = use.user;
  // What comes by itself, such as pictures for the palette and restore points, has its time. So has the web engine, which
  // gives back what it no longer needs after some seconds.
  await page.waitForTimeout(12_000);
  // Each SVG picture is a document of its own, which goes with the collection after that of its picture.
  for (let i = 0; i < 3; i++) await session.send("HeapProfiler.collectGarbage");
  const memory = await processMemory(use);
  await session.send("DOM.enable");
  const { detachedNodes } = await session.send("DOM.getDetachedDomNodes");
  // It would hold them itself.
  await session.send("DOM.disable");
  const { jsEventListeners: listeners } = await session.send("Memory.getDOMCounters");
  await goOn(use);
  return { memory, detached: detachedNodes.reduce((sum, { treeNode }) => sum + count(treeNode), 0), listeners };
}

const count = ({ children = [] }: Piece): number => children.reduce((sum, child) => sum + count(child), 1);

/** The editor's process is the largest of those that show pages. */
async function processMemory({ app }: LongUse): Promise<number> {
  if (process.platform !== "linux") return Number.NaN;
  const browser = await app.browser.newBrowserCDPSession();
  const { processInfo } = await browser.send("SystemInfo.getProcessInfo");
  await browser.detach();
  const sizes = processInfo.map(({ type, id }) => {
    if (type !== "renderer") return 0;
    const text = fs.readFileSync(`/proc/${id}/smaps_rollup`, "utf8");
    const parts = ["Pss_Anon", "Pss_Shmem", "SwapPss"].map((name) => new RegExp(`^${name}: +(\\d+)`, "m").exec(text));
    return parts.reduce((sum, part) => sum + Number(part?.[1] ?? 0), 0) / 1024;
  });
  return Math.max(...sizes);
}
