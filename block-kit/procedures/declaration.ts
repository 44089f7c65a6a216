import * as Blockly from "blockly/core";
import type { BlockSvg } from "../blocks/block-svg.ts";
import { building } from "../blocks/build.ts";
import { Colours } from "../colours.ts";
import { kit } from "../kit.ts";
import { HEXAGONAL, ROUND, SQUARE } from "../render/outline.ts";
import { type ArgumentKind, escapeLabel } from "./code.ts";
import { type CustomBlock, customBlockMembers, restoreSlot, type SavedSlots } from "./custom-block.ts";

const EDITORS: Readonly<Record<ArgumentKind, string>> = {
  s: "argument_editor_string_number",
  n: "argument_editor_string_number",
  b: "argument_editor_boolean",
};

/** The block in the dialog. Each label and each argument is a part of it. */
export interface Declaration extends CustomBlock {
  /** Of every argument so far, by its id: what the texts do not say. */
  known_: Record<string, { kind: ArgumentKind; fallback: string }>;
  onChangeFn(): void;
  addPart_(text: string, kind?: ArgumentKind): void;
  indexOfPart_(field: Blockly.Field): number;
  movePart_(from: number, to: number): void;
  editPart_(index: number): void;
  tell_(): void;
}

/** The text field of a label, or that of the block that stands for an argument. */
function editorOf(input: Blockly.Input): Blockly.Field | null {
  const block = input.connection?.targetBlock();
  return block ? block.getField("TEXT") : (input.fieldRow[0] ?? null);
}

/** The block in the "Make a Block" dialog: every label and every argument's name is a text that can be edited. */
const procedures_declaration = {
  ...customBlockMembers,

  init(this: Declaration) {
    Object.assign(this, {
      procCode_: "",
      argumentIds_: [],
      displayNames_: [],
      argumentDefaults_: [],
      warp_: false,
      known_: {},
    });
    const { primary, secondary, tertiary, quaternary } = Colours.more;
    this.jsonInit({ category: "more", inputsInline: true, extensions: ["shape_statement"], outputShape: SQUARE });
    this.setColour(primary, secondary, tertiary, quaternary);
  },

  mutationToDom(this: Declaration, _generateIds?: boolean): Element {
    const mutation = customBlockMembers.mutationToDom.call(this);
    mutation.setAttribute("argumentnames", JSON.stringify(this.displayNames_));
    mutation.setAttribute("argumentdefaults", JSON.stringify(this.argumentDefaults_));
    return mutation;
  },

  addProcedureLabel_(this: Declaration, text: string) {
    this.appendDummyInput().appendField(new kit.FieldTextInputRemovable(text));
  },

  populateArgument_(
    this: Declaration,
    kind: ArgumentKind,
    index: number,
    slots: SavedSlots,
    id: string,
    input: Blockly.Input,
  ) {
    this.known_[id] ??= { kind, fallback: this.argumentDefaults_[index] ?? (kind === "b" ? "false" : "") };
    if (restoreSlot(input, slots[id])) return;
    const editor = building(() => this.workspace.newBlock(EDITORS[kind])) as BlockSvg;
    editor.setFieldValue(this.displayNames_[index] ?? "", "TEXT");
    editor.setShadow(true);
    editor.initSvg();
    editor.outputConnection.connect(input.connection!);
  },

  /** Brings code, names and ids up to date with the texts. */
  onChangeFn(this: Declaration) {
    const code: string[] = [];
    const ids: string[] = [];
    const names: string[] = [];
    const defaults: string[] = [];
    for (const input of this.inputList) {
      const text = editorOf(input)?.getText() ?? "";
      if (!input.connection) {
        code.push(escapeLabel(text));
        continue;
      }
      const { kind, fallback } = this.known_[input.name];
      code.push(`%${kind}`);
      ids.push(input.name);
      names.push(text);
      defaults.push(fallback);
    }
    this.procCode_ = code.join(" ");
    this.argumentIds_ = ids;
    this.displayNames_ = names;
    this.argumentDefaults_ = defaults;
  },

  /** Two labels beside each other stay two while the dialog is open, so nothing is built anew from the code. */
  addPart_(this: Declaration, text: string, kind?: ArgumentKind) {
    const last = this.inputList.length;
    const place = kit.Procedures.placeOfNewPart_(this);
    if (kind) this.addArgument_(kind, this.displayNames_.push(text) - 1, {});
    else this.addProcedureLabel_(text);
    this.movePart_(last, place);
  },

  addLabelExternal(this: Declaration) {
    this.addPart_(Blockly.Msg.PROCEDURE_DEFAULT_LABEL);
  },

  addBooleanExternal(this: Declaration) {
    this.addPart_(Blockly.Msg.PROCEDURE_DEFAULT_BOOLEAN_INPUT, "b");
  },

  addStringNumberExternal(this: Declaration) {
    this.addPart_(Blockly.Msg.PROCEDURE_DEFAULT_TEXT_INPUT, "s");
  },

  /** The label or argument to which a text belongs; -1 for that of another block. */
  indexOfPart_(this: Declaration, field: Blockly.Field): number {
    return this.inputList.findIndex((input) => editorOf(input) === field);
  },

  /** Puts a part into another place and opens its text. */
  movePart_(this: Declaration, from: number, to: number) {
    this.inputList.splice(to, 0, ...this.inputList.splice(from, 1));
    this.tell_();
    this.editPart_(to);
  },

  editPart_(this: Declaration, index: number) {
    const input = this.inputList[index];
    if (!input) return;
    this.render();
    editorOf(input)?.showEditor();
  },

  focusLastEditor_(this: Declaration) {
    this.editPart_(this.inputList.length - 1);
  },

  /** Takes away the label or argument to which a field belongs; the last part stays. */
  removeFieldCallback(this: Declaration, field: Blockly.Field) {
    const index = this.indexOfPart_(field);
    if (index < 0 || this.inputList.length === 1) return;
    kit.WidgetDiv.hide(true);
    const [input] = this.inputList.splice(index, 1);
    input.connection?.targetBlock()?.dispose(false);
    input.dispose();
    this.tell_();
  },

  /** Other parts, or in another order. */
  tell_(this: Declaration) {
    this.onChangeFn();
    this.queueRender();
    kit.Events.fire(new kit.Events.BlockChange(this, "mutation", null, "", this.procCode_));
  },
};

const argumentEditor = (outputShape: number, output: string) => ({
  init(this: BlockSvg) {
    const field = Colours.textField;
    this.jsonInit({
      message0: "%1",
      args0: [{ type: "field_input_removable", name: "TEXT", text: "" }],
      colour: field,
      colourSecondary: field,
      colourTertiary: field,
      colourQuaternary: field,
      output,
      outputShape,
    });
  },
});

export const declarationBlocks = {
  procedures_declaration,
  argument_editor_string_number: argumentEditor(ROUND, "String"),
  argument_editor_boolean: argumentEditor(HEXAGONAL, "Boolean"),
};
