import * as Blockly from "blockly/core";
import type { Kit } from "../kit.ts";
import { cleanUp } from "./clean-up.ts";
import { installCulling } from "./culling.ts";
import { installGlide } from "./glide.ts";
import { installWheel } from "./wheel.ts";

declare module "../kit.ts" {
  interface Kit {
    __pqPerformancePatchesApplied?: boolean;
    applyBlockEditorPerformancePatches(kit?: Kit): void;
  }
}

/** Lets large workspaces stay quick: far scripts are hidden, and the wheel acts once per frame. Acts once per page. */
export function applyBlockEditorPerformancePatches(kit?: Kit): void {
  if (!kit || kit.__pqPerformancePatchesApplied) return;
  kit.__pqPerformancePatchesApplied = true;
  installCulling();
  installWheel();
  installGlide();
  Blockly.WorkspaceSvg.prototype.cleanUp = cleanUp;
}
