import type { Target } from "../model/target.ts";
import { Timer } from "../util/timer.ts";
import type { Runtime } from "./runtime.ts";
import { STATUS_YIELD, STATUS_YIELD_TICK } from "./status.ts";
import type { ExecutionContext, Thread } from "./thread.ts";

/** What a block gets beside its arguments: its thread, and the ways to steer it. One per thread. */
export class BlockUtility {
  /** Compiled scripts: the mouth that the block last asked to run; the script runs it and clears this. */
  branch: { number: number; isLoop: boolean } | null = null;

  constructor(
    readonly runtime: Runtime,
    readonly thread: Thread,
  ) {}

  get target(): Target {
    return this.thread.target;
  }

  get sequencer(): Runtime["sequencer"] {
    return this.runtime.sequencer;
  }

  /** Lives as long as the block runs, over all its waits. */
  get stackFrame(): ExecutionContext {
    const { thread } = this;
    if (thread.isCompiled) return (thread.compatibilityStackFrame ??= {});
    const frame = thread.peekStackFrame();
    if (!frame) return {};
    return frame.isInValue ? (frame.valueContext ??= {}) : (frame.executionContext ??= {});
  }

  /** Lets the others run; the same block runs again in the next round. */
  yield(): void {
    this.thread.status = STATUS_YIELD;
  }

  /** The same block runs again in the next frame. */
  yieldTick(): void {
    this.thread.status = STATUS_YIELD_TICK;
  }

  /** Like `yield`, for a block that only waits for what others change: it keeps no frame busy. */
  yieldIdle(): void {
    this.thread.status = STATUS_YIELD;
    this.thread.idle = true;
  }

  /**
   * True when the time is up, counted from the first call; else the block runs again in the next frame, or with
   * `sleeps` only when the time is up.
   */
  waitFor(milliseconds: number, sleeps = false): boolean {
    const context = this.stackFrame;
    if (!context.timer) {
      // A wait of nothing must not slow down scripts without screen refresh.
      if (milliseconds <= 0 && this.isWarp) return true;
      context.timer = new Timer(this.runtime.stepClock);
      context.timer.start();
    } else if (context.timer.timeElapsed() >= milliseconds) return true;
    if (sleeps) {
      this.thread.timer = context.timer;
      this.thread.sleepFor = milliseconds;
    }
    this.yieldTick();
    return false;
  }

  /** Whether the block runs without screen refresh. */
  get isWarp(): boolean {
    return this.thread.peekStackFrame()?.warpMode ?? false;
  }

  /** Runs the n-th mouth of the block, counted from 1; after a loop's mouth the block runs again. */
  startBranch(branch: number, isLoop = false): void {
    const { thread } = this;
    if (thread.isCompiled) {
      this.branch = { number: branch, isLoop };
      return;
    }
    const frame = thread.peekStackFrame();
    const blockId = thread.peekStack();
    if (!frame || blockId === null) return;
    const first = thread.blockContainer.getBranch(blockId, branch);
    // An empty loop still takes its rounds.
    if (first === null && !isLoop) return;
    frame.isLoop = isLoop;
    thread.pushStack(first);
  }

  /** Runs a custom block's body with these arguments, then goes on with its value. False when there is none. */
  startProcedure(code: string, params: ReadonlyMap<string, unknown>): boolean {
    const { thread } = this;
    const procedure = thread.blockContainer.getProcedure(code);
    const frame = thread.peekStackFrame();
    if (!procedure || !frame) return false;
    // A block that calls itself lets others run in between; without screen refresh only when it has taken too long.
    if (frame.procedureCode === code && (!frame.warpMode || this.sequencer.isWarpOver(thread))) {
      thread.status = STATUS_YIELD;
    }
    frame.isCall = true;
    frame.waitingReporter = true;
    const body = thread.pushStack(thread.blockContainer.getNextBlock(procedure.definition));
    body.params = params;
    body.procedureCode = code;
    body.warpMode ||= procedure.warp;
    return true;
  }

  startHats(opcode: string, fields?: Record<string, string>, target?: Target): Thread[] {
    return this.runtime.startHats(opcode, fields, target);
  }

  /** Leaves the running custom block, or ends the script. */
  stopThisScript(): void {
    this.thread.leaveProcedure();
  }

  /** Asks an input device; nothing when it or the member is missing. */
  ioQuery(device: string, member: string, args: unknown[] = []): unknown {
    const devices = this.runtime.ioDevices as unknown as Record<string, Record<string, unknown> | undefined>;
    const found = devices[device]?.[member];
    return typeof found === "function" ? found.apply(devices[device], args) : found;
  }
}
