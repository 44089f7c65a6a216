/*
 * Runs the fill tool, which is made once everything is deselected and the fill colours are
 * prepared. It is handed no store changes.
 */
import { deselectEverything } from "../items/selection.ts";
import { FillTool } from "../tools/fill-tool.ts";
import { prepareFillColors } from "../tools/prepare-colors.ts";
import { toolMode } from "./tool-mode.ts";

export const FillMode = toolMode({
  mode: "FILL",
  start(session) {
    deselectEverything(session.clearSelectedItems);
    prepareFillColors(session);
    return new FillTool(session);
  },
});
