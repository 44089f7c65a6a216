/*
 * Turns live blocks and comments into XML elements that the reader can build again. Each top block
 * is written by a loop along its stack, and that loop is entered anew for what sits in a slot or
 * mouth, so recursion grows with nesting and not with the length of a script. Attributes and
 * children that the reader kept because it had no use for them are written back too, which lets
 * unknown content survive a round trip.
 */
import type * as Blockly from "blockly/core";
import type { BlockSvg } from "./blocks/block-svg.ts";
import type { KitConnection } from "./blocks/connection.ts";
import { isMouth, keptOf } from "./blocks/kept.ts";
import { inOrder } from "./blocks/order.ts";
import { readAll } from "./blocks/unread.ts";
import { storedPlace } from "./event-base.ts";
import type { CommentOfKit } from "./events-comment.ts";
import { copyOf, element } from "./xml-element.ts";

export function commentToDom(comment: CommentOfKit): Element {
  // The reader passes places through storedPlace too, so both sides must change together.
  const { x, y } = storedPlace(comment.workspace, comment.getXY());
  const { width, height } = comment.getSize();
  const xml = element("comment", { id: comment.id, x, y, w: width, h: height });
  xml.setAttribute("minimized", String(comment.isMinimized()));
  xml.textContent = comment.getText();
  return xml;
}

const isField = (child: Element): boolean => child.localName.toLowerCase() === "field";

function fieldToDom(field: Blockly.Field): Element | null {
  if (!field.name || !field.isSerializable()) return null;
  return field.toXml(element("field", { name: field.name }));
}

function mutationOf(block: BlockSvg): Element | null {
  const mutation = block.mutationToDom?.();
  const copy = mutation && copyOf(mutation);
  // A mutation with neither attributes nor content is left out instead of being written empty.
  return copy && (copy.attributes.length || copy.childNodes.length) ? copy : null;
}

/** One block with what is inside it, but without the blocks below. */
function singleToDom(block: BlockSvg): Element {
  const xml = element(block.isShadow() ? "shadow" : "block", { type: block.type, id: block.id });
  const kept = keptOf(block);
  // The reader keeps no id, type or place among these, so they can't overwrite the ones just set.
  for (const [name, value] of Object.entries(kept?.attributes ?? {})) xml.setAttribute(name, value);
  const mutation = mutationOf(block);
  if (mutation) xml.append(mutation);
  const comment = block.comment as CommentOfKit | null | undefined;
  if (comment) xml.append(commentToDom(comment));
  for (const field of block.getFields()) {
    const fieldXml = fieldToDom(field);
    if (fieldXml) xml.append(fieldXml);
  }
  const keptFields = kept?.children.filter(isField) ?? [];
  // Copies, since append moves an element: the kept ones would be gone at the next writing.
  xml.append(...keptFields.map(copyOf));
  for (const input of block.inputList) {
    const connection = input.connection as KitConnection | null;
    if (!connection) continue;
    const child = connection.targetBlock() as BlockSvg | null;
    // A shadow that sits in the slot itself is written as the child; coveredShadow counts only
    // under a real block or in an empty slot.
    const covered = child?.isShadow() ? null : connection.coveredShadow;
    if (!child && !covered) continue;
    const slot = element(isMouth(input) ? "statement" : "value", { name: input.name });
    if (covered) slot.append(copyOf(covered));
    if (child && !child.isInsertionMarker()) slot.append(stackToDom(child));
    xml.append(slot);
  }
  for (const child of kept?.children ?? []) if (!isField(child)) xml.append(copyOf(child));
  return xml;
}

/** A block with everything inside and below it. */
export function blockToDom(block: Blockly.Block): Element {
  // The walk below sees only blocks that exist, so commands still hanging unread in the script are
  // dealt with first, from its root.
  readAll(block.workspace, block.getRootBlock() as BlockSvg);
  return stackToDom(block);
}

/** Stacks are walked in a loop, since they may be very long. */
function stackToDom(block: Blockly.Block): Element {
  const top = singleToDom(block as BlockSvg);
  let last = top;
  for (let next = block.getNextBlock(); next; next = next.getNextBlock()) {
    // With A, a marker and B in a row, B goes into the next of A, so the marker leaves no gap.
    if (next.isInsertionMarker()) continue;
    const holder = element("next");
    const xml = singleToDom(next as BlockSvg);
    holder.append(xml);
    last.append(holder);
    last = xml;
  }
  return top;
}

export function blockToDomWithXY(block: Blockly.Block): Element {
  const xml = blockToDom(block);
  if (!block.getParent()) {
    const { x, y } = storedPlace(block.workspace, block.getRelativeToSurfaceXY());
    xml.setAttribute("x", String(x));
    xml.setAttribute("y", String(y));
  }
  return xml;
}

/** The top blocks, then the comments that hang at no block. */
export function workspaceToDom(workspace: Blockly.Workspace): Element {
  const xml = element("xml");
  for (const block of inOrder(workspace.getTopBlocks(false))) {
    if (!block.isInsertionMarker()) xml.append(blockToDomWithXY(block));
  }
  for (const comment of workspace.getTopComments(false) as unknown as CommentOfKit[]) {
    // A block has already written its own comment, which would otherwise appear twice.
    if (!comment.block_) xml.append(commentToDom(comment));
  }
  return xml;
}
