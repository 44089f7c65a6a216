import * as Blockly from "blockly/core";
import { kit } from "../kit.ts";
import type { CullingWorkspace } from "./culling.ts";
import { gliding, settle } from "./glide.ts";

/** Wheel movement that makes one step of zoom, in pixels. */
const PIXELS_PER_ZOOM_STEP = 50;
/** Rest after the last zooming frame before grid, scroll bars and palette follow, in milliseconds. */
const REST = 80;

type Timer = ReturnType<typeof setTimeout> | null;

export interface WheelWorkspace extends CullingWorkspace {
  startDragMetrics: Blockly.utils.Metrics;
  pendingWheelFrame_: number;
  pendingWheelScrollDelta_: { x: number; y: number } | null;
  pendingWheelZoomDelta_: number;
  pendingWheelZoomPosition_: { x: number; y: number } | null;
  pendingGridUpdateTimer_: Timer;
  pendingScrollbarResizeTimer_: Timer;
  pendingFlyoutReflowTimer_: Timer;
  /** While true, a change of scale leaves grid, scroll bars and palette for later. */
  deferGridUpdate_: boolean;
  onMouseWheel_(event: WheelEvent): void;
  scheduleWheelScroll_(x: number, y: number): void;
  scheduleWheelZoom_(x: number, y: number, amount: number): void;
  scheduleWheelUpdate_(): void;
  flushWheelUpdate_(): void;
  scheduleDeferredGridUpdate_(): void;
  scheduleDeferredScrollbarResize_(): void;
  scheduleDeferredFlyoutReflow_(): void;
}

type TimerName = "pendingGridUpdateTimer_" | "pendingScrollbarResizeTimer_" | "pendingFlyoutReflowTimer_";

/** Runs `work` once, a rest after the last call. */
function afterRest(workspace: WheelWorkspace, name: TimerName, work: () => void): void {
  clearTimeout(workspace[name] ?? undefined);
  workspace[name] = setTimeout(() => {
    workspace[name] = null;
    work();
  }, REST);
}

const members = {
  pendingWheelFrame_: 0,
  pendingWheelScrollDelta_: null,
  pendingWheelZoomDelta_: 0,
  pendingWheelZoomPosition_: null,
  pendingGridUpdateTimer_: null,
  pendingScrollbarResizeTimer_: null,
  pendingFlyoutReflowTimer_: null,
  deferGridUpdate_: false,

  /** Only notes how far the wheel went; the next frame scrolls or zooms once by the sum. */
  onMouseWheel_(this: WheelWorkspace, event: WheelEvent): void {
    event.preventDefault();
    this.currentGesture_?.cancel();
    const unit = event.deltaMode === WheelEvent.DOM_DELTA_LINE ? kit.LINE_SCROLL_MULTIPLIER : 1;
    const [dx, dy] = [event.deltaX * unit, event.deltaY * unit];
    if ((event.ctrlKey || event.metaKey) && !this.isFlyout) {
      if (!this.options.zoomOptions.wheel) return;
      const { left, top } = this.getInjectionDiv().getBoundingClientRect();
      this.scheduleWheelZoom_(event.clientX - left, event.clientY - top, -dy / PIXELS_PER_ZOOM_STEP);
      return;
    }
    kit.hideChaff(true);
    if (event.shiftKey && !event.deltaX) this.scheduleWheelScroll_(dy, 0);
    else this.scheduleWheelScroll_(dx, dy);
  },

  scheduleWheelScroll_(this: WheelWorkspace, x: number, y: number): void {
    const sum = this.pendingWheelScrollDelta_ ?? { x: 0, y: 0 };
    this.pendingWheelScrollDelta_ = { x: sum.x + x, y: sum.y + y };
    this.scheduleWheelUpdate_();
  },

  scheduleWheelZoom_(this: WheelWorkspace, x: number, y: number, amount: number): void {
    this.pendingWheelZoomDelta_ += amount;
    this.pendingWheelZoomPosition_ = { x, y };
    this.scheduleWheelUpdate_();
  },

  scheduleWheelUpdate_(this: WheelWorkspace): void {
    this.pendingWheelFrame_ ||= requestAnimationFrame(() => {
      this.pendingWheelFrame_ = 0;
      this.flushWheelUpdate_();
    });
  },

  /** Zooms first, then scrolls. */
  flushWheelUpdate_(this: WheelWorkspace): void {
    const { pendingWheelZoomDelta_: zoom, pendingWheelZoomPosition_: at, pendingWheelScrollDelta_: scroll } = this;
    this.pendingWheelZoomDelta_ = 0;
    this.pendingWheelZoomPosition_ = null;
    this.pendingWheelScrollDelta_ = null;
    if (!this.rendered) return;
    if (zoom && at) {
      this.deferGridUpdate_ = true;
      try {
        gliding(this, () => this.zoom(at.x, at.y, zoom));
      } finally {
        this.deferGridUpdate_ = false;
      }
    }
    if (scroll) {
      this.startDragMetrics = this.getMetrics();
      gliding(this, () => this.scroll(this.scrollX - scroll.x, this.scrollY - scroll.y));
    }
  },

  scheduleDeferredGridUpdate_(this: WheelWorkspace): void {
    if (!this.getGrid()) return;
    afterRest(this, "pendingGridUpdateTimer_", () => {
      // Until now the grid was seen in the size of the picture.
      settle(this);
      const { absoluteLeft, absoluteTop } = this.getMetrics();
      this.getGrid()?.update(this.scale);
      this.getGrid()?.moveTo(this.scrollX + absoluteLeft, this.scrollY + absoluteTop);
    });
  },

  scheduleDeferredScrollbarResize_(this: WheelWorkspace): void {
    if (this.scrollbar) afterRest(this, "pendingScrollbarResizeTimer_", () => this.scrollbar?.resize());
  },

  scheduleDeferredFlyoutReflow_(this: WheelWorkspace): void {
    if (this.getFlyout()) afterRest(this, "pendingFlyoutReflowTimer_", () => this.getFlyout()?.reflow());
  },
};

