import type { Point, Size } from "#widgets/geometry.ts";

/** Height of the menu bar, which the card never covers. */
const MENU_BAR_HEIGHT = 48;
/** How far the card may be pushed out of the page at either side. */
const SIDE_ROOM = 400;
/** What an open card is taller than a shrunk one. */
const BODY_HEIGHT = 257;

/** The card's place, and the invisible area inside which it can be dragged. A card at (0, 0) has no place yet. */
export function placeCard({ x, y }: Point, view: Size, expanded: boolean, isRtl: boolean) {
  const isPlaced = x !== 0 || y !== 0;
  return {
    position: isPlaced ? { x, y } : { x: isRtl ? -690 : 692, y: view.height - 428 },
    overlay: {
      left: -SIDE_ROOM,
      top: MENU_BAR_HEIGHT,
      width: view.width + 2 * SIDE_ROOM,
      height: view.height - MENU_BAR_HEIGHT + (expanded ? BODY_HEIGHT : 0),
    },
  };
}
