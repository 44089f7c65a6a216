import { refuse } from "../log.ts";

/** Stands where the selected items do not share one colour. Add-ons compare with this text. */
export const MIXED = "zorbel-paint/style-path/mixed";

/** A CSS colour, none, or `MIXED`. */
export type ColorValue = string | null;

/** For texts: one without any colour could not be clicked. */
export const NO_TEXT_COLOR = "rgba(0,0,0,0)";

/** Colours that come by an action are hexadecimal. */
export const checkColorValue = (value: unknown): value is ColorValue =>
  value === null ||
  value === MIXED ||
  (typeof value === "string" && /^#[0-9a-f]{3,8}$/i.test(value)) ||
  refuse(false, `Invalid hex color code: ${value}`);
