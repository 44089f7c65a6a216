/*
 * Runs the reshape tool and tells it when the selected items change, without passing them along.
 */
import { ReshapeTool } from "../tools/reshape/reshape-tool.ts";
import { toolMode } from "./tool-mode.ts";

export const ReshapeMode = toolMode({
  mode: "RESHAPE",
  read: ({ selectedItems }) => ({ selectedItems }),
  start: (session) => new ReshapeTool(session),
  update: (tool) => tool.onSelectionChanged(),
});
