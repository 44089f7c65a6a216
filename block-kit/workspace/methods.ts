import * as Blockly from "blockly/core";
import { drawInPlace } from "../blocks/build.ts";
import { kit } from "../kit.ts";
import { showScriptsInView } from "./culling.ts";
import { endGlide, glideFrom, glideTo, isGliding, isScrolling } from "./glide.ts";
import { forgetWorkspace } from "./main-workspace.ts";
import { MetricsManager } from "./metrics.ts";
import { isUnseen, keepDistanceFromRight, startAtRight } from "./right-to-left.ts";
import { endWheel, scaleForNow, type WheelWorkspace } from "./wheel.ts";

/** Texts on blocks are less than two pixels high below this scale. */
const READABLE = 0.12;

/**
 * What the kit adds to the library's own operations of a workspace. Each of them is replaced here and nowhere else, so
 * that all that happens in one stands together, in its order.
 */
export function installMethods(): void {
  const prototype = Blockly.WorkspaceSvg.prototype as WheelWorkspace;
  const { dispose, resize, resizeContents, setScale, translate, undo } = prototype;

  /** Every change of the view passes through here. */
  prototype.translate = function (x, y) {
    this.getCanvas().classList.toggle("blocklyFar", this.scale < READABLE);
    if (glideTo(this, x, y)) return;
    translate.call(this, x, y);
    showScriptsInView(this);
    glideFrom(this, x, y);
  };

  prototype.setScale = function (scale) {
    if (this.deferGridUpdate_) scaleForNow(this, () => setScale.call(this, scale));
    else setScale.call(this, scale);
  };

  prototype.resize = function () {
    keepDistanceFromRight(this);
    resize.call(this);
    // Whoever shows another view sets its scale before.
    this.getGrid()?.update(this.scale);
    if (isUnseen(this)) startAtRight(this);
  };

  // Called after every change of a block's place or size, though it does nothing while many change.
  prototype.resizeContents = function () {
    // What scrolling draws hardly changes the scroll area, which follows when it rests.
    if (isScrolling(this)) return;
    const metrics = this.getMetricsManager();
    if (metrics instanceof MetricsManager) metrics.forgetContent();
    resizeContents.call(this);
    // Scrolling looks by itself when it rests.
    if (!isGliding(this)) this.queueIntersectionCheck();
  };

  prototype.undo = function (redo) {
    // On its way back a block may pass places far outside, where the view must not follow.
    this.setResizesEnabled(false);
    try {
      undo.call(this, redo);
      drawInPlace();
    } finally {
      this.setResizesEnabled(true);
    }
  };

  prototype.dispose = function () {
    endGlide(this);
    endWheel(this);
    this.intersectionObserver.dispose();
    forgetWorkspace(this);
    kit.Events.disable();
    try {
      dispose.call(this);
    } finally {
      kit.Events.enable();
    }
  };
}
