/*
 * Joins the workspace modules to the library and to `kit`. Small operations go straight onto the
 * library's workspace prototype, the installers called here replace further behaviour, and `kit`
 * receives the entry points. This must run before the first injection and only once, since a
 * second run would wrap the replaced methods again.
 */
import * as Blockly from "blockly/core";
import { type Kit, kit } from "../kit.ts";
import { installKnownNames, keepPlaceWhileHidden } from "../seams.ts";
import { blocksWithin } from "./blocks-within.ts";
import type { CodeWorkspace } from "./code-workspace.ts";
import { glow } from "./glow.ts";
import { changeLook, inject } from "./inject.ts";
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
  }
}

const members = {
  blocksWithin,
  glowBlock: glow,
  glowStack: glow,
  reportValue,
  addZoomControls: addZoomButtons,
  procedureReturnsEnabled_: false,

  /** The return block appears in the palette, and custom blocks may become reporters. */
  enableProcedureReturns(this: Blockly.WorkspaceSvg & { procedureReturnsEnabled_: boolean }) {
    // Set on this one workspace, where it hides the prototype's `false`; others keep that.
    this.procedureReturnsEnabled_ = true;
  },
};

export function installWorkspace(): void {
  const { Type, DEFAULT, register } = Blockly.registry;
  const { prototype } = Blockly.WorkspaceSvg;
  // Without `true` the registry would throw, as the library has already registered a default.
  register(Type.METRICS_MANAGER, DEFAULT, MetricsManager, true);
  Object.assign(prototype, members);
  installMethods();
  installKnownNames();
  keepPlaceWhileHidden();
  installMainWorkspace();
  installEditsOfOthers();
  kit.inject = inject;
  kit.changeLook = changeLook;
  // `inject` calls this unconditionally, so a function must stand here.
  kit.init_ = () => {};
  // `inject` copies this value, so later changes reach only workspaces made afterwards.
  kit.useCatBlocks_ = false;
  kit.Workspace = Blockly.Workspace;
  kit.WorkspaceSvg = Blockly.WorkspaceSvg as Kit["WorkspaceSvg"];
  kit.getAllWorkspaces = Blockly.common.getAllWorkspaces;
  kit.svgResize = Blockly.svgResize;
  kit.makeValueBox = makeValueBox;
  kit.renderNow = (workspace) => Blockly.renderManagement.triggerQueuedRenders(workspace);
}
