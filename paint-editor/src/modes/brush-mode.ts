import { MIXED } from "../colors/color-value.ts";
import { deselectEverything } from "../items/selection.ts";
import { changeFillColor, clearFillGradient } from "../store/colors.ts";
import { BlobTool } from "../tools/blob/blob-tool.ts";
import { DEFAULT_COLOR } from "../tools/shape-colors.ts";
import { toolMode } from "./tool-mode.ts";

export const BrushMode = toolMode({
  mode: "BRUSH",
  start(session) {
    deselectEverything(session.clearSelectedItems);
    session.dispatch(clearFillGradient());
    const { primary } = session.state.color.fillColor;
    if (primary === null || primary === MIXED) session.dispatch(changeFillColor(DEFAULT_COLOR));
    return new BlobTool(false, session);
  },
});