export function installWheel(): void {
  const prototype = Blockly.WorkspaceSvg.prototype as WheelWorkspace;
  Object.assign(prototype, members);
  // The library binds its own operation of that name when it makes the drawing.
  (prototype as unknown as { onMouseWheel(event: WheelEvent): void }).onMouseWheel = function (
    this: WheelWorkspace,
    event: WheelEvent,
  ) {
    this.onMouseWheel_(event);
  };
}

/** For what lies over or beside the drawings, which alone hear the wheel. */
export function passWheelOn(part: Element, workspaceAt: (target: Element) => Blockly.WorkspaceSvg | null): void {
  part.addEventListener("wheel", (event) => {
    const workspace = workspaceAt(event.target as Element);
    if (!workspace) return;
    event.preventDefault();
    workspace.getSvgGroup().dispatchEvent(new WheelEvent(event.type, event as WheelEvent));
  });
}

const PALETTE_BAR = ".blocklyFlyoutScrollbar";
const BARS = `.blocklyZoomLayer, .blocklyMainWorkspaceScrollbar, ${PALETTE_BAR}`;

/** The workspace that a scroll bar or a zoom button belongs to. */
export function workspaceOfBar(workspace: Blockly.WorkspaceSvg, target: Element): Blockly.WorkspaceSvg | null {
  const bar = target.closest(BARS);
  if (!bar) return null;
  return bar.matches(PALETTE_BAR) ? (workspace.getFlyout()?.getWorkspace() ?? null) : workspace;
}

/** Runs the library's own `setScale` without the parts that are too slow for every frame. The palette waits by itself. */
export function scaleForNow(workspace: WheelWorkspace, setScale: () => void): void {
  const hidden = workspace as unknown as { grid: Blockly.Grid | null };
  const { scrollbar } = workspace;
  const { grid } = hidden;
  hidden.grid = null;
  workspace.scrollbar = null;
  try {
    setScale();
  } finally {
    hidden.grid = grid;
    workspace.scrollbar = scrollbar;
  }
  workspace.scheduleDeferredGridUpdate_();
  workspace.scheduleDeferredScrollbarResize_();
  workspace.scheduleDeferredFlyoutReflow_();
}

export function endWheel(workspace: WheelWorkspace): void {
  cancelAnimationFrame(workspace.pendingWheelFrame_);
  for (const name of [
    "pendingGridUpdateTimer_",
    "pendingScrollbarResizeTimer_",
    "pendingFlyoutReflowTimer_",
  ] as const) {
    clearTimeout(workspace[name] ?? undefined);
  }
}
