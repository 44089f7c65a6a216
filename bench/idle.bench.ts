import fs from "node:fs";
import { newFolder } from "../e2e/driver.ts";
import { projectShown } from "../e2e/editor.ts";
import { type Program, startApplication, startEmptyBrowser } from "./programs.ts";
import { median, report } from "./run.ts";

/** Until both have come to rest, in seconds: browsers have work of their own after a start and after each page. */
const SETTLING = 100;
/** So many seconds are counted together, and so often. Whole minutes: some things a browser does once in each. */
const PART = 60;
const PARTS = 5;
const GOAL = 1.3;

const seconds = (count: number) => new Promise((resolve) => setTimeout(resolve, 1000 * count));

/**
 * Processor time of an editor that somebody has used and left open with its project, against an empty window of the same
 * browser in the same seconds. Only what these processes take counts, however busy others are. Now and then a browser
 * does something of its own, which the median leaves out.
 */
export default async function run(): Promise<void> {
  if (process.platform !== "linux") {
    console.log("An idle editor can be measured on Linux only.");
    return;
  }
  const programs = [startApplication(newFolder()), startEmptyBrowser(newFolder())] as const;
  try {
    await programs[0].withPage(async (page) => {
      await projectShown(page);
      // With a value on the stage, and with sound, which browsers open with the first press.
      await page.evaluate(() => {
        const { id, name } = Object.values(vm.runtime.getTargetForStage()!.variables)[0]!;
        vm.runtime.requestAddMonitor({ id, opcode: "data_variable", params: { VARIABLE: name }, visible: true });
      });
      await page
        .locator(".blocklyFlyout .blocklyDraggable")
        .first()
        .click({ position: { x: 5, y: 10 } });
    });
    await seconds(SETTLING);
    const times: [ours: number, reference: number][] = [];
    for (let part = 0; part < PARTS; part++) {
      const before = programs.map(processorTime);
      await seconds(PART);
      const after = programs.map(processorTime);
      times.push([after[0]! - before[0]!, after[1]! - before[1]!]);
    }
    const [ours, reference] = [0, 1].map((i) => median(times.map((pair) => pair[i]!)));
    report(`processor time of an idle editor in ${PART} s, against an empty window`, {
      ours: ours!,
      reference: reference!,
      goal: GOAL,
    });
  } finally {
    await Promise.all(programs.map((program) => program.end()));
  }
}

/** Milliseconds that a program and all that it has started have run so far. */
function processorTime({ process: { pid } }: Program): number {
  const children = new Map<number, number[]>();
  for (const name of fs.readdirSync("/proc")) {
    const parent = Number(/^\d+$/.test(name) && /\) \S (\d+)/.exec(read(`/proc/${name}/stat`))?.[1]);
    if (parent) children.set(parent, [...(children.get(parent) ?? []), Number(name)]);
  }
  const family = [pid!];
  // The list grows while it is read.
  for (const id of family) family.push(...(children.get(id) ?? []));
  let sum = 0;
  for (const id of family) {
    // In nanoseconds; the usual counters know only hundredths of a second.
    for (const thread of listOf(`/proc/${id}/task`)) {
      sum += Number(read(`/proc/${id}/task/${thread}/schedstat`).split(" ")[0]) / 1e6;
    }
  }
  return sum;
}

// Processes come and go.
const read = (file: string): string => whileThere(() => fs.readFileSync(file, "utf8")) ?? "";
const listOf = (folder: string): string[] => whileThere(() => fs.readdirSync(folder)) ?? [];

function whileThere<Found>(look: () => Found): Found | null {
  try {
    return look();
  } catch {
    return null;
  }
}
