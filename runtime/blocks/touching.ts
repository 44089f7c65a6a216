/*
 * Turns the choice to text and puts the matching question to the renderer: a point, the bounds, or
 * a list of drawables. A name that no sprite has leaves that list empty, which gives false.
 */
import type { BlockUtility } from "../engine/block-utility.ts";
import { toText } from "../util/cast.ts";

/** The pointer, the edge of the stage, or a sprite with its clones. Without a renderer nothing touches. */
export function isTouchingObject({ runtime, target }: BlockUtility, choice: unknown): boolean {
  const { renderer, stageWidth, stageHeight } = runtime;
  const { drawableID } = target;
  if (!renderer || drawableID === null) return false;
  const name = toText(choice);
  if (name === "_mouse_") {
    const { mouse } = runtime.ioDevices;
    return renderer.touchesPoint(drawableID, mouse.getX(), mouse.getY());
  }
  if (name === "_edge_") {
    const { left, right, top, bottom } = renderer.getBounds(drawableID);
    // The middle of the stage is the origin, so with a width of 480 a right bound of 241 touches
    // and one of exactly 240 does not.
    return left < -stageWidth / 2 || right > stageWidth / 2 || top > stageHeight / 2 || bottom < -stageHeight / 2;
  }
  const other = runtime.getSpriteTargetByName(name);
  const drawables = (other?.sprite.clones ?? []).flatMap((clone) =>
    clone !== target && clone.visible && clone.drawableID !== null ? [clone.drawableID] : [],
  );
  return drawables.length > 0 && renderer.touchesDrawables(drawableID, drawables);
}
