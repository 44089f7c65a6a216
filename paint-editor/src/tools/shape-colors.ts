import type { ColorStyle } from "../colors/color-style-reducer.ts";
import { MIXED } from "../colors/color-value.ts";
import type { PaintSession } from "../session/session.ts";
import { changeFillColor, changeStrokeColor, clearFillGradient, clearStrokeGradient } from "../store/colors.ts";

/** What a shape is filled with when it would have neither a fill nor an outline. */
export const DEFAULT_COLOR = "#9966FF";

const isUsable = ({ primary, secondary, gradientType }: ColorStyle): boolean =>
  primary !== MIXED && (primary !== null || (gradientType !== "SOLID" && secondary !== null && secondary !== MIXED));

/** Puts right a fill and an outline that the next shape could not have. At least one of them shows afterwards. */
export function prepareShapeColors({ state, dispatch }: PaintSession): void {
  const { fillColor, strokeColor, strokeWidth } = state.color;
  const hasFill = isUsable(fillColor);
  const hasStroke = !!strokeWidth && isUsable(strokeColor);
  if (!hasFill || fillColor.secondary === MIXED) dispatch(clearFillGradient());
  if (!hasStroke || strokeColor.secondary === MIXED) dispatch(clearStrokeGradient());
  if (!hasFill) dispatch(changeFillColor(hasStroke ? null : DEFAULT_COLOR));
  if (!hasStroke) dispatch(changeStrokeColor(null));
}
