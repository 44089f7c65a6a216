/*
 * On a faked clock, a guest moves twice and leaves, and another guest must never hear of the move
 * that the host still held back.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { SimulatedRoom, type SimulatedWindow } from "../testing/simulated-room.ts";

// The host's pause is reckoned with performance.now() and kept by setTimeout, so both need the
// same clock.
beforeEach(() => void vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date", "performance"] }));
afterEach(() => void vi.useRealTimers());

test("the pointer of somebody who leaves while it moves goes with him", async () => {
  const room = new SimulatedRoom();
  const windows: SimulatedWindow[] = [];
  for (const name of ["Ada", "Bo", "Cy"]) windows.push(await room.until(room.enter(name)));
  const [, bo, cy] = windows as [SimulatedWindow, SimulatedWindow, SimulatedWindow];
  const told: number[] = [];
  cy.handle("cursor-moves", ({ moves }) => void told.push(...moves.map(({ x }) => x)));
  await room.pass(1000);
  // The host tells of the first one at once, and of the second only with what comes soon after.
  for (const x of [1, 2]) {
    bo.sendMessage("cursor-move", { x, y: 0, targetName: null, isStage: false });
    await room.pass(5);
  }
  bo.disconnect();
  // Outlasts the 33 ms pause, so a 2 still waiting would have arrived by now.
  await room.pass(200);
  expect(told).toEqual([1]);
});
