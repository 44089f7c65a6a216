import type { Target } from "../model/target.ts";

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
}

interface HatRecord {
  target: Target;
  blockId: string;
  fieldsOfInputs: FieldsOfInputs;
}

/** Scripts that were compiled when the project was packed; they stand in for its blocks. */
export class CompiledData {
  private readonly hats = new Map<string, HatRecord[]>();
  private readonly targets = new Set<Target>();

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
      this.targets.add(target);
      for (const { opcode, topBlockId, fieldsOfInputs = {} } of record.hats ?? []) {
        this.addHat(opcode, { target, blockId: topBlockId, fieldsOfInputs });
      }
    }
  }

  private addHat(opcode: string, record: HatRecord): void {
    const records = this.hats.get(opcode);
    if (records) records.push(record);
    else this.hats.set(opcode, [record]);
  }

  has(target: Target): boolean {
    return this.targets.has(target);
  }

  hatsOf(target: Target, opcode: string): readonly HatRecord[] {
    return this.targets.has(target) ? (this.hats.get(opcode) ?? []).filter((record) => record.target === target) : [];
  }

  /** A clone runs its original's scripts. */
  inherit(clone: Target, original: Target): void {
    if (!this.targets.has(original)) return;
    clone.compiledScripts = original.compiledScripts;
    clone.compiledProcedures = original.compiledProcedures;
    this.targets.add(clone);
    for (const [opcode, records] of this.hats) {
      for (const record of records.filter(({ target }) => target === original)) {
        this.addHat(opcode, { ...record, target: clone });
      }
    }
  }

  remove(target: Target): void {
    if (!this.targets.delete(target)) return;
    delete target.compiledScripts;
    delete target.compiledProcedures;
    for (const [opcode, records] of this.hats) {
      const rest = records.filter((record) => record.target !== target);
      if (rest.length > 0) this.hats.set(opcode, rest);
      else this.hats.delete(opcode);
    }
  }

  clear(): void {
    for (const target of [...this.targets]) this.remove(target);
  }
}
