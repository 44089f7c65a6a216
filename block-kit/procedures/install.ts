/*
 * Registers the custom-block types and hooks the dialog functions into the kit, where edit.ts
 * reads them.
 */
import { kit } from "../kit.ts";
import { declarationBlocks } from "./declaration.ts";
import { procedureBlocks } from "./definitions.ts";
import { procedures } from "./edit.ts";

export function installProcedures(): void {
  kit.Procedures = procedures;
  Object.assign(kit.Blocks, procedureBlocks, declarationBlocks);
}
