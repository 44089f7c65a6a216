/*
 * Moves the selected root items up or down among their siblings, by one step or all the way. The
 * loops rely on selectedRootItems listing them from the bottom.
 */
import { selectedRootItems } from "./selection.ts";

export const canBringForward = (): boolean => !!selectedRootItems().at(-1)?.nextSibling;
export const canSendBackward = (): boolean => !!selectedRootItems()[0]?.previousSibling;

// All of these keep the order of the selected items among themselves.

export function bringForward(): void {
  const items = selectedRootItems();
  const above = items.at(-1)?.nextSibling;
  // With A and B selected below C, B goes right above C first and then A does, which gives C, A,
  // B.
  if (above) for (const item of items.reverse()) item.insertAbove(above);
}

export function sendBackward(): void {
  const items = selectedRootItems();
  const below = items[0]?.previousSibling;
  if (below) for (const item of items) item.insertBelow(below);
}

export function bringToFront(): void {
  for (const item of selectedRootItems()) item.bringToFront();
}

export function sendToBack(): void {
  for (const item of selectedRootItems().reverse()) item.sendToBack();
}
