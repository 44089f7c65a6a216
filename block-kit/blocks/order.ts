import type * as Blockly from "blockly/core";

/** When the block of an id was first made, by workspace. */
const orders = new WeakMap<Blockly.Workspace, Map<string, number>>();

/** Notes the place of a block among the others. One that is deleted and comes back by undo keeps its place. */
export function rememberOrder(block: Blockly.Block): void {
  // Nobody writes down the blocks of a palette, which come and go by the thousand.
  if (block.isInFlyout) return;
  let order = orders.get(block.workspace);
  if (!order) orders.set(block.workspace, (order = new Map()));
  if (!order.has(block.id)) order.set(block.id, order.size);
}

export function inOrder<T extends Blockly.Block>(blocks: readonly T[]): T[] {
  const place = (block: T) => orders.get(block.workspace)?.get(block.id) ?? 0;
  return [...blocks].sort((one, other) => place(one) - place(other));
}

export function forgetOrder(workspace: Blockly.Workspace): void {
  orders.delete(workspace);
}
