import { NO_TEXT_COLOR } from "../colors/color-value.ts";
import { buildGradientColor } from "../colors/gradient.ts";
import { type FillTarget, findFillTarget } from "../items/fill-target.ts";
import { hasOutline, isLayer, isPointText } from "../items/kinds.ts";
import { removeItem } from "../items/remove-item.ts";
import { ensureClockwise } from "../items/walk.ts";
import paper from "../paper.ts";
import type { PaintSession } from "../session/session.ts";
import { HoverHighlight } from "./hover-highlight.ts";
import { PointerTool } from "./pointer-tool.ts";

const TOLERANCE = 2;
/** By how much a filler reaches under the edge of its hole, so that nothing shines through. */
const OVERLAP = 0.1;

/** What the drawing shows for a moment: the colour that a click would give. */
interface Preview {
  target: FillTarget;
  /** What was painted: the item, or what fills its hole. */
  item: paper.Item;
  /** The item's own colour. */
  color: paper.Color | null;
}

/** Drawings keep this mark. Those of other programs have a copy of the hole in it. */
const fillsHole = { origItem: true };

/** What lies in a hole as part of the same shape, such as the pupil of an eye. */
function islandsIn(hole: paper.Path, around: paper.CompoundPath): paper.Path[] {
  const rings = (around.children as paper.Path[]).filter(
    (ring) => ring !== hole && hole.contains(ring.firstSegment.point),
  );
  const isIn = (ring: paper.Path, other: paper.Path) => other !== ring && other.contains(ring.firstSegment.point);
  return rings.filter((ring) => !rings.some((other) => isIn(ring, other)));
}

/** A copy that is larger on all sides, or smaller. */
function grown(ring: paper.Path, by: number): paper.Path {
  const copy = ring.clone({ insert: false });
  copy.closed = true;
  ensureClockwise(copy);
  const outwards = copy.segments.map(({ curve, previous }) =>
    curve.getNormalAtTime(0).add(previous.curve.getNormalAtTime(1)).normalize(by),
  );
  for (const [i, segment] of copy.segments.entries()) segment.point = segment.point.add(outwards[i]!);
  return copy;
}

/** A shape that fills a hole. */
function makeFiller(hole: paper.Path, around: paper.CompoundPath): paper.PathItem {
  const islands = islandsIn(hole, around).map((island) => grown(island, -OVERLAP));
  for (const island of islands) island.clockwise = false;
  const outline = grown(hole, OVERLAP);
  const filler =
    islands.length > 0 ? new paper.CompoundPath({ children: [outline, ...islands], insert: false }) : outline;
  filler.strokeColor = null;
  filler.data = { ...fillsHole, noHover: true };
  return filler;
}

/** Gives areas and outlines the fill colour. What lies under the pointer shows it before the click. */
export class FillTool extends PointerTool {
  private preview: Preview | null = null;
  private readonly hover: HoverHighlight;

  constructor(private readonly session: PaintSession) {
    super();
    this.hover = new HoverHighlight(session);
    session.endPreview = () => this.endPreview();
  }

  private get isColorless(): boolean {
    const { primary, secondary, gradientType } = this.session.state.color.fillColor;
    return primary === null && (gradientType === "SOLID" || secondary === null);
  }

  override handleMouseMove({ point }: paper.ToolEvent): void {
    const before = this.preview?.target;
    const target = findFillTarget(point, TOLERANCE / paper.view.zoom, before);
    this.hover.show(target?.line ?? null);
    const isSame = target?.item === before?.item && target?.part === before?.part && target?.hole === before?.hole;
    if (!isSame) {
      this.endPreview();
      if (target) this.beginPreview(target);
    } else if (this.session.state.color.fillColor.gradientType !== "RADIAL") return;
    this.paint(point);
  }
  override handleMouseLeave(): void {
    this.endPreview();
    this.hover.show(null);
  }
  override handleMouseDown(event: paper.ToolEvent): void {
    this.handleMouseMove(event);
  }
  override handleMouseDrag(event: paper.ToolEvent): void {
    this.handleMouseMove(event);
  }

  private beginPreview(target: FillTarget): void {
    const { item, part, hole } = target;
    if (!hole) this.preview = { target, item, color: item[part] };
    else if (!this.isColorless) {
      const filler = makeFiller(hole, item as paper.CompoundPath);
      filler.insertAbove(item);
      this.preview = { target, item: filler, color: null };
    }
  }

  /** A radial gradient has its centre at the pointer. */
  private paint(point: paper.Point): void {
    if (!this.preview) return;
    const { item, target } = this.preview;
    const { primary, secondary, gradientType } = this.session.state.color.fillColor;
    const { bounds, strokeWidth } = item;
    const color = buildGradientColor(primary, secondary, gradientType, bounds, point, strokeWidth);
    item[target.part] = color ?? (isPointText(item) ? new paper.Color(NO_TEXT_COLOR) : null);
  }

  private endPreview(): void {
    const { preview } = this;
    this.preview = null;
    if (!preview) return;
    const { item, target, color } = preview;
    if (target.hole) item.remove();
    else item[target.part] = color;
  }

  override handleMouseUp(): void {
    const { preview } = this;
    this.preview = null;
    if (!preview) return;
    const { item, target } = preview;
    if (target.hole) this.keepFiller(item as paper.PathItem, target.item as paper.CompoundPath, target.hole);
    else if (this.isColorless && item.data?.origItem) this.removeFiller(item);
    this.hover.show(null);
    this.session.onUpdateImage();
  }

  /** In the colour of the shape around it, a filled hole is none. */
  private keepFiller(filler: paper.PathItem, around: paper.CompoundPath, hole: paper.Path): void {
    const isOneColor = !filler.fillColor?.gradient && around.fillColor?.toCSS(false) === filler.fillColor?.toCSS(false);
    if (hasOutline(around) || !isOneColor) {
      filler.data = { ...fillsHole };
      return;
    }
    filler.remove();
    for (const ring of [hole, ...islandsIn(hole, around)]) ring.remove();
    around.reduce({});
  }

  private removeFiller(filler: paper.Item): void {
    const { parent } = filler;
    removeItem(filler);
    if (!isLayer(parent) && parent.children.length === 1) parent.reduce({});
  }

  override deactivateTool(): void {
    this.handleMouseLeave();
    this.session.endPreview = null;
  }
}
