/*
 * Hands each press to one of several smaller tools, chosen by what lies under the pointer, and
 * sends the drags and the release that follow to the same one. The choice is kept in current;
 * while that is null, a drag belongs to the selection box. Arrow keys work beside this: they move
 * the selected points or items at once and report the change when the key is let go. Choosing
 * another tool ends a gesture as a release would.
 */
import { keepOthersStill } from "../../canvas/still-pictures.ts";
import type { HitOptions } from "../../items/hit-test.ts";
import { getItemsCompoundPath } from "../../items/kinds.ts";
import { selectedMovableItems, selectedSegments } from "../../items/selection.ts";
import { compareByZOrder } from "../../items/walk.ts";
import paper from "../../paper.ts";
import type { PaintSession } from "../../session/session.ts";
import { MoveTool } from "../bounding-box/move-tool.ts";
import { arrowKeys } from "../bounding-box/nudge-tool.ts";
import { HoverHighlight } from "../hover-highlight.ts";
import { PointerTool } from "../pointer-tool.ts";
import { SelectionBoxTool } from "../selection-box-tool.ts";
import { HandleTool } from "./handle-tool.ts";
import { PointTool } from "./point-tool.ts";

/** Of points and the ends of their handles, in pixels of the screen. */
const HANDLE_RADIUS = 5.25;
/**
 * This is 6.25 pixels of the screen. It is divided by the zoom for each test, so at zoom 2 it
 * reaches 3.125 units of the drawing.
 */
const TOLERANCE = HANDLE_RADIUS + 1;
/** The library draws squares, whose corners would reach further. */
const HANDLE_SIZE = 2 * HANDLE_RADIUS - 2.5;

/** The parts of a compound path show their points with it. */
const isSelected = (item: paper.Item): boolean => item.selected || !!getItemsCompoundPath(item)?.selected;

/** What a press can be on. The first test that finds anything decides. */
const hitTests: { options: HitOptions; counts(hit: paper.HitResult): boolean }[] = [
  { options: { segments: true }, counts: ({ type, item }) => type === "segment" && isSelected(item) },
  { options: { handles: true }, counts: ({ segment, item }) => segment?.selected && !item.fullySelected },
  { options: { curves: true }, counts: ({ type, item }) => type === "curve" && isSelected(item) },
  { options: { fill: true, stroke: true, curves: true }, counts: () => true },
];

/**
 * Spread before the options of each test, so that a test finds only the kinds it names.
 */
const noHits: HitOptions = {
  segments: false,
  handles: false,
  curves: false,
  stroke: false,
  fill: false,
  guides: false,
};

/** On the topmost item, the point that lies nearest. */
function nearest(hits: paper.HitResult[], point: paper.Point): paper.HitResult {
  // Hits on a fill have no point and count as distance 0.
  const distance = (hit: paper.HitResult) => hit.point?.getDistance(point) ?? 0;
  return hits.reduce((best, hit) => {
    // Above 0 means that the new hit wins. On one item, distances of 5 for the best and 3 for the
    // new one give 2, so the nearer is taken; on a tie the earlier one stays.
    const order = hit.item === best.item ? distance(best) - distance(hit) : compareByZOrder(hit.item, best.item);
    return order > 0 ? hit : best;
  });
}

/** Works on the points of paths, and on single items in groups. */
export class ReshapeTool extends PointerTool {
  private readonly moveTool: MoveTool;
  private readonly pointTool: PointTool;
  private readonly handleTool: HandleTool;
  private readonly selectionBoxTool: SelectionBoxTool;
  /** What the press that is under way is for. */
  private current: MoveTool | PointTool | HandleTool | null = null;
  /**
   * The latest press, not the latest drag. It stands in for the release event when deactivateTool
   * ends a gesture.
   */
  private lastEvent!: paper.ToolEvent;
  /**
   * Set from the first drag of a gesture until its end, so a mere click never has it.
   */
  private endStillness: (() => void) | null = null;
  private readonly hover: HoverHighlight;
  private hasNudged = false;

  constructor(private readonly session: PaintSession) {
    super();
    this.moveTool = new MoveTool("RESHAPE", session);
    this.pointTool = new PointTool(session);
    this.handleTool = new HandleTool(session);
    this.selectionBoxTool = new SelectionBoxTool("RESHAPE", session);
    this.hover = new HoverHighlight(session);
    this.onKeyDown = this.handleKeyDown;
    this.onKeyUp = this.handleKeyUp;
    this.showHandles(HANDLE_SIZE);
  }

  /** Keys select and move what the pointer rests on. */
  onSelectionChanged(): void {
    this.hover.show(null);
  }

