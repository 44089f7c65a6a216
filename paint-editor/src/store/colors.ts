/*
 * Keeps the colours, the stroke width and the gradient choice of the paint tools, together with
 * the state of the eye dropper. Changes come from two sides: from actions that carry a chosen
 * value, and from changeSelectedItems, with which a new selection can replace what was set. The
 * reducers share no state, so an action that concerns several of them is handled in each: a stroke
 * width of 0, for example, changes both the width and the stroke colours.
 */
import { combineReducers } from "redux";
import { action, slice } from "#widgets/slice.ts";
import { buildColorStyleReducer } from "../colors/color-style-reducer.ts";
import type { ColorValue } from "../colors/color-value.ts";
import { readSelectionStyles } from "../colors/read-selection-styles.ts";
import { refuse } from "../log.ts";
import { type GradientType, GradientTypes } from "./enums.ts";
import { clamp, isNumeric, keepNumber } from "./numbers.ts";
import { changeSelectedItems } from "./selection.ts";

export const changeFillColor = action("zorbel-paint/fill-style/CHANGE_FILL_COLOR", (color: ColorValue) => ({ color }));
export const changeFillColor2 = action("zorbel-paint/fill-style/CHANGE_FILL_COLOR_2", (color: ColorValue) => ({
  color,
}));
/**
 * Two reducers answer this: the one for the fill style and fillModeReducer, which also adjusts the
 * colour index. The stroke's counterpart reaches the stroke style alone.
 */
export const changeFillGradientType = action(
  "zorbel-paint/fill-style/CHANGE_FILL_GRADIENT_TYPE",
  (gradientType: GradientType) => ({ gradientType }),
);
export const clearFillGradient = action("zorbel-paint/fill-style/CLEAR_FILL_GRADIENT");
export const changeStrokeColor = action("zorbel-paint/stroke-style/CHANGE_STROKE_COLOR", (color: ColorValue) => ({
  color,
}));
export const changeStrokeColor2 = action("zorbel-paint/stroke-style/CHANGE_STROKE_COLOR_2", (color: ColorValue) => ({
  color,
}));
export const changeStrokeGradientType = action(
  "zorbel-paint/stroke-style/CHANGE_STROKE_GRADIENT_TYPE",
  (gradientType: GradientType) => ({ gradientType }),
);
export const clearStrokeGradient = action("zorbel-paint/stroke-style/CLEAR_STROKE_GRADIENT");
export const changeStrokeWidth = action("zorbel-paint/stroke-width/CHANGE_STROKE_WIDTH", (strokeWidth: number) => ({
  strokeWidth,
}));

const fillColorReducer = buildColorStyleReducer({
  defaultColor: "#9966FF",
  changePrimary: changeFillColor,
  changeSecondary: changeFillColor2,
  changeGradientType: changeFillGradientType,
  clearGradient: clearFillGradient,
  selectionKeys: { primary: "fillColor", secondary: "fillColor2", gradientType: "fillGradientType" },
});

/**
 * A numeric width that clamps to 0 also takes both stroke colours away, while the rest of the
 * style stays. A later width of 5 leaves the colours as they are, so it does not bring them back.
 */
const strokeColorReducer = buildColorStyleReducer({
  defaultColor: "#000000",
  changePrimary: changeStrokeColor,
  changeSecondary: changeStrokeColor2,
  changeGradientType: changeStrokeGradientType,
  clearGradient: clearStrokeGradient,
  selectionKeys: { primary: "strokeColor", secondary: "strokeColor2", gradientType: "strokeGradientType" },
}).on(changeStrokeWidth, (state, { strokeWidth }) =>
  isNumeric(strokeWidth) && clamp(strokeWidth, 0) === 0 ? { ...state, primary: null, secondary: null } : state,
);

