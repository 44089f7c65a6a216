/*
 * Feeds made-up accelerations along z into one Readings at a time and counts how often each state
 * turns from false to true. A state that flickers would therefore count twice and fail the case.
 */
import { expect, it } from "vitest";
import { Readings } from "./readings.ts";

const G = 9.8;
const still = (count: number) => new Array<number>(count).fill(G);

// Accelerations up and down, twenty a second. Each counts as one event of its kind.
it.each([
  ["lies on a table", [...still(8), 10.1, 9.6, ...still(8)], {}],
  ["is knocked once", [...still(5), 25, 4, ...still(15)], {}],
  ["is shaken", [...still(3), 30, -12, 28, -10, 31, 12, 29, -11, 30, -12, ...still(15)], { isShaken: 1 }],
  ["is dropped", [...still(5), 0.4, 0.3, 0.5, 4, 0.6, 0.4, 40, 6, ...still(15)], { isFalling: 1 }],
  ["is thrown", [...still(3), 18, 32, 26, 0.8, 0.5, 0.4, 0.5, 0.6, 30, ...still(15)], { isFalling: 1, isThrown: 1 }],
])("tells what happens to a sensor that %s", (_name, accelerations, expected) => {
  const readings = new Readings();
  const starts: Record<string, number> = {};
  for (const z of accelerations) {
    // setAcceleration changes the object in place, so the flags from before need a copy.
    const before = { ...readings };
    readings.setAcceleration([0, 0, z]);
    for (const event of ["isShaken", "isFalling", "isThrown"] as const) {
      if (readings[event] && !before[event]) starts[event] = (starts[event] ?? 0) + 1;
    }
  }
  expect(starts).toEqual(expected);
  // After each violent movement fifteen still readings follow, more than the ten Readings
  // remembers, so nothing of it may linger.
  expect([readings.isShaken, readings.isFalling, readings.tilt.isTowards("any")]).toEqual([false, false, false]);
});
