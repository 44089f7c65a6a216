import { newId } from "../util/ids.ts";
import type { ReadBlocks } from "./block-xml.ts";
import { Comment } from "./comment.ts";
import type { BlockRecord } from "./records.ts";

type Carried = Pick<Comment, "text" | "x" | "y" | "width" | "height" | "minimized">;

/**
 * Scripts on their way between sprites, or in the backpack, are lists of blocks. Each block has its comment with it then,
 * placed as seen from the corner of the script, which may come to lie anywhere.
 */
export function carryComments({ blocks, comments }: ReadBlocks): BlockRecord[] {
  const { x: left = 0, y: top = 0 } = blocks[0] ?? {};
  const byId = new Map(comments.map((comment) => [comment.id, comment]));
  return blocks.map((block) => {
    const comment = byId.get(block.comment ?? "");
    if (!comment) return block;
    const { text, x, y, width, height, minimized } = comment;
    const carriedComment: Carried = {
      text,
      x: x === null ? null : x - left,
      y: y === null ? null : y - top,
      width,
      height,
      minimized,
    };
    return { ...block, carriedComment };
  });
}

/** Takes the comments out of the blocks of a script that has its place now. They may come from anywhere. */
export function putDownComments(blocks: readonly BlockRecord[]): Record<string, Comment> {
  const { x: left = 0, y: top = 0 } = blocks.find(({ topLevel }) => topLevel) ?? {};
  const comments: Record<string, Comment> = {};
  for (const block of blocks) {
    const { text, x, y, width, height, minimized } = (block.carriedComment ?? {}) as Partial<Carried>;
    delete block.carriedComment;
    if (typeof text !== "string") continue;
    const place = (value: unknown, start: number) => (Number.isFinite(value) ? (value as number) + start : null);
    const size = (value: unknown) => (Number(value) > 0 ? Number(value) : 200);
    const id = newId();
    block.comment = id;
    comments[id] = new Comment(
      id,
      block.id,
      text,
      place(x, left),
      place(y, top),
      size(width),
      size(height),
      minimized === true,
    );
  }
  return comments;
}
