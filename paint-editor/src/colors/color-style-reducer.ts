import { type ActionCreator, slice } from "#widgets/slice.ts";
import { refuse } from "../log.ts";
import { type GradientType, GradientTypes } from "../store/enums.ts";
import { changeSelectedItems } from "../store/selection.ts";
import { type ColorValue, checkColorValue, MIXED } from "./color-value.ts";
import { readSelectionStyles, type SelectionStyles } from "./read-selection-styles.ts";

/** The fill or the stroke that the tools draw with. */
export interface ColorStyle {
  primary: ColorValue;
  /** The second colour of a gradient. */
  secondary: ColorValue;
  gradientType: GradientType;
}

type ChangeColor<Type extends string> = ActionCreator<Type, [color: ColorValue], { color: ColorValue }>;

interface Options<Primary extends string, Secondary extends string, Gradient extends string, Clear extends string> {
  defaultColor: string;
  changePrimary: ChangeColor<Primary>;
  changeSecondary: ChangeColor<Secondary>;
  changeGradientType: ActionCreator<Gradient, [type: GradientType], { gradientType: GradientType }>;
  clearGradient: ActionCreator<Clear, []>;
  /** Where the style of a selection stands. */
  selectionKeys: { [Key in keyof ColorStyle]: keyof SelectionStyles };
}

/** Makes the slice of one colour style. It follows its own actions and the selection. */
export const buildColorStyleReducer = <P extends string, S extends string, G extends string, C extends string>(
  options: Options<P, S, G, C>,
) =>
  slice<ColorStyle>({ primary: options.defaultColor, secondary: null, gradientType: "SOLID" })
    .on(options.changePrimary, (state, { color }) => (checkColorValue(color) ? { ...state, primary: color } : state))
    .on(options.changeSecondary, (state, { color }) =>
      checkColorValue(color) ? { ...state, secondary: color } : state,
    )
    .on(options.changeGradientType, (state, { gradientType }) =>
      Object.hasOwn(GradientTypes, gradientType)
        ? { ...state, gradientType }
        : refuse(state, `Gradient type does not exist: ${gradientType}`),
    )
    .on(options.clearGradient, (state) => ({ ...state, secondary: null, gradientType: "SOLID" }))
    .on(changeSelectedItems, (state, { selectedItems, bitmapMode }) =>
      follow(state, readSelectionStyles(selectedItems, !!bitmapMode), options.selectionKeys),
    );

function follow(
  state: ColorStyle,
  styles: SelectionStyles,
  keys: { [Key in keyof ColorStyle]: keyof SelectionStyles },
): ColorStyle {
  // A bitmap has no stroke of its own, and an empty selection has no style.
  if (!(keys.primary in styles)) return state;
  const primary = styles[keys.primary] as ColorValue;
  const secondary = styles[keys.secondary] as ColorValue;
  const gradientType = styles[keys.gradientType] as GradientType;
  // The second colour of the last gradient outlives the selection of a solid item.
  const takesSecond = gradientType !== "SOLID" || secondary === MIXED;
  return { primary, secondary: takesSecond ? secondary : state.secondary, gradientType };
}
