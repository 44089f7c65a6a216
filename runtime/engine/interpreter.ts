import type { Blocks } from "../model/blocks.ts";
import { isPromise } from "../util/is-promise.ts";
import { createLogger } from "../util/logger.ts";
import { DEEPEST_CALL } from "./calls.ts";
import { makePlan, type Plan } from "./plan.ts";
import type { Runtime } from "./runtime.ts";
import { STATUS_DONE, STATUS_PROMISE_WAIT, STATUS_RUNNING, STATUS_YIELD } from "./status.ts";
import type { StackFrame, Thread } from "./thread.ts";

const log = createLogger("vm");

/** Mouths are levels of the stack, too. */
const DEEPEST_STACK = 3 * DEEPEST_CALL;

/** Blocks whose inputs count anew after a wait; all others go on with the values they were called with. */
const readsAgainAfterWait = new Set(["control_wait_until"]);
/** Loops that read their inputs once; all others read them before each round. */
export const readsOnce = new Set(["control_repeat", "control_for_each"]);

/** Runs one stack block with all reporters inside it. The sequencer moves on to the next. */
export class Interpreter {
  constructor(private readonly runtime: Runtime) {}

  /** Runs the block on top of the thread's stack, from where it stopped. */
  execute(thread: Thread, blockId: string, frame: StackFrame): void {
    const { plans } = thread.blockContainer._cache;
    let { plan } = frame;
    if (plan === null || frame.plans !== plans) {
      plan = this.planOf(thread.blockContainer, blockId);
      if (plan === null) return;
      frame.plan = plan;
      frame.plans = plans;
    }
    const { steps } = plan;
    const { util } = thread;
    const last = steps.length - 1;
    const depth = thread.stack.length;
    let i = frame.step;
    if (i > 0 || frame.hasResult || frame.waitingReporter) {
      if (i > last) i = 0; // The block was changed while it waited.
      const { values } = frame;
      if (values) for (let j = 0; j < i && j < values.length; j++) steps[j]!.into![steps[j]!.slot] = values[j];
      frame.values = null;
      if (frame.hasResult || frame.waitingReporter) {
        const value = frame.result;
        frame.hasResult = false;
        frame.waitingReporter = false;
        frame.isCall = false;
        frame.result = undefined;
        if (i === last) {
          this.finish(thread, plan, value);
          return;
        }
        steps[i]!.into![steps[i]!.slot] = value ?? "";
        frame.valueContext = null;
        i++;
      }
      frame.step = 0;
    }
    for (; i <= last; i++) {
      const step = steps[i]!;
      frame.isInValue = i < last;
      const value = step.run(step.copyArgs ? { ...step.args } : step.args, util);
      if (isPromise(value)) {
        this.keep(frame, plan, i);
        this.waitFor(thread, frame, value);
        return;
      }
      if (thread.stack.length !== depth) {
        // A mouth or a custom block was opened above, or the script was left.
        if (thread.stack.length > depth) {
          if (frame.waitingReporter) this.keep(frame, plan, i);
          else if (readsOnce.has(plan.opcode)) frame.step = i;
        }
        return;
      }
      if (thread.status !== STATUS_RUNNING) {
        if (thread.status === STATUS_DONE) return;
        if (thread.status === STATUS_PROMISE_WAIT) {
          // Stands until someone sets its status back, then goes on after this block.
          frame.hasResult = true;
          this.keep(frame, plan, i);
        } else if (!readsAgainAfterWait.has(plan.opcode)) this.keep(frame, plan, i);
        return;
      }
      if (i === last) {
        this.finish(thread, plan, value);
        return;
      }
      step.into![step.slot] = value ?? "";
      frame.valueContext = null;
    }
  }

  /** Whether the block has called a custom block that is over now, and does nothing else. */
  hasOnlyToReturn(thread: Thread, blockId: string, { step, waitingReporter } = thread.peekStackFrame()!): boolean {
    return waitingReporter && step === (this.planOf(thread.blockContainer, blockId)?.steps.length ?? 0) - 1;
  }

  /**
   * Keeps a stack from filling the memory. A custom block that ends with a call of itself may go on forever, so levels go
   * that have nothing left to do.
   */
  limitStack(thread: Thread): void {
    const { blockContainer, stack, stackFrames } = thread;
    if (stack.length <= DEEPEST_STACK) return;
    const mayGoOn = !thread.peekStackFrame()!.warpMode || this.runtime.compilerOptions.warpTimer;
    let kept = 0;
    // The last one that is kept has nothing left to do, and gives no value.
    let isIdle = false;
    for (let i = 0; mayGoOn && i < stack.length; i++) {
      const [id, frame] = [stack[i]!, stackFrames[i]!];
      const isOver =
        i < stack.length - 1 &&
        !frame.isLoop &&
        blockContainer.getNextBlock(id) === null &&
        (!frame.waitingReporter || this.hasOnlyToReturn(thread, id, frame));
      if (isOver && isIdle) continue;
      isIdle = isOver && frame.isCall && i > 0;
      stack[kept] = id;
      stackFrames[kept++] = frame;
    }
    if (!mayGoOn || kept > DEEPEST_STACK / 2) throw new Error("A custom block calls itself without end.");
    stack.length = stackFrames.length = kept;
    // Custom blocks that call each other may never have given up the turn.
    thread.status = STATUS_YIELD;
  }

  /** What there is to do for a stack block; null when it is gone. */
  planOf(blocks: Blocks, blockId: string): Plan | null {
    const { plans } = blocks._cache;
    const plan = (plans.get(blockId) as Plan | undefined) ?? makePlan(blocks, blockId, this.runtime);
    if (plan !== null) plans.set(blockId, plan);
    return plan;
  }

  /** Other threads may run the same blocks meanwhile, so the results so far are put aside. */
  private keep(frame: StackFrame, plan: Plan, index: number): void {
    frame.step = index;
    if (index === 0) return;
    const values: unknown[] = new Array(index);
    for (let j = 0; j < index; j++) values[j] = plan.steps[j]!.into![plan.steps[j]!.slot];
    frame.values = values;
  }

  waitFor(thread: Thread, frame: StackFrame, promise: PromiseLike<unknown>): void {
    thread.status = STATUS_PROMISE_WAIT;
    thread.awaited = promise;
    const settle = (value: unknown): void => {
      // The thread may have been stopped, or set going by hand.
      if (thread.awaited !== promise || thread.status === STATUS_DONE) return;
      thread.awaited = null;
      frame.result = value;
      frame.hasResult = true;
      thread.status = STATUS_RUNNING;
    };
    promise.then(settle, (error: unknown) => {
      log.warn("a block failed while its script waited for it", error);
      settle(undefined);
    });
  }

  /** The stack block is done: hats decide whether the script goes on, clicked reporters show their value. */
  private finish(thread: Thread, plan: Plan, value: unknown): void {
    if (plan.isHat) {
      if (!this.runtime.hatFires(thread, plan.opcode, value)) thread.status = STATUS_DONE;
      return;
    }
    if (value !== undefined && thread.stackClick && thread.topBlock === plan.blockId) {
      this.runtime.visualReport(plan.blockId, value, thread.target);
    }
  }
}
