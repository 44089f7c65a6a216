import type * as Blockly from "blockly/core";
import type { BlockSvg } from "../blocks/block-svg.ts";
import { settleComments } from "../comments/block-comment.ts";
import { storedPlace } from "../event-base.ts";
import { markOwnVariables } from "../fields/variable-reference.ts";
import { kit } from "../kit.ts";
import { followChanges } from "../procedures/edit.ts";

const number = (element: Element, name: string) => Number(element.getAttribute(name)) || 0;

/**
 * The XML of a block, ready to become another one: without ids, since they belong to the original.
 * `below` takes the blocks that follow along.
 */
export function copyOf(block: BlockSvg, below = true): Element {
  const element = kit.Xml.blockToDom(block) as Element;
  const { x, y } = storedPlace(block.workspace, block.getRelativeToSurfaceXY());
  element.setAttribute("x", String(x));
  element.setAttribute("y", String(y));
  markOwnVariables(element, block.workspace);
  // A copy stands for itself, whatever the original is part of.
  if (element.localName.toLowerCase() === "shadow") {
    const alone = element.ownerDocument.createElementNS(element.namespaceURI, "block");
    for (const { name, value } of element.attributes) alone.setAttribute(name, value);
    alone.append(...element.childNodes);
    return copyWithoutIds(alone, below);
  }
  return copyWithoutIds(element, below);
}

function copyWithoutIds(element: Element, below: boolean): Element {
  if (!below) [...element.children].find(({ localName }) => localName.toLowerCase() === "next")?.remove();
  // Fields keep theirs: they name variables.
  for (const found of [element, ...element.querySelectorAll("block, shadow, comment")]) found.removeAttribute("id");
  return element;
}

/** Makes the blocks of a copy, the first one with its corner at `place`; comments keep their distance. */
export function insertCopy(workspace: Blockly.WorkspaceSvg, copy: Element, place: Blockly.utils.Coordinate): BlockSvg {
  const element = copy.cloneNode(true) as Element;
  const stored = storedPlace(workspace, place);
  const dx = stored.x - number(element, "x");
  const dy = stored.y - number(element, "y");
  for (const moved of [element, ...element.querySelectorAll("comment[x]")]) {
    moved.setAttribute("x", String(number(moved, "x") + dx));
    moved.setAttribute("y", String(number(moved, "y") + dy));
  }
  const made = kit.Xml.domToWorkspaceBlock(element, workspace);
  followChanges(made);
  // A drag may move the copy before it is drawn again.
  settleComments(made);
  return made;
}

/** A copy of a block, alone or with those below it. */
export function copyTo(
  workspace: Blockly.WorkspaceSvg,
  block: BlockSvg,
  place: Blockly.utils.Coordinate,
  below = false,
): BlockSvg {
  return insertCopy(workspace, copyOf(block, below), place);
}
