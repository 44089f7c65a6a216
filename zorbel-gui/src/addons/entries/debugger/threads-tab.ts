/*
 * Shows the running scripts as an indented list, and lets the user step through them while the
 * project is paused. `refresh` fetches the rows from `ThreadRows`, hands them to a
 * `VirtualRowList` and makes the blocks of the running thread glow. It is called after steps of
 * the runtime, on changes of the pause and when the tab is opened, and does nothing while the tab
 * is hidden.
 */
import threadsIcon from "lucide-static/icons/list-tree.svg?raw";
import stepIcon from "lucide-static/icons/step-forward.svg?raw";
import { element } from "#runtime/util/element.ts";
import type { AddonPublicAPI } from "../../api.ts";
import { afterStep } from "../../shared/after-step.ts";
import { Glower } from "../../shared/glower.ts";
import type { DebugInterface } from "./debug-interface.ts";
import { createHeaderButton, createHeaderTab, type DebuggerTab } from "./header.ts";
import { type ThreadRow, ThreadRows } from "./thread-rows.ts";
import { VirtualRowList } from "./virtual-row-list.ts";

const INTERVAL = 50;
/** Pixels for each level. */
const INDENT = 16;
const PRIORITY = 10;
const COLOUR = "#ff0000";
/** Part of the time that the list may take from a project with thousands of scripts. */
const SHARE = 0.1;

export function createThreadsTab({ addon, msg }: AddonPublicAPI, debug: DebugInterface): DebuggerTab {
  const { tab } = addon;
  const { runtime } = tab.traps.vm;
  const { pauseControl, sequencer } = runtime;
  const threadRows = new ThreadRows(sequencer);
  const glower = new Glower(PRIORITY, COLOUR);

  const generateRow = (row: ThreadRow) => {
    const indent = element("div", "za-debugger-log-indent");
    const root = element("div", "za-debugger-log", indent);
    // Blocks stand one level further in than the header of their script: at depth 1 the header
    // gets 16 pixels and its blocks 32.
    indent.style.width = `${INDENT * (row.type === "thread-header" ? row.depth : row.depth + 1)}px`;
    if (row.type === "thread-header") {
      root.classList.add("za-debugger-thread-title");
      if (row.depth > 0) root.append(element("div", "za-debugger-log-icon"));
      root.append(element("b", "", row.targetName), element("span", "", msg("thread", { id: row.id })));
    } else if (row.type === "thread-stack") {
      const { blockId, thread } = row;
      const preview = debug.createBlockPreview(thread.target, blockId);
      root.append(preview ?? "", debug.createBlockLink(debug.getTargetInfo(thread.target), blockId));
    } else {
      root.append(element("bdi", "", msg("compiled-thread")));
    }
    return { root };
  };
  // `ThreadRows` changes `running` within a row that it has given before. As `stateOf`, this tells
  // the list that such a row has to be rendered again.
  const isRunning = (row: ThreadRow) => row.type === "thread-stack" && row.running;
  const list = new VirtualRowList<ThreadRow, ReturnType<typeof generateRow>>({
    canAutoScrollToEnd: false,
    placeholder: msg("no-threads-running"),
    generateRow,
    renderRow: ({ root }, row) => root.classList.toggle("za-debugger-thread-running", isRunning(row)),
    stateOf: isRunning,
  });
  list.outerElement.classList.add("za-debugger-threads");

  const step = createHeaderButton(tab, { description: msg("step-desc"), icon: stepIcon, text: msg("step") });
  step.addEventListener("click", () => pauseControl.singleStep());

  let isShown = false;
  let restUntil = 0;
  const refresh = () => {
    if (!isShown) return;
    const start = performance.now();
    const running = pauseControl.getRunningThread();
    list.rows = threadRows.list(runtime.threads, running);
    const stack = running ? sequencer.levelsOf(running).map(({ blockId }) => blockId) : [];
    glower.setGlowingThreads([{ stack }]);
    // A refresh that took 4 ms sets this to 40 ms after its start, so the list gets about a tenth
    // of the time.
    restUntil = start + (performance.now() - start) / SHARE;
  };
  const showPause = () => {
    step.hidden = !pauseControl.isPaused();
    refresh();
  };
  pauseControl.on("change", showPause);
  showPause();
  // A single step is shown at once, as `restUntil` holds back only the refreshes of `afterStep`.
  // The rows have to be new before `showRunning` looks for the marked one.
  pauseControl.on("step", () => {
    refresh();
    if (isShown) showRunning();
  });
  afterStep(addon, () => isShown && performance.now() >= restUntil && refresh(), INTERVAL);

  /** Brings the marked row into view, if possible with the name of its script. */
  const showRunning = () => {
    const { rows, rowHeight, visibleRows } = list;
    const index = rows.findIndex(isRunning);
    if (index < 0 || list.isInView(index, rowHeight)) return;
    const header = rows.findLastIndex(({ type }, i) => i <= index && type === "thread-header");
    // With 10 visible rows, a marked row 30 and its header at 25, the header goes to the top. With
    // the header at 15 both would not fit, so row 25 goes there and the marked one stands five
    // rows below it.
    const isNear = index - header < visibleRows - 1;
    list.scrollTo(isNear ? header : Math.max(0, index - visibleRows + 5));
  };

  return {
    tab: createHeaderTab(tab, { icon: threadsIcon, text: msg("tab-threads") }),
    content: list.outerElement,
    buttons: [step],
    show() {
      isShown = true;
      list.show();
      refresh();
    },
    hide() {
      isShown = false;
      list.hide();
      // `refresh` no longer runs for a hidden tab, so the glow has to be taken away here.
      glower.setGlowingThreads([]);
    },
  };
}
