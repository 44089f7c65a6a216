import { isMouth } from "#runtime/blocks/catalog.ts";
import type { BlockRecord } from "#runtime/model/records.ts";

/** A block of a stack with some room, in workspace units. How high blocks really are shows only once they are drawn. */
const ROW = 40;

/** Where the lowest script ends, so that a new one does not lie on top of others. */
export function bottomOf(blocks: readonly BlockRecord[]): number {
  const byId = new Map(blocks.map((block) => [block.id, block]));
  let bottom = 50;
  for (const top of blocks) {
    if (!top.topLevel) continue;
    let rows = 1;
    const waiting: (string | null)[] = [top.id];
    while (waiting.length) {
      const block = byId.get(waiting.pop() ?? "");
      if (!block) continue;
      // A damaged file may lead in circles.
      byId.delete(block.id);
      rows++;
      waiting.push(block.next);
      for (const { name, block: inner } of Object.values(block.inputs)) {
        if (!isMouth(block.opcode, name)) continue;
        rows++;
        waiting.push(inner);
      }
    }
    bottom = Math.max(bottom, (top.y ?? 0) + rows * ROW);
  }
  return bottom;
}
