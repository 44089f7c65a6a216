import type { Comment } from "#runtime/model/comment.ts";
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
}

export const takeScripts = ({ blocks, comments, variables }: Target): ScriptsState => ({
  blocks: Object.assign(idMap<BlockRecord>(), blocks._blocks),
  scripts: [...blocks._scripts],
  comments: Object.values(comments).map((comment) => ({ comment, was: { ...comment } })),
  variables: Object.values(variables).map((variable) => ({ variable, name: variable.name })),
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
  blocks.resetCache();
}
