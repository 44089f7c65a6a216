import * as Blockly from "blockly/core";
import type { BlockSvg } from "../blocks/block-svg.ts";
import { projectLists } from "../blocks/menus.ts";
import { placesIn } from "../blocks/places.ts";
import { makeRoomForComments } from "../comments/room.ts";
import { kit } from "../kit.ts";
import { asOneStep } from "../one-step.ts";
import { deleteByHand } from "../procedures/delete.ts";
import { copyOf, insertCopy } from "./copy.ts";
import type { Gesture } from "./gesture.ts";

declare module "../kit.ts" {
  interface Kit {
    /** What was copied last, for all sprites. */
    clipboardXml_: Element | null;
    Clipboard: typeof Clipboard;
  }
}

/** How far a pasted script stands from the copied one. */
const OFFSET = 40;

const screenPoint = (workspace: Blockly.WorkspaceSvg, x: number, y: number) =>
  Blockly.utils.svgMath.screenToWsCoordinates(workspace, new Blockly.utils.Coordinate(x, y));

/** The first place beside `place` at which no block begins yet: a copy must never lie exactly on its original. */
function freePlace(workspace: Blockly.WorkspaceSvg, { x, y }: Blockly.utils.Coordinate): Blockly.utils.Coordinate {
  const taken = (workspace.getTopBlocks(false) as BlockSvg[]).flatMap((script) => [...placesIn(script).values()]);
  const place = new Blockly.utils.Coordinate(x, y);
  while (taken.some((other) => Math.abs(other.x - place.x) < 1 && Math.abs(other.y - place.y) < 1)) {
    place.translate(workspace.RTL ? -OFFSET : OFFSET, OFFSET);
  }
  return place;
}

/** A hat for clicks bears another name on the stage. */
function fitTarget(copy: Element): Element {
  const hats = ["event_whenthisspriteclicked", "event_whenstageclicked"];
  if (!hats.includes(copy.getAttribute("type") ?? "")) return copy;
  const fitting = copy.cloneNode(true) as Element;
  fitting.setAttribute("type", hats[Number(projectLists.isStage())]);
  return fitting;
}

/** Makes the blocks of a copy at a free place near `wanted`, and room for their comments. */
function insertBeside(workspace: Blockly.WorkspaceSvg, copy: Element, wanted: Blockly.utils.Coordinate): BlockSvg {
  const block = insertCopy(workspace, copy, freePlace(workspace, wanted));
  makeRoomForComments(block);
  return block;
}

/** Where the pointer is, in the window. */
interface Pointer {
  clientX: number;
  clientY: number;
}

/** Puts the middle of a new block under the pointer, where it may well stay. */
function centre(block: BlockSvg, { clientX, clientY }: Pointer): void {
  const { scale } = block.workspace;
  const { height, left, top, width } = block.svgPath_.getBoundingClientRect();
  block.moveBy(Math.floor((clientX - left - width / 2) / scale), Math.floor((clientY - top - height / 2) / scale));
}

/** Makes the blocks of a copy for a drag that `start` begins. The drag ends the step for undo. */
function startWithCopy(
  workspace: Blockly.WorkspaceSvg,
  copy: Element,
  place: Blockly.utils.Coordinate,
  start: (block: BlockSvg) => void,
): BlockSvg {
  kit.Events.setGroup(true);
  // The view must not follow what only passes by.
  workspace.setResizesEnabled(false);
  let block: BlockSvg | undefined;
  try {
    block = insertCopy(workspace, copy, place);
    start(block);
    return block;
  } catch (error) {
    block?.dispose(false);
    kit.Events.setGroup(false);
    workspace.setResizesEnabled(true);
    throw error;
  }
}

export const Clipboard = {
  copy(block: BlockSvg, { below = true } = {}): void {
    kit.clipboardXml_ = copyOf(block, below);
  },

  copyOf,

  /** Copies a block and takes it away; the user is asked when others need it. */
  cut(block: BlockSvg, { below = true } = {}): void {
    Clipboard.copy(block, { below });
    deleteByHand(block, !below);
  },

  /** Inserts the copied blocks at that point of the window, or beside the original. */
  paste(clientX?: number, clientY?: number): BlockSvg | null {
    return kit.clipboardXml_ && Clipboard.insert(kit.clipboardXml_, clientX, clientY);
  },

  /** The same for a script from elsewhere; without a point it takes its own place. */
  insert(copy: Element, clientX?: number, clientY?: number): BlockSvg | null {
    const workspace = kit.getMainWorkspace();
    if (!workspace || workspace.isReadOnly()) return null;
    const wanted =
      clientX !== undefined && clientY !== undefined
        ? screenPoint(workspace, clientX, clientY)
        : new Blockly.utils.Coordinate(
            (workspace.RTL ? -1 : 1) * (Number(copy.getAttribute("x")) || 0),
            Number(copy.getAttribute("y")) || 0,
          );
    const block = asOneStep(() => insertBeside(workspace, fitTarget(copy), wanted));
    block.select();
    return block;
  },

  /** Another project is open, in which the same ids may stand for other variables. */
  forgetIds(): void {
    for (const field of kit.clipboardXml_?.querySelectorAll("field[id]") ?? []) field.removeAttribute("id");
  },

  /** Hangs the block at the pointer until a click, or until the button that is held comes up. */
  carry(block: BlockSvg, clientX: number, clientY: number, isHeld = false): void {
    const event = new PointerEvent("pointerdown", { clientX, clientY, pointerType: "mouse" });
    const gesture = block.workspace.getGesture(event) as unknown as Gesture | null;
    if (!gesture) return;
    gesture.isDuplicateDrag_ = true;
    gesture.carry(event, block, isHeld);
  },

  /** Makes the blocks of a copy and hangs them at the pointer by their middle, as `carry` does. One undo removes them. */
  take(copy: Element, pointer: Pointer, isHeld = false): BlockSvg | null {
    const workspace = kit.getCodeWorkspace();
    if (!workspace || workspace.isReadOnly()) return null;
    const place = screenPoint(workspace, pointer.clientX, pointer.clientY);
    return startWithCopy(workspace, fitTarget(copy), place, (block) => {
      centre(block, pointer);
      kit.Clipboard.carry(block, pointer.clientX, pointer.clientY, isHeld);
    });
  },

  /** Copies a block, mostly with everything below it; the copy hangs at the mouse, or stands beside for a finger. */
  duplicate(block: BlockSvg, { clientX, clientY, pointerType }: PointerEvent, { below = true } = {}): void {
    const { workspace } = block;
    const place = block.getRelativeToSurfaceXY();
    const copy = copyOf(block, below);
    if (pointerType === "touch") asOneStep(() => insertBeside(workspace, copy, place)).select();
    else startWithCopy(workspace, copy, place, (made) => kit.Clipboard.carry(made, clientX, clientY));
  },
};
