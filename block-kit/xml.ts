import * as Blockly from "blockly/core";
import { writeXml } from "#runtime/util/xml.ts";
import type { BlockSvg } from "./blocks/block-svg.ts";
import { building, drawBlocks } from "./blocks/build.ts";
import { dropAllBlocks } from "./blocks/clear.ts";
import { forgetOrder } from "./blocks/order.ts";
import { readBlock, topsOf } from "./blocks/unread.ts";
import { storedPlace } from "./event-base.ts";
import type { CommentOfKit } from "./events-comment.ts";
import { kit } from "./kit.ts";
import { asOneStep } from "./one-step.ts";
import { ScriptText, UNREAD, unreadOf } from "./script-text.ts";
import type { Toolbox } from "./toolbox/toolbox.ts";
import { mapOf } from "./variables.ts";
import type { CullingWorkspace } from "./workspace/culling.ts";
import { copyOf } from "./xml-element.ts";
import { textToDom } from "./xml-parse.ts";
import { buildBlocks, readVariables } from "./xml-read.ts";
import { blockToDom, blockToDomWithXY, commentToDom, workspaceToDom } from "./xml-write.ts";

declare module "./kit.ts" {
  interface Kit {
    Xml: typeof xml;
  }
}

/** From this many blocks on, only the scripts near the view are drawn at once. */
const MANY = 100;
/** Texts without as many characters have no script of that length. */
const SHORT = 10_000;
/** And from this many on, the others are also hidden. */
const LARGE = 1000;

/**
 * Reads the text of a workspace for loading it. Of large texts only what is needed at once is read, so the element is of
 * no other use.
 */
function scriptsToDom(text: string): Element {
  const scripts = text.length > SHORT ? ScriptText.of(text, kit.BlockSvg) : null;
  return scripts && scripts.commands >= MANY ? scripts.toDom() : textToDom(text);
}

function countBlocks(element: Element): number {
  const unread = [...element.getElementsByTagName(UNREAD)].map((mark) => unreadOf(mark)?.commands ?? 0);
  return unread.reduce((sum, commands) => sum + commands, element.getElementsByTagName("block").length);
}

/** Early callers gave the workspace first. */
function elementFirst(
  first: Element | Blockly.Workspace,
  second: Element | Blockly.Workspace,
): [Element, Blockly.WorkspaceSvg] {
  if (!(first instanceof Blockly.Workspace)) return [first, second as Blockly.WorkspaceSvg];
  console.warn("Xml.domToBlock takes the element first, then the workspace");
  return [second as Element, first as Blockly.WorkspaceSvg];
}

function domToBlockHeadless_(element: Element, workspace: Blockly.Workspace): BlockSvg {
  return building(() => buildBlocks(element, workspace as Blockly.WorkspaceSvg));
}

/** Makes a block and tells listeners once: of its new variables, then of the block. */
function domToBlock(first: Element | Blockly.Workspace, second: Element | Blockly.Workspace): BlockSvg {
  return makeTold(...elementFirst(first, second), false);
}

function makeTold(element: Element, workspace: Blockly.WorkspaceSvg, placed: boolean): BlockSvg {
  // New blocks must know which ids are taken.
  if (kit.Events.isEnabled()) {
    for (const block of [element, ...element.querySelectorAll("[id]")]) readBlock(workspace, block.id);
  }
  const map = mapOf(workspace);
  const { size } = map;
  kit.Events.disable();
  let block: BlockSvg;
  try {
    block = kit.Xml.domToBlockHeadless_(element, workspace);
    if (placed) placeBlock(block, element);
    drawBlocks(block);
  } finally {
    kit.Events.enable();
  }
  if (kit.Events.isEnabled()) {
    // There may be thousands, and blocks seldom bring new ones.
    const added = map.size > size ? map.getAllVariables().slice(size) : [];
    for (const variable of added) kit.Events.fire(new kit.Events.VarCreate(variable));
    kit.Events.fire(new kit.Events.BlockCreate(block));
  }
  return block;
}

