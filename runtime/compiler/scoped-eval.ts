import type { BlockUtility } from "../engine/block-utility.ts";
import type { Thread } from "../engine/thread.ts";
import { Cast } from "../util/cast.ts";
import { createLogger } from "../util/logger.ts";
import { Timer } from "../util/timer.ts";
import { runtimeFunctions } from "./runtime-functions.ts";
import { support } from "./support.ts";

const log = createLogger("vm");

/** What compiled scripts reach besides their thread. */
export const globalState = {
  Timer,
  Cast,
  log,
  support,
  /** Of the script that runs now. */
  blockUtility: null as BlockUtility | null,
  thread: null as Thread | null,
};

/** Definitions that the text needs, with those that they need themselves. */
function definitionsFor(text: string): string {
  let all = text;
  const waiting = new Map(Object.entries(runtimeFunctions));
  const found: string[] = [];
  for (let before = -1; found.length > before; ) {
    before = found.length;
    for (const [name, definition] of waiting) {
      if (!all.includes(name)) continue;
      waiting.delete(name);
      found.push(definition);
      all += definition;
    }
  }
  return found.join("\n");
}

/** The value of a text of code, which may use `runtimeFunctions`, also from inside an `eval`. */
export function scopedEval(text: string): unknown {
  try {
    const source = `"use strict";
const { Timer, Cast, log, support } = globalState;
${definitionsFor(text)}
return (${text}
);`;
    return new Function("globalState", source)(globalState);
  } catch (error) {
    log.error("was unable to compile script", text);
    throw error;
  }
}
