import { newId } from "../util/ids.ts";
import { idMap } from "./records.ts";
import type { Target } from "./target.ts";

type Ids = ReadonlyMap<string, string>;

/** The same records under their new ids, in the same order. */
function rename<Item extends { id: string }>(items: Record<string, Item>, ids: Ids): Record<string, Item> {
  const renamed = idMap<Item>();
  for (const item of Object.values(items)) {
    item.id = ids.get(item.id) ?? item.id;
    renamed[item.id] = item;
  }
  return renamed;
}

/**
 * Gives blocks, comments and variables of a sprite new ids where one of the others has the same, as after a file was
 * added twice. Monitors and the code area tell them apart by nothing else.
 */
export function giveOwnIds(target: Target, others: readonly Target[]): void {
  const renew = (held: (other: Target) => object): Ids => {
    const taken = others.map(held);
    const twins = Object.keys(held(target)).filter((id) => taken.some((ids) => id in ids));
    return new Map(twins.map((id) => [id, newId()]));
  };
  const variableIds = renew(({ variables }) => variables);
  const commentIds = renew(({ comments }) => comments);
  const blockIds = renew(({ blocks }) => blocks._blocks);
  if (variableIds.size + commentIds.size + blockIds.size === 0) return;

  const followBlock = <Id extends string | null>(id: Id) => (blockIds.get(id ?? "") ?? id) as Id;
  const { blocks } = target;
  target.variables = rename(target.variables, variableIds);
  target.comments = rename(target.comments, commentIds);
  for (const comment of Object.values(target.comments)) comment.blockId = followBlock(comment.blockId);
  blocks._blocks = rename(blocks._blocks, blockIds);
  blocks._scripts = blocks._scripts.map(followBlock);
  for (const { id, next, parent, inputs, fields, comment } of Object.values(blocks._blocks)) {
    for (const input of Object.values(inputs)) {
      input.block = followBlock(input.block);
      input.shadow = followBlock(input.shadow);
    }
    for (const field of Object.values(fields)) if (field.id) field.id = variableIds.get(field.id) ?? field.id;
    const newComment = comment && (commentIds.get(comment) ?? comment);
    blocks.update(id, { next: followBlock(next), parent: followBlock(parent), comment: newComment });
  }
  blocks.resetCache();
}
