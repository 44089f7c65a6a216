import type { WorkspaceSvg } from "blockly/core";
import type { BlockEntry } from "#runtime/blocks/catalog.ts";
import type { Kit } from "../kit.ts";

/** What the page of `demo/` offers to tests and to the console. */
declare global {
  var kit: Kit;
  var workspace: WorkspaceSvg;
  var blockCatalog: Record<string, BlockEntry>;
}
