import { type FlipDirection, flipBitmap, flipItems } from "../items/flip.ts";
import { curvePoints, pointPoints } from "../items/points.ts";
import { removeSelection } from "../items/remove-selection.ts";
import { selectEveryItem, selectEverySegment, selectedRootItems, selectWholeBitmap } from "../items/selection.ts";
import { isBitmap, type Mode } from "../store/enums.ts";
import type { PaintSession } from "./session.ts";

// What keys and buttons do with the selection: one undo step each.

/** Selects as the given mode does. */
export function selectAll(session: PaintSession, mode: Mode): void {
  if (isBitmap(session.state.format)) {
    selectWholeBitmap(session.clearSelectedItems);
    session.setSelectedItems();
  } else if (mode === "RESHAPE" ? selectEverySegment() : selectEveryItem()) session.setSelectedItems();
}

export function removeSelected(session: PaintSession): void {
  if (!removeSelection(session.state.mode, session.onUpdateImage)) return;
  session.setSelectedItems();
  // The pointer may still lie where an item was.
  session.clearHoveredItem();
}

/** Without a selection, clears the costume. */
export function removeSelectedOrAll(session: PaintSession): void {
  // Also texts and pictures, which have no points.
  if (session.state.selectedItems.length === 0) selectAll(session, "SELECT");
  removeSelected(session);
}

/** Without a selection, mirrors the costume. */
export function flipSelectedOrAll(session: PaintSession, direction: FlipDirection): void {
  const hasSelection = selectedRootItems().length > 0;
  if (isBitmap(session.state.format) && !hasSelection) flipBitmap(direction);
  else flipItems(direction);
  if (hasSelection) session.setSelectedItems();
  session.onUpdateImage();
}

function reportPoints(session: PaintSession, hasChanged: boolean): void {
  if (!hasChanged) return;
  session.setSelectedItems();
  session.onUpdateImage();
}
export const curveSelectedPoints = (session: PaintSession): void => reportPoints(session, curvePoints());
export const pointSelectedPoints = (session: PaintSession): void => reportPoints(session, pointPoints());
