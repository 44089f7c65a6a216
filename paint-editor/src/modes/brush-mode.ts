/*
 * Runs the blob tool as a brush that follows the primary fill colour. On start the colour is read
 * last, after prepareBrushColor, and copied onto the new tool.
 */
import { MIXED } from "../colors/color-value.ts";
import { deselectEverything } from "../items/selection.ts";
import { BlobTool } from "../tools/blob/blob-tool.ts";
import { prepareBrushColor } from "../tools/prepare-colors.ts";
import { toolMode } from "./tool-mode.ts";

export const BrushMode = toolMode({
  mode: "BRUSH",
  read: (paint) => ({ fillColor: paint.color.fillColor.primary }),
  start(session, read) {
    deselectEverything(session.clearSelectedItems);
    prepareBrushColor(session);
    return Object.assign(new BlobTool(false, session), read());
  },
  update(tool, { fillColor }) {
    // When the colour turns to MIXED, the tool keeps the one it had.
    if (fillColor !== MIXED) tool.fillColor = fillColor;
  },
});
