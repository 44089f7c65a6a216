import { BlobTool } from "../tools/blob/blob-tool.ts";
import { toolMode } from "./tool-mode.ts";

/** What is selected stays so: the eraser cuts that alone. */
export const EraserMode = toolMode({
  mode: "ERASER",
  start: (session) => new BlobTool(true, session),
});
