import { isMouth } from "../blocks/catalog.ts";
import type { Blocks } from "./blocks.ts";
import type { Comment } from "./comment.ts";
import { placeAt } from "./places.ts";
import { type BlockRecord, idMap } from "./records.ts";
import { followInScripts } from "./script-keeper.ts";
import type { Target } from "./target.ts";
import type { Variable } from "./variable.ts";

/** Blocks that name a variable by its id. */
export const uses = ({ _blocks }: Blocks, variableId: string): Readonly<BlockRecord>[] =>
  Object.values(_blocks).filter(({ fields }) => Object.values(fields).some(({ id }) => id === variableId));

/** Takes a block out of its script; what follows it moves up. The result puts it back, with what was in it. */
function takeOut(blocks: Blocks, { id, next, parent, x, y }: Readonly<BlockRecord>): () => void {
  const slots = Object.values((parent && blocks.getBlock(parent)?.inputs) || {});
  const inputName = slots.find(({ block }) => block === id)?.name;
  if (next) {
    blocks.blocklyListen({
      type: "move",
      blockId: next,
      newParentId: parent,
      newInputName: inputName,
      newCoordinate: { x, y },
    });
  }
  const [top, ...inner] = blocks.collectBlocks(id).map((each) => blocks.getBlock(each)!);
  const place = placeAt(blocks, id);
  blocks.blocklyListen({ type: "delete", blockId: id });
  return () => {
    if ([top!, ...inner].some((each) => blocks.getBlock(each.id))) return;
    const above = blocks.getBlock(parent ?? "");
    const isValue = above && inputName !== undefined && !isMouth(above.opcode, inputName);
    // Whatever is in its place by now follows it.
    const below = above ? (inputName ? above.inputs[inputName]?.block : above.next) : next;
    const { x: left = place.x, y: upper = place.y } = blocks.getBlock(below ?? "") ?? {};
    blocks.createBlock({ ...top!, parent: null, next: null, topLevel: true, x: left, y: upper });
    for (const each of inner) blocks.createBlock(each);
    if (below && !isValue && (above || blocks.getBlock(below)?.topLevel)) blocks.connect(below, id);
    if (above) blocks.connect(id, above.id, inputName);
  };
}

/** Deletes all uses in a target's scripts; the result puts them back. */
function deleteUses(variableId: string, target: Target): (() => void) | null {
  const { blocks } = target;
  if (uses(blocks, variableId).length === 0) return null;
  const before = { blocks: { ...blocks._blocks }, scripts: [...blocks._scripts] };
  const comments = { ...target.comments };
  const putBack = uses(blocks, variableId).flatMap(({ id }) => {
    const block = blocks.getBlock(id);
    // It may have gone with the one around it.
    return block ? takeOut(blocks, block) : [];
  });
  const left = blocks.toXML(target.comments);
  return () =>
    followInScripts(blocks, () => {
      if (blocks.toXML(target.comments) === left) {
        blocks._blocks = Object.assign(idMap<BlockRecord>(), before.blocks);
        blocks._scripts = [...before.scripts];
        target.comments = Object.assign(idMap<Comment>(), comments);
        blocks.resetCache();
        return;
      }
      // The user has worked on the scripts meanwhile.
      for (const put of putBack.toReversed()) put();
      for (const [id, comment] of Object.entries(comments))
        if (blocks.getBlock(comment.blockId ?? "")?.comment === id) target.comments[id] ??= comment;
    });
}

/** Lets a target's blocks use another variable; the result gives the first one back to those that still use that one. */
function replaceUses(variable: Variable, other: Variable, { blocks }: Target): (() => void) | null {
  const ids = uses(blocks, variable.id).map(({ id }) => id);
  const replace = (from: Variable, { id, name }: Variable) =>
    followInScripts(blocks, () => {
      for (const block of ids) {
        const fields = Object.values(blocks.getBlock(block)?.fields ?? {});
        for (const field of fields) if (field.id === from.id) blocks.setField(block, { ...field, id, value: name });
      }
      blocks.resetCache();
    });
  if (ids.length === 0) return null;
  replace(variable, other);
  return () => replace(other, variable);
}

/** A variable that is gone, and what went with it. */
interface Deleted {
  variable: Variable;
  /** In the scripts of others than the sprite in whose code area it was deleted. */
  restoreUses: ReadonlyMap<Target, () => void>;
  /** Id of the one that has taken its place. */
  replacedBy?: string;
}

/** By id, for the stage of each project. A deletion makes a new map, so whoever has kept the old one can go back to it. */
export const deletedVariables = new WeakMap<Target, ReadonlyMap<string, Deleted>>();

/**
 * Deletes a variable with all blocks that use it, or lets them use another one. Those of `owner`, in whose code area it was
 * deleted, are taken care of there.
 */
export function deleteVariable(id: string, holder: Target, owner?: Target, replacedBy?: string): void {
  const variable = holder.variables[id]!;
  const other = replacedBy ? holder.lookupVariableById(replacedBy) : undefined;
  const stage = holder.runtime.getTargetForStage();
  holder.deleteVariable(id);
  if (!stage) return;
  // Old files hold sprites with a variable of their own under the same id.
  const isMeant = ({ isOriginal, variables }: Target) => isOriginal && !(id in variables);
  const users = holder.isStage ? holder.runtime.targets.filter(isMeant) : [holder];
  const restoreUses = new Map<Target, () => void>();
  for (const target of users) {
    if (target === owner) continue;
    const restore = other ? replaceUses(variable, other, target) : deleteUses(id, target);
    if (restore) restoreUses.set(target, restore);
  }
  deletedVariables.set(
    stage,
    new Map(deletedVariables.get(stage)).set(id, { variable, restoreUses, replacedBy: other?.id }),
  );
}

/** The id by which scripts from before a deletion are to name a variable: that of the one in its place, if there is one. */
export function successorOf(id: string, stage: Target): string {
  const other = id in stage.variables ? undefined : deletedVariables.get(stage)?.get(id)?.replacedBy;
  return other === undefined ? id : successorOf(other, stage);
}

/** A deletion was undone, in the code area of `owner`, which shows its scripts as they are. */
export function bringBack(variable: Variable, holder: Target, owner: Target): void {
  const stage = holder.runtime.getTargetForStage();
  const old = stage && deletedVariables.get(stage)?.get(variable.id);
  if (old?.variable.type !== variable.type) return;
  variable.value = old.variable.value;
  holder.runtime.variableUses.restored(old.variable, holder);
  for (const [target, restore] of old.restoreUses) if (target !== owner) restore();
  // Its name may have been taken meanwhile.
  if (variable.name === old.variable.name) return;
  for (const { blocks, isOriginal } of holder.runtime.targets) {
    if (isOriginal && uses(blocks, variable.id).length > 0) blocks.renameVariable(variable.id, variable.name);
  }
}
