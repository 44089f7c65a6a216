import type { Target } from "#runtime/model/target.ts";
import type { AddonPublicAPI } from "../../api.ts";

/** A sprite or clone, as it was when something was logged. */
export interface TargetInfo {
  exists: boolean;
  /** Of the sprite that a clone was made from. */
  originalId: string;
  name: string;
}

const known = new WeakMap<Target, { sprite: string; info: TargetInfo }>();

/** Thousands ask for the same one in a second. */
export function getTargetInfo(target: Target | undefined, msg: AddonPublicAPI["msg"]): TargetInfo {
  if (!target) return { exists: false, originalId: "", name: msg("unknown-sprite") };
  const sprite = target.getName();
  let entry = known.get(target);
  if (entry?.sprite !== sprite) {
    const name = target.isOriginal ? sprite : msg("clone-of", { sprite });
    entry = { sprite, info: { exists: true, originalId: target.sprite.clones[0]!.id, name } };
    known.set(target, entry);
  }
  return entry.info;
}
