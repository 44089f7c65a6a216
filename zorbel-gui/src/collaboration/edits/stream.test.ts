/*
 * Duplicates a costume on the guest, cuts its connection before the host confirms, and checks that
 * the edit still counts once in both windows after the guest returns under a new id.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { SimulatedRoom } from "../testing/simulated-room.ts";

beforeEach(() => void vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date", "performance"] }));
afterEach(() => void vi.useRealTimers());

test("a guest who comes back after an hour does nothing twice, and leaves no trace of the lost connection", async () => {
  const room = new SimulatedRoom();
  const host = await room.until(room.enter("Ada"));
  const guest = await room.until(room.enter("Bo"));
  await room.pass(2000);
  const costumes = () => room.windows.map(({ machine }) => machine.runtime.targets[1]!.getCostumes().length);
  const former = guest.id!;
  const after = costumes()[0]! + 1;
  void guest.machine.duplicateCostume(0, guest.machine.runtime.targets[1]!.id);
  await room.pass(100);
  expect(costumes()).toEqual([after, after]);
  // The host has not said yet that it has it.
  expect(guest.edits.outbox.edits).not.toEqual([]);
  room.network.cut(former);
  // Sprites that scripts move.
  for (let i = 0; i < 11_000; i++) host.edits.publish("targets-update", { updates: [], timestamp: i });
  // The 11,000 updates exceed the 10,000 ids that are remembered; kept apart from other edits,
  // they cannot push out the costume's id.
  await room.pass(3000);
  expect(costumes()).toEqual([after, after]);
  guest.machine.setFramerate(60);
  await room.pass(1000);
  expect(host.edits.carriedOutOf(guest.id!)).toBeGreaterThan(0);
  // Zero means no entry: the former id's count was dropped.
  expect(host.edits.carriedOutOf(former)).toBe(0);
});
