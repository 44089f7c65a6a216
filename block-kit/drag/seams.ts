import * as Blockly from "blockly/core";
import type { BlockSvg } from "../blocks/block-svg.ts";

/** The library's gesture with the members that it keeps private. */
export interface OpenGesture {
  startBubble: unknown;
  startBlock: BlockSvg | null;
  targetBlock: BlockSvg | null;
  startField: Blockly.Field | null;
  flyout: Blockly.IFlyout | null;
  startWorkspace_: Blockly.WorkspaceSvg | null;
  creatorWorkspace: Blockly.WorkspaceSvg;
  mostRecentEvent: PointerEvent;
  currentDragDeltaXY: Blockly.utils.Coordinate;
  mouseDownXY: Blockly.utils.Coordinate;
  hasExceededDragRadius: boolean;
  calledUpdateIsDragging: boolean;
  gestureHasStarted: boolean;
  isEnding_: boolean;
  dragging: boolean;
  /** Fingers on the page by their ids, and how far apart two of them began. */
  cachedPoints: Map<string, Blockly.utils.Coordinate>;
  startDistance: number;
  /** How far apart they were last, as a part of that. */
  previousScale: number;
  dragger: Blockly.IDragger | null;
  workspaceDragger: unknown;
  updateIsDragging(event: PointerEvent): void;
  updateIsDraggingFromFlyout(): boolean;
  setTargetBlock(block: BlockSvg): void;
  doBlockClick(): void;
  doWorkspaceClick(event: PointerEvent): void;
  doStart(event: PointerEvent): void;
  handleUp(event: PointerEvent): void;
  handleMove(event: PointerEvent): void;
  handleTouchStart(event: PointerEvent): void;
  handlePinch(event: PointerEvent): void;
  handleBubbleStart(event: PointerEvent, bubble: unknown): void;
  handleFlyoutStart(event: PointerEvent, flyout: Blockly.IFlyout): void;
  handleBlockStart(event: PointerEvent, block: BlockSvg): void;
  handleWsStart(event: PointerEvent, workspace: Blockly.WorkspaceSvg): void;
  isDragging(): boolean;
  isMultiTouch(): boolean;
  hasStarted(): boolean;
  cancel(): void;
  dispose(): void;
}

export const OpenGesture = Blockly.Gesture as unknown as new (
  event: PointerEvent,
  creator: Blockly.WorkspaceSvg,
) => OpenGesture;

/** The library's way to drag a block, with the members that decide what it snaps to. */
export interface OpenBlockDrag extends Blockly.IDragStrategy {
  startLoc: Blockly.utils.Coordinate | null;
  /** What the block hung on, and what hung on it, when it was taken. */
  startParentConn: Blockly.RenderedConnection | null;
  startChildConn: Blockly.RenderedConnection | null;
  connectionCandidate: unknown;
  connectionPreviewer: { hidePreview(): void } | null;
  shouldHealStack(event?: PointerEvent): boolean;
  fireMoveEvent(): void;
}

export const OpenBlockDrag = Blockly.dragging.BlockDragStrategy as unknown as new (block: BlockSvg) => OpenBlockDrag;

/** The SVG element of its own on which the library draws what is dragged. */
export function dragLayerOf(workspace: Blockly.WorkspaceSvg): SVGSVGElement {
  return workspace.getLayerManager()?.getDragLayer()?.ownerSVGElement as SVGSVGElement;
}
