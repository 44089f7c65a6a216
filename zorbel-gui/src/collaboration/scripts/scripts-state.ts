import type { Comment } from "#runtime/model/comment.ts";
import { deletedVariables } from "#runtime/model/deleted-variables.ts";
import { type BlockRecord, idMap } from "#runtime/model/records.ts";
import type { Target } from "#runtime/model/target.ts";
import type { Variable } from "#runtime/model/variable.ts";

/** Everything in the code area of a target at one moment. */
export interface ScriptsState {
  /** The records themselves, which never change, in the order in which the blocks were made. */
  blocks: readonly Readonly<BlockRecord>[];
  scripts: readonly string[];
  comments: readonly { comment: Comment; was: Comment }[];
  /** Own ones. Their values are no part of it. */
  variables: readonly { variable: Variable; name: string; isCloud: boolean }[];
  /** On the stage: what can come back. */
  deleted: ReturnType<typeof deletedVariables.get>;
}

export const takeVariables = ({ variables }: Target): ScriptsState["variables"] =>
  Object.values(variables).map((variable) => ({ variable, name: variable.name, isCloud: variable.isCloud }));

export const takeScripts = (target: Target): ScriptsState => ({
  blocks: Object.values(target.blocks._blocks),
  scripts: [...target.blocks._scripts],
  comments: Object.values(target.comments).map((comment) => ({ comment, was: { ...comment } })),
  variables: takeVariables(target),
  deleted: deletedVariables.get(target),
});

/** Brings the scripts back to what they were. */
export function restoreScripts(target: Target, state: ScriptsState): void {
  const { blocks } = target;
  blocks._blocks = idMap();
  for (const block of state.blocks) blocks._blocks[block.id] = block;
  blocks._scripts = [...state.scripts];
  target.comments = idMap();
  for (const { comment, was } of state.comments) target.comments[was.id] = Object.assign(comment, was);
  target.variables = idMap();
  for (const { variable, name, isCloud } of state.variables) {
    target.variables[variable.id] = Object.assign(variable, { name, isCloud });
  }
  if (state.deleted) deletedVariables.set(target, state.deleted);
  else deletedVariables.delete(target);
  blocks.resetCache();
}
