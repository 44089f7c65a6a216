/*
 * Runs the select tool without deselecting anything first, and hands it the selected items when
 * they change.
 */
import { SelectTool } from "../tools/select-tool.ts";
import { toolMode } from "./tool-mode.ts";

export const SelectMode = toolMode({
  mode: "SELECT",
  read: ({ selectedItems }) => ({ selectedItems }),
  start: (session) => new SelectTool(session),
  update: (tool, { selectedItems }) => tool.onSelectionChanged(selectedItems),
});
