/*
 * Joins the comments of one target from both sides and ties them to its merged blocks.
 * mergeComments pairs them up, drops those that do not stay, merges the text where both sides have
 * one, and hands the result to hang, which settles whether a comment keeps its block. The merged
 * blocks must be complete beforehand: they help to decide what stays, and hang writes comment ids
 * into them.
 */
import type { Blocks } from "#runtime/model/blocks.ts";
import type { StoredComment } from "#runtime/serialise/stored.ts";
import { optionsMark } from "#runtime/serialise/stored-options.ts";
import { mergeEntries } from "#runtime/util/merge-entries.ts";
import type { TargetVersion } from "./project-version.ts";
import { outlives } from "./things.ts";
import { mapVersions, mergeMembers, mergeOrder, pairUp, type Versions } from "./versions.ts";

interface Comment extends StoredComment {
  id: string;
}

const workOf = ({ text }: Comment) => text;

/** Merges comments line by line, and lets them hang at the merged blocks. */
export function mergeComments(
  versions: Versions<TargetVersion>,
  merged: Blocks,
  onConflict: (text: string) => void,
): Record<string, StoredComment> {
  const lists = mapVersions(versions, ({ stored }) =>
    Object.entries(stored.comments ?? {}).map(([id, comment]): Comment => ({ ...comment, id })),
  );
  // A block has only one.
  const marks = [({ id }: Comment) => id, ({ blockId }: Comment) => blockId ?? undefined];
  const pairs = pairUp(lists, marks, marks);
  const report = ({ text }: Comment) => onConflict(text);
  const stays = (each: Versions<Comment>): boolean => {
    if (each.ours && each.theirs) return true;
    const { blockId } = (each.ours ?? each.theirs ?? each.base)!;
    const other = versions[each.ours ? "theirs" : "ours"];
    // The script was deleted with its comment, and has come back.
    const isWithScript = blockId !== null && merged.getBlock(blockId) && !other?.blocks.getBlock(blockId);
    // A comment that only the base still has is not brought back by its block; outlives decides
    // about it.
    return Boolean(isWithScript && (each.ours ?? each.theirs)) || outlives(each, { workOf, onConflict: report });
  };
  const { order } = mergeOrder(pairs, lists, stays);
  const comments = order.map((each) => {
    const { base, ours, theirs } = each;
    if (!ours || !theirs) return (ours ?? theirs)!;
    const { text, isTorn } = mergeText({ base: base?.text ?? "", ours: ours.text, theirs: theirs.text });
    if (isTorn) report(ours);
    // The text goes last, so that the one joined line by line replaces what mergeMembers chose.
    return { ...mergeMembers(each), text } as Comment;
  });
  return Object.fromEntries(comments.map(({ id, ...comment }) => [id, hang(id, comment, merged)]));
}

/** One whose block is gone, or has another comment, stands free. */
function hang(id: string, comment: StoredComment, blocks: Blocks): StoredComment {
  const block = blocks.getBlock(comment.blockId ?? "");
  if (block && !block.comment) {
    // This marks the block as taken: of two comments for one block, the first in the order keeps
    // it and the next one stands free.
    blocks.update(block.id, { comment: id });
    return comment;
  }
  return { ...comment, blockId: null, x: comment.x ?? 0, y: comment.y ?? 0 };
}

function mergeText(versions: Required<Versions<string>>): { text: string; isTorn: boolean } {
  // Settings go first. When both sides have such a line, it reads the same in both afterwards, and
  // mergeEntries finds no conflict there.
  const { base, ours, theirs } = mergeOptions(mapVersions(versions, (text) => text.split("\n")));
  const { entries, isTorn } = mergeEntries({ base: base!, ours: ours!, theirs: theirs! });
  return { text: entries.join("\n"), isTorn };
}

/** A comment of the stage holds the settings of the project in one line. They are merged one by one. */
function mergeOptions(versions: Versions<string[]>): Versions<string[]> {
  const isOptions = (line: string) => line.endsWith(optionsMark);
  const lines = mapVersions(versions, (all) => all.find(isOptions));
  if (!lines.ours || !lines.theirs) return versions;
  try {
    const options = mapVersions(lines, (line) => JSON.parse(line!.slice(0, -optionsMark.length)) as object);
    const merged = JSON.stringify(mergeMembers(options)) + optionsMark;
    return mapVersions(versions, (all) => all.map((line) => (isOptions(line) ? merged : line)));
  } catch {
    // A line that ends with the mark but cannot be parsed is merged like other text.
    return versions;
  }
}
