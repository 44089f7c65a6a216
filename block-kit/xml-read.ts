import * as Blockly from "blockly/core";
import type { BlockSvg } from "./blocks/block-svg.ts";
import type { KitConnection } from "./blocks/connection.ts";
import { keep, withNewIds } from "./blocks/kept.ts";
import { hangUnread } from "./blocks/unread.ts";
import { storedPlace } from "./event-base.ts";
import type { CommentOfKit } from "./events-comment.ts";
import { readCoveredVariables } from "./fields/variable-reference.ts";
import { UNREAD, type UnreadRows, unreadOf } from "./script-text.ts";
import { mapOf } from "./variables.ts";

const nameOf = (element: Element): string => element.localName.toLowerCase();
const isBlock = (element: Element): boolean => /^(block|shadow)$/i.test(element.localName);
/** Attributes that need no keeping: places are written anew, and a gap belongs to the palette. */
const ownAttributes = new Set(["id", "type", "x", "y", "xmlns", "gap"]);

/** The commands of a large text that belong here and are still to be read. */
function unreadIn(xml: Element): UnreadRows | undefined {
  const mark = xml.firstElementChild;
  return mark && nameOf(mark) === UNREAD ? unreadOf(mark) : undefined;
}

/** The connection of a child that fits one of its parent; made if a definition has lost it. */
export function matching(child: BlockSvg, parent: Blockly.Connection): KitConnection {
  const value = parent.type === Blockly.ConnectionType.INPUT_VALUE;
  if (value && !child.outputConnection) {
    if (child.previousConnection) child.setPreviousStatement(false);
    child.setOutput(true);
  } else if (!value && !child.previousConnection) {
    if (child.outputConnection) child.setOutput(false);
    child.setPreviousStatement(true);
  }
  return (value ? child.outputConnection : child.previousConnection) as KitConnection;
}

/** A slot or mouth by name; one that the definition does not have is made at the end of the block. */
export function slotOf(block: Blockly.Block, name: string, takesValue: boolean): KitConnection {
  const known = block.getInput(name)?.connection;
  const made = () => (takesValue ? block.appendValueInput(name) : block.appendStatementInput(name)).connection;
  return (known ?? made()) as KitConnection;
}

/** The connection for what follows, also below a block that ends its script or is unknown. */
export function nextOf(block: Blockly.Block): KitConnection {
  if (!block.nextConnection) block.setNextStatement(true);
  return block.nextConnection as KitConnection;
}

function copyForBlock(shadow: Element, block: BlockSvg): Element {
  const copy = withNewIds(shadow);
  readCoveredVariables(block, copy);
  return copy;
}

/** Reads a slot or a mouth: the block in it, and the shadow in it or under the block. */
function readInput(block: BlockSvg, xml: Element, workspace: Blockly.WorkspaceSvg): void {
  const name = xml.getAttribute("name") ?? "";
  const inner = [...xml.children].filter(isBlock);
  const real = inner.find((child) => nameOf(child) === "block");
  const shadow = inner.find((child) => nameOf(child) === "shadow");
  const content = real ?? shadow;
  if (!content) {
    const unread = unreadIn(xml);
    if (unread) hangUnread(slotOf(block, name, false), unread);
    return;
  }
  const connection = slotOf(block, name, nameOf(xml) !== "statement");
  // Listeners know a covered shadow by its id, so it needs one, and that of a copied block one of its own.
  const isCopied = xml.parentElement?.getAttribute("id") !== block.id;
  if (real && shadow) connection.coveredShadow = isCopied || !shadow.id ? copyForBlock(shadow, block) : shadow;
  const child = buildBlocks(content, workspace);
  connection.join(matching(child, connection));
}

function readComment(block: BlockSvg, xml: Element): void {
  const number = (name: string) => (xml.hasAttribute(name) ? Number(xml.getAttribute(name)) : undefined);
  const [x, y] = [number("x"), number("y")];
  const place = x === undefined || y === undefined ? undefined : storedPlace(block.workspace, { x, y });
  const minimized = xml.getAttribute("minimized") === "true" || xml.getAttribute("pinned") === "false";
  const id = xml.getAttribute("id") ?? undefined;
  block.setCommentText(xml.textContent ?? "", id, place?.x, place?.y, minimized);
  const comment = block.comment as CommentOfKit | null;
  const [width, height] = [number("w"), number("h")];
  if (comment && width && height) comment.setSize(width, height);
}

function buildOne(xml: Element, workspace: Blockly.WorkspaceSvg): BlockSvg {
  const block = workspace.newBlock(xml.getAttribute("type") ?? "", xml.getAttribute("id") ?? undefined) as BlockSvg;
  for (const { name, value } of xml.attributes) if (!ownAttributes.has(name)) keep(block).attributes[name] = value;
  // The mutation shapes the block, so it is read before everything else.
  const children = [...xml.children];
  const mutation = children.find((child) => nameOf(child) === "mutation");
  if (mutation) block.domToMutation?.(mutation);
  for (const child of children) {
    switch (nameOf(child)) {
      case "field": {
        const field = block.getField(child.getAttribute("name") ?? "");
        if (field) field.fromXml(child);
        else keep(block).children.push(child);
        break;
      }
      case "value":
      case "statement":
        readInput(block, child, workspace);
        break;
      case "comment":
        readComment(block, child);
        break;
      case "mutation":
      case "next":
        break;
      default:
        keep(block).children.push(child);
    }
  }
  if (nameOf(xml) === "shadow") block.setShadow(true);
  return block;
}

/** Makes a block with everything inside and below it, neither drawn nor told to anybody. */
export function buildBlocks(xml: Element, workspace: Blockly.WorkspaceSvg): BlockSvg {
  const top = buildOne(xml, workspace);
  let last = top;
  for (let current: Element | undefined = xml; current; ) {
    const next: Element | undefined = [...current.children].find((child) => nameOf(child) === "next");
    const following: Element | undefined = next && [...next.children].find(isBlock);
    if (following) {
      const block = buildOne(following, workspace);
      const connection = nextOf(last);
      connection.join(matching(block, connection));
      last = block;
    }
    const unread = next && unreadIn(next);
    if (unread) hangUnread(nextOf(last), unread);
    current = following;
  }
  return top;
}

export function readVariables(xml: Element, workspace: Blockly.Workspace): void {
  const map = mapOf(workspace);
  for (const row of xml.children) {
    const [type, id] = [row.getAttribute("type") ?? "", row.getAttribute("id")];
    const [isLocal, isCloud] = ["islocal", "iscloud"].map((name) => row.getAttribute(name) === "true");
    map.createVariable(row.textContent ?? "", type, id, isLocal, isCloud);
  }
}
