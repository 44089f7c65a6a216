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

const names = Object.keys(runtimeFunctions);
/** By name: the names that its definition uses. */
const needs = new Map(
  names.map((name) => [name, names.filter((other) => runtimeFunctions[name]!.includes(other))] as const),
);

/** Definitions of the functions whose names occur in the text, with those that they use themselves. */
function definitionsFor(text: string): string {
  const found = new Set(names.filter((name) => text.includes(name)));
  // The set grows while it is read.
  for (const name of found) for (const other of needs.get(name)!) found.add(other);
  return [...found].map((name) => runtimeFunctions[name]).join("\n");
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
