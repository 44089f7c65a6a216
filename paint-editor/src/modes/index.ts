/*
 * Sorts the tool modes into one list for vector costumes and one for bitmap costumes, and hands
 * out the list that fits a format. ToolRunner searches such a list by mode name, so the order of
 * the rows does not matter as long as no name occurs twice in it.
 */
import { type Format, isBitmap, isVector } from "../store/enums.ts";
import { BitSelectMode } from "./bit-select-mode.ts";
import { BitBrushMode, BitEraserMode, BitFillMode, BitLineMode, BitOvalMode, BitRectMode } from "./bitmap-modes.ts";
import { BrushMode } from "./brush-mode.ts";
import { EraserMode } from "./eraser-mode.ts";
import { FillMode } from "./fill-mode.ts";
import { LineMode } from "./line-mode.ts";
import { ReshapeMode } from "./reshape-mode.ts";
import { SelectMode } from "./select-mode.ts";
import { shapeModes } from "./shape-modes.ts";
import { BitTextMode, TextMode } from "./text-mode.ts";
import type { ToolMode } from "./tool-mode.ts";

/** The tools of vector costumes. A tool whose mode is not here does not work yet. */
const vectorModes: readonly ToolMode[] = [
  SelectMode,
  ReshapeMode,
  BrushMode,
  EraserMode,
  FillMode,
  TextMode,
  LineMode,
  ...shapeModes,
];
/** The tools of bitmap costumes. */
const bitmapModes: readonly ToolMode[] = [
  BitBrushMode,
  BitLineMode,
  BitOvalMode,
  BitRectMode,
  BitTextMode,
  BitFillMode,
  BitEraserMode,
  BitSelectMode,
];

export function modesForFormat(format: Format | null): readonly ToolMode[] {
  if (isVector(format)) return vectorModes;
  // A format that is neither gets an empty list. ToolRunner finds no mode in that, so it stops the
  // running tool and starts none.
  return isBitmap(format) ? bitmapModes : [];
}
