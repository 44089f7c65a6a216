/*
 * Describes the main workspace to the type checker and leaves nothing at run time. The members
 * that the kit adds or narrows are joined with the library's class into one type, so that callers
 * need no casts to reach them.
 */
import type { Grid, Options, WorkspaceAudio, WorkspaceSvg, ZoomControls } from "blockly/core";
import type { BlockSvg } from "../blocks/block-svg.ts";
import type { WorkspaceComment } from "../comments/comment.ts";
import type { AreaWorkspace } from "../drag/areas.ts";
import type { BlockDragSurface } from "../drag/drag-surface.ts";
import type { VerticalFlyout } from "../toolbox/palette.ts";
import type { Toolbox, ToolboxWorkspace } from "../toolbox/toolbox.ts";
import type { ClientBox } from "./blocks-within.ts";
import type { CullingWorkspace } from "./culling.ts";
import type { MetricsManager } from "./metrics.ts";

/**
 * Members picked from other modules keep the signatures declared there, so a change in one of
 * those shows up here when types are checked.
 */
interface KitMembers
  extends Pick<
      ToolboxWorkspace,
      "toolboxRefreshEnabled_" | "setToolboxRefreshEnabled" | "refreshToolboxSelection_" | "updateToolbox"
    >,
    Pick<
      CullingWorkspace,
      "deferIntersectionChecks_" | "renderVisibleTopBlocks" | "setOffscreenTopBlockCullingEnabled"
    >,
    Pick<AreaWorkspace, "recordCachedAreas" | "isInsideBlocksArea" | "isDeleteArea"> {
  /**
   * Stands for the library's wider return type: in the intersection below, the kit's signatures
   * come first and are the first to match a call.
   */
  getToolbox(): Toolbox;
  readonly toolbox_: Toolbox;
  getFlyout(): VerticalFlyout;
  readonly flyout_: VerticalFlyout;
  readonly options: Options & { languageTree: Element };
  readonly blockDB_: Readonly<Record<string, BlockSvg>>;
  getMetricsManager(): MetricsManager;
  getAudioManager(): WorkspaceAudio & { readonly SOUNDS_: Record<string, unknown> };
  readonly grid_: Grid & { snapToGrid_: boolean; spacing_: number };
  readonly zoomControls_: ZoomControls & { readonly svgGroup_: SVGElement };
  getBlockDragSurface(): BlockDragSurface;
  /** Those of blocks, too. */
  getTopComments(): WorkspaceComment[];
  getCommentById(id: string): WorkspaceComment | null;
  /**
   * The box is in client coordinates, as from getBoundingClientRect, not in workspace units.
   */
  blocksWithin(box: ClientBox): BlockSvg[];
  enableProcedureReturns(): void;
  glowBlock(id: string, isGlowing: boolean): void;
  glowStack(id: string, isGlowing: boolean): void;
  reportValue(id: string, value: unknown): void;
}

/** The main workspace, which always has its palette, with what the kit adds to the library's own. */
export type CodeWorkspace = KitMembers & WorkspaceSvg;
