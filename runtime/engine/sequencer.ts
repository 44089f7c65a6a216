import { createLogger } from "../util/logger.ts";
import { Timer } from "../util/timer.ts";
import { isCall, runCalls } from "./calls.ts";
import { compiledLevels, type Level, leaveCompiled } from "./compiled-stack.ts";
import { Interpreter } from "./interpreter.ts";
import type { Runtime } from "./runtime.ts";
import { STATUS_DONE, STATUS_PROMISE_WAIT, STATUS_RUNNING, STATUS_YIELD, STATUS_YIELD_TICK } from "./status.ts";
import type { Thread } from "./thread.ts";

const log = createLogger("vm");

/** Part of a frame that scripts may use up; the rest is for drawing and the page. */
const WORK_SHARE = 0.75;
/** How long a script without screen refresh may hold up the frame, where the warp timer is on. */
export const WARP_MILLISECONDS = 500;

/** How long scripts may go on starting others in one round, in milliseconds. */
const LONGEST_ROUND = 250;
/** After this time the page gets its turn, and the threads that are left go on in the next frame. */
const LONGEST_FRAME = 500;
/** So many threads run between two looks at the clock; a power of two. */
const THREADS_AT_ONCE = 16;

/** Rounds that may go by between two looks at the clock, which take as long as a short round. */
const MOST_ROUNDS = 8;
/** Rounds are short while so many of them take less than this, in milliseconds. */
const SHORT = 0.1;

/** Decides which thread runs when. */
export class Sequencer {
  /** The running thread, nothing between threads. */
  activeThread: Thread | null = null;
  readonly interpreter: Interpreter;
  /** The round that others have held up for too long, and the threads that had no turn in it yet. */
  private interrupted: { threads: readonly Thread[]; isFirstRound: boolean } | null = null;

  constructor(private readonly runtime: Runtime) {
    this.interpreter = new Interpreter(runtime);
  }

  /** One frame: rounds over all threads, until something is to be drawn, nobody can go on or the time is up. */
  stepThreads(): void {
    const { runtime } = this;
    runtime.pauseControl.holdThreads();
    const budget = (WORK_SHARE * runtime.currentStepTime) / runtime.frameLoop.opsPerFrame;
    const started = performance.now();
    let lookedAt = started;
    let [rounds, roundsAtOnce] = [0, 1];
    const isOver = (): boolean => {
      if (++rounds < roundsAtOnce) return false;
      const now = performance.now();
      roundsAtOnce = now - lookedAt < SHORT ? Math.min(2 * roundsAtOnce, MOST_ROUNDS) : 1;
      rounds = 0;
      lookedAt = now;
      return now - started >= budget;
    };
    const first = this.findInterrupted();
    let isFirstRound = first === 0 || this.interrupted!.isFirstRound;
    this.interrupted = null;
    let goesOn: boolean;
    let isAwaited: boolean;
    let worked: boolean;
    do {
      // Somebody can go on; somebody waits for what others do; somebody did something.
      goesOn = isAwaited = worked = false;
      let anyDone = false;
      // The list grows while it is read: scripts started by a script run in the same round.
      const present = runtime.threads.length;
      for (let i = first; i < runtime.threads.length; i++) {
        // Without a limit for clones it might never end.
        if (i >= present && performance.now() - started > LONGEST_ROUND) {
          runtime.removeDoneThreads();
          return;
        }
        const thread = runtime.threads[i]!;
        const { status } = thread;
        if (status === STATUS_PROMISE_WAIT) continue;
        if (status === STATUS_YIELD_TICK) {
          if (!isFirstRound) continue;
          // Most scripts sleep most of the time, so this must cost next to nothing.
          if (thread.sleepFor > 0) {
            if (thread.timer !== null && thread.timer.timeElapsed() < thread.sleepFor) continue;
            thread.sleepFor = 0;
          }
        }
        if (status !== STATUS_DONE) {
          this.runTurn(thread);
          const isLooking = i % THREADS_AT_ONCE === THREADS_AT_ONCE - 1;
          if (thread.isLate || (isLooking && performance.now() - started > LONGEST_FRAME)) {
            // There may be hundreds like this one, and nobody could stop them before the frame is over.
            this.interrupted = { threads: runtime.threads.slice(i + 1), isFirstRound };
            runtime.removeDoneThreads();
            return;
          }
        }
        if (thread.status === STATUS_DONE) anyDone = true;
        if (thread.idle) isAwaited = true;
        else {
          worked ||= !thread.hatRefused;
          goesOn ||= thread.status === STATUS_RUNNING || thread.status === STATUS_YIELD;
        }
      }
      if (anyDone) runtime.removeDoneThreads();
      isFirstRound = false;
      if (first > 0) return;
    } while ((goesOn || (isAwaited && worked)) && (runtime.turboMode || !runtime.redrawRequested) && !isOver());
  }

  /** The first thread that had no turn in the last frame; 0 when all had theirs. */
  private findInterrupted(): number {
    const { interrupted, runtime } = this;
    const index = interrupted ? runtime.threads.findIndex((each) => interrupted.threads.includes(each)) : 0;
    return Math.max(0, index);
  }

  /** Gives a turn to each thread from this one on that can run. */
  finishRound(index: number): void {
    for (let i = index; i < this.runtime.threads.length; i++) {
      const thread = this.runtime.threads[i]!;
      if (thread.status !== STATUS_PROMISE_WAIT && thread.status !== STATUS_DONE) this.runTurn(thread);
    }
  }

