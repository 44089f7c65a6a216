import { isMouth } from "#runtime/blocks/catalog.ts";
import type { Comment } from "#runtime/model/comment.ts";
import type { UcfBlock } from "../ucf/types.ts";

/** A block of a stack with some room, in workspace units. How high blocks really are shows only once they are drawn. */
const ROW = 40;
/** A closed comment; those of a script stand below each other, beside it. */
const COMMENT = 60;
/** Most blocks are no wider. */
const WIDTH = 250;

interface Box {
  x: number;
  top: number;
  bottom: number;
}

type Comments = Readonly<Record<string, Comment>>;

/** The room that each script takes. */
function boxesOf(blocks: readonly UcfBlock[], known: Comments = {}): Box[] {
  const byId = new Map(blocks.map((block) => [block.id, block]));
  return blocks.flatMap((top) => {
    if (!top.topLevel) return [];
    let rows = 1;
    let comments = 0;
    const waiting: (string | null)[] = [top.id];
    while (waiting.length) {
      const block = byId.get(waiting.pop() ?? "");
      if (!block) continue;
      // A damaged file may lead in circles.
      byId.delete(block.id);
      rows++;
      const comment = known[block.comment ?? ""];
      if (comment || block.commentText?.trim()) comments += COMMENT;
      if (comment?.minimized === false) comments += comment.height;
      waiting.push(block.next);
      for (const { name, block: inner } of Object.values(block.inputs)) {
        if (!isMouth(block.opcode, name)) continue;
        rows++;
        waiting.push(inner);
      }
    }
    const { x = 0, y = 0 } = top;
    return [{ x, top: y, bottom: y + Math.max(rows * ROW, comments) }];
  });
}

/** Puts new scripts where no other one lies: at the place that they name, else below all others. */
export class FreePlaces {
  readonly #taken: Box[];

  constructor(blocks: readonly UcfBlock[], comments: Comments) {
    this.#taken = boxesOf(blocks, comments);
  }

  get next(): { x: number; y: number } {
    return { x: 50, y: Math.max(50, ...this.#taken.map(({ bottom }) => bottom)) };
  }

  take(script: readonly UcfBlock[]): void {
    const top = script.find(({ topLevel }) => topLevel);
    const [box] = boxesOf(script);
    if (!top || !box) return;
    const isTaken = this.#taken.some(
      (other) => Math.abs(other.x - box.x) < WIDTH && other.top < box.bottom && box.top < other.bottom,
    );
    if (isTaken) Object.assign(top, this.next);
    this.#taken.push(...boxesOf(script));
  }
}
