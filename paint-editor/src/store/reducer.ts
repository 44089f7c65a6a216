/*
 * Joins the slices of the paint editor into one state object. An action is offered to every slice,
 * and each sees only its own part, so one action can change several: `undo` moves the pointer in
 * `undo` and sets `format`, and `changeSelectedItems` reaches both `selectedItems` and
 * `bitBrushSize`. When no slice returns a new value, the state object itself stays the same, and
 * nothing counts as changed.
 */
import { combineReducers } from "redux";
import { layoutReducer, modalsReducer, themeReducer } from "./appearance.ts";
import { clipboardReducer } from "./clipboard.ts";
import { colorReducer, fillBitmapShapesReducer, fillModeReducer } from "./colors.ts";
import { cursorReducer } from "./cursor.ts";
import { customFontsReducer, fontReducer } from "./fonts.ts";
import { formatReducer } from "./format.ts";
import { modeReducer } from "./modes.ts";
import { hoveredItemIdReducer, selectedItemsReducer, textEditTargetReducer } from "./selection.ts";
import {
  bitBrushSizeReducer,
  bitEraserSizeReducer,
  brushModeReducer,
  eraserModeReducer,
  g2CurvatureModeReducer,
  roundedRectModeReducer,
} from "./sizes.ts";
import { undoReducer } from "./undo.ts";
import { viewBoundsReducer, zoomLevelsReducer } from "./view.ts";

/**
 * The part `zorbelPaint` of the editor's store. It holds live drawing items and tools, so nothing may freeze or store it.
 * Loading this file does not load the vector library.
 */
export const ZorbelPaintReducer = combineReducers({
  mode: modeReducer,
  bitBrushSize: bitBrushSizeReducer,
  bitEraserSize: bitEraserSizeReducer,
  brushMode: brushModeReducer,
  roundedRectMode: roundedRectModeReducer,
  g2CurvatureMode: g2CurvatureModeReducer,
  color: colorReducer,
  clipboard: clipboardReducer,
  cursor: cursorReducer,
  customFonts: customFontsReducer,
  eraserMode: eraserModeReducer,
  fillBitmapShapes: fillBitmapShapesReducer,
  fillMode: fillModeReducer,
  font: fontReducer,
  format: formatReducer,
  hoveredItemId: hoveredItemIdReducer,
  layout: layoutReducer,
  modals: modalsReducer,
  selectedItems: selectedItemsReducer,
  textEditTarget: textEditTargetReducer,
  theme: themeReducer,
  undo: undoReducer,
  viewBounds: viewBoundsReducer,
  zoomLevels: zoomLevelsReducer,
});

/**
 * Derived from the reducer, so a slice added above shows up here under its key.
 */
export type PaintState = ReturnType<typeof ZorbelPaintReducer>;
/**
 * The reducer's second parameter.
 */
export type PaintAction = Parameters<typeof ZorbelPaintReducer>[1];
