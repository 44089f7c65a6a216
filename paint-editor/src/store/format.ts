/*
 * Holds the format of the drawing, set directly or carried along by undo and redo.
 */
import { action, slice } from "#widgets/slice.ts";
import { refuse } from "../log.ts";
import { type Format, Formats } from "./enums.ts";
import { redo, undo } from "./undo.ts";

export const changeFormat = action("zorbel-paint/formats/CHANGE_FORMAT", (format: Format) => ({ format }));

function keepFormat(state: Format | null, { format }: { format: Format | null }): Format | null {
  // An undo or redo may bring null, which leaves the format as it was.
  if (!format) return state;
  // Own keys only, so inherited names like "toString" are refused.
  return Object.hasOwn(Formats, format) ? format : refuse(state, `Format does not exist: ${format}`);
}

/** Null until the first picture is loaded. */
export const formatReducer = slice<Format | null>(null)
  .on(changeFormat, keepFormat)
  .on(undo, keepFormat)
  .on(redo, keepFormat);
