import { newId } from "../util/ids.ts";
import { uniqueName } from "../util/unique-name.ts";
import type { RuntimeHost } from "./host.ts";
import { Sprite } from "./sprite.ts";
import type { Target } from "./target.ts";

/** A sprite of its own with copies of everything; not yet part of the runtime. */
export async function duplicateTarget(original: Target, runtime: RuntimeHost): Promise<Target> {
  const commentIds = new Map(Object.keys(original.comments).map((id) => [id, newId()]));
  const variableIds = new Map(Object.keys(original.variables).map((id) => [id, newId()]));
  const blocks = original.blocks.duplicate(commentIds);
  const blockIds = new Map(Object.keys(original.blocks._blocks).map((id, i) => [id, Object.keys(blocks._blocks)[i]!]));
  const sprite = new Sprite(blocks, runtime);
  sprite.name = uniqueName(
    original.getName(),
    runtime.targets.map((target) => target.getName()),
  );
  sprite.costumes_ = original.getCostumes().map((costume) => ({ ...costume, skinId: null }));
  sprite.sounds = original.getSounds().map((sound) => ({ ...sound, soundId: newId() }));
  const copy = sprite.createClone();
  copy.copyStateFrom(original);
  for (const { id, name, type, value } of Object.values(original.variables)) {
    copy.createVariable(variableIds.get(id)!, name, type).value = Array.isArray(value) ? value.slice() : value;
  }
  for (const block of Object.values(blocks._blocks)) {
    for (const field of Object.values(block.fields)) {
      if (field.id) field.id = variableIds.get(field.id) ?? field.id;
    }
  }
  for (const comment of Object.values(original.comments)) {
    const { blockId, text, x, y, width, height, minimized } = comment;
    const block = blockId === null ? null : (blockIds.get(blockId) ?? null);
    copy.createComment(commentIds.get(comment.id)!, block, text, x, y, width, height, minimized);
  }
  return copy;
}
