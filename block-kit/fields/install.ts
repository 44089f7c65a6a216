import * as Blockly from "blockly/core";
import { kit } from "../kit.ts";
import { installFieldBase } from "./field-base.ts";
import { FieldDropdown } from "./field-dropdown.ts";
import { FieldNumber } from "./field-number.ts";
import { FieldTextInput } from "./field-text-input.ts";
import { FieldVariable, FieldVariableGetter } from "./field-variable.ts";

declare module "../kit.ts" {
  interface Kit {
    Field: typeof Blockly.Field;
    FieldLabel: typeof Blockly.FieldLabel;
    FieldImage: typeof Blockly.FieldImage;
  }
}

export function installFields(): void {
  installFieldBase();
  kit.Field = Blockly.Field;
  kit.FieldLabel = Blockly.FieldLabel;
  kit.FieldImage = Blockly.FieldImage;
  kit.FieldTextInput = FieldTextInput;
  kit.FieldNumber = FieldNumber;
  kit.FieldDropdown = FieldDropdown;
  kit.FieldVariable = FieldVariable;
  kit.FieldVariableGetter = FieldVariableGetter;
}
