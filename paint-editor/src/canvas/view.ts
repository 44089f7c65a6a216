import { clampPoint } from "../geometry/constrain.ts";
import { selectedRootItems } from "../items/selection.ts";
import paper from "../paper.ts";
import { artBoardBounds, artBoardCenter } from "./art-board.ts";
import { fitCrosshair } from "./crosshair.ts";
import { backgroundGuideLayer, dragCrosshairLayer } from "./layers.ts";

export const MIN_ZOOM = 0.333;
/** At this zoom the art board shows as large as the stage. */
const INITIAL_ZOOM = 0.5;
const WORKSPACE_SIZE = 2000;
/** How far the view's centre may get from that of the workspace before the workspace follows. */
const FOLLOW_DISTANCE = 500;

let workspaceCenter = artBoardCenter;

/** Scrolling keeps the view's centre inside of these. */
export function workspaceBounds(): paper.Rectangle {
  const size = [artBoardBounds.width, artBoardBounds.height].map((side) => Math.max(side, WORKSPACE_SIZE));
  return new paper.Rectangle({ center: workspaceCenter, size } as object);
}

/** The library asks for the display's density once, when it makes a view. */
interface InnerView {
  _pixelRatio: number;
  _setElementSize(width: number, height: number): void;
  _changed(): void;
}

/** Gives the view the size of its element, in the pixels of the screen on which it is now. */
export function fitViewToElement(): void {
  const { view } = paper;
  const { width, height } = view.element.getBoundingClientRect();
  const size = new paper.Size(Math.round(width), Math.round(height));
  const inner = view as unknown as InnerView;
  if (inner._pixelRatio !== devicePixelRatio) {
    inner._pixelRatio = devicePixelRatio;
    inner._setElementSize(size.width, size.height);
    inner._changed();
  }
  view.viewSize = size;
}

export function keepViewInWorkspace(): void {
  const { view } = paper;
  const bounds = workspaceBounds();
  const center = clampPoint(view.center, bounds);
  if (!center.equals(view.center)) view.center = center;
}

export function resizeCrosshairs(): void {
  for (const layer of [dragCrosshairLayer(), backgroundGuideLayer()]) {
    if (layer?.data.dragCrosshair) fitCrosshair(layer.data.dragCrosshair);
  }
}

/** Zooms so that the point stays where it is on the screen. */
export function zoomAroundPoint(delta: number, point: paper.Point): void {
  const { view } = paper;
  const { zoom, center } = view;
  const nextZoom = Math.max(MIN_ZOOM, zoom + delta);
  view.zoom = nextZoom;
  view.center = point.subtract(point.subtract(center).multiply(zoom / nextZoom));
  keepViewInWorkspace();
  resizeCrosshairs();
}

export function zoomAroundSelection(delta: number): void {
  const selected = selectedRootItems();
  const bounds = selected.map((item) => item.bounds).reduce((all, each) => all.unite(each), selected[0]?.bounds);
  zoomAroundPoint(delta, bounds?.center ?? paper.view.center);
}

/** Shows the art board, wherever the view has been. */
export function resetViewZoom(): void {
  paper.view.zoom = INITIAL_ZOOM;
  paper.view.center = workspaceCenter = artBoardCenter;
  resizeCrosshairs();
}

/** Takes canvas units. */
export function scrollViewBy(x: number, y: number): void {
  paper.view.center = paper.view.center.add([x, y]);
  keepViewInWorkspace();
}

/** Whoever goes on scrolling in one direction never comes to an end. */
export function updateWorkspaceToFollowView(): void {
  const { center } = paper.view;
  if (center.getDistance(workspaceCenter) > FOLLOW_DISTANCE) workspaceCenter = center;
}

/** How far things can be dragged. */
export const dragLimitBounds = (isBitmap: boolean): paper.Rectangle =>
  isBitmap ? artBoardBounds : paper.view.bounds.unite(artBoardBounds).unite(workspaceBounds());

/** Where the pointer of a mouse or touch event is, in pixels of the page. */
export function pointerClientPosition(event: MouseEvent | TouchEvent): { x: number; y: number } {
  const pointer = "touches" in event ? (event.touches[0] ?? event.changedTouches[0]) : event;
  return { x: pointer.clientX, y: pointer.clientY };
}
