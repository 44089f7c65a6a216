/*
 * Checks, on fake time, how holds, rest and failure switch a context between running and
 * suspended.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { holdContext } from "./hold.ts";

class FakeContext extends EventTarget {
  state = "running";
  suspend = () => void (this.state = "suspended");
  resume = () => void (this.state = "running");
}

const MINUTE = 60_000;

beforeEach(() => {
  vi.useFakeTimers();
  // `holdContext` does nothing for objects that are no instance of the global `AudioContext`, so
  // the fake takes its place.
  vi.stubGlobal("AudioContext", FakeContext);
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test("a context rests some time after the last hold, and is back with the next", () => {
  const context = new FakeContext();
  const hold = () => holdContext(context as unknown as AudioContext);
  const [first, second] = [hold(), hold()];
  first();
  // Letting go twice counts once: the count stays at 1 and no rest timer starts.
  first();
  vi.advanceTimersByTime(MINUTE);
  expect(context.state).toBe("running");
  second();
  hold()();
  vi.advanceTimersByTime(MINUTE);
  expect(context.state).toBe("suspended");
  const third = hold();
  expect(context.state).toBe("running");

  // What is paused stays so.
  context.suspend();
  third();
  // The rest timer finds it suspended and leaves `isResting` false, so the next hold resumes
  // nothing.
  vi.advanceTimersByTime(MINUTE);
  hold();
  expect(context.state).toBe("suspended");
});

test("a context that failed goes on for those who hold it, or with the next hold", () => {
  const context = new FakeContext();
  const hold = () => holdContext(context as unknown as AudioContext);
  const fail = () => {
    context.suspend();
    context.dispatchEvent(new Event("error"));
    vi.advanceTimersByTime(2000);
  };
  const letGo = hold();
  fail();
  expect(context.state).toBe("running");
  letGo();
  // At count 0 the retry after 1000 ms wakes nothing, but `isResting` stays true for the next
  // hold.
  fail();
  expect(context.state).toBe("suspended");
  hold();
  expect(context.state).toBe("running");
});
