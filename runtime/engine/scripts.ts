import { plainLoops } from "../blocks/catalog.ts";
import type { Blocks } from "../model/blocks.ts";
import type { Target } from "../model/target.ts";
import { toBoolean } from "../util/cast.ts";
import {
  CompiledData,
  type CompiledProjectData,
  type CompiledScript,
  type CompileResult,
  type FieldsOfInputs,
  type ScriptFactory,
} from "./compiled-data.ts";
import type { BlockFunction } from "./plan.ts";
import { ProjectState } from "./project.ts";
import type { Runtime } from "./runtime.ts";
import { ScriptOrigin } from "./script-origin.ts";
import { STATUS_DONE } from "./status.ts";
import { Thread } from "./thread.ts";

export interface Hat {
  /** Tested in every frame; starts its script when its condition becomes true. */
  edgeActivated: boolean;
  /** A script that still runs begins anew; otherwise it goes on undisturbed. */
  restartExistingThreads?: boolean;
}

/** The implementations of a group of blocks, and its hats. */
export interface BlockPackage {
  primitives?: Record<string, BlockFunction>;
  hats?: Record<string, Hat>;
}

/** Part of a script: a block with all below it. */
export interface ScriptPiece {
  first: string;
  /** It is a loop that ends a round; others get their turn first. */
  isNextRound?: boolean;
}

/** Turns scripts into functions. What it gives for a script is kept until the target's blocks change. */
export interface ScriptCompiler {
  /** Source of the thread's script, for people to read. */
  getSource(thread: Thread): string;
  /** The thread's script, or pieces of it that run one after another. */
  compile(thread: Thread, pieces: readonly ScriptPiece[]): CompileResult;
  scopedEval(text: string): unknown;
  /** The thread gets its turn. */
  enter(thread: Thread): void;
}

const isHatFieldMatch = (fields: FieldsOfInputs, wanted: Readonly<Record<string, unknown>>): boolean => {
  for (const name in wanted) {
    const value = fields[name]?.value;
    if (value === undefined || String(value).toUpperCase() !== String(wanted[name]).toUpperCase()) return false;
  }
  return true;
};

const scriptKey = (target: Target, topBlockId: string): string => `${target.id}\n${topBlockId}`;

/** The blocks that are known and the scripts that run. */
export abstract class ScriptState extends ProjectState {
  /** What each block does, by opcode. */
  readonly _primitives: Record<string, BlockFunction> = {};
  readonly _hats: Record<string, Hat> = {};
  readonly coreFunctions = new Set<BlockFunction>();

  /** All running scripts, in order. */
  threads: Thread[] = [];
  private readonly threadsByScript = new Map<string, Thread>();
  protected ranThisFrame: Thread[] = [];
  /** Scripts began or ended, or another target is edited. */
  protected glowsChanged = false;

  /** Injected, so that the engine works without it. */
  compiler: ScriptCompiler | null = null;
  private readonly compiledData = new CompiledData();

  registerBlocks({ primitives = {}, hats = {} }: BlockPackage): void {
    Object.assign(this._primitives, primitives);
    Object.assign(this._hats, hats);
    for (const run of Object.values(primitives)) this.coreFunctions.add(run);
  }

  getIsEdgeActivatedHat(opcode: string): boolean {
    return Object.hasOwn(this._hats, opcode) && this._hats[opcode]!.edgeActivated;
  }

  /** Starts the scripts under matching hats; fields are compared without regard to case. */
  startHats(this: Runtime, opcode: string, matchFields?: Readonly<Record<string, unknown>>, target?: Target): Thread[] {
    const started: Thread[] = [];
    const hat = Object.hasOwn(this._hats, opcode) ? this._hats[opcode] : undefined;
    if (!hat || !this.pauseControl.mayStart(opcode)) return started;
    this.allScriptsByOpcodeDo(
      opcode,
      ({ blockId, fieldsOfInputs }, owner) => {
        if (matchFields && !isHatFieldMatch(fieldsOfInputs, matchFields)) return;
        const former = this.threadsByScript.get(scriptKey(owner, blockId));
        // One that has ended in this round keeps its place, too: two that start each other would else never let it end.
        if (former && hat.restartExistingThreads) started.push(this.restartThread(former));
        else if (!former || former.status === STATUS_DONE) started.push(this._pushThread(blockId, owner));
      },
      target,
    );
    this.pauseControl.scriptsStarted(started);
    return started;
  }

