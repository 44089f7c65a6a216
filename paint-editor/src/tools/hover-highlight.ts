import { highlightBoundsOf, highlightPathCopy } from "../items/highlights.ts";
import type { HitOptions } from "../items/hit-test.ts";
import { isBoundsHighlighted, isGroup } from "../items/kinds.ts";
import { compareByZOrder } from "../items/walk.ts";
import paper from "../paper.ts";
import type { PaintSession } from "../session/session.ts";

/** The topmost thing under the pointer; null where there is nothing, or something selected. */
export function findHoveredHit(point: paper.Point, options: HitOptions): paper.HitResult | null {
  const { match } = options as { match?(hit: paper.HitResult): boolean };
  const hits = paper.project.hitTestAll(point, {
    ...options,
    match: (hit: paper.HitResult) => !hit.item.data?.noHover && (!match || match(hit)),
  });
  const top = hits.reduce<paper.HitResult | null>(
    (best, hit) => (best && compareByZOrder(hit.item, best.item) <= 0 ? best : hit),
    null,
  );
  return top && !top.item.selected ? top : null;
}

/** Shows which item a press would take. The store has the id of the highlight. */
export class HoverHighlight {
  private item: paper.Item | null = null;
  /** Its lines are made for this one. */
  private zoom = 0;

  constructor(private readonly session: PaintSession) {}

  /** Null takes the highlight away. */
  show(item: paper.Item | null): void {
    const isShown = this.session.state.hoveredItemId !== null;
    const { zoom } = paper.view;
    if (item === this.item && isShown === !!item && (!item || zoom === this.zoom)) return;
    [this.item, this.zoom] = [item, zoom];
    if (!item) this.session.clearHoveredItem();
    else {
      const isFrame = isGroup(item) || isBoundsHighlighted(item);
      this.session.setHoveredItem((isFrame ? highlightBoundsOf(item) : highlightPathCopy(item as paper.PathItem)).id);
    }
  }
}
