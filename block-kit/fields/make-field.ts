import * as Blockly from "blockly/core";
import type { BlockArgument } from "../blocks/json.ts";
import { kit } from "../kit.ts";
import { makeAngle } from "./field-angle.ts";
import type { MenuAction, MenuGenerator } from "./field-dropdown.ts";
import { makeMatrix } from "./field-matrix.ts";
import { makeNote } from "./field-note.ts";
import { numberLetters } from "./field-number.ts";

const { replaceMessageReferences } = Blockly.utils.parsing;
const text = (value: unknown) => replaceMessageReferences(String(value ?? ""));

/** How each argument type of a definition becomes a field. Classes are read from the facade at each call. */
const makers: Readonly<Record<string, (argument: BlockArgument) => Blockly.Field>> = {
  // A label with a name holds a stored value, such as the name of a custom block's argument.
  field_label: (a) => (a.name ? new Blockly.FieldLabelSerializable(text(a.text)) : new kit.FieldLabel(text(a.text))),
  field_label_serializable: (a) => new Blockly.FieldLabelSerializable(text(a.text)),
  field_image: (a) => {
    const flip = !!(a.flip_rtl ?? a.flipRtl);
    return new kit.FieldImage(text(a.src), Number(a.width), Number(a.height), text(a.alt), undefined, flip);
  },
  field_vertical_separator: () => new kit.FieldVerticalSeparator(),
  field_dropdown: (a) =>
    new kit.FieldDropdown(a.options as MenuGenerator, a.value as string | undefined, a.actions as MenuAction[]),
  field_input: (a) => new kit.FieldTextInput(text(a.text)),
  field_input_removable: (a) => new kit.FieldTextInputRemovable(text(a.text)),
  field_number: (a) => new kit.FieldNumber(String(a.value ?? ""), numberLetters(a)),
  field_angle: (a) => makeAngle(a.value),
  field_note: (a) => makeNote(a.value),
  field_colour_slider: (a) => new kit.FieldColourSlider(a.colour as string | undefined),
  field_matrix: (a) => makeMatrix(a.matrix ?? a.value),
  field_variable: (a) => new kit.FieldVariable(String(a.variableType ?? "")),
  field_variable_getter: (a) => new kit.FieldVariableGetter(String(a.variableType ?? "")),
};

/** The field of an argument; null for a type that nobody has defined. */
export function makeField(argument: BlockArgument): Blockly.Field | null {
  const make = makers[argument.type];
  if (make) return make(argument);
  const registered = Blockly.registry.getClass(Blockly.registry.Type.FIELD, argument.type, false);
  return registered ? Blockly.fieldRegistry.fromJson(argument as { type: string }) : null;
}
