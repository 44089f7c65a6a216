/*
 * Turns a thread's top block into an intermediate script, together with the custom blocks
 * reachable from it that have a definition. Each generated script names the variants it depends
 * on; those still unknown wait in a queue that is worked off in rounds until no new ones turn up.
 * Only then are the flags for recursion, yielding and being stuck worked out, as they depend on
 * the whole call graph. The later steps change the same script objects, which are also kept in the
 * block container's cache, so what they set there lasts beyond one compilation.
 */
import type { ScriptPiece } from "../engine/scripts.ts";
import type { Thread } from "../engine/thread.ts";
import { separateBusyParts } from "./busy-parts.ts";
import { InputType } from "./input-type.ts";
import { IntermediateRepresentation, type IntermediateScript } from "./intermediate.ts";
import { prepareInterruptions } from "./interruptions.ts";
import { ScriptTreeGenerator } from "./script-tree.ts";

export { ScriptTreeGenerator };

/** Gathers a thread's script and every custom block that it reaches. One per compilation. */
export class IRGenerator {
  private readonly blocks: Thread["blockContainer"];
  /** Definitions of custom blocks by variant, waiting for their turn. */
  private proceduresToCompile = new Map<string, string>();
  /**
   * The round now being generated. Its variants may not be in `procedures` yet, so this map keeps
   * a block that calls itself from being queued again.
   */
  private compilingProcedures = new Map<string, string>();
  private readonly procedures: Record<string, IntermediateScript> = {};
  /** What the present pass of `analyzeScript` has seen. */
  private readonly analyzedProcedures = new Set<string>();

  constructor(
    private readonly thread: Thread,
    /** Type of what foreign reporters give: `ANY` where scripts are compiled beforehand. */
    private readonly foreignType: number = InputType.ADVANCED,
  ) {
    this.blocks = thread.blockContainer;
  }

  generate([top, ...more]: readonly ScriptPiece[] = []): IntermediateRepresentation {
    const entry = this.generateScriptTree(this.newGenerator(), top?.first ?? this.thread.topBlock, more);
    while (this.proceduresToCompile.size > 0) {
      // A fresh map takes what this round discovers, so the map being looped over stays unchanged.
      this.compilingProcedures = this.proceduresToCompile;
      this.proceduresToCompile = new Map();
      for (const [variant, definition] of this.compilingProcedures) this.generateProcedure(variant, definition);
    }
    this.analyzeRecursion();
    // Repeated because a cycle can read a flag too early. If A calls B and then C, B calls A, and
    // only C yields, the first pass visits B before A has learnt of C; the second pass corrects B,
    // and the third finds nothing to change. Flags only ever turn true, so this ends.
    while (this.analyzeScript(entry)) this.analyzedProcedures.clear();
    for (const script of [entry, ...Object.values(this.procedures)]) separateBusyParts(script, this.procedures);
    // The entry is left out, and cached scripts that are already prepared return at once, which
    // keeps their points from being numbered twice.
    for (const script of Object.values(this.procedures)) prepareInterruptions(script, this.procedures);
    return new IntermediateRepresentation(entry, this.procedures);
  }

  private newGenerator(): ScriptTreeGenerator {
    return new ScriptTreeGenerator(this.thread, this.foreignType);
  }

  private generateProcedure(variant: string, definition: string): void {
    const cache = this.blocks._cache.compiledProcedures as Record<string, IntermediateScript>;
    let script = Object.hasOwn(cache, variant) ? cache[variant] : undefined;
    // A cached script skips generation, so what it depends on has to be queued here.
    if (script) this.addProcedureDependencies(script.dependedProcedures);
    else {
      const generator = this.newGenerator();
      generator.setProcedureVariant(variant);
      if (variant.startsWith("W")) generator.enableWarp();
      script = this.generateScriptTree(generator, definition);
      cache[variant] = script;
    }
    this.procedures[variant] = script;
  }

  generateScriptTree(
    generator: ScriptTreeGenerator,
    topBlockId: string,
    more?: readonly ScriptPiece[],
  ): IntermediateScript {
    const script = generator.generate(topBlockId, more);
    this.addProcedureDependencies(script.dependedProcedures);
    return script;
  }

  addProcedureDependencies(variants: readonly string[]): void {
    for (const variant of variants) {
      if (Object.hasOwn(this.procedures, variant)) continue;
      if (this.compilingProcedures.has(variant) || this.proceduresToCompile.has(variant)) continue;
      // The first character marks the variant and is not part of the name: "Wjump" looks up
      // "jump". Without a definition nothing is queued, and `analyzeScript` passes over the
      // missing entry.
      const definition = this.blocks.getProcedureDefinition(variant.slice(1));
      if (definition) this.proceduresToCompile.set(variant, definition);
    }
  }

  /** A script yields, or can be stuck, when a custom block that it calls does. True when something changed. */
  analyzeScript(script: IntermediateScript): boolean {
    const { yields, canBeStuck } = script;
    let changed = false;
    for (const variant of script.dependedProcedures) {
      const procedure = this.procedures[variant];
      if (!procedure) continue;
      if (!this.analyzedProcedures.has(variant)) {
        // Marked before descending, or blocks that call each other would recurse without end.
        this.analyzedProcedures.add(variant);
        if (this.analyzeScript(procedure)) changed = true;
      }
      script.yields ||= procedure.yields;
      script.canBeStuck ||= procedure.canBeStuck;
    }
    // Only custom blocks can leave something behind for their caller to finish.
    if (!script.isProcedure && script.canBeStuck) script.yields = true;
    return changed || script.yields !== yields || script.canBeStuck !== canBeStuck;
  }

  analyzeRecursion(): void {
    const codes = new Map<string, string>();
    for (const [variant, script] of Object.entries(this.procedures)) {
      if (script.procedureCode) codes.set(variant, script.procedureCode);
    }
    for (const script of Object.values(this.procedures)) {
      const { isProcedure, procedureVariant } = script;
      if (isProcedure && this._checkRecursion(procedureVariant, procedureVariant, new Set(), codes)) {
        script.isRecursive = true;
        // Set before `analyzeScript` runs, which then hands it on to the callers.
        script.canBeStuck = true;
      }
    }
  }

  /** Whether the custom block of `start`, in either variant, is reached again from `current`. */
  _checkRecursion(start: string, current: string, visited: Set<string>, codes: ReadonlyMap<string, string>): boolean {
    visited.add(current);
    return (this.procedures[current]?.dependedProcedures ?? []).some((next) => {
      if (!Object.hasOwn(this.procedures, next)) return false;
      // Compares codes, not variants, so a warp block that reaches its other variant counts as
      // recursive too.
      if (codes.get(next) === codes.get(start)) return true;
      // `visited` ends the search in cycles that do not lead back to `start`.
      return !visited.has(next) && this._checkRecursion(start, next, visited, codes);
    });
  }
}
