import * as Blockly from "blockly/core";
import type { BlockSvg } from "../blocks/block-svg.ts";
import { type Kit, kit } from "../kit.ts";
import { forgetFonts } from "../render/text-width.ts";
import { installKnownNames, keepPlaceWhileHidden } from "../seams.ts";
import type { CodeWorkspace } from "./code-workspace.ts";
import { glowBlock, glowStack } from "./glow.ts";
import { inject } from "./inject.ts";
import { installMainWorkspace } from "./main-workspace.ts";
import { installMethods } from "./methods.ts";
import { MetricsManager } from "./metrics.ts";
import { installEditsOfOthers } from "./others.ts";
import { makeValueBox, reportValue } from "./report-value.ts";
import { addZoomButtons } from "./zoom-buttons.ts";

declare module "../kit.ts" {
  interface Kit {
    WorkspaceSvg: typeof Blockly.WorkspaceSvg & { prototype: CodeWorkspace };
    Workspace: typeof Blockly.Workspace;
    getAllWorkspaces(): Blockly.Workspace[];
    svgResize(workspace: Blockly.WorkspaceSvg): void;
    renderNow(workspace?: Blockly.WorkspaceSvg): void;
    redrawAll(): void;
  }
}

const members = {
  glowBlock,
  glowStack,
  reportValue,
  addZoomControls: addZoomButtons,
  procedureReturnsEnabled_: false,

  /** The return block appears in the palette, and custom blocks may become reporters. */
  enableProcedureReturns(this: Blockly.WorkspaceSvg & { procedureReturnsEnabled_: boolean }) {
    this.procedureReturnsEnabled_ = true;
  },
};

/** Draws everything anew, for changed geometry, colours or fonts. */
function redraw(workspace: Blockly.WorkspaceSvg): void {
  for (const block of workspace.getAllBlocks(false)) {
    (block as BlockSvg).isMeasured_ = false;
    block.markDirty();
    block.applyColour();
    block.queueRender();
  }
}

export function installWorkspace(): void {
  const { Type, DEFAULT, register } = Blockly.registry;
  const { prototype } = Blockly.WorkspaceSvg;
  register(Type.METRICS_MANAGER, DEFAULT, MetricsManager, true);
  Object.assign(prototype, members);
  installMethods();
  installKnownNames();
  keepPlaceWhileHidden();
  installMainWorkspace();
  installEditsOfOthers();
  kit.inject = inject;
  kit.init_ = () => {};
  kit.useCatBlocks_ = false;
  kit.Workspace = Blockly.Workspace;
  kit.WorkspaceSvg = Blockly.WorkspaceSvg as Kit["WorkspaceSvg"];
  kit.getAllWorkspaces = Blockly.common.getAllWorkspaces;
  kit.svgResize = Blockly.svgResize;
  kit.makeValueBox = makeValueBox;
  kit.renderNow = (workspace) => Blockly.renderManagement.triggerQueuedRenders(workspace);
  kit.redrawAll = () => {
    forgetFonts();
    for (const workspace of kit.getAllWorkspaces()) {
      if (workspace instanceof Blockly.WorkspaceSvg && workspace.rendered) redraw(workspace);
    }
    kit.renderNow();
  };
}
