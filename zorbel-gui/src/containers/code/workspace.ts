import type { WorkspaceSvg } from "blockly/core";
import type { BlockDragSurface } from "#block-kit/drag/drag-surface.ts";
import type { Kit } from "#block-kit/kit.ts";
import type { VerticalFlyout } from "#block-kit/toolbox/palette.ts";
import type { Toolbox, ToolboxWorkspace } from "#block-kit/toolbox/toolbox.ts";
import type { CullingWorkspace } from "#block-kit/workspace/culling.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import type { AppStore } from "../../reducers/store.ts";

interface KitMembers
  extends Pick<
      ToolboxWorkspace,
      "toolboxRefreshEnabled_" | "setToolboxRefreshEnabled" | "refreshToolboxSelection_" | "updateToolbox"
    >,
    Pick<
      CullingWorkspace,
      "deferIntersectionChecks_" | "renderVisibleTopBlocks" | "setOffscreenTopBlockCullingEnabled"
    > {
  getToolbox(): Toolbox;
  getFlyout(): VerticalFlyout;
  getBlockDragSurface(): BlockDragSurface;
  isInsideBlocksArea(point: { clientX: number; clientY: number }): boolean;
  isDeleteArea(point: { clientX: number; clientY: number }): number | null;
  enableProcedureReturns(): void;
  glowBlock(id: string, isGlowing: boolean): void;
  glowStack(id: string, isGlowing: boolean): void;
  reportValue(id: string, value: unknown): void;
}

/** The main workspace, which always has its palette. */
export type CodeWorkspace = KitMembers & WorkspaceSvg;

/** What every part of the code area works with. */
export interface CodeAreaContext {
  kit: Kit;
  store: AppStore;
  vm: VirtualMachine;
  workspace: CodeWorkspace;
}
