import type { Thread } from "../engine/thread.ts";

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

/** What is to run in place of blocks. Comments that hang at none are only notes. */
export const codeIn = (comments: readonly { blockId: string | null; text: string }[]): string[] =>
  comments.flatMap(({ blockId, text }) => (blockId && readDirectives(String(text)).code) || []);

/** The comment on a script's top block; clones have none of their own. */
export function commentOf({ blockContainer, target }: Thread, topBlockId: string): string {
  const id = blockContainer.getBlock(topBlockId)?.comment;
  const text = id ? target.sprite.clones[0]?.comments[id]?.text : undefined;
  return typeof text === "string" ? text : "";
}
