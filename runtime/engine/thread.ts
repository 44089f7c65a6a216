import type { Blocks } from "../model/blocks.ts";
import type { Target } from "../model/target.ts";
import type { Timer } from "../util/timer.ts";

import { BlockUtility } from "./block-utility.ts";
import type { Call } from "./calls.ts";
import type { CompileResult, ScriptFactory } from "./compiled-data.ts";
import type { BlockArguments, BlockFunction, Plan } from "./plan.ts";
import type { Runtime } from "./runtime.ts";
import type { ScriptOrigin } from "./script-origin.ts";
import { STATUS_DONE, STATUS_PROMISE_WAIT, STATUS_RUNNING, STATUS_YIELD, STATUS_YIELD_TICK } from "./status.ts";

/** What a block keeps while it runs, over all its waits and loop rounds. */
export interface ExecutionContext {
  timer?: Timer;
  awaitedThreads?: Thread[];
  [more: string]: unknown;
}

/** One level of a script: the running block of a stack, of a mouth or of a custom block's body. */
export class StackFrame {
  /** The block's mouth is a loop: at its end the block runs again. */
  isLoop = false;
  /** Without screen refresh: loops do not give up the turn. */
  warpMode = false;
  /** A custom block that gives a value runs above; the block goes on with it. */
  waitingReporter = false;
  executionContext: ExecutionContext | null = null;
  /** The same of the value inside the block that is being worked out. */
  valueContext: ExecutionContext | null = null;
  isInValue = false;
  /** Arguments by name of the custom block whose body this is. */
  params: ReadonlyMap<string, unknown> | null = null;
  /** Code of the custom block whose body this is, or "". */
  procedureCode = "";
  /** A custom block's body runs right above. */
  isCall = false;
  /** What the interpreter worked out for the block, and where it found it: the blocks may change meanwhile. */
  plan: Plan | null = null;
  plans: Map<string, unknown> | null = null;
  /** Where the block goes on: index of the next step of its plan. */
  step = 0;
  /** Results of the steps before, kept over a wait. */
  values: unknown[] | null = null;
  /** What the awaited promise or custom block gave. */
  result: unknown = undefined;
  hasResult = false;

  /** The block is in the middle of something that only the interpreter knows. */
  get isBusy(): boolean {
    const { executionContext, hasResult, procedureCode, step, valueContext, waitingReporter, warpMode } = this;
    return Boolean(
      executionContext || valueContext || hasResult || waitingReporter || procedureCode || warpMode || step > 0,
    );
  }

  /** Makes the frame ready for the next block on the same level. */
  nextBlock(): void {
    this.isLoop = false;
    this.waitingReporter = false;
    this.isCall = false;
    this.executionContext = null;
    this.valueContext = null;
    this.plan = null;
    this.step = 0;
    this.values = null;
    this.result = undefined;
    this.hasResult = false;
  }
}

/** What an interrupted custom block has still to do. */
export interface Remainder {
  /** Gets the value of the custom block that was interrupted inside; null when it is interrupted again. */
  run: (state: unknown, value: unknown) => unknown;
  state: unknown;
  /** It took over from a custom block that gives no value. */
  isMute: boolean;
}

const spareFrames: StackFrame[] = [];
/** Custom blocks that call themselves very often would leave as many behind. */
const MOST_SPARE_FRAMES = 10_000;

/** A running script. */
export class Thread {
  static readonly STATUS_RUNNING = STATUS_RUNNING;
  static readonly STATUS_PROMISE_WAIT = STATUS_PROMISE_WAIT;
  static readonly STATUS_YIELD = STATUS_YIELD;
  static readonly STATUS_YIELD_TICK = STATUS_YIELD_TICK;
  static readonly STATUS_DONE = STATUS_DONE;

  /** Writable from outside: a pause freezes threads by status 1. */
  status: number = STATUS_RUNNING;
  /** Started by a click on the script; a reporter's value is then shown at it. */
  stackClick = false;
  /** Runs a reporter for its monitor. */
  updateMonitor = false;

  /** Ids of the running blocks, outermost first; null at the end of a stack. */
  stack: (string | null)[] = [];
  stackFrames: StackFrame[] = [];
  /** The block that ran last; written after each block and before the thread moves on. */
  blockGlowInFrame: string | null = null;
  /** Since when the script has held up the frame. */
  warpTimer: Timer | null = null;
  /** Waits only for what others change, so it asks for no further round in this frame. */
  idle = false;
  /** The promise that it waits for, if any. */
  awaited: PromiseLike<unknown> | null = null;

