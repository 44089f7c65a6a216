// @bench page
import { addonCode } from "#gui/addons/catalogue.ts";
import { showEditor } from "#gui/addons/testing/editor.tsx";
import { AddonHooks } from "#gui/lib/addon-hooks.ts";
import { type Block, buildProject, call, define, drawingId, get, type Stack } from "#runtime/testing/build.ts";
import { framesOf, reportFrames, reportWait } from "./frames.ts";

const ROWS = 100_000;
const TICKS = 30;
const LOG = "\u200b\u200blog\u200b\u200b %s";
/**
 * Runs before each log call, so that the logged value differs from row to row.
 */
const change: Block = ["data_changevariableby", { VARIABLE: "n", VALUE: 1 }];

/** Writes so many rows in a frame, each another one. */
const script = (rows: number, ...after: Stack): Stack[] => [
  [["event_whenflagclicked"], ["control_forever", { SUBSTACK: [call("write"), ...after] }]],
  [define("write", [], { warp: true }), ["control_repeat", { TIMES: rows, SUBSTACK: [change, call(LOG, get("n"))] }]],
];

/** What a project with many log blocks costs, and whether its list can be read meanwhile. */
export default async function run(): Promise<void> {
  // Has to come before `startAddons`, so that the debugger is the only entry left to start.
  for (const id of Object.keys(addonCode)) if (id !== "debugger") delete addonCode[id];
  await showEditor();
  const { startAddons } = await import("#gui/addons/bridge.ts");
  await startAddons({ reload: () => {} });
  const { vm } = AddonHooks.appStateStore!.getState().zorbelGui;
  // Looks once per frame and has no time limit: a selector that never matches keeps the benchmark
  // waiting.
  const find = async (selector: string) => {
    for (;;) {
      const element = document.querySelector<HTMLElement>(selector);
      if (element) return element;
      await new Promise(requestAnimationFrame);
    }
  };
  (await find(".za-debugger-container [role=button]")).click();
  const open = async (rows: number, ...after: Stack) => {
    const { assetId } = vm.runtime.targets[0]!.getCurrentCostume()!;
    const project = JSON.stringify(buildProject({ Sprite: { scripts: script(rows, ...after) } }));
    // The built project names its drawing by a placeholder id. It is replaced by the id of a
    // costume that the open project already has.
    await vm.loadProject(project.replaceAll(drawingId, assetId));
  };

  // Stopping everything after the first pass makes one step write all the rows, and then the
  // endless loop is over.
  await open(ROWS, ["control_stop", { STOP_OPTION: "all" }]);
  // Once to warm up.
  const times: number[] = [];
  for (let round = 0; round < 4; round++) {
    vm.greenFlag();
    const start = performance.now();
    // Stepped by hand, so that the clock covers this one step and not the green flag before it.
    vm.runtime._step();
    times.push(performance.now() - start);
  }
  // Takes the second smallest of four: 300, 180, 190 and 185 ms give 185, so a slow first round
  // does not count.
  await reportWait(`logging ${ROWS} rows`, times.sort((a, b) => a - b)[1]!, 200);

  // Each pass writes about 3,333 rows; 30 passes a second make the 100,000.
  await open(ROWS / TICKS, ["control_wait", { DURATION: 0 }]);
  vm.greenFlag();
  const list = await find(".za-debugger-log-inner");
  await framesOf(60, () => {});
  await reportFrames(`following ${ROWS} new rows a second`, await framesOf(200, () => {}));
  list.dispatchEvent(new WheelEvent("wheel", { deltaY: -1 }));
  // Setting `scrollTop` sends no wheel event, so the one above stands in for the hand that scrolls
  // up.
  list.scrollTop -= 100;
  const scroll = await framesOf(200, (step) => {
    list.scrollTop += step < 100 ? -90 : 90;
  });
  await reportFrames("scrolling the list meanwhile", scroll);
  // This second script has no end of its own and would go on logging.
  vm.stopAll();
}
