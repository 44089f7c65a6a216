import type { Thread } from "../engine/thread.ts";
import type { Target } from "../model/target.ts";

/** Settings of one script, written into the comment on its top block. */
export interface Directives {
  isDisabled: boolean;
  warpTimer: boolean;
  /** Code that is to run in place of the blocks. */
  code: string | null;
}

/** Each is a word at the start of a line; all that follows "#code" is code. */
export function readDirectives(text: string): Directives {
  const start = /^#code\b/m.exec(text);
  const words = (start ? text.slice(0, start.index) : text).split("\n").map((line) => /^#\w+/.exec(line)?.[0]);
  return {
    isDisabled: words.includes("#nocompile"),
    warpTimer: words.includes("#warptimer"),
    code: start ? text.slice(start.index + start[0].length) : null,
  };
}

/** The comment on a script's top block; clones have none of their own. */
export function commentOf({ blockContainer, target }: Thread, topBlockId: string): string {
  const id = blockContainer.getBlock(topBlockId)?.comment;
  const text = id ? target.sprite.clones[0]?.comments[id]?.text : undefined;
  return typeof text === "string" ? text : "";
}

/** Answers by code. Another project has another stage, so it is asked anew. */
const answers = new WeakMap<Target, Map<string, boolean>>();

/** Foreign code runs only after the security manager has allowed it. Until it has answered, the blocks count. */
export function mayRunCode(code: string, { util: { runtime }, blockContainer }: Thread): boolean {
  const stage = runtime.getTargetForStage();
  const { securityManager } = runtime.extensionManager;
  if (!stage || !securityManager.canRunCustomCode) return false;
  let ofProject = answers.get(stage);
  if (!ofProject) answers.set(stage, (ofProject = new Map()));
  const known = ofProject.get(code);
  if (known !== undefined) return known;
  const answer = securityManager.canRunCustomCode(code);
  ofProject.set(code, answer === true);
  if (typeof answer === "object") {
    void answer.then(
      (isAllowed) => {
        ofProject.set(code, isAllowed === true);
        if (isAllowed === true) blockContainer.resetCache();
      },
      () => {},
    );
  }
  return answer === true;
}
