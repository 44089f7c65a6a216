import type { Mode } from "#paint-editor/store/enums.ts";

interface ToolColors {
  resetsFill?: boolean;
  resetsOutline?: boolean;
  /** Without an outline the tool draws nothing. */
  needsOutline?: boolean;
  hasGradients?: boolean;
}

/** What the paint editor does to the colours when a tool starts. Tools that are missing here keep their own ways. */
export const toolColors: { readonly [Tool in Mode]?: ToolColors } = {
  BRUSH: { resetsFill: true },
  ERASER: {},
  LINE: { resetsOutline: true, needsOutline: true, hasGradients: true },
  FILL: { resetsFill: true, hasGradients: true },
  SELECT: { hasGradients: true },
  RESHAPE: { hasGradients: true },
  OVAL: { resetsFill: true, resetsOutline: true, hasGradients: true },
  RECT: { resetsFill: true, resetsOutline: true, hasGradients: true },
  TEXT: { resetsFill: true, resetsOutline: true },
  BIT_BRUSH: { resetsFill: true },
  BIT_LINE: { resetsFill: true, needsOutline: true },
  BIT_OVAL: { resetsFill: true, resetsOutline: true, hasGradients: true },
  BIT_RECT: { resetsFill: true, resetsOutline: true, hasGradients: true },
  BIT_TEXT: { resetsFill: true, resetsOutline: true },
  BIT_FILL: { resetsFill: true, hasGradients: true },
  BIT_ERASER: {},
  BIT_SELECT: { hasGradients: true },
};
