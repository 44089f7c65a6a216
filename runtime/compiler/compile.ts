import type { ScriptFactory } from "../engine/compiled-data.ts";
import type { ScriptPiece } from "../engine/scripts.ts";
import type { Thread } from "../engine/thread.ts";
import { InputType } from "./input-type.ts";
import type { FactorySource, IntermediateRepresentation, IntermediateScript } from "./intermediate.ts";
import { IRGenerator } from "./ir-generator.ts";
import { JSGenerator } from "./js-generator.ts";
import { IROptimizer } from "./optimizer.ts";

export interface CompileResult<Result> {
  startingFunction: Result;
  /** By variant. */
  procedures: Record<string, Result>;
  executableHat: boolean;
}

type Cached = ScriptFactory | FactorySource;

function compileWith<Result extends Cached>(
  thread: Thread,
  foreignType: number,
  write: (generator: JSGenerator) => Result,
  fits: (cached: Cached) => cached is Result,
  pieces?: readonly ScriptPiece[],
): CompileResult<Result> {
  const representation: IntermediateRepresentation = new IRGenerator(thread, foreignType).generate(pieces);
  new IROptimizer(representation).optimize();
  const resultOf = (script: IntermediateScript): Result => {
    const cached = script.cachedCompileResult;
    if (cached && fits(cached)) return cached;
    const result = write(new JSGenerator(script, representation, thread.target));
    script.cachedCompileResult = result;
    return result;
  };
  const { entry, procedures } = representation;
  return {
    startingFunction: resultOf(entry),
    procedures: Object.fromEntries(Object.entries(procedures).map(([variant, script]) => [variant, resultOf(script)])),
    executableHat: entry.executableHat,
  };
}

/** Turns a thread's script, or pieces of it, and all custom blocks that it reaches, into functions. */
export function compile(thread: Thread, pieces?: readonly ScriptPiece[]): CompileResult<ScriptFactory> {
  return compileWith(
    thread,
    InputType.ADVANCED,
    (generator) => generator.compile(),
    // A text that was written for people to read does not run.
    (cached) => typeof cached === "function",
    pieces,
  );
}

/** The same as texts. Custom blocks that were compiled before come back as the functions that they are. */
compile.asSources = (thread: Thread, foreignType: number = InputType.ADVANCED): CompileResult<Cached> =>
  compileWith<Cached>(
    thread,
    foreignType,
    (generator) => ({ factorySource: generator.getSourceCode() }),
    (_cached): _cached is Cached => true,
  );
