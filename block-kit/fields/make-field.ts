import * as Blockly from "blockly/core";
import type { BlockArgument } from "../blocks/json.ts";
import { kit } from "../kit.ts";
import type { MenuGenerator } from "./field-dropdown.ts";
import { makeNumber } from "./field-number.ts";
import { makeVariable } from "./field-variable.ts";

const { replaceMessageReferences } = Blockly.utils.parsing;
const text = (value: unknown) => replaceMessageReferences(String(value ?? ""));

/** How each argument type of a definition becomes a field. Classes are read from the facade at each call. */
const makers: Readonly<Record<string, (argument: BlockArgument) => Blockly.Field>> = {
  field_label: (a) => new kit.FieldLabel(text(a.text)),
  field_image: (a) =>
    new kit.FieldImage(
      text(a.src),
      Number(a.width),
      Number(a.height),
      text(a.alt),
      undefined,
      !!(a.flip_rtl ?? a.flipRtl),
    ),
  field_dropdown: (a) => new kit.FieldDropdown(a.options as MenuGenerator, a.value as string | undefined),
  field_input: (a) => new kit.FieldTextInput(text(a.text)),
  field_number: (a) => makeNumber(a),
  field_angle: (a) => makeNumber(a),
  field_note: (a) => makeNumber(a),
  field_colour_slider: () => new kit.FieldTextInput("#000000"),
  field_variable: (a) => makeVariable(a.variableType),
  field_variable_getter: (a) => new kit.FieldVariableGetter(String(a.variableType ?? "")),
};

/** The field of an argument; null for a type that nobody has defined. */
export function makeField(argument: BlockArgument): Blockly.Field | null {
  const make = makers[argument.type];
  if (make) return make(argument);
  const registered = Blockly.registry.getClass(Blockly.registry.Type.FIELD, argument.type, false);
  return registered ? Blockly.fieldRegistry.fromJson(argument as { type: string }) : null;
}
