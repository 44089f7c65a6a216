import * as Blockly from "blockly/core";
import type { BlockSvg } from "../blocks/block-svg.ts";
import { isBuilding } from "../blocks/build.ts";
import type { KitConnection } from "../blocks/connection.ts";
import { kit } from "../kit.ts";
import { element } from "../xml-element.ts";
import { type ArgumentKind, parseCode, parseList } from "./code.ts";

/** What a slot held before the block was built anew. */
export interface SavedSlot {
  block: BlockSvg | null;
  shadow: Element | null;
}
export type SavedSlots = Record<string, SavedSlot | undefined>;

/** The members that calls, prototypes and declarations of custom blocks share. */
export interface CustomBlock extends BlockSvg {
  procCode_: string;
  argumentIds_: string[];
  displayNames_: string[];
  argumentDefaults_: string[];
  warp_: boolean;
  isReporter_: boolean;
  getProcCode(): string;
  createAllInputs_(slots: SavedSlots): void;
  populateArgument_(kind: ArgumentKind, index: number, slots: SavedSlots, id: string, input: Blockly.Input): void;
  addProcedureLabel_(text: string): void;
  addArgument_(kind: ArgumentKind, index: number, slots: SavedSlots): void;
  updateDisplay_(): void;
  removeFieldCallback?(field: Blockly.Field): void;
}

/** Takes the contents out of all slots, quietly, so that the slots can be made anew. */
function saveSlots(block: CustomBlock): SavedSlots {
  const slots: SavedSlots = {};
  for (const input of block.inputList) {
    const connection = input.connection as KitConnection | null;
    if (!connection) continue;
    const shadow = connection.coveredShadow;
    const inside = connection.targetBlock() as BlockSvg | null;
    if (inside) connection.part();
    connection.coveredShadow = null;
    slots[input.name] = { block: inside, shadow };
  }
  return slots;
}

/** Shadows of slots that are gone: should the slot come back, by undo too, it holds the same one. */
const removedShadows = new Map<string, Element>();
const slotKey = (block: Blockly.Block, inputName: string) => `${block.id} ${inputName}`;

/** Blocks whose slot is gone stay in the workspace; everybody hears that they now stand free. */
function releaseLeftovers(parent: CustomBlock, slots: SavedSlots): void {
  for (const [inputName, slot] of Object.entries(slots)) {
    const block = slot?.block;
    if (!block || block.getParent()) continue;
    if (slot.shadow) removedShadows.set(slotKey(parent, inputName), slot.shadow);
    if (block.isShadow()) {
      removedShadows.set(slotKey(parent, inputName), kit.Xml.blockToDom(block));
      block.dispose(false);
      continue;
    }
    const move = new kit.Events.BlockMove(block);
    Object.assign(move, { oldParentId: parent.id, oldInputName: inputName, oldCoordinate: undefined });
    move.recordNew();
    kit.Events.fire(move);
  }
}

export const customBlockMembers = {
  getProcCode(this: CustomBlock): string {
    return this.procCode_;
  },

  getWarp(this: CustomBlock): boolean {
    return this.warp_;
  },

  setWarp(this: CustomBlock, warp: boolean): void {
    this.warp_ = warp;
  },

  /** Reads what the block is, then builds its labels and slots. */
  domToMutation(this: CustomBlock, mutation: Element): void {
    this.storedMutation_ = mutation;
    this.procCode_ = mutation.getAttribute("proccode") ?? "";
    this.argumentIds_ = parseList(mutation.getAttribute("argumentids"));
    this.displayNames_ = parseList(mutation.getAttribute("argumentnames"));
    this.argumentDefaults_ = parseList(mutation.getAttribute("argumentdefaults"));
    this.warp_ = mutation.getAttribute("warp") === "true";
    this.isReporter_ = mutation.getAttribute("isreporter") === "true";
    this.updateDisplay_();
  },

  /** All stored attributes come back, the known ones as they stand now. */
  mutationToDom(this: CustomBlock): Element {
    const mutation = element("mutation");
    for (const { name, value } of this.storedMutation_?.attributes ?? []) {
      if (!name.startsWith("xmlns")) mutation.setAttribute(name, value);
    }
    mutation.setAttribute("proccode", this.procCode_);
    mutation.setAttribute("argumentids", JSON.stringify(this.argumentIds_));
    mutation.setAttribute("warp", String(this.warp_));
    return mutation;
  },

  updateDisplay_(this: CustomBlock): void {
    const slots = saveSlots(this);
    for (const input of [...this.inputList]) this.removeInput(input.name, true);
    this.inputList.length = 0;
    this.createAllInputs_(slots);
    releaseLeftovers(this, slots);
    this.queueRender();
  },

  /** Builds labels and slots from the code as it stands at this moment. */
  createAllInputs_(this: CustomBlock, slots: SavedSlots): void {
    let index = 0;
    for (const part of parseCode(this.procCode_)) {
      if ("label" in part) {
        this.addProcedureLabel_(part.label);
        continue;
      }
      this.addArgument_(part.argument, index++, slots);
    }
  },

  addArgument_(this: CustomBlock, kind: ArgumentKind, index: number, slots: SavedSlots): void {
    const id = (this.argumentIds_[index] ??= Blockly.utils.idGenerator.genUid());
    const input = this.appendValueInput(id);
    if (kind === "b") input.setCheck("Boolean");
    this.populateArgument_(kind, index, slots, id, input);
  },

  addProcedureLabel_(this: CustomBlock, text: string): void {
    this.appendDummyInput().appendField(text);
  },
};

/** Puts back what the slot held; false when it held nothing that fits. */
export function restoreSlot(input: Blockly.Input, saved: SavedSlot | undefined): boolean {
  const connection = input.connection as KitConnection;
  const output = saved?.block?.outputConnection as KitConnection | undefined;
  if (saved?.shadow) connection.coveredShadow = saved.shadow;
  if (!output || !connection.checkType_(output)) return false;
  connection.join(output);
  return true;
}

/** Makes a shadow in a slot. While blocks are read from XML, their slots bring their own. */
export function fillWithShadow(input: Blockly.Input, type: string, field: string, value: string): void {
  if (isBuilding()) return;
  const parent = input.getSourceBlock();
  const known = removedShadows.get(slotKey(parent, input.name));
  const shadow = known?.getAttribute("type") === type ? known : element("shadow", { type });
  if (shadow !== known) {
    const fieldXml = element("field", { name: field });
    fieldXml.textContent = value;
    shadow.append(fieldXml);
  }
  const block = kit.Xml.domToBlock(shadow, parent.workspace);
  block.outputConnection.connect(input.connection!);
}