  private showHandles(size: number): void {
    // This setting belongs to the whole library, so deactivateTool has to put it back to 0.
    // Changing it redraws nothing by itself, hence the request.
    paper.settings.handleSize = size;
    paper.view.requestUpdate();
  }

  private getHitResult(point: paper.Point): paper.HitResult | null {
    const tolerance = TOLERANCE / paper.view.zoom;
    for (const { options, counts } of hitTests) {
      // Filtering inside the hit test means that one hit is enough to end the search. A point of a
      // selected path is therefore found even if another item covers it.
      const match = (hit: paper.HitResult) => !hit.item.data?.noHover && !hit.item.data?.isHelperItem && counts(hit);
      const hits = paper.project.hitTestAll(point, { ...noHits, ...options, tolerance, match });
      if (hits.length > 0) return nearest(hits, point);
    }
    return null;
  }

  override handleMouseDown(event: paper.ToolEvent): void {
    this.hover.show(null);
    this.lastEvent = event;
    const { alt: clone, shift: multiselect } = event.modifiers;
    const hit = this.getHitResult(event.point);
    if (!hit) {
      // Here current stays null, which is how drag and release know that the selection box is
      // meant.
      this.selectionBoxTool.onMouseDown(multiselect);
      return;
    }
    const press = { event, hit, multiselect, doubleClicked: this.isDoubleClick };
    const isOnPoint = hit.type === "segment";
    const isOnItem = ["fill", "stroke", "pixel"].includes(hit.type);
    // Only points, handles and outlines of what is already selected get past this. A double click
    // on an outline or a handle moves the item too, rather than adding a point; on a point it goes
    // on to the point tool, which removes it.
    if (!isSelected(hit.item) || isOnItem || (press.doubleClicked && !isOnPoint)) {
      this.current = this.moveTool;
      this.moveTool.onMouseDown({ ...press, clone, subselect: true });
    } else if (hit.type.startsWith("handle")) {
      this.current = this.handleTool;
      this.handleTool.onMouseDown(press);
    } else {
      this.current = this.pointTool;
      if (isOnPoint) this.pointTool.onMouseDown(press);
      else this.pointTool.addPoint(press);
    }
  }

  override handleMouseMove(event: paper.ToolEvent): void {
    const hit = this.getHitResult(event.point);
    this.hover.show(hit && !isSelected(hit.item) ? hit.item : null);
  }

  override handleMouseLeave(): void {
    this.hover.show(null);
  }

  override handleMouseDrag(event: paper.ToolEvent): void {
    // Only the first drag calls keepOthersStill; later ones find the function that ends it already
    // set.
    if (this.current) this.endStillness ??= keepOthersStill();
    (this.current ?? this.selectionBoxTool).onMouseDrag(event);
  }

  override handleMouseUp(event: paper.ToolEvent): void {
    if (this.current) this.endGesture(event);
    else this.selectionBoxTool.onMouseUpVector();
  }
  /**
   * Does nothing if neither a tool nor stillness is set, so deactivateTool can call it without a
   * press, even before lastEvent has a value.
   */
  private endGesture(event: paper.ToolEvent): void {
    this.endStillness?.();
    this.endStillness = null;
    this.current?.onMouseUp(event);
    this.current = null;
  }

  private handleKeyDown(event: paper.KeyEvent): void {
    const direction = arrowKeys[event.key];
    const items = selectedMovableItems();
    if (!direction || items.length === 0 || !this.session.hearsKey(event.event)) return;
    // Dividing by the zoom keeps the step the same on the screen: a direction of length 1 moves by
    // 0.25 units at zoom 4.
    const step = new paper.Point(direction).divide(paper.view.zoom);
    const segments = selectedSegments();
    for (const segment of segments) segment.point = segment.point.add(step);
    // Whole items move only if no point is selected; otherwise their selected points have moved
    // already.
    if (segments.length === 0) for (const item of items) item.translate(step);
    this.hasNudged = true;
    this.session.continueEdit();
    event.preventDefault();
  }

  /**
   * A held key repeats its press but is let go once, so a long nudge calls onUpdateImage a single
   * time. A release without a nudge before it reports nothing.
   */
  private handleKeyUp(event: paper.KeyEvent): void {
    if (!arrowKeys[event.key] || !this.hasNudged) return;
    this.hasNudged = false;
    this.session.onUpdateImage();
  }

  /** Another tool can be chosen in the middle of a drag. */
  override deactivateTool(): void {
    this.endGesture(this.lastEvent);
    this.hover.show(null);
    this.selectionBoxTool.deactivateTool();
    this.showHandles(0);
  }
}