  private runTurn(thread: Thread): void {
    thread.status = STATUS_RUNNING;
    thread.idle = false;
    this.activeThread = thread;
    try {
      this.stepThread(thread);
    } catch (error) {
      this.reportError(thread, error);
    }
    this.activeThread = null;
  }

  private reportError(thread: Thread, error: unknown): void {
    log.error(`a script of ${thread.target.getName()} failed`, error);
    this.runtime.emit("SCRIPT_ERROR", thread, error);
  }

  /** Runs one thread until it yields. An error of a block ends the thread and reaches the caller. */
  stepThread(thread: Thread): void {
    // Edits count at once, as they do for the interpreter.
    if (thread.isCompiled && thread.origin?.isOutdated) leaveCompiled(thread, this.interpreter);
    if (thread.wasCompiled) this.runtime.compileAgain(thread);
    if (thread.isCompiled) this.stepCompiled(thread);
    else this.stepInterpreted(thread);
  }

  private stepCompiled(thread: Thread): void {
    const { calls } = thread;
    thread.roundsToClock = thread.lookedAt = 0;
    thread.isLate = false;
    thread.warpTimer?.start();
    this.runtime.compiler?.enter(thread);
    try {
      if (calls.length === 0) {
        const started = thread.startingFunction?.();
        if (!isCall(started)) {
          thread.status = STATUS_DONE;
          return;
        }
        calls.push(started);
      }
      runCalls(calls);
      if (calls.length === 0) thread.status = STATUS_DONE;
    } catch (error) {
      thread.status = STATUS_DONE;
      throw error;
    }
  }

  private stepInterpreted(thread: Thread): void {
    thread.isLate = false;
    if (thread.peekStackFrame()?.warpMode) this.startWarpTimer(thread);
    let id = this.nextBlock(thread);
    while (id !== null && this.runBlock(thread, id)) id = this.nextBlock(thread);
  }

  /** Runs exactly one block; true when the thread goes on in the same turn. */
  stepBlock(thread: Thread): boolean {
    if (thread.status === STATUS_DONE) return false;
    // Where a compiled script cannot be left, its turn counts as one block.
    if (thread.isCompiled && !leaveCompiled(thread, this.interpreter)) {
      this.runTurn(thread);
      return false;
    }
    thread.status = STATUS_RUNNING;
    thread.idle = false;
    thread.sleepFor = 0;
    thread.warpTimer?.start();
    this.activeThread = thread;
    let goesOn = false;
    try {
      let id = this.nextBlock(thread);
      do id = id !== null && this.runBlock(thread, id) ? this.nextBlock(thread) : null;
      while (id !== null && this.interpreter.hasOnlyToReturn(thread, id));
      goesOn = id !== null;
    } catch (error) {
      this.reportError(thread, error);
    }
    this.activeThread = null;
    return goesOn;
  }

  /** What a thread is in, outermost first; nothing where a compiled script cannot tell. */
  levelsOf(thread: Thread): readonly Pick<Level, "blockId" | "frame">[] {
    if (thread.isCompiled && thread !== this.activeThread) return compiledLevels(thread, this.interpreter);
    return thread.stack.map((blockId, i) => ({ blockId, frame: thread.stackFrames[i]! }));
  }

  /** The block that runs next, or null when the turn is over. Leaves the stacks that have come to their end. */
  private nextBlock(thread: Thread): string | null {
    let id = thread.peekStack();
    while (id === null) {
      thread.popStack();
      const frame = thread.peekStackFrame();
      if (frame === null) {
        thread.status = STATUS_DONE;
        return null;
      }
      id = thread.peekStack();
      if (frame.isLoop) {
        // One round is over: others get their turn, then the loop's block runs again.
        frame.isLoop = false;
        return frame.warpMode && !this.isWarpOver(thread) ? id : null;
      }
      // Goes on with the value of the custom block above.
      if (frame.waitingReporter) return id;
      thread.goToNextBlock();
      id = thread.peekStack();
    }
    return id;
  }

  /** False when the block gave up the turn. */
  private runBlock(thread: Thread, id: string): boolean {
    const { stack, stackFrames } = thread;
    const depth = stack.length;
    const frame = stackFrames[depth - 1]!;
    try {
      this.interpreter.execute(thread, id, frame);
      if (stack.length > depth) this.interpreter.limitStack(thread);
    } catch (error) {
      thread.status = STATUS_DONE;
      throw error;
    }
    thread.blockGlowInFrame = id;
    if (thread.status !== STATUS_RUNNING) return false;
    if (stack.length > depth) {
      if (!frame.warpMode && stackFrames[depth]!.warpMode) this.startWarpTimer(thread);
    } else if (stack.length === depth) thread.goToNextBlock();
    return true;
  }

  private startWarpTimer(thread: Thread): void {
    if (!this.runtime.compilerOptions.warpTimer) return;
    thread.warpTimer ??= new Timer(() => this.runtime.now());
    thread.warpTimer.start();
  }

  /** Whether a script without screen refresh has held up the frame for too long. */
  isWarpOver(thread: Thread): boolean {
    const { warpTimer } = thread;
    if (!this.runtime.compilerOptions.warpTimer || !warpTimer) return false;
    thread.isLate = warpTimer.timeElapsed() > WARP_MILLISECONDS;
    return thread.isLate;
  }
}
