// Colours that a tool cannot draw with, put right when it starts.

import type { ColorStyle } from "../colors/color-style-reducer.ts";
import { MIXED } from "../colors/color-value.ts";
import { pickSecondColor, toColor } from "../colors/gradient.ts";
import type { PaintSession } from "../session/session.ts";
import {
  changeFillColor,
  changeFillColor2,
  changeFillGradientType,
  changeStrokeColor,
  changeStrokeWidth,
  clearFillGradient,
  clearStrokeGradient,
} from "../store/colors.ts";

const DEFAULT_FILL = "#9966FF";
const DEFAULT_STROKE = "#000000";

const isUsable = ({ primary, secondary, gradientType }: ColorStyle): boolean =>
  primary !== MIXED && (primary !== null || (gradientType !== "SOLID" && secondary !== null && secondary !== MIXED));

/** For brushes, which paint in one colour. */
export function prepareBrushColor({ state, dispatch }: PaintSession): void {
  const { primary } = state.color.fillColor;
  dispatch(clearFillGradient());
  if (primary === null || primary === MIXED) dispatch(changeFillColor(DEFAULT_FILL));
}

/** For shapes: at least one of fill and outline shows afterwards. */
export function prepareShapeColors({ state, dispatch }: PaintSession): void {
  const { fillColor, strokeColor, strokeWidth } = state.color;
  const hasFill = isUsable(fillColor);
  const hasStroke = !!strokeWidth && isUsable(strokeColor);
  if (!hasFill || fillColor.secondary === MIXED) dispatch(clearFillGradient());
  if (!hasStroke || strokeColor.secondary === MIXED) dispatch(clearStrokeGradient());
  if (!hasFill) dispatch(changeFillColor(hasStroke ? null : DEFAULT_FILL));
  if (!hasStroke) dispatch(changeStrokeColor(null));
}

/** For shapes that have one colour, as fill or as outline. */
export function prepareShapeFill({ state, dispatch }: PaintSession): void {
  const { primary } = state.color.fillColor;
  if (primary === null || primary === MIXED) dispatch(changeFillColor(DEFAULT_FILL));
}

/** For texts, which have one colour. In a bitmap costume that is always the fill. */
export function prepareTextColors({ state, dispatch }: PaintSession, isBitmap: boolean): void {
  const { fillColor, strokeColor, strokeWidth } = state.color;
  const hasFill = toColor(fillColor.primary) !== null;
  const hasStroke = !isBitmap && !!strokeWidth && toColor(strokeColor.primary) !== null;
  if (!hasFill) dispatch(changeFillColor(hasStroke ? null : DEFAULT_FILL));
  if (!hasStroke) dispatch(changeStrokeColor(null));
}

/** For lines, which have nothing but an outline. */
export function prepareLineColors({ state, dispatch }: PaintSession): void {
  const { strokeWidth, strokeColor } = state.color;
  if (strokeColor.secondary === MIXED) dispatch(clearStrokeGradient());
  if (!strokeWidth) dispatch(changeStrokeWidth(1));
  if (!isUsable(strokeColor)) dispatch(changeStrokeColor(DEFAULT_STROKE));
}

/** For filling: with the kind of gradient that was last chosen for it. */
export function prepareFillColors({ state, dispatch }: PaintSession): void {
  const { primary, secondary, gradientType } = state.color.fillColor;
  const wanted = state.fillMode.gradientType ?? gradientType;
  const first = primary === MIXED ? DEFAULT_FILL : primary;
  if (first !== primary) dispatch(changeFillColor(first));
  const isNewGradient = wanted !== gradientType && gradientType === "SOLID";
  // Never a fixed colour: the first one may be the same, and then no gradient would show.
  if (isNewGradient || secondary === MIXED) dispatch(changeFillColor2(pickSecondColor(first)));
  if (wanted !== gradientType) dispatch(changeFillGradientType(wanted));
}
