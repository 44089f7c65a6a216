import { isBuiltinOpcode } from "../blocks/catalog.ts";
import { deleteItem, findItem, insertItem, itemAt, replaceAnyItem } from "../blocks/data.ts";
import { cleanNumber } from "../blocks/motion.ts";
import { mathFunction, randomBetween } from "../blocks/operators.ts";
import { type Call, DEEPEST_CALL, WHERE } from "../engine/calls.ts";
import type { BlockArguments, BlockFunction } from "../engine/plan.ts";
import type { Runtime } from "../engine/runtime.ts";
import { WARP_MILLISECONDS } from "../engine/sequencer.ts";
import { STATUS_DONE, STATUS_PROMISE_WAIT, STATUS_RUNNING, STATUS_YIELD, STATUS_YIELD_TICK } from "../engine/status.ts";
import type { Remainder, Thread } from "../engine/thread.ts";
import type { Target } from "../model/target.ts";
import { listItems, type Variable } from "../model/variable.ts";
import { compare, listToText, toBoolean, toNumber, toText } from "../util/cast.ts";
import { isPromise } from "../util/is-promise.ts";
import { createLogger } from "../util/logger.ts";
import { Timer } from "../util/timer.ts";
import { isNumberText } from "./input-type.ts";

const log = createLogger("vm");

// ---- blocks that run through their functions ----

const nothing: BlockFunction = () => "";

/** The function of a block. Foreign code may keep its arguments, so it gets copies. */
function blockFunction({ _primitives, coreFunctions }: Runtime, opcode: string): BlockFunction {
  const run = Object.hasOwn(_primitives, opcode) ? _primitives[opcode]! : nothing;
  if (coreFunctions.has(run)) return run;
  if (isBuiltinOpcode(opcode)) return (args, util) => run({ ...args }, util);
  // Its extension may come, go, or give way to a newer version, while the script runs.
  return (args, util) => (_primitives[opcode] ?? nothing)({ ...args }, util);
}

const addonFunction =
  (runtime: Runtime, code: string): BlockFunction =>
  (args, util) =>
    runtime.getAddonBlock(code)?.callback(args, util);

/** Calls a block that may wait. `finishBlock` goes on where its value is not there at once. */
function callBlock(
  thread: Thread,
  run: BlockFunction,
  args: BlockArguments,
  isWarp: boolean,
  context: Thread["compatibilityStackFrame"],
): unknown {
  thread.compatibilityStackFrame = context;
  const frame = thread.peekStackFrame();
  if (frame) frame.warpMode = isWarp;
  thread.runningBlock = run;
  thread.runningArguments = args;
  return run(args, thread.util);
}

/** Those who watch scripts find the block at the top of the stack. */
function callAddon(thread: Thread, run: BlockFunction, args: BlockArguments, isWarp: boolean, id: string): unknown {
  if (thread.stack.length > 0) thread.stack[thread.stack.length - 1] = id;
  return callBlock(thread, run, args, isWarp, null);
}

/** Whether the block is done and its value can be used as it is. */
const isSettled = (thread: Thread, value: unknown): boolean =>
  thread.status === STATUS_RUNNING && typeof value !== "object" && typeof value !== "bigint";

/** Waits as the block wants it: for a promise, for others to set the thread going, or to be called again. */
function* finishBlock(thread: Thread, value: unknown): Call {
  const { runningBlock: run, runningArguments: args } = thread;
  for (;;) {
    if (isPromise(value)) return waitForPromise(thread, value);
    const { status } = thread;
    // Large whole numbers of the language count as texts, which blocks can calculate with.
    if (status === STATUS_RUNNING) return typeof value === "bigint" ? String(value) : value;
    const isDone = status === STATUS_PROMISE_WAIT || status === STATUS_DONE;
    if ((yield) === WHERE)
      yield isDone ? { result: undefined } : { again: args, context: thread.compatibilityStackFrame };
    if (isDone) return undefined;
    value = run!(args!, thread.util);
  }
}

function* waitForPromise(thread: Thread, promise: PromiseLike<unknown>): Call {
  let result: unknown;
  const settle = (value: unknown): void => {
    // The thread may have been stopped, or set going by hand.
    if (thread.awaited !== promise || thread.status === STATUS_DONE) return;
    thread.awaited = null;
    result = value;
    thread.status = STATUS_RUNNING;
  };
  thread.awaited = promise;
  thread.status = STATUS_PROMISE_WAIT;
  promise.then(settle, (error: unknown) => {
    log.warn("a block failed while its script waited for it", error);
    settle(undefined);
  });
  if ((yield) === WHERE) yield thread.awaited === promise ? { promise } : { result };
  if (thread.awaited === promise) thread.awaited = null;
  return result;
}

/** The mouth that a block has asked to run. */
function takeBranch({ util }: Thread): Thread["util"]["branch"] {
  const { branch } = util;
  util.branch = null;
  return branch;
}

/** A clicked script shows the value of its block. */
function report(thread: Thread, blockId: string, value: unknown): void {
  if (thread.stackClick && value !== undefined) thread.util.runtime.visualReport(blockId, value, thread.target);
}

