/*
 * Keeps sprites that are not draggable from being picked up on the stage, unless Shift was held at
 * the press or the settings allow it for a stopped project. One wrapper hides such sprites from
 * the stage's lookup, the other keeps a drop from changing the selection. Both ask the same
 * condition anew on each call.
 */
import { wrapMethod } from "../../../lib/wrapped-methods.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";

function userscript({ addon: { settings, tab } }: AddonPublicAPI): void {
  const { vm } = tab.traps;
  let isShiftHeld = false;
  tab.whileEnabled((signal) => {
    document.addEventListener(
      "pointerdown",
      ({ shiftKey }) => {
        // Keeps the state of the last press, so letting go of Shift in the middle of a drag
        // changes nothing for its drop.
        isShiftHeld = shiftKey;
      },
      { capture: true, signal },
    );
  });
  const isAllowed = () =>
    isShiftHeld || (settings.get("drag_while_stopped") && !tab.redux.state.zorbelGui.vmStatus.running);

  // Whom the stage asks about has neither a drag nor a double click.
  tab.wrap(vm, "getTargetIdForDrawableId", (next, drawableId) => {
    const id = next(drawableId);
    // False for an empty spot or when dragging is allowed; the id then passes through unchanged.
    const target = id !== null && !isAllowed() && vm.runtime.getTargetById(id);
    return target && !target.draggable ? null : id;
  });
  tab.wrap(vm, "stopDrag", (next, id) => {
    if (isAllowed()) return next(id);
    // For the length of the drop, selecting does nothing. The release stands in a finally block,
    // since an error would otherwise leave the editor unable to switch sprites.
    const release = wrapMethod(vm, "setEditingTarget", () => {}, Number.POSITIVE_INFINITY);
    try {
      next(id);
    } finally {
      release();
    }
  });
}

export const resources: AddonResources = { "userscript.js": userscript };
