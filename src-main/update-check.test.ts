/*
 * Checks which update `chooseUpdate` offers for a version, a channel and an ignored version, with
 * the same published versions in each case.
 */
import { expect, test } from "vitest";
import { chooseUpdate } from "./update-check.ts";

const versions = { latest: "2.10.0", latestUnstable: "3.0.0-beta.2", oldestSafe: "2.9.0" };
const offer = (latest: string, unsafe = false) => ({ latest, unsafe });

// Numbers must not compare as text: "2.9.5" is older than "2.10.0", and "beta.10" is newer than
// "beta.2".
test.each([
  ["2.9.5", "stable", "", offer("2.10.0")],
  ["2.10.0", "stable", "", null],
  ["2.9.5", "stable", "2.10.0", null],
  ["2.9.5", "unstable", "2.10.0", offer("3.0.0-beta.2")],
  ["3.0.0-beta.10", "unstable", "", null],
  ["2.9.5", "security", "", null],
  ["2.8.0", "security", "2.10.0", offer("2.10.0", true)],
  ["2.9.0-rc.1", "stable", "2.10.0", offer("2.10.0", true)],
  ["2.8.0", "never", "", null],
] as const)("version %s on the channel %s, ignoring %j", (current, channel, ignored, expected) => {
  expect(chooseUpdate(current, versions, channel, ignored)).toEqual(expected);
});
