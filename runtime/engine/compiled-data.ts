import type { Target } from "../model/target.ts";
import type { ScriptOrigin } from "./script-origin.ts";

/** The text of a compiled script; it evaluates to a function that gets a thread. */
export interface StoredScript {
  factorySource: string;
  executableHat?: boolean;
}

export interface CompiledTarget {
  targetIndex?: number;
  name?: string;
  isStage?: boolean;
  scripts?: Record<string, StoredScript>;
  procedures?: Record<string, StoredScript>;
  hats?: { opcode: string; topBlockId: string; fieldsOfInputs?: FieldsOfInputs }[];
}

export interface CompiledProjectData {
  compiledTargets?: Record<string, CompiledTarget>;
  [more: string]: unknown;
}

export type FieldsOfInputs = Record<string, { value: unknown }>;
export type ScriptFactory = (thread: unknown) => (...args: unknown[]) => unknown;

export interface CompiledScript {
  startingFunction: ScriptFactory;
  executableHat: boolean;
}

/** A script with all custom blocks that it reaches, by variant. */
export interface CompileResult extends CompiledScript {
  procedures: Record<string, ScriptFactory>;
  /** Nothing for scripts that were compiled when the project was packed. */
  origin?: ScriptOrigin;
}

interface HatRecord {
  blockId: string;
  fieldsOfInputs: FieldsOfInputs;
}

/** Scripts that were compiled when the project was packed; they stand in for its blocks. */
export class CompiledData {
  /** By opcode. Clones share those of their original: there can be thousands. */
  private readonly hats = new Map<Target, Map<string, HatRecord[]>>();

  /** Errors of the texts reach the caller. */
  install(data: CompiledProjectData, targets: readonly Target[], evaluate: (text: string) => unknown): void {
    const originals = targets.filter((target) => target.isOriginal);
    for (const [key, record] of Object.entries(data.compiledTargets ?? {})) {
      const index = Number.isInteger(record.targetIndex) ? record.targetIndex! : Number.parseInt(key, 10);
      const target =
        targets.find(({ id }) => id === key) ??
        originals[index] ??
        originals.find((each) => each.isStage === Boolean(record.isStage) && each.getName() === record.name);
      if (!target) continue;
      target.compiledProcedures = {};
      for (const [variant, { factorySource }] of Object.entries(record.procedures ?? {})) {
        target.compiledProcedures[variant] = evaluate(factorySource);
      }
      target.compiledScripts = {};
      for (const [id, { factorySource, executableHat }] of Object.entries(record.scripts ?? {})) {
        const startingFunction = evaluate(factorySource) as ScriptFactory;
        target.compiledScripts[id] = { startingFunction, executableHat: Boolean(executableHat) };
      }
      const hats = new Map<string, HatRecord[]>();
      for (const { opcode, topBlockId, fieldsOfInputs = {} } of record.hats ?? []) {
        hats.set(opcode, [...(hats.get(opcode) ?? []), { blockId: topBlockId, fieldsOfInputs }]);
      }
      this.hats.set(target, hats);
    }
  }

  has(target: Target): boolean {
    return this.hats.has(target);
  }

  hatsOf(target: Target, opcode: string): readonly HatRecord[] {
    return this.hats.get(target)?.get(opcode) ?? [];
  }

  /** A clone runs its original's scripts. */
  inherit(clone: Target, original: Target): void {
    const hats = this.hats.get(original);
    if (!hats) return;
    clone.compiledScripts = original.compiledScripts;
    clone.compiledProcedures = original.compiledProcedures;
    this.hats.set(clone, hats);
  }

  remove(target: Target): void {
    if (!this.hats.delete(target)) return;
    delete target.compiledScripts;
    delete target.compiledProcedures;
  }

  clear(): void {
    for (const target of [...this.hats.keys()]) this.remove(target);
  }
}
