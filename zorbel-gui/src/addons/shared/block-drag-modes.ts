import type { Gesture } from "#block-kit/drag/gesture.ts";
import type { AddonTab } from "../tab/tab.ts";

/** What a drag takes, as the add-ons want it that are on. */
const modes = { cherryPicking: false, isInverted: false, duplicate: false };

/** The keys that were held at the last press. */
const keys = { ctrl: false, alt: false };

function notePress({ altKey, ctrlKey, metaKey }: PointerEvent): void {
  keys.ctrl = ctrlKey || metaKey;
  keys.alt = altKey;
}

function chooseBlocks(gesture: Gesture): void {
  const block = gesture.targetBlock_;
  // The menu has copied what it should already.
  if (!block || gesture.isDuplicateDrag_) return;
  // With a finger nobody holds a key, so a script could not be taken as a whole.
  const isMouse = gesture.mostRecentEvent_.pointerType !== "touch";
  const canCopy = isMouse && !gesture.flyout_ && block.type !== "procedures_definition";
  const copies = modes.duplicate && keys.alt && canCopy;
  if (copies) gesture.shouldDuplicateOnDrag_ = true;
  const isInverted = modes.isInverted && isMouse && block.getParent() !== null;
  gesture.takesOneBlock_ = (modes.cherryPicking || copies) && keys.ctrl !== isInverted && !block.isShadow();
}

/** Shared by the add-ons that change what a drag of a block takes. Each switches its own mode. */
export const blockDragModes = {
  setCherryPicking(enabled: boolean, invert: boolean): void {
    Object.assign(modes, { cherryPicking: enabled, isInverted: enabled && invert });
  },

  setDuplicate(enabled: boolean): void {
    modes.duplicate = enabled;
  },

  /** For as long as the add-on is on. With both of them on, each asks, and the answer is the same. */
  async install(tab: AddonTab): Promise<void> {
    tab.whileEnabled((signal) => document.addEventListener("pointerdown", notePress, { capture: true, signal }));
    const { Clipboard, Gesture } = await tab.traps.getBlockly();
    tab.wrap(Gesture.prototype, "startDraggingBlock_", function (next) {
      chooseBlocks(this);
      next();
    });
    tab.wrap(Clipboard, "duplicate", (next, block, event, options) =>
      next(block, event, modes.cherryPicking && keys.ctrl ? { below: false } : options),
    );
  },
};