  /** Visits the targets from last to first, so sprites in front begin, and the stage comes last. */
  allScriptsByOpcodeDo(
    opcode: string,
    callback: (script: { blockId: string; fieldsOfInputs: FieldsOfInputs }, target: Target) => void,
    onlyTarget?: Target,
  ): void {
    const visit = (target: Target): void => {
      if (this.compiledData.has(target)) {
        for (const record of this.compiledData.hatsOf(target, opcode)) callback(record, target);
        return;
      }
      const { blocks } = target;
      for (const blockId of blocks.getScriptsByOpcode(opcode)) {
        callback({ blockId, fieldsOfInputs: blocks.getHatFields(blockId) }, target);
      }
    };
    if (onlyTarget) {
      visit(onlyTarget);
      return;
    }
    const order = this.drawOrder.slice();
    const stage = this.getTargetForStage();
    for (let i = order.length - 1; i >= 0; i--) visit(order[i]!);
    if (stage) visit(stage);
  }

  /** Queues a script; it runs in the present or the next round. */
  _pushThread(
    this: Runtime,
    topBlockId: string,
    target: Target,
    options: { stackClick?: boolean; updateMonitor?: boolean; blocks?: Blocks } = {},
  ): Thread {
    const thread = this.makeThread(topBlockId, target, options);
    this.threads.push(thread);
    return thread;
  }

  private makeThread(
    this: Runtime,
    topBlockId: string,
    target: Target,
    { stackClick = false, updateMonitor = false, blocks }: Parameters<Runtime["_pushThread"]>[2] & object,
  ): Thread {
    const container = blocks ?? (updateMonitor ? this.monitorBlocks : target.blocks);
    const thread = new Thread(this, topBlockId, target, container);
    this.frameLoop.wake();
    this.glowsChanged = true;
    thread.stackClick = stackClick;
    thread.updateMonitor = updateMonitor;
    thread.pushStack(topBlockId);
    if (!updateMonitor) {
      this.threadsByScript.set(scriptKey(target, topBlockId), thread);
      this.compileThread(thread);
    }
    return thread;
  }

  /** The script begins anew, in its old place among the others. */
  private restartThread(this: Runtime, old: Thread): Thread {
    const thread = this.makeThread(old.topBlock, old.target, {
      stackClick: old.stackClick,
      blocks: old.blockContainer,
    });
    this.stopThread(old);
    const index = this.threads.indexOf(old);
    if (index >= 0) this.threads[index] = thread;
    else this.threads.push(thread);
    return thread;
  }

  stopThread(thread: Thread): void {
    thread.status = STATUS_DONE;
    thread.awaited = null;
  }

  /** Stops the scripts of a target, all but `except`. */
  stopForTarget(target: Target, except?: Thread): void {
    for (const thread of this.threads) {
      if (thread.target === target && thread !== except) this.stopThread(thread);
    }
  }

  stopDeletedScripts(blocks: Blocks, deleted: readonly string[]): void {
    for (const thread of this.threads) {
      if (thread.blockContainer === blocks && deleted.includes(thread.topBlock)) this.stopThread(thread);
    }
  }

  removeDoneThreads(this: Runtime): void {
    this.glowsChanged = true;
    const running: Thread[] = [];
    for (const thread of this.threads) {
      if (thread.status !== STATUS_DONE) {
        running.push(thread);
        continue;
      }
      if (!thread.hatRefused && this._getMonitorThreadCount([thread]) === 0) this.ranThisFrame.push(thread);
      const key = scriptKey(thread.target, thread.topBlock);
      if (this.threadsByScript.get(key) === thread) this.threadsByScript.delete(key);
    }
    this.threads = running;
  }

  _getMonitorThreadCount(this: Runtime, threads: readonly Thread[]): number {
    let count = 0;
    for (const thread of threads) if (thread.updateMonitor) count++;
    // What stands still in a pause does not run either.
    return count + this.pauseControl.countFrozen(threads);
  }

  /** A click on a script starts it, or stops it when it runs. */
  clickScript(this: Runtime, blockId: string, blocks: Blocks): void {
    const target = blocks.owner ?? this.editingTarget;
    const topBlock = blocks.getTopLevelScript(blockId);
    if (!target || !topBlock) return;
    const running = this.threads.filter(
      (thread) => thread.topBlock === topBlock && thread.target === target && thread.status !== STATUS_DONE,
    );
    if (running.length === 0) this._pushThread(topBlock, target, { stackClick: true, blocks });
    else for (const thread of running) this.stopThread(thread);
  }

