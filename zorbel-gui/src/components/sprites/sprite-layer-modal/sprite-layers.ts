import type { Target } from "#runtime/model/target.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { clamp } from "#widgets/geometry.ts";

/** The sprites that have a place in front of or behind others, without their clones. */
export const getLayerableSprites = ({ runtime }: VirtualMachine): Target[] =>
  runtime.targets.filter((target) => target.isOriginal && !target.isStage && target.drawableID !== null);

/** Their ids, the front one first. */
export const readLayers = (vm: VirtualMachine): string[] =>
  getLayerableSprites(vm)
    .sort((a, b) => b.getLayerOrder() - a.getLayerOrder())
    .map(({ id }) => id);

/** Brings the sprites into this order, the front one first. Whatever is not listed ends up behind them. */
export function applyLayers(vm: VirtualMachine, ids: readonly string[]): void {
  const sprites = new Map(getLayerableSprites(vm).map((target) => [target.id, target]));
  for (const id of ids.toReversed()) sprites.get(id)?.goToFront();
  vm.emitTargetsUpdate();
}

/** The place that a typed layer number means; null when it means none. Numbers count from 1 at the front. */
export function placeOfLayer(text: string, count: number): number | null {
  const number = Number.parseInt(text, 10);
  return Number.isNaN(number) ? null : clamp(number - 1, 0, count - 1);
}
