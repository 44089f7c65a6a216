/*
 * Runs whole editors in a simulated room under fake timers and checks that variables and lists end
 * up alike for everybody. Values go in through setVariableValue or by direct assignment, and
 * simulated time has to pass before each check, because writes are told after a pause and then
 * travel over the network. One test has several people change a list at once, the other gives a
 * sprite's variable the same id as one on the stage.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { VirtualMachine } from "#runtime/vm.ts";
import { SimulatedRoom } from "../testing/simulated-room.ts";

beforeEach(() => void vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date", "performance"] }));
afterEach(() => void vi.useRealTimers());

test("what several people write into a list at the same moment is all kept", async () => {
  const room = new SimulatedRoom();
  for (const name of ["Ada", "Bo", "Cy"]) await room.until(room.enter(name));
  await room.pass(1000);
  room.network.delay = () => 40;
  const machines = room.windows.map(({ machine }) => machine) as [VirtualMachine, VirtualMachine, VirtualMachine];
  const [ada, bo, cy] = machines;
  const listIn = (vm: VirtualMachine) => {
    const pip = vm.runtime.getSpriteTargetByName("Pip")!;
    return { pip, list: Object.values(pip.variables).find(({ name }) => name === "names")! };
  };
  const write = (vm: VirtualMachine, change: (items: unknown[]) => unknown[]) => {
    const { pip, list } = listIn(vm);
    vm.setVariableValue(pip.id, list.id, change([...(list.value as unknown[])]));
  };
  const all = () => machines.map((vm) => listIn(vm).list.value);

  // The list starts with two entries, so replacing index 0, replacing index 1 and appending touch
  // different places, and the host can keep all three.
  write(ada, (items) => items.with(0, "Eve"));
  write(bo, (items) => items.with(1, "Bob"));
  write(cy, (items) => [...items, "Cy"]);
  // 60 ms is past the 50 ms pause, so "Cy" is already told, but with a delay of 40 ms nobody's
  // change arrives before 90 ms. "Di" is thus added to a list that still lacks "Eve" and "Bob".
  await room.pass(60);
  write(cy, (items) => [...items, "Di"]);
  await room.pass(450);
  for (const items of all()) expect(items).toEqual(["Eve", "Bob", "Cy", "Di"]);

  // The button for a new entry makes an empty one.
  for (const vm of [ada, bo]) write(vm, (items) => [...items, ""]);
  await room.pass(500);
  for (const items of all()) expect(items).toEqual(["Eve", "Bob", "Cy", "Di", "", ""]);
  write(ada, (items) => items.slice(0, 4));
  await room.pass(500);

  // Of two that were written over the same one, the later counts.
  write(cy, (items) => items.with(0, "Flo"));
  await room.pass(10);
  write(bo, (items) => items.with(0, "Gus"));
  write(ada, (items) => items.slice(0, -1));
  await room.pass(450);
  for (const items of all()) expect(items).toEqual(["Gus", "Bob", "Cy"]);
});

test("a sprite's own variable gets the value that it has for the host, though one for all has its id", async () => {
  const room = new SimulatedRoom();
  for (const name of ["Ada", "Bo"]) await room.until(room.enter(name));
  await room.pass(1000);
  const all = room.windows.map(({ machine }) => {
    const { id, name, type } = Object.values(machine.runtime.getTargetForStage()!.variables)[0]!;
    const cat = machine.runtime.getSpriteTargetByName("Cat")!;
    // With the same id on the stage and on the sprite, only the target's id tells the two
    // variables apart.
    cat.createVariable(id, name, type);
    return cat.variables[id]!;
  });
  // Only the first window gets the 5, so the guest can have it from nowhere but the room.
  all[0]!.value = 5;
  room.windows[0]!.machine.setFramerate(60);
  await room.pass(2000);
  expect(all.map(({ value }) => value)).toEqual([5, 5]);

  const [host, guest] = room.windows.map(({ machine }) => machine) as [VirtualMachine, VirtualMachine];
  const shared = () => host.runtime.getTargetForStage()!.variables[all[0]!.id]!.value;
  const before = shared();
  guest.setVariableValue(guest.runtime.getSpriteTargetByName("Cat")!.id, all[1]!.id, 6);
  await room.pass(2000);
  expect([...all.map(({ value }) => value), shared()]).toEqual([6, 6, before]);
});
