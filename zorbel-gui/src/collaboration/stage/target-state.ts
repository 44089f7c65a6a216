/*
 * Turns the state of targets and the order of the sprites into plain values and back, as two kinds
 * of parts for the collaboration. Reading takes a snapshot. Writing accepts a state of unknown
 * shape, so values are checked before they are applied, and targets that are gone are passed over.
 */
import type { Target } from "#runtime/model/target.ts";
import { stageFields } from "#runtime/serialise/index.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { spritesOf, targetById, targetIds } from "../assets/items.ts";
import type { PartKind } from "../edits/parts.ts";
import { poseOf, readPose, strike } from "./poses.ts";

const stateOf = (target: Target) => ({
  currentCostume: target.currentCostume,
  volume: target.volume,
  ...(target.isStage ? Object.fromEntries(stageFields.map((field) => [field, target[field]])) : poseOf(target)),
});

/** How each target stands, what it wears and how it sounds. */
export const targetState: PartKind = {
  name: "targets",
  isLive: true,
  list: targetIds,
  read(vm, key) {
    const target = targetById(vm, key);
    return target ? stateOf(target) : null;
  },
  write(vm, key, state) {
    const target = targetById(vm, key);
    if (!target || typeof state !== "object" || !state) return;
    const { currentCostume, ...given } = state as Record<string, unknown>;
    const fields = target as unknown as Record<string, unknown>;
    for (const field of ["volume", ...(target.isStage ? stageFields : [])]) {
      const value = given[field];
      // This field may go from null to a string and back, which the comparison with the type of
      // the present value would refuse: `typeof null` is "object".
      const fits = field === "textToSpeechLanguage" ? value === null || typeof value === "string" : false;
      if (fits || (typeof value === typeof fields[field] && !Number.isNaN(value))) fields[field] = value;
    }
    target.setVolume(target.volume);
    if (Number.isInteger(currentCostume) && currentCostume !== target.currentCostume) {
      target.setCostume(currentCostume as number);
    }
    if (!target.isStage) strike(target, readPose(given));
    vm.emitTargetsUpdate();
  },
};

/** Ids of the sprites from back to front. */
export const readLayers = ({ runtime }: VirtualMachine): string[] =>
  runtime.drawOrder.filter(({ isOriginal }) => isOriginal).map(({ id }) => id);

/** Brings the sprites into this order, the front one last. */
export function arrangeLayers(vm: VirtualMachine, ids: readonly unknown[]): void {
  const sprites = new Map(spritesOf(vm).map((target) => [target.id as unknown, target]));
  const wanted = [...new Set(ids)].flatMap((id) => sprites.get(id) ?? []);
  const present = wanted.toSorted((a, b) => a.getLayerOrder() - b.getLayerOrder());
  // Each goes to the front in turn, so the last ends up foremost: for A, B, C that is C. Sprites
  // not named end up behind. When the order is right already, nothing moves. Unknown and repeated
  // ids were dropped above.
  if (wanted.some((target, i) => target !== present[i])) for (const target of wanted) target.goToFront();
}

export const layers: PartKind = {
  name: "layers",
  isLive: true,
  list: () => [""],
  read: readLayers,
  write(vm, _key, state) {
    if (Array.isArray(state)) arrangeLayers(vm, state);
  },
};
