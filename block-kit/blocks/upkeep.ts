import * as Blockly from "blockly/core";
import type { BlockSvg } from "./block-svg.ts";

const { Coordinate } = Blockly.utils;

/** Notes that the parts of a block have to be told their places, and through which blocks the way there leads. */
export function markStale(block: BlockSvg): void {
  for (let each: BlockSvg | null = block; each && !each.isStale_; each = each.getParent()) each.isStale_ = true;
}

/** Connections that have come to another place, by the first block of their script. */
const arrived = new WeakMap<BlockSvg, Blockly.RenderedConnection[]>();

/**
 * Tells connections, icons and fields where they are. Only blocks that have moved or changed are visited, in a loop,
 * since scripts may be very long.
 */
export function updateLocations(top: BlockSvg, origin: Blockly.utils.Coordinate): void {
  const root = top.getRootBlock();
  // What is dragged learns at the end where it is: until then its connections count from where they were.
  if (root.isDragged_) return;
  const moved = arrived.get(root) ?? [];
  arrived.set(root, moved);
  const waiting: [BlockSvg, Blockly.utils.Coordinate][] = [[top, origin]];
  for (;;) {
    const visit = waiting.pop();
    if (!visit) return;
    const [block, place] = visit;
    if (!block.isStale_ && Coordinate.equals(block.seenAt_, place)) continue;
    block.isStale_ = false;
    block.seenAt_ = place;
    for (const icon of block.getIcons()) icon.onLocationChange(place);
    if (block.initialized) {
      for (const connection of block.getConnections_(false)) if (connection.moveToOffset(place)) moved.push(connection);
      for (const { fieldRow } of block.inputList) for (const field of fieldRow) field.onLocationChange(place);
    }
    for (const child of block.getChildren(false) as BlockSvg[]) {
      waiting.push([child, Coordinate.sum(place, child.relativeCoords)]);
    }
  }
}

/** Leaves a script where it is, though it may overlap others. */
export const forgetArrivals = (root: BlockSvg): void => void arrived.delete(root);

export function takeArrivals(root: BlockSvg): readonly Blockly.RenderedConnection[] {
  const connections = arrived.get(root) ?? [];
  arrived.delete(root);
  return connections;
}

/** Pushes scripts apart that have come so close that they seem to be joined. */
export function bumpArrivals(root: BlockSvg, connections: readonly Blockly.RenderedConnection[]): void {
  if (root.isDeadOrDying() || root.isInFlyout || root.workspace.isDragging()) return;
  for (const connection of connections) {
    if (connection.getSourceBlock().isDeadOrDying()) continue;
    for (const neighbour of connection.neighbours(Blockly.config.snapRadius)) {
      if (connection.isConnected() && neighbour.isConnected()) continue;
      if (neighbour.getSourceBlock().getRootBlock() === root) continue;
      if (connection.isSuperior()) neighbour.bumpAwayFrom(connection, false);
      else connection.bumpAwayFrom(neighbour, true);
    }
  }
}
