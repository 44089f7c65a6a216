import { paintHooks } from "#paint-editor/hooks.ts";
import type { MoveTool } from "#paint-editor/tools/bounding-box/move-tool.ts";
import type { ScaleTool } from "#paint-editor/tools/bounding-box/scale-tool.ts";
import { Guides } from "./guides.ts";
import type { SnapOptions } from "./options.ts";
import { type MoveTarget, moveTargets, type Surroundings, snapMove } from "./snap-move.ts";
import { type Axis, type ScaleSnap, type ScaleTarget, scaleTargets, snapScale } from "./snap-scale.ts";

/** Of the cross in the middle of the selection, while it has not snapped. */
const CROSS_COLOR = "#4d97ff";

interface Targets extends Partial<Record<Axis, ScaleTarget[]>> {
  move?: MoveTarget<paper.Item>[];
}

/** Groups count as one. Layers of other add-ons do not count. */
function surroundings(): Surroundings<paper.Item> {
  const { artBoardBounds: page, findLayerMarked } = paintHooks.helpers!;
  const objects = (findLayerMarked("isPaintingLayer")?.children ?? [])
    .filter((item) => !(item.locked || item.guide || item.data.isHelperItem || item.selected || item.isEmpty()))
    .map((item) => ({ item, bounds: item.bounds }));
  return { page, objects };
}

/** How far the pointer leads: to the edge of a bitmap, or of what can be seen. */
function reachOf(isBitmap: boolean): paper.Rectangle {
  const { artBoardBounds } = paintHooks.helpers!;
  return isBitmap ? artBoardBounds : paintHooks.scope()!.view.bounds.unite(artBoardBounds);
}

/** Puts drags that snap in the place of the paint editor's own. Returns how to take them out again. */
export function startSnapping(options: SnapOptions): () => void {
  const guides = new Guides();
  /** They stay the same for the time of a drag, and where there are many shapes, it takes long to measure them. */
  let targets: Targets = {};
  const tolerance = () => options.threshold / paintHooks.scope()!.view.zoom;

  function paintMove(this: MoveTool, event: paper.ToolEvent): void {
    if (!options.enabled) {
      this.moveItems(event);
      return;
    }
    const { Color, Point } = paintHooks.scope()!;
    const reach = reachOf(this.mode.startsWith("BIT_"));
    const cross = this.boundsPath?.selectionAnchor;
    cross?.set({ strokeColor: CROSS_COLOR, fillColor: null });
    const snap = (offset: paper.Point) => {
      targets.move ??= moveTargets(surroundings(), options.snapTo);
      const found = snapMove(this.selectionBounds!, offset, targets.move, options.snapFrom, tolerance());
      if (!found) return offset;
      guides.showMove(found, reach, options.guideColor);
      const color = new Color(options.guideColor);
      if (found.isCenter && found.kind === "point") cross?.set({ strokeColor: color, fillColor: color });
      return new Point(found.offset);
    };
    this.moveItems(event, snap, reach);
  }

  function paintSnap(this: ScaleTool, event: paper.ToolEvent): void {
    if (!options.enabled) {
      this.scaleItems(event);
      return;
    }
    const reach = reachOf(this.isBitmap);
    const found: { axis: Axis; snap: ScaleSnap; factor: number }[] = [];
    const snapSide = (axis: Axis, factor: number) => {
      const pull = { edge: this.corner[axis], pivot: this.pivot[axis], isCentered: event.modifiers.alt };
      targets[axis] ??= scaleTargets(surroundings(), options.snapTo, axis);
      const snap = snapScale(pull, targets[axis], tolerance());
      if (!snap) return factor;
      const snapped = (Math.sign(factor) * snap.length) / Math.abs(this.origSize[axis]);
      found.push({ axis, snap, factor: snapped });
      return snapped;
    };
    this.scaleItems(event, snapSide, reach);
    // To keep the proportions, one side can have been scaled otherwise than it had snapped.
    const applied = { x: this.lastSx, y: this.lastSy };
    const held = found.filter(({ axis, factor }) => Math.abs(Math.abs(factor / applied[axis]) - 1) < 1e-9);
    // The group also holds the cross, which can be larger than the selection.
    const selection = this.selectionAnchor!.parent.firstChild.bounds;
    const lastLength = held.findLast(({ snap }) => snap.target.kind === "length");
    for (const side of held) {
      // Lengths of both sides at once would be too much to read.
      if (side.snap.target.kind === "length" && side !== lastLength) continue;
      guides.showScale(side.axis, side.snap, selection, reach, options.guideColor);
    }
  }

  const end = () => {
    guides.clear();
    targets = {};
  };
  Object.assign(paintHooks.toolHooks, { paintMove, paintSnap });
  const stops = [
    // Also where another add-on has the drag in hand.
    paintHooks.toolDrag.on("paint-snap", () => guides.clear()),
    paintHooks.toolUp.on("paint-snap", end),
  ];
  return () => {
    for (const stop of stops) stop();
    end();
    Object.assign(paintHooks.toolHooks, { paintMove: null, paintSnap: null });
  };
}
