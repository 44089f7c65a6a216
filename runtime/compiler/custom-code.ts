/** Code that stands in comments and is to run in place of blocks. It is as free as the page itself. */

import type { Runtime } from "../engine/runtime.ts";
import type { Asker } from "../extensions/security-manager.ts";
import type { Target } from "../model/target.ts";
import { codeIn } from "./directives.ts";

/** Answers by code, for the project of this stage: another project has another one, and is asked about anew. */
const decisions = new WeakMap<Target, { asker: Asker; answers: Map<string, boolean> }>();

const codeOf = ({ targets }: Runtime): string[] =>
  codeIn(targets.flatMap((target) => (target.isOriginal ? Object.values(target.comments) : [])));

/**
 * Asks the security manager about all code of the project that it has not judged yet: all at once, so that the user can
 * answer it together. Until it has answered, the blocks count.
 */
export function reviewCode(runtime: Runtime): ReadonlyMap<string, boolean> {
  const stage = runtime.getTargetForStage();
  const { securityManager } = runtime.extensionManager;
  if (!stage || !securityManager.canRunCustomCode) return new Map();
  const { answers, asker } = decisions.get(stage) ?? { answers: new Map(), asker: { refused: { count: 0 } } };
  decisions.set(stage, { answers, asker });
  const allow = (code: string) => {
    answers.set(code, true);
    for (const target of runtime.targets) if (target.isOriginal) target.blocks.resetCache();
  };
  for (const code of codeOf(runtime)) {
    if (answers.has(code)) continue;
    const answer = securityManager.canRunCustomCode(code, asker);
    answers.set(code, answer === true);
    if (typeof answer === "object") void answer.then((isAllowed) => isAllowed === true && allow(code)).catch(() => {});
  }
  return answers;
}

/** The code of the project that somebody has decided about, and whether it may run. */
export const judgedCode = (runtime: Runtime): [code: string, isAllowed: boolean][] => [
  ...(decisions.get(runtime.getTargetForStage()!)?.answers ?? []),
];
