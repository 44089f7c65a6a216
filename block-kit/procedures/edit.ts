import * as Blockly from "blockly/core";
import type { BlockSvg } from "../blocks/block-svg.ts";
import { settleComments } from "../comments/block-comment.ts";
import { kit } from "../kit.ts";
import type { ContextMenuItem } from "../menus/context-menu.ts";
import { asOneStep } from "../one-step.ts";
import { element } from "../xml-element.ts";
import type { CustomBlock } from "./custom-block.ts";
import type { Declaration } from "./declaration.ts";
import { definitionXml } from "./definitions.ts";

declare module "../kit.ts" {
  interface Kit {
    Procedures: typeof procedures;
  }
}

type EditorCallback = (mutation?: Element | null) => void;
type KitWorkspace = Blockly.WorkspaceSvg & { procedureReturnsEnabled_?: boolean };

const ofType = (workspace: Blockly.Workspace, type: string) =>
  workspace.getBlocksByType(type, false) as unknown as CustomBlock[];

/** The head of the definition that runs for a call; of several that are alike, the oldest. */
const prototypeFor = (workspace: Blockly.Workspace, code: string): CustomBlock | undefined =>
  ofType(workspace, "procedures_prototype").find((found) => found.getProcCode() === code);

/** The head of the definition to which a call, a prototype or a definition hat belongs. */
function prototypeOf(block: BlockSvg): CustomBlock | null {
  if (block.type === "procedures_prototype") return block as CustomBlock;
  if (block.type === "procedures_definition") return (block.getInputTargetBlock("custom_block") as CustomBlock) ?? null;
  const code = (block as CustomBlock).getProcCode?.();
  const workspace = block.workspace.targetWorkspace ?? block.workspace;
  return prototypeFor(workspace, code) ?? null;
}

/** Gives a block another mutation and tells of it. */
function changeMutation(block: CustomBlock, mutation: Element): void {
  const before = kit.Xml.domToText(block.mutationToDom!());
  block.domToMutation!(mutation);
  const after = kit.Xml.domToText(block.mutationToDom!());
  if (before !== after) kit.Events.fire(new kit.Events.BlockChange(block, "mutation", null, before, after));
}

/** The arguments in the body of a definition follow their new names. */
function renameArguments(prototype: CustomBlock, before: ReadonlyMap<string, string>): void {
  const body = prototype.getRootBlock().getDescendants(false);
  for (const [index, id] of prototype.argumentIds_.entries()) {
    const [old, now] = [before.get(id), prototype.displayNames_[index]];
    if (old === undefined || old === now) continue;
    for (const block of body) {
      const field = block.type.startsWith("argument_reporter_") && !block.isShadow() ? block.getField("VALUE") : null;
      if (field?.getValue() === old) field.setValue(now);
    }
  }
}

/** What custom blocks were changed to, by the code that they had. */
const changes = new Map<string, Element>();

function changeCall(call: CustomBlock, mutation: Element): void {
  const own = call.mutationToDom!();
  for (const name of ["proccode", "argumentids", "warp"]) own.setAttribute(name, mutation.getAttribute(name) ?? "");
  changeMutation(call, own);
}

/** Calls that were copied before their custom block was changed run it as well. */
export function followChanges(script: BlockSvg): void {
  if (changes.size === 0) return;
  const isDefined = (code: string) => prototypeFor(script.workspace, code) !== undefined;
  for (const call of script.getDescendants(false) as CustomBlock[]) {
    if (call.type !== "procedures_call" || isDefined(call.getProcCode())) continue;
    let change = changes.get(call.getProcCode());
    const codeNow = () => change?.getAttribute("proccode") ?? "";
    while (change && !isDefined(codeNow())) change = changes.get(codeNow());
    if (change) changeCall(call, change);
  }
}

/** The head of the definition that is open in the dialog. */
let inDialog: string | null = null;

export const editedPrototype = (workspace: Blockly.Workspace): string | null =>
  inDialog !== null && workspace.getBlockById(inDialog) ? inDialog : null;

/** Opens the dialog for a custom block; its definition and the calls that run it follow the result. */
function editProcedure(block: BlockSvg): void {
  const opened = prototypeOf(block);
  if (!opened) return;
  inDialog = opened.id;
  kit.Procedures.externalProcedureDefCallback?.(opened.mutationToDom!(), (mutation) => {
    inDialog = null;
    // Meanwhile the code area may have been made anew, or an agent has put a new script in the place of this one.
    const workspace = kit.getCodeWorkspace();
    const prototype = workspace?.getBlockById(opened.id) as CustomBlock | null | undefined;
    if (!mutation || !workspace || prototype?.type !== opened.type) return;
    asOneStep(() => {
      const code = prototype.getProcCode();
      // Whoever has copied a definition to change it means the copy alone.
      const isUsed = prototypeFor(workspace, code) === prototype;
      const names = new Map(prototype.argumentIds_.map((id, i) => [id, prototype.displayNames_[i]]));
      changeMutation(prototype, mutation);
      renameArguments(prototype, names);
      if (!isUsed) return;
      // What it is called now leads nowhere else.
      changes.set(code, mutation).delete(prototype.getProcCode());
      for (const call of ofType(workspace, "procedures_call")) {
        if (call.getProcCode() === code) changeCall(call, mutation);
      }
    });
  });
}