/** A top block at its stored place. If it can't be made, what was to be in it goes too: nobody has heard of that. */
function domToWorkspaceBlock(element: Element, workspace: Blockly.Workspace): BlockSvg {
  const before = new Set(topsOf(workspace));
  try {
    return makeTold(element, workspace as Blockly.WorkspaceSvg, true);
  } catch (error) {
    kit.Events.disable();
    for (const block of topsOf(workspace)) if (!before.has(block)) block.dispose(false);
    kit.Events.enable();
    throw error;
  }
}

function placeBlock(block: BlockSvg, element: Element): void {
  const stored = { x: Number(element.getAttribute("x")) || 0, y: Number(element.getAttribute("y")) || 0 };
  const { x, y } = storedPlace(block.workspace, stored);
  block.translate(x, y);
}

/** Makes a free comment, or that of a block. */
function domToComment(element: Element, workspace: Blockly.Workspace, blockId?: string | null): CommentOfKit | null {
  const number = (name: string, fallback: number) => Number(element.getAttribute(name) ?? fallback) || fallback;
  const { x, y } = storedPlace(workspace, { x: number("x", 0), y: number("y", 0) });
  const [text, id] = [element.textContent ?? "", element.getAttribute("id") ?? undefined];
  const minimized = element.getAttribute("minimized") === "true";
  const [width, height] = [number("w", 200), number("h", 200)];
  if (blockId) {
    const block = workspace.getBlockById(blockId) as BlockSvg | null;
    block?.setCommentText(text, id, x, y, minimized);
    (block?.comment as CommentOfKit | null)?.setSize(width, height);
    return (block?.comment as CommentOfKit | null) ?? null;
  }
  const comment = new kit.WorkspaceComment(workspace as never, text, height, width, minimized, id);
  comment.moveTo(x, y);
  return comment as unknown as CommentOfKit;
}

/** Adds blocks, comments and variables to what the workspace holds; gives the ids of the new top blocks. */
function domToWorkspace(element: Element, workspace: Blockly.WorkspaceSvg): string[] {
  const ids: string[] = [];
  workspace.setResizesEnabled?.(false);
  try {
    asOneStep(() => {
      for (const child of element.children) {
        const name = child.localName.toLowerCase();
        if (name === "variables") readVariables(child, workspace);
        else if (name === "block" || name === "shadow") ids.push(makeTold(child, workspace, true).id);
        else if (name === "comment") domToComment(child, workspace);
      }
    });
  } finally {
    workspace.setResizesEnabled?.(true);
  }
  return ids;
}

/**
 * Shows another script text. Listeners hear nothing of it, since the project has not changed; only a palette
 * tells of its blocks. If the text cannot be shown, the workspace is empty afterwards, never half filled.
 */
function clearWorkspaceAndLoadFromXml(element: Element, workspace: Blockly.WorkspaceSvg): string[] {
  const quiet = !workspace.isFlyout;
  const culled = workspace as Blockly.WorkspaceSvg & Partial<CullingWorkspace>;
  if (quiet) kit.Events.disable();
  try {
    if (quiet && workspace.rendered) dropAllBlocks(workspace);
    workspace.clear();
    // A palette shows those of its code area.
    if (quiet) mapOf(workspace).forgetAll();
    forgetOrder(workspace);
    const count = quiet && culled.intersectionObserver ? countBlocks(element) : 0;
    if (count >= LARGE) culled.setOffscreenTopBlockCullingEnabled?.(true);
    culled.deferBlockRendering_ = count >= MANY;
    return kit.Xml.domToWorkspace(element, workspace);
  } catch (error) {
    workspace.clear();
    if (quiet) mapOf(workspace).forgetAll();
    throw error;
  } finally {
    if (quiet) kit.Events.enable();
    culled.deferBlockRendering_ = false;
    culled.renderVisibleTopBlocks?.();
    // Other variables and custom blocks have come, of which no event tells.
    (workspace.getToolbox?.() as Toolbox | null | undefined)?.requestRefresh();
  }
}

export const xml = {
  textToDom,
  scriptsToDom,
  domToText: writeXml,
  blockToDom,
  blockToDomWithXY,
  workspaceToDom,
  commentToDom,
  copyOf,
  domToComment,
  domToBlock,
  domToBlockHeadless_,
  domToWorkspace,
  clearWorkspaceAndLoadFromXml,
  domToWorkspaceBlock,
};

export function installXml(): void {
  kit.Xml = xml;
}