/** Null when the selected items differ. */
const strokeWidthReducer = slice<number | null>(4)
  .on(changeStrokeWidth, (state, sent) => keepNumber("strokeWidth", "brush size", 0, 100)(state as number, sent))
  .on(changeSelectedItems, (state, { selectedItems, bitmapMode }) => {
    // In bitmap mode the width stays as it was, whatever is selected.
    if (bitmapMode) return state;
    // The default steps in only for undefined, when the styles name no width; null passes through
    // as the sign of differing widths. From a state of 4, no width gives 4, a width of 7 gives 7,
    // and null gives null.
    const { strokeWidth = state } = readSelectionStyles(selectedItems, false);
    return strokeWidth;
  });

/** What receives the colour that the eye dropper picks. */
export type ColorCallback = (color: string | null) => void;
/**
 * Any object with these two methods fits, so the store needs no tool class.
 */
export interface PreviousTool {
  activate(): void;
  remove(): void;
}
/**
 * Holds a function and a tool object, so this part of the state cannot be written out as JSON.
 */
export interface EyeDropperState {
  active: boolean;
  callback: ColorCallback;
  previousTool: PreviousTool | null;
}
/**
 * The callback that does nothing lets it be called without a check for null. Ending the eye
 * dropper returns this same object, which also lets go of the last callback and tool.
 */
const idleEyeDropper: EyeDropperState = { active: false, callback: () => {}, previousTool: null };

/** `previousMode` is the tool that works again afterwards. */
export const activateEyeDropper = action(
  "zorbel-paint/eye-dropper/ACTIVATE_COLOR_PICKER",
  (previousMode: PreviousTool | null, callback: ColorCallback) => ({ callback, previousMode }),
);
export const deactivateEyeDropper = action("zorbel-paint/eye-dropper/DEACTIVATE_COLOR_PICKER");

/**
 * A second activation replaces the callback and the tool of the first; nothing is stacked.
 */
const eyeDropperReducer = slice(idleEyeDropper)
  .on(activateEyeDropper, (_state, { callback, previousMode }) => ({
    active: true,
    callback,
    previousTool: previousMode,
  }))
  .on(deactivateEyeDropper, () => idleEyeDropper);

export const colorReducer = combineReducers({
  eyeDropper: eyeDropperReducer,
  fillColor: fillColorReducer,
  strokeColor: strokeColorReducer,
  strokeWidth: strokeWidthReducer,
});

/** Which colour of a gradient the picker edits: 0 or 1. */
export const changeColorIndex = action("zorbel-paint/color-index/CHANGE_COLOR_INDEX", (index: number) => ({ index }));

/**
 * Both parts listen for the gradient type. SOLID has no second colour to edit, so it puts the
 * index back to 0: from index 1, RADIAL keeps 1 and SOLID gives 0.
 */
export const fillModeReducer = combineReducers({
  /** What the fill tools apply; null until the user has chosen, and then the fill style counts. */
  gradientType: slice<GradientType | null>(null).on(changeFillGradientType, (state, { gradientType }) =>
    Object.hasOwn(GradientTypes, gradientType)
      ? gradientType
      : refuse(state, `Gradient type does not exist: ${gradientType}`),
  ),
  colorIndex: slice(0)
    .on(changeColorIndex, (state, { index }) =>
      index === 0 || index === 1 ? index : refuse(state, `Invalid color index: ${index}`),
    )
    .on(changeFillGradientType, (state, { gradientType }) => (gradientType === GradientTypes.SOLID ? 0 : state)),
});

/** Whether bitmap ovals and rectangles are filled, or outlines. */
export const setShapesFilled = action("zorbel-paint/fill-bitmap-shapes/SET_FILLED", (filled: boolean) => ({ filled }));
/**
 * In bitmap mode the first selected item decides, if it is a Shape: a stroke width of 0 means
 * filled, 3 means an outline. Any other selection, or none, keeps the setting.
 */
export const fillBitmapShapesReducer = slice(true)
  .on(setShapesFilled, (state, { filled }) => filled ?? state)
  .on(changeSelectedItems, (state, { selectedItems, bitmapMode }) =>
    bitmapMode && selectedItems?.[0]?.className === "Shape" ? selectedItems[0].strokeWidth === 0 : state,
  );
