import type { Comment } from "#runtime/model/comment.ts";
import { deletedVariables } from "#runtime/model/deleted-variables.ts";
import { type BlockRecord, idMap } from "#runtime/model/records.ts";
import type { Target } from "#runtime/model/target.ts";
import type { Variable } from "#runtime/model/variable.ts";

/** Everything in the code area of a target at one moment. */
export interface ScriptsState {
  /** The records themselves, which never change. */
  blocks: Record<string, Readonly<BlockRecord>>;
  scripts: readonly string[];
  comments: readonly { comment: Comment; was: Comment }[];
  /** Own ones. Their values are no part of it. */
  variables: readonly { variable: Variable; name: string }[];
  /** On the stage: what can come back. */
  deleted: ReturnType<typeof deletedVariables.get>;
}

export const takeScripts = (target: Target): ScriptsState => ({
  blocks: Object.assign(idMap<BlockRecord>(), target.blocks._blocks),
  scripts: [...target.blocks._scripts],
  comments: Object.values(target.comments).map((comment) => ({ comment, was: { ...comment } })),
  variables: Object.values(target.variables).map((variable) => ({ variable, name: variable.name })),
  deleted: deletedVariables.get(target),
});

/** Brings the scripts back to what they were. The state is used up by it. */
export function restoreScripts(target: Target, state: ScriptsState): void {
  const { blocks } = target;
  blocks._blocks = state.blocks;
  blocks._scripts = [...state.scripts];
  target.comments = idMap();
  for (const { comment, was } of state.comments) target.comments[was.id] = Object.assign(comment, was);
  target.variables = idMap();
  for (const { variable, name } of state.variables) {
    target.variables[variable.id] = variable;
    variable.name = name;
  }
  if (state.deleted) deletedVariables.set(target, state.deleted);
  else deletedVariables.delete(target);
  blocks.resetCache();
}
