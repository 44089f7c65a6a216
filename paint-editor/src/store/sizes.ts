/*
 * Holds the sizes, radii and smoothing of the tools. An action's value is turned into a number and
 * clamped to the range its slice gives, while a value that is not numeric is refused and the old
 * one stays. `keepField` serves slices that hold a record, `keepNumber` those that hold a bare
 * number. The bitmap brush size also follows the selection.
 */
import { action, slice } from "#widgets/slice.ts";
import { readSelectionStyles } from "../colors/read-selection-styles.ts";
import { refuse } from "../log.ts";
import { clamp, isNumeric, keepNumber } from "./numbers.ts";
import { changeSelectedItems } from "./selection.ts";

export const changeBrushSize = action("zorbel-paint/brush-mode/CHANGE_BRUSH_SIZE", (brushSize: number) => ({
  brushSize,
}));
/**
 * The payload field is `brushSize` for the eraser too, because `keepField` uses one name for both
 * the action and the record.
 */
export const changeEraserSize = action("zorbel-paint/eraser-mode/CHANGE_ERASER_SIZE", (brushSize: number) => ({
  brushSize,
}));
/** Serves the bitmap brush, the line and the outlines of bitmap shapes. */
export const changeBitBrushSize = action("zorbel-paint/brush-mode/CHANGE_BIT_BRUSH_SIZE", (brushSize: number) => ({
  brushSize,
}));
export const changeBitEraserSize = action("zorbel-paint/eraser-mode/CHANGE_BIT_ERASER_SIZE", (eraserSize: number) => ({
  eraserSize,
}));
export const changeRoundedRectRadius = action(
  "zorbel-paint/rounded-rect-mode/CHANGE_ROUNDED_RECT_RADIUS",
  (cornerRadius: number) => ({ cornerRadius }),
);
export const changeG2CornerRadius = action(
  "zorbel-paint/g2-curvature-mode/CHANGE_G2_CORNER_RADIUS",
  (cornerRadius: number) => ({ cornerRadius }),
);
export const changeG2Smoothing = action("zorbel-paint/g2-curvature-mode/CHANGE_G2_SMOOTHING", (smoothing: number) => ({
  smoothing,
}));

/** The handler of a slice that holds a record of numbers: the field `field` follows the action's field of that name. */
const keepField =
  <Field extends string>(field: Field, name: string, min: number, max?: number) =>
  <State extends { [Key in Field]: number }>(state: State, sent: { [Key in Field]: number }): State =>
    isNumeric(sent[field])
      ? { ...state, [field]: clamp(sent[field], min, max) }
      : refuse(state, `Invalid ${name}: ${String(sent[field])}`);

/**
 * With a minimum of 1, a size of 0 becomes 1, and so does null, which counts as 0.
 */
export const brushModeReducer = slice({ brushSize: 10 }).on(changeBrushSize, keepField("brushSize", "brush size", 1));
export const eraserModeReducer = slice({ brushSize: 40 }).on(changeEraserSize, keepField("brushSize", "brush size", 1));
export const bitEraserSizeReducer = slice(40).on(changeBitEraserSize, keepNumber("eraserSize", "eraser size", 1));
/**
 * Zero is allowed here, and -5 becomes 0.
 */
export const roundedRectModeReducer = slice({ cornerRadius: 20 }).on(
  changeRoundedRectRadius,
  keepField("cornerRadius", "corner radius", 0),
);
/**
 * Both handlers copy the record, so a change of smoothing keeps the radius. Smoothing stays within
 * 0 to 1; the radius has no upper limit.
 */
export const g2CurvatureModeReducer = slice({ cornerRadius: 20, smoothing: 0.75 })
  .on(changeG2CornerRadius, keepField("cornerRadius", "corner radius", 0))
  .on(changeG2Smoothing, keepField("smoothing", "smoothing", 0, 1));

/**
 * A bitmap selection hands its outline thickness to the brush. A thickness of 0 or none keeps the
 * size, as does a selection sent without `bitmapMode`.
 */
export const bitBrushSizeReducer = slice(10)
  .on(changeBitBrushSize, keepNumber("brushSize", "brush size", 1))
  .on(changeSelectedItems, (state, { selectedItems, bitmapMode }) =>
    bitmapMode ? readSelectionStyles(selectedItems, true).thickness || state : state,
  );
