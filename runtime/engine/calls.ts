/** A script or custom block that can yield. It yields nothing to end its turn, or another call that is to run first. */
export type Call = Generator<unknown, unknown, unknown> & {
  /** Took over from a call that gives no value. */
  isMute?: boolean;
};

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
