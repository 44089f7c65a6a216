import { type Box, clamp, type Size } from "../geometry.ts";

export type TooltipPlace = "top" | "right" | "bottom" | "left";

/** Distance between a button and its tooltip, room for the pointer of the box included. */
const GAP = 10;

/** Top left corner of a tooltip of the given size beside its button, kept inside the window. */
export function placeTooltip(
  button: Box & Size,
  size: Size,
  place: TooltipPlace,
  view: Size,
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
    left: clamp(wanted.left, 0, view.width - size.width),
    top: clamp(wanted.top, 0, view.height - size.height),
  };
}