/** Space around blocks that are put beside others, in workspace units. */
const MARGIN = 40;

/** Makes a call a reporter or a command: the same block with what it holds, where it stood or beside its script. */
function changeShape(call: CustomBlock, reporter: boolean): void {
  const { workspace } = call;
  const place = call.getRelativeToSurfaceXY();
  if (call.getParent() ?? call.getNextBlock()) {
    const script = call.getRootBlock().getBoundingRectangle();
    place.x = workspace.RTL ? script.left - MARGIN : script.right + MARGIN;
  }
  asOneStep(() => {
    // Only free blocks have a place in their XML.
    call.unplug(true);
    const xml = kit.Xml.blockToDomWithXY(call);
    const mutation = xml.querySelector(":scope > mutation");
    if (reporter) mutation?.setAttribute("isreporter", "true");
    else mutation?.removeAttribute("isreporter");
    call.dispose(false);
    const changed = kit.Xml.domToWorkspaceBlock(xml, workspace);
    // Its comment goes along.
    settleComments(changed);
    const now = changed.getRelativeToSurfaceXY();
    changed.moveBy(place.x - now.x, place.y - now.y);
  });
}

/** What the menus of calls and definitions offer beside the usual. */
export function procedureMenu(this: BlockSvg, items: ContextMenuItem[]): void {
  if (prototypeOf(this)) items.push({ text: Blockly.Msg.EDIT_PROCEDURE, callback: () => editProcedure(this) });
  if (this.type !== "procedures_call" || this.isInFlyout) return;
  if (!(this.workspace as KitWorkspace).procedureReturnsEnabled_) return;
  const reporter = !this.outputConnection;
  items.push({
    text: reporter ? Blockly.Msg.PROCEDURES_TO_REPORTER : Blockly.Msg.PROCEDURES_TO_STATEMENT,
    callback: () => changeShape(this as CustomBlock, reporter),
  });
}

export const procedures = {
  /** Set by the blocks container: opens the dialog and calls back with the new mutation, or with nothing. */
  externalProcedureDefCallback: undefined as ((mutation: Element, callback: EditorCallback) => void) | undefined,

  /** "Make a Block": asks, then puts the new definition into view. */
  createProcedureDefCallback_(workspace: Blockly.WorkspaceSvg): void {
    const blank = element("mutation", {
      proccode: Blockly.Msg.PROCEDURE_DEFAULT_NAME,
      argumentids: "[]",
      argumentnames: "[]",
      argumentdefaults: "[]",
      warp: "false",
    });
    kit.Procedures.externalProcedureDefCallback?.(blank, (mutation) => {
      if (mutation) asOneStep(() => addDefinition(workspace, mutation));
    });
  },

  editProcedureCallback_: editProcedure,

  /** Where the next label or argument of the block in the dialog goes. */
  placeOfNewPart_: (block: Declaration): number => block.inputList.length,
};

/** Puts the definition beside what stands at the upper edge of the view, or where there is no room below all. */
function addDefinition(workspace: Blockly.WorkspaceSvg, mutation: Element): void {
  const { Rect } = Blockly.utils;
  const { left, top, width, height: room } = workspace.getMetricsManager().getViewMetrics(true);
  const definition = kit.Xml.domToWorkspaceBlock(definitionXml(mutation), workspace);
  const { width: own, height } = definition.getHeightWidth();
  const side = workspace.RTL ? -1 : 1;
  const start = workspace.RTL ? left + width : left;
  const others = workspace.getTopBlocks(false).filter((block) => block !== definition);
  const taken = others.map((block) => block.getBoundingRectangle());
  const places = [start, ...taken.map((box) => (workspace.RTL ? box.left : box.right))].map((x) => x + side * MARGIN);
  const free = places.find((x) => {
    const [from, to] = side > 0 ? [x, x + own] : [x - own, x];
    const box = new Rect(top, top + 2 * MARGIN + height, from, to);
    return from >= left && to <= left + width && !taken.some((other) => other.intersects(box));
  });
  const now = definition.getRelativeToSurfaceXY();
  if (free !== undefined) {
    definition.moveBy(free - now.x, top + MARGIN - now.y);
    return;
  }
  const y = Math.max(top, ...taken.map(({ bottom }) => bottom)) + MARGIN;
  definition.moveBy(places[0] - now.x, y - now.y);
  if (y + height + MARGIN <= top + room) return;
  // Only down: sideways it begins in view already, and the next one shall begin at the same edge.
  const { scrollX } = workspace;
  workspace.centerOnBlock(definition.id);
  workspace.scroll(scrollX, workspace.scrollY);
}
