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

interface Declaration extends CustomBlock {
  /** Of every argument so far, by its id: what the texts do not say. */
  known_: Record<string, { kind: ArgumentKind; fallback: string }>;
  onChangeFn(): void;
  focusLastEditor_(): void;
  addPart_(code: string, name?: string): void;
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

  addPart_(this: Declaration, code: string, name?: string) {
    this.onChangeFn();
    this.procCode_ = `${this.procCode_} ${code}`;
    if (name !== undefined) {
      this.argumentIds_.push(Blockly.utils.idGenerator.genUid());
      this.displayNames_.push(name);
    }
    this.updateDisplay_();
    this.onChangeFn();
    this.focusLastEditor_();
  },

  addLabelExternal(this: Declaration) {
    this.addPart_(Blockly.Msg.PROCEDURE_DEFAULT_LABEL);
  },

  addBooleanExternal(this: Declaration) {
    this.addPart_("%b", Blockly.Msg.PROCEDURE_DEFAULT_BOOLEAN_INPUT);
  },

  addStringNumberExternal(this: Declaration) {
    this.addPart_("%s", Blockly.Msg.PROCEDURE_DEFAULT_TEXT_INPUT);
  },

  focusLastEditor_(this: Declaration) {
    const last = this.inputList[this.inputList.length - 1];
    if (!last) return;
    this.render();
    editorOf(last)?.showEditor();
  },

  /** Takes away the label or argument to which a field belongs; the last part stays. */
  removeFieldCallback(this: Declaration, field: Blockly.Field) {
    const input = this.inputList.find((candidate) => editorOf(candidate) === field);
    if (!input || this.inputList.length === 1) return;
    kit.WidgetDiv.hide(true);
    input.connection?.targetBlock()?.dispose(false);
    const index = this.inputList.indexOf(input);
    this.inputList.splice(index, 1);
    input.dispose();
    this.onChangeFn();
    this.updateDisplay_();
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
