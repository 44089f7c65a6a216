/*
 * Charts the frame rate and the number of clones about once a second while the tab is shown and
 * the project is not paused. A callback after each step notes the time and, when more than a
 * second has passed since the last sample, adds a point to both charts. The pause listener and
 * show adjust the same times, so that a gap in the counting does not look like a drop.
 */
import activity from "lucide-static/icons/activity.svg?raw";
import { element } from "#runtime/util/element.ts";
import type { AddonPublicAPI } from "../../api.ts";
import { afterStep } from "../../shared/after-step.ts";
import { createHeaderTab, type DebuggerTab } from "./header.ts";
import { LineChart } from "./line-chart.ts";

const SECOND = 1000;
/**
 * The scale reaches at least this far, and more clones stretch it.
 */
const USUAL_CLONES = 300;

export function createPerformanceTab({ addon, msg }: AddonPublicAPI): DebuggerTab {
  const { runtime } = addon.tab.traps.vm;
  const { pauseControl } = runtime;
  /** Frames tied to the display count as 60 a second. */
  const framerate = () => runtime.frameLoop.framerate || 60;
  // Read once when the tab is made, so the charts keep this choice.
  const isAnimated = addon.settings.get("fancy_graphs");
  const frames = new LineChart({
    least: framerate(),
    isAnimated,
    tell: (fps) => msg("performance-framerate-graph-tooltip", { fps }),
  });
  const clones = new LineChart({
    least: USUAL_CLONES,
    isAnimated,
    tell: (count) => msg("performance-clonecount-graph-tooltip", { clones: count }),
  });
  const charts = [frames, clones];

  let isShown = false;
  // Times of the steps within the last second, oldest first; their number is the frame rate.
  let tickTimes: number[] = [];
  let lastSample = performance.now();
  let pausedAt = performance.now();
  afterStep(addon, () => {
    if (!isShown || pauseControl.isPaused()) return;
    // At rest there would be no frames to count.
    runtime.frameLoop.wake();
    const now = performance.now();
    tickTimes = tickTimes.filter((time) => time > now - SECOND);
    tickTimes.push(now);
    if (now - lastSample <= SECOND) return;
    lastSample = now;
    frames.least = framerate();
    // A window of one second can catch a step too many: 31 at a rate of 30 still count as 30.
    frames.add(Math.min(tickTimes.length, Math.round(framerate())));
    clones.add(runtime._cloneCounter);
  });
  // A pause is no second without frames.
  pauseControl.on("change", (isPaused) => {
    // Times move on by the length of the pause. With a sample at 4400 and a pause from 5000 to
    // 8000, the sample counts as taken at 7400, and the 600 milliseconds before the pause are
    // kept.
    const now = performance.now();
    if (isPaused) pausedAt = now;
    else {
      lastSample += now - pausedAt;
      tickTimes = tickTimes.map((time) => time + now - pausedAt);
    }
  });

  return {
    tab: createHeaderTab(addon.tab, { icon: activity, text: msg("tab-performance") }),
    content: element(
      "div",
      "za-performance-tab-content",
      element("h2", "", msg("performance-framerate-title")),
      frames.canvas,
      element("h2", "", msg("performance-clonecount-title")),
      clones.canvas,
    ),
    buttons: [],
    show() {
      isShown = true;
      // The first new point needs a whole second too.
      tickTimes = [];
      // Setting the start of the pause too matters when the tab is shown during one: resuming then
      // adds only the time since now.
      lastSample = pausedAt = performance.now();
      // Drawing needs a width, so the content has to be laid out before show is called.
      for (const chart of charts) chart.draw();
    },
    hide() {
      isShown = false;
    },
  };
}
