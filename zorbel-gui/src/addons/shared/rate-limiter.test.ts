/*
 * Runs the limiter on fake timers, so that the wait of 250 ms can be checked to the millisecond.
 */
import { expect, test, vi } from "vitest";
import { RateLimiter } from "./rate-limiter.ts";

test("of calls in a row the last one runs, after the wait, or at once when the wait is ended", () => {
  vi.useFakeTimers();
  const ran: string[] = [];
  const limiter = new RateLimiter(250);
  const call = (name: string) => limiter.limit(() => ran.push(name));
  call("a");
  vi.advanceTimersByTime(249);
  // Replaces "a" and starts the wait anew: "b" is due at 499 ms, not 250.
  call("b");
  vi.advanceTimersByTime(249);
  expect(ran).toEqual([]);
  vi.advanceTimersByTime(1);
  call("c");
  limiter.abort();
  limiter.abort();
  call("d");
  limiter.abort(false);
  vi.runAllTimers();
  expect(ran).toEqual(["b", "c"]);
});
