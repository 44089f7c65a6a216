import { MIXED } from "../colors/color-value.ts";
import { deselectEverything } from "../items/selection.ts";
import { changeFillColor, clearFillGradient } from "../store/colors.ts";
import { PenTool } from "../tools/pen-tool.ts";
import { toolMode } from "./tool-mode.ts";

export const BrushMode = toolMode({
  mode: "BRUSH",
  read: ({ brushMode, color }) => ({ size: brushMode.brushSize, color: color.fillColor.primary }),
  start(session, read) {
    deselectEverything(session.clearSelectedItems);
    session.dispatch(clearFillGradient());
    const { color } = read();
    if (color === null || color === MIXED) session.dispatch(changeFillColor("#9966FF"));
    const tool = new PenTool(session.onUpdateImage);
    Object.assign(tool, read());
    return tool;
  },
  update: (tool, values) => void Object.assign(tool, values),
});
