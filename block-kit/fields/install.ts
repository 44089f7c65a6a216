/*
 * Puts the field classes and fieldKind on the shared kit object. Code such as makeField and
 * fieldKind reads the classes from there at each call, so installFields has to run before any of
 * them is used.
 */
import * as Blockly from "blockly/core";
import { kit } from "../kit.ts";
import type { FieldWithWidths } from "../render/text-width.ts";
import { FieldAngle } from "./field-angle.ts";
import { installFieldBase } from "./field-base.ts";
import { FieldColourSlider } from "./field-colour-slider.ts";
import { FieldDropdown } from "./field-dropdown.ts";
import { FieldMatrix } from "./field-matrix.ts";
import { FieldNote } from "./field-note.ts";
import { FieldNumber } from "./field-number.ts";
import { FieldTextInput } from "./field-text-input.ts";
import { FieldTextInputRemovable } from "./field-text-input-removable.ts";
import { FieldVariable, FieldVariableGetter } from "./field-variable.ts";
import { FieldVerticalSeparator } from "./field-vertical-separator.ts";
import { fieldKind } from "./kinds.ts";

declare module "../kit.ts" {
  interface Kit {
    Field: FieldWithWidths;
    FieldLabel: typeof Blockly.FieldLabel;
    FieldImage: typeof Blockly.FieldImage;
    /**
     * An empty subclass made below: a class of its own, which fieldKind still calls "text", as it
     * goes by instanceof.
     */
    FieldTextInputRepeatable: typeof FieldTextInput;
    fieldKind: typeof fieldKind;
  }
}

export function installFields(): void {
  installFieldBase();
  // Each run makes a new FieldTextInputRepeatable, and fields made from an earlier one would not
  // be instances of it.
  Object.assign(kit, {
    Field: Blockly.Field,
    FieldLabel: Blockly.FieldLabel,
    FieldImage: Blockly.FieldImage,
    FieldAngle,
    FieldColourSlider,
    FieldDropdown,
    FieldMatrix,
    FieldNote,
    FieldNumber,
    FieldTextInput,
    FieldTextInputRemovable,
    FieldTextInputRepeatable: class FieldTextInputRepeatable extends FieldTextInput {},
    FieldVariable,
    FieldVariableGetter,
    FieldVerticalSeparator,
    fieldKind,
  });
}
