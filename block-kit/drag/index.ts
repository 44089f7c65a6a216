import * as Blockly from "blockly/core";
import { kit } from "../kit.ts";
import { installAreas } from "./areas.ts";
import { BubbleDragger } from "./bubble-dragger.ts";
import { Clipboard } from "./clipboard.ts";
import { getBlockDragSurface } from "./drag-surface.ts";
import { Gesture } from "./gesture.ts";
import { installKeys } from "./keys.ts";
import { WorkspaceDragger } from "./workspace-dragger.ts";

/** A press of the mouse or a finger, or one that a program has made up. */
const isPress = (event?: Event): boolean => event?.type === "pointerdown" || event?.type === "mousedown";

function getGesture(this: Blockly.WorkspaceSvg, event?: PointerEvent): Blockly.Gesture | null {
  // The palette's presses belong to the code area.
  const owner = (this.isFlyout && this.targetWorkspace) || this;
  const current = owner.currentGesture_;
  if (event && isPress(event) && current?.hasStarted()) {
    // Another finger. The gesture itself looks whether the two pinch.
    if (event instanceof PointerEvent && !Blockly.Touch.checkTouchIdentifier(event)) return null;
    // The release of the last press was missed.
    current.cancel();
  }
  if (!owner.currentGesture_ && event && isPress(event)) {
    owner.currentGesture_ = new kit.Gesture(event, owner) as unknown as Blockly.Gesture;
  }
  return owner.currentGesture_;
}

export function installDrag(): void {
  Object.assign(kit, { Gesture, WorkspaceDragger, BubbleDragger, Clipboard, clipboardXml_: null });
  Object.assign(Blockly.WorkspaceSvg.prototype, { getGesture, getBlockDragSurface, resetDragSurface() {} });
  installAreas();
  installKeys();
}
