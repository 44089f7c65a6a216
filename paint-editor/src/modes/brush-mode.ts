import { deselectEverything } from "../items/selection.ts";
import { BlobTool } from "../tools/blob/blob-tool.ts";
import { prepareBrushColor } from "../tools/prepare-colors.ts";
import { toolMode } from "./tool-mode.ts";

export const BrushMode = toolMode({
  mode: "BRUSH",
  start(session) {
    deselectEverything(session.clearSelectedItems);
    prepareBrushColor(session);
    return new BlobTool(false, session);
  },
});
