import fs from "node:fs";
import path from "node:path";
import { newFolder } from "../e2e/driver.ts";
import { openEditor } from "../e2e/editor.ts";
import { closeEmptyWindow, openEmptyWindow } from "./empty-window.ts";
import { report } from "./run.ts";

/**
 * Seconds until both have come to rest: a browser has its own work after a start, and the system's sound is let go half a
 * minute after the last press.
 */
const SETTLING = 60;
const MEASURED = 90;
const GOAL = 1.3;

const seconds = (count: number) => new Promise((resolve) => setTimeout(resolve, 1000 * count));

/**
 * Processor time of an editor that somebody has used and left open with its project, against an empty window of the same
 * browser, in the same minutes. Others may be busy meanwhile: only what these processes take counts.
 */
export default async function run(): Promise<void> {
  if (process.platform !== "linux") {
    console.log("An idle editor can be measured on Linux only.");
    return;
  }
  const empty = openEmptyWindow(path.join(newFolder(), "profile"));
  const { app, page } = await openEditor();
  try {
    // As everybody sees it first, with sound and with a value on the stage.
    await page.evaluate(() => {
      AppStateStore.dispatch({ type: "pq/SET_CUSTOM_UI", customUI: true } as never);
      const [variable] = Object.values(vm.runtime.getTargetForStage()!.variables);
      const { id, name } = variable!;
      vm.runtime.requestAddMonitor({ id, opcode: "data_variable", params: { VARIABLE: name }, visible: true });
    });
    const block = page.locator(".blocklyFlyout .blocklyDraggable").first();
    await block.click({ position: { x: 5, y: 10 } });
    // Whoever drives a page keeps it busy.
    await app.browser.close();
    await seconds(SETTLING);
    const before = [processorTime(app.process.pid!), processorTime(empty.pid!)];
    await seconds(MEASURED);
    const [ours, reference] = [app.process.pid!, empty.pid!].map(
      (id, i) => (processorTime(id) - before[i]!) / MEASURED,
    );
    report("an idle editor's processor time in a second, against an empty window", {
      ours: ours!,
      reference: reference!,
      goal: GOAL,
    });
  } finally {
    await Promise.all([app.stop(), closeEmptyWindow(empty)]);
  }
}

/** Milliseconds that a process and all that it has started have run so far. */
function processorTime(first: number): number {
  const children = new Map<number, number[]>();
  for (const name of fs.readdirSync("/proc")) {
    const parent = /^\d+$/.test(name) && Number(/\) \S (\d+)/.exec(readIfThere(`/proc/${name}/stat`))?.[1]);
    if (parent) children.set(parent, [...(children.get(parent) ?? []), Number(name)]);
  }
  const family = [first];
  // The list grows while it is read.
  for (const id of family) family.push(...(children.get(id) ?? []));
  const threads = family.flatMap((id) =>
    fs.existsSync(`/proc/${id}/task`)
      ? fs.readdirSync(`/proc/${id}/task`).map((thread) => `/proc/${id}/task/${thread}`)
      : [],
  );
  // In nanoseconds; the usual counters know only hundredths of a second.
  return threads.reduce((sum, thread) => sum + Number(readIfThere(`${thread}/schedstat`).split(" ")[0]) / 1e6, 0);
}

/** Processes come and go. */
function readIfThere(file: string): string {
  try {
    return fs.readFileSync(file, "utf8");
  } catch {
    return "";
  }
}