// ---- waits and calls ----

/** At least one frame, but nothing for 0 seconds without screen refresh. */
function* wait(thread: Thread, milliseconds: number, isWarp: boolean): Call {
  if (isWarp && milliseconds <= 0) return;
  const timer = new Timer(thread.util.runtime.stepClock);
  timer.start();
  thread.timer = timer;
  do {
    thread.sleepFor = milliseconds;
    thread.status = STATUS_YIELD_TICK;
    if ((yield) === WHERE) yield { again: { DURATION: milliseconds / 1000 }, context: { timer } };
  } while (timer.timeElapsed() < milliseconds);
  thread.timer = null;
}

/** Waits for what others change, which keeps no frame busy. */
function waitIdly(thread: Thread): void {
  thread.status = STATUS_YIELD;
  thread.idle = true;
}

/** A custom block that calls itself lets others run in between. */
function* callLater(run: (...args: unknown[]) => Call, ...args: unknown[]): Call {
  if ((yield) === WHERE) yield { begins: { run, args } };
  return run(...args);
}

/** Code from a comment, which knows nothing of the questions that are sent to scripts. */
const foreign =
  (run: (...args: unknown[]) => Call) =>
  (...args: unknown[]): Call =>
    Object.assign(run(...args), { isForeign: true });

/** The call takes the place of the one around it, which gives no value. */
function muteCall(call: Call): Call {
  call.isMute = true;
  return call;
}

/** How a custom block ends that is interrupted: its callers do the same, up to the script. */
function interrupt(thread: Thread, run: Remainder["run"], state: unknown): null {
  thread.remainders.push({ run, state, isMute: false });
  return null;
}

/** For the last call in a custom block, which leaves nothing to be done after it. */
function withoutValue({ remainders }: Thread, value: unknown): unknown {
  if (value !== null) return undefined;
  const last = remainders.at(-1);
  if (last) last.isMute = true;
  return null;
}

/** Does what interrupted custom blocks have left, the innermost first, and gives the value of the outermost. */
function* finishInterrupted(thread: Thread): Call {
  const rest: Remainder[] = [];
  for (let value: unknown = null; ; ) {
    if (value === null) {
      rest.push(...thread.remainders.reverse());
      thread.remainders = [];
      if (rest.length > DEEPEST_CALL) throw new Error("A custom block calls itself without end.");
      // What is left to do has no place among the blocks.
      if (thread.isLate && (yield) === WHERE) yield null;
      value = undefined;
    }
    const next = rest.pop();
    if (!next) return value;
    value = next.run(next.state, value);
    if (next.isMute) value = withoutValue(thread, value);
  }
}

/** The longest time between two looks at the clock that is well short of what anybody notices, in milliseconds. */
const LONGEST_LOOK_AWAY = 4;
const MOST_ROUNDS_AT_ONCE = 256;

/** Whether a script without screen refresh has held up the frame for too long. */
function isStuck(thread: Thread): boolean {
  if (!thread.warpTimer) {
    thread.warpTimer = new Timer(() => thread.util.runtime.now());
    thread.warpTimer.start();
  }
  const time = thread.warpTimer.timeElapsed();
  // Asking for the time costs more than most rounds, yet some rounds take long.
  const isSlow = time - thread.lookedAt > LONGEST_LOOK_AWAY;
  const rounds = isSlow ? thread.roundsAtOnce >> 3 : thread.roundsAtOnce * 2;
  thread.roundsAtOnce = thread.roundsToClock = Math.min(Math.max(rounds, 1), MOST_ROUNDS_AT_ONCE);
  thread.lookedAt = time;
  thread.isLate = time > WARP_MILLISECONDS;
  return thread.isLate;
}

// ---- sprites and variables ----

const changeY = (target: Target, y: number): void => target.setXY(target.x, target.y + y);
const setY = (target: Target, y: number): void => target.setXY(target.x, y);

function setCloudVariable(runtime: Runtime, variable: Variable, value: unknown): void {
  variable.value = value;
  runtime.ioDevices.cloud.requestUpdateVariable(variable.name, value);
}

const both = (a: boolean, b: boolean): boolean => a && b;
const either = (a: boolean, b: boolean): boolean => a || b;

/** What compiled scripts call by these names. */
export const support = {
  WHERE,
  addonFunction,
  blockFunction,
  both,
  callAddon,
  callBlock,
  callLater,
  changeY,
  cleanNumber,
  compare,
  deleteItem,
  either,
  findItem,
  finishBlock,
  finishInterrupted,
  foreign,
  insertItem,
  interrupt,
  isNumberText,
  isSettled,
  isStuck,
  itemAt,
  listItems,
  listToText,
  mathFunction,
  muteCall,
  randomBetween,
  replaceAnyItem,
  report,
  setCloudVariable,
  setY,
  takeBranch,
  toBoolean,
  toNumber,
  toText,
  wait,
  waitIdly,
  withoutValue,
} as const;
