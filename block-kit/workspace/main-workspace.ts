import type * as Blockly from "blockly/core";
import { kit } from "../kit.ts";
import type { CodeWorkspace } from "./code-workspace.ts";

declare module "../kit.ts" {
  interface Kit {
    /** The code area, or the workspace of the "Make a Block" dialog while that is open. Never a palette or preview. */
    getMainWorkspace(): Blockly.WorkspaceSvg | null;
    readonly mainWorkspace: Blockly.WorkspaceSvg | null;
    /** Always the code area, dialog or not. */
    getCodeWorkspace(): CodeWorkspace | null;
  }
}

/** Workspaces that can be edited, in the order in which they were made. */
let editable: Blockly.WorkspaceSvg[] = [];

export function rememberWorkspace(workspace: Blockly.WorkspaceSvg): void {
  if (!workspace.options.readOnly) editable.push(workspace);
}

export function forgetWorkspace(workspace: Blockly.WorkspaceSvg): void {
  editable = editable.filter((other) => other !== workspace);
}

export function installMainWorkspace(): void {
  kit.getMainWorkspace = () => editable[editable.length - 1] ?? null;
  kit.getCodeWorkspace = () =>
    (editable.findLast((workspace) => workspace.getToolbox()) ?? editable[0] ?? null) as CodeWorkspace | null;
  Object.defineProperty(kit, "mainWorkspace", { configurable: true, get: () => kit.getMainWorkspace() });
}
