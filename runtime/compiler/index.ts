/*
 * Bundles the compiler's parts for import from one place, and gives the engine one object through
 * which it compiles scripts, reads their source and sets the thread that the shared state points
 * to.
 */
import type { ScriptCompiler } from "../engine/scripts.ts";
import { compile } from "./compile.ts";
import type { FactorySource } from "./intermediate.ts";
import { globalState, scopedEval } from "./scoped-eval.ts";

export { compile } from "./compile.ts";
export { compileProject, stripProjectForCompiledData } from "./compiled-project.ts";
export { InputType } from "./input-type.ts";
export { IntermediateRepresentation, IntermediateScript } from "./intermediate.ts";
export { IRGenerator, ScriptTreeGenerator } from "./ir-generator.ts";
export { JSGenerator } from "./js-generator.ts";
export { IROptimizer } from "./optimizer.ts";
export { runtimeFunctions, supportsNullishCoalescing } from "./runtime-functions.ts";
export { globalState, scopedEval } from "./scoped-eval.ts";

/** What the engine asks of the compiler. */
export const scriptCompiler: ScriptCompiler = {
  compile,
  // Gives the source of the starting function alone, out of what `asSources` returns for the
  // thread.
  getSource: (thread) => (compile.asSources(thread).startingFunction as FactorySource).factorySource,
  scopedEval,
  // The state is one object for all threads, and nothing here restores it: after entering A and
  // then B, A has to be entered again before its values are back.
  enter(thread) {
    globalState.thread = thread;
    globalState.blockUtility = thread.util;
  },
};
