/*
 * Gathers the field components in one place and makes `BufferedInput` once, since a new component
 * type at each drawing would remount the field.
 */
import { BufferedInputHOC } from "./buffered-input-hoc.tsx";
import { Input } from "./input.tsx";

export { BufferedInputHOC } from "./buffered-input-hoc.tsx";
export { Input } from "./input.tsx";
export { Label } from "./label.tsx";
export { submitOpenFields, useOpenField } from "./open-fields.ts";

export const BufferedInput = BufferedInputHOC(Input);
