import { ReshapeTool } from "../tools/reshape/reshape-tool.ts";
import { toolMode } from "./tool-mode.ts";

export const ReshapeMode = toolMode({
  mode: "RESHAPE",
  start: (session) => new ReshapeTool(session),
});
