import type * as Blockly from "blockly/core";
import { kit } from "../kit.ts";

export type FieldKind =
  | "variable"
  | "variable-name"
  | "dropdown"
  | "angle"
  | "note"
  | "number"
  | "text"
  | "colour"
  | "matrix"
  | "image"
  | "separator"
  | "label"
  | "other";

/** A readable name for the kind of a field, since the names of classes are shortened when the program is built. */
export function fieldKind(field: Blockly.Field): FieldKind {
  // Subclasses come before the classes that they extend.
  const kinds: [FieldKind, abstract new (...args: never[]) => unknown][] = [
    ["variable", kit.FieldVariable],
    ["variable-name", kit.FieldVariableGetter],
    ["dropdown", kit.FieldDropdown],
    ["angle", kit.FieldAngle],
    ["note", kit.FieldNote],
    ["number", kit.FieldNumber],
    ["text", kit.FieldTextInput],
    ["colour", kit.FieldColourSlider],
    ["matrix", kit.FieldMatrix],
    ["image", kit.FieldImage],
    ["separator", kit.FieldVerticalSeparator],
    ["label", kit.FieldLabel],
  ];
  return kinds.find(([, type]) => field instanceof type)?.[0] ?? "other";
}