  /** The running wait; it may be moved by a pause. */
  timer: Timer | null = null;
  /** The thread gets no turn before `timer` shows this many milliseconds. */
  sleepFor = 0;
  /** The hat's condition did not hold, so the script never began. */
  hatRefused = false;

  // Of compiled threads.
  isCompiled = false;
  /** The interpreter has taken over; where it can, it gives the script back. */
  wasCompiled = false;
  /** The hat's condition is part of the compiled script. */
  executableHat = false;
  /** The compiled script; it gives a call when it can yield. */
  startingFunction: (() => unknown) | null = null;
  /** The script and the custom blocks that it is in, innermost last. */
  readonly calls: Call[] = [];
  /** What the compiled script was made of; nothing for scripts of packed projects. */
  origin: ScriptOrigin | null = null;
  private procedureFactories: Readonly<Record<string, ScriptFactory>> = {};
  private ownProcedures: Record<string, (...args: unknown[]) => unknown> | null = null;
  /** What a block of the compatibility layer keeps while it runs. */
  compatibilityStackFrame: ExecutionContext | null = null;
  /** That block and its arguments, for when it is to be called again. */
  runningBlock: BlockFunction | null = null;
  runningArguments: BlockArguments | null = null;
  /** Rounds without screen refresh until the warp timer is looked at, and how many there were since the last time. */
  roundsToClock = 0;
  roundsAtOnce = 1;
  /** What the warp timer showed then. */
  lookedAt = 0;
  /** The script has held up the frame for too long, so its turn is to end. */
  isLate = false;
  /** Custom blocks that are being interrupted, innermost first. */
  remainders: Remainder[] = [];

  /** What its blocks get to steer it. */
  readonly util: BlockUtility;

  constructor(
    runtime: Runtime,
    readonly topBlock: string,
    public target: Target,
    public blockContainer: Blocks,
  ) {
    this.util = new BlockUtility(runtime, this);
  }

  /** Compiled custom blocks by variant. Made when first asked for, since many scripts end before they call one. */
  get procedures(): Record<string, (...args: unknown[]) => unknown> {
    if (!this.ownProcedures) {
      this.ownProcedures = {};
      for (const variant of Object.keys(this.procedureFactories)) {
        this.ownProcedures[variant] = this.procedureFactories[variant]!(this);
      }
    }
    return this.ownProcedures;
  }

  enterCompiled({ executableHat, origin, procedures, startingFunction }: CompileResult): void {
    this.isCompiled = true;
    this.origin = origin ?? null;
    this.wasCompiled = false;
    this.executableHat = executableHat;
    this.procedureFactories = procedures;
    this.ownProcedures = null;
    this.startingFunction = startingFunction(this);
  }

  /** The interpreter goes on. */
  leaveCompiled(): void {
    this.isCompiled = false;
    this.wasCompiled = true;
    this.origin = null;
    this.calls.length = 0;
    this.startingFunction = null;
    this.compatibilityStackFrame = null;
  }

  peekStack(): string | null {
    return this.stack.length > 0 ? this.stack[this.stack.length - 1]! : null;
  }

  peekStackFrame(): StackFrame | null {
    return this.stackFrames.length > 0 ? this.stackFrames[this.stackFrames.length - 1]! : null;
  }

  /** A new level; it inherits arguments and screen refresh from the one below. */
  pushStack(blockId: string | null): StackFrame {
    const frame = spareFrames.pop() ?? new StackFrame();
    const below = this.peekStackFrame();
    frame.warpMode = below?.warpMode ?? false;
    frame.params = below?.params ?? null;
    frame.procedureCode = below?.procedureCode ?? "";
    this.stack.push(blockId);
    this.stackFrames.push(frame);
    return frame;
  }

  popStack(): string | null | undefined {
    const frame = this.stackFrames.pop();
    if (frame) {
      frame.nextBlock();
      frame.params = null;
      if (spareFrames.length < MOST_SPARE_FRAMES) spareFrames.push(frame);
    }
    return this.stack.pop();
  }

  goToNextBlock(): void {
    const { stack } = this;
    if (stack.length === 0) return;
    const id = stack[stack.length - 1]!;
    stack[stack.length - 1] = id === null ? null : this.blockContainer.getNextBlock(id);
    this.stackFrames[stack.length - 1]!.nextBlock();
  }

  /** Leaves the running custom block, or ends the script when there is none. */
  leaveProcedure(value?: unknown): void {
    while (this.stack.length > 0) {
      this.popStack();
      const frame = this.peekStackFrame();
      if (frame?.isCall) {
        frame.isCall = false;
        frame.result = value;
        return;
      }
    }
    this.status = STATUS_DONE;
  }
}
