import { catalogEntry, menuShadows, variableFieldTypes } from "../blocks/catalog.ts";
import { giveToAll } from "./moved-variables.ts";
import type { BlockField, BlockRecord } from "./records.ts";
import type { Target } from "./target.ts";
import { BROADCAST, type Variable, type VariableType } from "./variable.ts";

/** What a field of a block from elsewhere says about its variable, list or message. */
export interface VariableReference {
  id: string | null;
  name: string;
  type: VariableType;
  field: BlockField;
}

/** Which variables, lists and messages a block's fields name. */
export function variableReferences(block: BlockRecord): VariableReference[] {
  return Object.values(block.fields).flatMap((field) => {
    const type = Object.hasOwn(variableFieldTypes, field.name) ? variableFieldTypes[field.name] : undefined;
    // A menu of an extension may bear the same name.
    const isReference = field.id || field.variableType || catalogEntry(block.opcode) || menuShadows[block.opcode];
    if (type === undefined || !isReference) return [];
    // A loop from a project without variables names none.
    if (!field.id && !field.value) return [];
    return [{ name: String(field.value), id: field.id ?? null, type, field }];
  });
}

function findVariable({ id, name, type }: VariableReference, target: Target, stage: Target): Variable | undefined {
  if (type === BROADCAST) return stage.lookupBroadcastByInputValue(name);
  const own = id && !target.isStage ? target.variables[id] : undefined;
  if (own?.type === type) return own;
  // In another project the same id may stand for something else.
  const shared = id ? stage.variables[id] : undefined;
  return shared?.type === type && shared.name === name ? shared : target.lookupVariableByNameAndType(name, type);
}

/**
 * What the stage calls a variable that belongs to a sprite there. The stage's are for all, so a sprite that has one of
 * that name would see two alike.
 */
export function nameOnStage(
  name: string,
  type: string,
  targets: readonly { isStage: boolean; variables: Record<string, { name: string; type: string }> }[],
): string {
  const isSame = (variable: { name: string; type: string }) => variable.name === name && variable.type === type;
  const isTaken = targets.some(({ isStage, variables }) => !isStage && Object.values(variables).some(isSame));
  return isTaken ? `Stage: ${name}` : name;
}

/**
 * Leads the variables, lists and messages that blocks from elsewhere name to those of this project, by name and type.
 * Missing ones are made for all sprites, so that sprites that shared one go on sharing it, but for those that
 * `privateName` tells the target's name of. Returns what was made.
 */
export function linkVariables(
  blocks: Iterable<BlockRecord>,
  target: Target,
  privateName: (reference: VariableReference) => string | null = () => null,
): Variable[] {
  const stage = target.runtime.getTargetForStage() ?? target;
  const made: Variable[] = [];
  for (const block of blocks) {
    for (const reference of variableReferences(block)) {
      const { id, name, type, field } = reference;
      let variable = findVariable(reference, target, stage);
      const ownName = variable || type === BROADCAST ? null : privateName(reference);
      if (ownName !== null) variable = target.lookupVariableByNameAndType(ownName, type);
      if (!variable) {
        const holder = ownName === null ? stage : target;
        // Something else has the id here, or the target is still on its way into the project.
        const isTaken = id !== null && (id in target.variables || id in holder.variables);
        variable = holder.createMissingVariable(isTaken ? null : id, ownName ?? name, type);
        made.push(variable);
      }
      Object.assign(field, { id: variable.id, value: variable.name });
      delete field.isLocal;
    }
  }
  return made;
}

/**
 * Brings back the variables, lists and messages that a target's blocks use, and that were deleted or became another
 * sprite's own while it was away. Its blocks learn the new names of others, and use what has got the name of a deleted one.
 * `idNow` tells what has taken the place of one.
 */
export function missingVariables(target: Target, idNow = (id: string): string => id): Variable[] {
  const { blocks } = target;
  const stage = target.runtime.getTargetForStage() ?? target;
  const made = Object.values(blocks._blocks).flatMap((block) =>
    variableReferences(block).flatMap(({ id: former, name, type, field }) => {
      if (former === null) return [];
      const id = idNow(former);
      const missing = target.lookupVariableById(id) ? undefined : giveToAll(id, target);
      const known = target.lookupVariableById(id) ?? target.lookupVariableByNameAndType(name, type);
      if (!known) return stage.createMissingVariable(id, name, type);
      blocks.setField(block.id, { ...field, id: known.id, value: known.name });
      return missing ?? [];
    }),
  );
  blocks.resetCache();
  return made;
}
