/*
 * Runs `afterStep` with the real `wrapMethod` on a bare runtime that only counts its ticks. Three
 * callbacks share it: one records, one throws and one is held back by its interval.
 */
import { expect, test, vi } from "vitest";
import { wrapMethod } from "../../lib/wrapped-methods.ts";
import type { AddonPublicAPI } from "../api.ts";
import { afterStep } from "./after-step.ts";

test("what fails after a tick stops neither the project nor the others", () => {
  const runtime = { ticks: 0, _step: () => void runtime.ticks++ };
  const addon = { tab: { wrap: wrapMethod, traps: { vm: { runtime } } } } as unknown as AddonPublicAPI["addon"];
  const complain = vi.spyOn(console, "error").mockImplementation(() => {});
  const seen: number[] = [];
  afterStep(addon, () => seen.push(runtime.ticks));
  afterStep(addon, () => {
    throw new Error("on purpose");
  });
  const seldom = vi.fn();
  afterStep(addon, seldom, 1e6);
  for (let i = 0; i < 3; i++) runtime._step();
  // Counting from 1 shows that the callback runs after the tick itself.
  expect(seen).toEqual([1, 2, 3]);
  // The failure is logged at each tick, whereas 1e6 ms lets only the first call through.
  expect([complain.mock.calls.length, seldom.mock.calls.length]).toEqual([3, 1]);
  complain.mockRestore();
});
