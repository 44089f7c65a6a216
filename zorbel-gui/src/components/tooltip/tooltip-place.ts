export type TooltipPlace = "top" | "right" | "bottom" | "left";

/** Distance between a button and its tooltip, room for the pointer of the box included. */
const GAP = 10;

type Rect = Pick<DOMRect, "left" | "top" | "right" | "bottom" | "width" | "height">;

/** Top left corner of a tooltip of the given size beside its button, kept inside the window. */
export function placeTooltip(
  button: Rect,
  size: { width: number; height: number },
  place: TooltipPlace,
  view: { width: number; height: number },
): { left: number; top: number } {
  const centred = {
    left: button.left + (button.width - size.width) / 2,
    top: button.top + (button.height - size.height) / 2,
  };
  const wanted = {
    top: { ...centred, top: button.top - size.height - GAP },
    right: { ...centred, left: button.right + GAP },
    bottom: { ...centred, top: button.bottom + GAP },
    left: { ...centred, left: button.left - size.width - GAP },
  }[place];
  return {
    left: Math.max(0, Math.min(wanted.left, view.width - size.width)),
    top: Math.max(0, Math.min(wanted.top, view.height - size.height)),
  };
}
