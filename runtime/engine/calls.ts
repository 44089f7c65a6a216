import type { BlockArguments } from "./plan.ts";
import type { ExecutionContext } from "./thread.ts";

/** A script or custom block that can yield. It yields nothing to end its turn, or another call that is to run first. */
export type Call = Pick<Generator<unknown, unknown, unknown>, "next"> & {
  /** Took over from a call that gives no value. */
  isMute?: boolean;
  /** Code of others, which cannot tell where it stands. */
  isForeign?: boolean;
};

/** Sent to a call in place of a value: it tells where it stands. */
export const WHERE = Symbol("where");

/** What a script or custom block tells. */
export interface BlockPlace {
  /** Ids of the blocks that it tells of. */
  blocks: readonly string[];
  /** The one that it is at; it may stand within another. */
  at: number;
  /** By block: the round and the number of rounds of each loop around, and values that were worked out before. */
  known: Readonly<Record<number, unknown>>;
  /** Of a custom block. */
  args?: unknown[];
  isWarp?: boolean;
}

/** What a call tells that stands for a block which is not done. */
export interface Wait {
  /** The block is to be called again, with these arguments. */
  again?: BlockArguments | null;
  context?: ExecutionContext | null;
  /** It goes on with what this gives. */
  promise?: PromiseLike<unknown>;
  result?: unknown;
  /** It is the call of a custom block that is still to begin. */
  begins?: { run: unknown; args: unknown[] };
}

/** Custom blocks that call themselves end here, not when the memory is full. */
export const DEEPEST_CALL = 100_000;

export const isCall = (value: unknown): value is Call =>
  typeof value === "object" && value !== null && typeof (value as Call).next === "function";

/**
 * Runs the last of the calls, and all that it calls, until one of them ends the turn. When none is left, gives the
 * value of the first. The stack is our own, since that of the language is small and slow to come back to.
 */
export function runCalls(calls: Call[]): unknown {
  let value: unknown;
  for (;;) {
    const call = calls[calls.length - 1]!;
    const step = call.next(value);
    value = undefined;
    if (isCall(step.value)) {
      if (step.done) {
        // A call in place of a value takes over from the one that gives it.
        calls.pop();
        if (call.isMute) step.value.isMute = true;
      } else if (calls.length > DEEPEST_CALL) throw new Error("A custom block calls itself without end.");
      calls.push(step.value);
    } else if (!step.done) return undefined;
    else {
      calls.pop();
      if (!call.isMute) value = step.value;
      if (calls.length === 0) return value;
    }
  }
}

/** A call that was asked. It waits at another place than before, so it must not be asked again until it has gone on. */
interface Asked extends Call {
  place: BlockPlace | Wait | null;
}

/** Where each call stands, outermost first; null for those that cannot tell. None of them may be running. */
export function placesOf(calls: Call[]): (BlockPlace | Wait | null)[] {
  return calls.map((call, i) => {
    if ("place" in call) return (call as Asked).place;
    const place = call.isForeign ? null : (call.next(WHERE).value as Asked["place"]);
    if (!call.isForeign) calls[i] = asked(calls, call, place);
    return place;
  });
}

const asked = (calls: Call[], call: Call, place: Asked["place"]): Asked => ({
  place,
  isMute: call.isMute,
  next(value) {
    // Only the last call ever goes on.
    calls[calls.length - 1] = call;
    return call.next(value);
  },
});