  /** Whether the script under a hat goes on; compiled scripts ask too. Edge-activated hats need a change to true. */
  hatFires(thread: Thread, opcode: string, value: unknown): boolean {
    // A hat without a condition always fires, and so does a clicked script.
    if (thread.stackClick || !Object.hasOwn(this._primitives, opcode)) return true;
    const isTrue = toBoolean(value);
    let fires = isTrue;
    if (this.getIsEdgeActivatedHat(opcode)) {
      fires = isTrue && !thread.target.edgeValues.get(thread.topBlock);
      thread.target.edgeValues.set(thread.topBlock, isTrue);
    }
    thread.hatRefused = !fires;
    return fires;
  }

  // ---- compiled scripts ----

  /**
   * Gives a script back that the interpreter has taken over: at the next round of a loop that keeps nothing from round to
   * round. What is left of the mouths around it comes behind it, and then the loops that these belong to.
   */
  compileAgain(thread: Thread): void {
    const { blockContainer, stack, stackFrames } = thread;
    const pieces: ScriptPiece[] = [];
    for (let i = stack.length - 1; i >= 0; i--) {
      const [id, frame] = [stack[i]!, stackFrames[i]!];
      const opcode = blockContainer.getBlock(id)?.opcode ?? "";
      const isChoice = i < stack.length - 1 && opcode.startsWith("control_if");
      if (frame.isBusy || !(isChoice || plainLoops.has(opcode))) return;
      const first = isChoice ? blockContainer.getNextBlock(id) : id;
      if (first) pieces.push({ first, isNextRound: frame.isLoop });
    }
    if (pieces.length > 0) this.compileThread(thread, pieces);
  }

  private compileThread(thread: Thread, pieces: readonly ScriptPiece[] = [{ first: thread.topBlock }]): void {
    const { target, blockContainer } = thread;
    const key = pieces.map(({ first, isNextRound }) => (isNextRound ? `+${first}` : first)).join("\n");
    const stored = this.getCompiledScript(target, key);
    let result: CompileResult | undefined;
    if (stored) result = { ...stored.script, procedures: stored.procedures };
    else if (this.compilerOptions.enabled && this.compiler) {
      const cache = blockContainer._cache.compiledScripts;
      result = cache.get(key) as CompileResult | undefined;
      if (!result && !cache.has(key)) {
        try {
          result = this.compiler.compile(thread, pieces);
          const scripts = pieces.map(({ first }) => blockContainer.getTopLevelScript(first));
          for (const variant in result.procedures) {
            scripts.push(blockContainer.getProcedureDefinition(variant.slice(1)));
          }
          result.origin = new ScriptOrigin(blockContainer, [...new Set(scripts)]);
        } catch (error) {
          // The script is interpreted from now on; one report is enough.
          this.emit("COMPILE_ERROR", target, error);
        }
        cache.set(key, result);
      }
    }
    if (result) thread.enterCompiled(result);
  }

  /** Empty when there is no such script or it cannot be compiled. */
  getCompiledSource(this: Runtime, topBlockId: string): string {
    const target = this.targets.find(({ blocks }) => blocks.getBlock(topBlockId));
    if (!target || !this.compiler) return "";
    try {
      return this.compiler.getSource(new Thread(this, topBlockId, target, target.blocks));
    } catch {
      return "";
    }
  }

  installCompiledProjectData(data?: CompiledProjectData | null): void {
    this.clearCompiledProjectData();
    if (!data?.compiledTargets) return;
    if (!this.compiler) throw new Error("There is no compiler to read compiled scripts with.");
    this.compiledData.install(data, this.targets, this.compiler.scopedEval);
  }

  clearCompiledProjectData(): void {
    this.compiledData.clear();
  }

  getCompiledScript(
    target: Target,
    topBlockId: string,
  ): { script: CompiledScript; procedures: Record<string, ScriptFactory> } | null {
    const scripts = this.compiledData.has(target) ? target.compiledScripts : undefined;
    if (!scripts || !Object.hasOwn(scripts, topBlockId)) return null;
    return {
      script: scripts[topBlockId] as CompiledScript,
      procedures: target.compiledProcedures as Record<string, ScriptFactory>,
    };
  }

  inheritCompiledProjectData(clone: Target, original: Target): void {
    this.compiledData.inherit(clone, original);
  }

  removeCompiledProjectDataForTarget(target: Target): void {
    this.compiledData.remove(target);
  }
}
