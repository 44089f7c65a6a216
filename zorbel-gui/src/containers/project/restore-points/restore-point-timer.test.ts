/*
 * Checks with fake time how RestorePointTimer merges changes into one wait, survives a change of
 * interval and treats a negative one.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { RestorePointTimer } from "./restore-point-timer.ts";

const MINUTE = 60_000;

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

it("takes one point five minutes after the first of several changes, then waits for the next change", async () => {
  const create = vi.fn(async () => {});
  const timer = new RestorePointTimer(create);
  for (let i = 0; i < 3; i++) {
    timer.queue(5 * MINUTE);
    await vi.advanceTimersByTimeAsync(MINUTE);
  }
  // The loop has used 3 minutes, so this stops at 299,999 ms, one short of the first wait's end.
  await vi.advanceTimersByTimeAsync(2 * MINUTE - 1);
  expect(create).toHaveBeenCalledTimes(0);
  await vi.advanceTimersByTimeAsync(60 * MINUTE);
  expect(create).toHaveBeenCalledTimes(1);
  timer.queue(5 * MINUTE);
  await vi.advanceTimersByTimeAsync(5 * MINUTE);
  expect(create).toHaveBeenCalledTimes(2);
});

it("keeps to one wait when the interval changes during a creation", async () => {
  const create = vi.fn(() => new Promise<void>((resolve) => setTimeout(resolve, 1000)));
  const timer = new RestorePointTimer(create);
  timer.queue(MINUTE);
  await vi.advanceTimersByTimeAsync(MINUTE);
  timer.changeInterval(2 * MINUTE);
  await vi.advanceTimersByTimeAsync(1000);
  // The creation has ended, but the wait that the change of interval began goes on.
  timer.queue(MINUTE);
  // The second wait runs from 1:00 to 3:00 and this advance reaches 3:01. Had the last queue call
  // been accepted, it would have added a third creation at 2:01.
  await vi.advanceTimersByTimeAsync(2 * MINUTE);
  expect(create).toHaveBeenCalledTimes(2);
});

it("takes no points while the interval is never", async () => {
  const create = vi.fn(async () => {});
  const timer = new RestorePointTimer(create);
  timer.queue(-1);
  // The negative interval left no wait behind, so there is nothing to begin anew.
  timer.changeInterval(MINUTE);
  await vi.advanceTimersByTimeAsync(10 * MINUTE);
  expect(create).not.toHaveBeenCalled();
});
