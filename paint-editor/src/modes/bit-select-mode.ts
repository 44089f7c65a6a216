/*
 * Runs the bitmap selection tool. The fill gradient is cleared before the tool is made, and the
 * selected items are handed on when they change.
 */
import { clearFillGradient } from "../store/colors.ts";
import { BitSelectTool } from "../tools/bit-select-tool.ts";
import { toolMode } from "./tool-mode.ts";

export const BitSelectMode = toolMode({
  mode: "BIT_SELECT",
  read: ({ selectedItems }) => ({ selectedItems }),
  start(session) {
    session.dispatch(clearFillGradient());
    return new BitSelectTool(session);
  },
  update: (tool, { selectedItems }) => tool.onSelectionChanged(selectedItems),
});
