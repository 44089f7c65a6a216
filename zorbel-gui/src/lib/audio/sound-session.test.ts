/*
 * Checks which steps survive a limit of 10 samples: of 1, 9, 6 and 4 the last two fill it exactly.
 * Empty steps show the limit on their number.
 */
import { expect, it } from "vitest";
import { latestSteps } from "./sound-session.ts";

const steps = (...lengths: number[]) => lengths.map((length) => ({ buffer: { length } }));

it.each([
  ["all that fit", [3, 3, 4], [3, 3, 4]],
  ["the latest of long ones", [1, 9, 6, 4], [6, 4]],
  ["the last one, however long", [2, 11], [11]],
  ["99 short ones", Array(120).fill(0), Array(99).fill(0)],
])("keeps %s", (_, lengths, kept) => {
  expect(latestSteps(steps(...lengths), 10).map(({ buffer }) => buffer.length)).toEqual(kept);
});
