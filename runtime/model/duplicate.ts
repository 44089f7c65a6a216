/*
 * Fills a new sprite with copied blocks, costumes and sounds, has a clone of it take over state,
 * variables and comments, and renews shared ids last.
 */
import { newId } from "../util/ids.ts";
import { uniqueName } from "../util/unique-name.ts";
import { Blocks } from "./blocks.ts";
import type { RuntimeHost } from "./host.ts";
import { giveOwnIds } from "./own-ids.ts";
import { Sprite } from "./sprite.ts";
import type { Target } from "./target.ts";

/** A sprite of its own with copies of everything; not yet part of the runtime. */
export async function duplicateTarget(original: Target, runtime: RuntimeHost): Promise<Target> {
  const blocks = new Blocks(runtime);
  // Deep copies, since `giveOwnIds` later rewrites ids inside these records and would otherwise
  // change the original's blocks too.
  for (const block of Object.values(original.blocks._blocks)) blocks._blocks[block.id] = structuredClone(block);
  blocks._scripts = [...original.blocks._scripts];
  const sprite = new Sprite(blocks, runtime);
  sprite.name = uniqueName(
    original.getName(),
    runtime.targets.map((target) => target.getName()),
  );
  sprite.costumes_ = original.getCostumes().map((costume) => ({ ...costume, skinId: null }));
  sprite.sounds = original.getSounds().map((sound) => ({ ...sound, soundId: newId() }));
  const copy = sprite.createClone();
  copy.copyStateFrom(original);
  copy.copyVariablesFrom(original);
  for (const { id, blockId, text, x, y, width, height, minimized } of Object.values(original.comments)) {
    copy.createComment(id, blockId, text, x, y, width, height, minimized);
  }
  // Has to follow the copying: until here blocks, comments and variables refer to each other by
  // the original's ids, which are replaced together.
  giveOwnIds(copy, [original]);
  return copy;
}
