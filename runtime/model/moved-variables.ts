import { uses } from "./deleted-variables.ts";
import type { Target } from "./target.ts";
import { SCALAR, type Variable } from "./variable.ts";

/** The value by which blocks of others name the holder of a variable. */
export const nameOf = ({ isStage, sprite }: Target): string => (isStage ? "_stage_" : sprite.name);

/** Clones have a copy of each of their sprite's own variables. */
function followInClones(id: string, holder: Target): void {
  // Of a sprite that was deleted meanwhile there are none, not even itself.
  const clones = holder.sprite.clones.filter((clone) => clone !== holder);
  const variable = holder.variables[id];
  for (const clone of clones) {
    if (variable) clone.createVariable(id, variable.name, variable.type).value = structuredClone(variable.value);
    else delete clone.variables[id];
  }
}

/** Whether nobody would lose it, or has one of his own with its id: in his scripts that would hide it. */
export function canMove(id: string, from: Target, to: Target): boolean {
  if (from === to) return true;
  const others = from.runtime.targets.filter((target) => target.isOriginal && target !== to);
  const hasOwn = (target: Target) => target !== from && id in target.variables;
  return others.every((target) =>
    to.isStage ? !hasOwn(target) : hasOwn(target) || uses(target.blocks, id).length === 0,
  );
}

/**
 * Gives a variable to another holder, or makes it a cloud variable or none. It stays the same one, also for scripts that
 * run.
 */
export function moveVariable(id: string, from: Target, to: Target, isCloud: boolean): Variable {
  const variable = from.variables[id]!;
  const { runtime } = from;
  if (from !== to) {
    delete from.variables[id];
    to.variables[id] = variable;
    for (const holder of [from, to]) if (!holder.isStage) followInClones(id, holder);
    if (variable.type === SCALAR) {
      for (const target of runtime.targets) {
        if (target.isOriginal) target.blocks.moveProperty(variable.name, nameOf(from), nameOf(to));
      }
    }
  }
  runtime.variableUses.moved(variable, to, isCloud);
  return variable;
}

/** A sprite has made a variable its own that others are using: all have it again. */
export function giveToAll(id: string, { runtime }: Target): Variable | undefined {
  const isOwner = ({ isOriginal, isStage, variables }: Target) => isOriginal && !isStage && id in variables;
  const [owner, stage] = [runtime.targets.find(isOwner), runtime.getTargetForStage()];
  return owner && stage && !(id in stage.variables) ? moveVariable(id, owner, stage, false) : undefined;
}
