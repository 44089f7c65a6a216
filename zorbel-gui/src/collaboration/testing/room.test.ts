/*
 * Plays a host and its guests in one process under false timers and demands that their saved
 * projects agree: after joining, after random work at once, beside a member that also sends
 * damaged messages, and after single moves. The random tests run once for each seed with a
 * RandomWork of their own. Its log is the message of a failed expectation and shows what was done
 * before the projects differed.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { RandomWork } from "./random-work.ts";
import { differences, findDamage, savedProject } from "./saved-project.ts";
import { SimulatedRoom, type SimulatedWindow } from "./simulated-room.ts";
import { spoil } from "./spoil.ts";

beforeEach(() => void vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date", "performance"] }));
afterEach(() => {
  vi.useRealTimers();
  // RandomWork replaces Math.random and console.warn when it is made, so both must be put back
  // before the next test.
  vi.restoreAllMocks();
});

test("newcomers get the host's project", async () => {
  const room = new SimulatedRoom();
  const host = await room.until(room.enter("Ada"));
  const guests = [await room.until(room.enter("Bo")), await room.until(room.enter("Cy"))];
  await room.pass(100);
  const expected = savedProject(host.machine);
  expect(findDamage(host.machine)).toEqual([]);
  for (const guest of guests) expect(differences(expected, savedProject(guest.machine))).toEqual([]);
});

// Hunting for faults: SEEDS=1000 FIRST_SEED=5000 runs many more, MOVES=draw,addSprite only these kinds.
const { SEEDS = "8", FIRST_SEED = "1", MOVES } = process.env;
/**
 * The defaults give seeds 1 to 8; SEEDS=3 with FIRST_SEED=5000 gives 5000, 5001 and 5002.
 */
const seeds = Array.from({ length: Number(SEEDS) }, (_, i) => Number(FIRST_SEED) + i);

describe.each(seeds)("seed %i", (seed) => {
  test("all have the same project after working at once", async () => {
    const work = new RandomWork(seed, MOVES?.split(","));
    await work.begin();
    await work.workTogether(40);
    // The first window is the host. Its damage must be empty, and damage is compared too, so a
    // guest with damage of its own fails below.
    const [host, ...guests] = work.projects;
    expect([...host!.damage, ...work.failures], work.log.join("\n")).toEqual([]);
    for (const guest of guests) expect(differences(host, guest), work.log.join("\n")).toEqual([]);
  });

  test("a member that sends damaged messages as well stops nobody", async () => {
    const work = new RandomWork(seed, MOVES?.split(","));
    await work.begin();
    const [host, other, guest] = work.windows as [SimulatedWindow, SimulatedWindow, SimulatedWindow];
    const { send } = other;
    let count = 0;
    other.send = (type, payload, target) => {
      if ("eventId" in payload) {
        // The copy gets an eventId of its own, unless spoil hits just that; the true message
        // follows unchanged.
        const damaged = spoil({ ...payload, eventId: `damaged ${count++}` }, work.chance);
        work.log.push(`  damaged ${type}: ${JSON.stringify(damaged)?.slice(0, 1000)}`);
        send.call(other, type, damaged, target);
      }
      send.call(other, type, payload, target);
    };
    await work.workTogether(40, { isSteady: true });
    // Whoever sends a sprite may leave a variable out.
    const damage = findDamage(host.machine).filter((each) => !each.includes("variable that is gone"));
    expect(damage, work.log.join("\n")).toEqual([]);
    // Host and guest must still follow each other's edits. Each round sets new values, 100 and
    // Tom0, then 101 and Tom1, so the second cannot pass on what the first one left.
    for (const [i, author] of [host, guest].entries()) {
      author.machine.setFramerate(100 + i);
      author.machine.renameSprite(author.machine.runtime.targets[1]!.id, `Tom${i}`);
      await work.pass(3000);
      const expected = savedProject(author.machine);
      for (const { machine } of [host, guest]) {
        expect(differences(expected, savedProject(machine)), work.log.join("\n")).toEqual([]);
        expect([machine.runtime.frameLoop.framerate, machine.runtime.targets[1]!.getName()]).toEqual([
          100 + i,
          `Tom${i}`,
        ]);
      }
    }
  });

  test("what one does alone reaches the others and stays", async () => {
    const work = new RandomWork(seed, MOVES?.split(","));
    await work.begin();
    for (let i = 0; i < 15; i++) {
      const author = work.chance.pick(work.windows);
      await work.room.until(work.act(author));
      // Taken before the move has had time to spread. The author is compared as well, so a move
      // that is undone later in his own window fails too.
      const expected = savedProject(author.machine);
      await work.pass(3000);
      for (const { machine } of work.windows) {
        expect(differences(expected, savedProject(machine)), work.log.join("\n")).toEqual([]);
      }
    }
  });
});
