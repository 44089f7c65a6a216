/*
 * Runs the line tool, which is made once everything is deselected and the line colours are
 * prepared. It is handed no store changes.
 */
import { deselectEverything } from "../items/selection.ts";
import { LineTool } from "../tools/line-tool.ts";
import { prepareLineColors } from "../tools/prepare-colors.ts";
import { toolMode } from "./tool-mode.ts";

export const LineMode = toolMode({
  mode: "LINE",
  start(session) {
    deselectEverything(session.clearSelectedItems);
    prepareLineColors(session);
    return new LineTool(session);
  },
});
