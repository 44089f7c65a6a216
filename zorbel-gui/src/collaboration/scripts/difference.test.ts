/*
 * Plays seeded random edits on the targets of a project and checks that the events from
 * differenceOf, replayed on the restored earlier state, rebuild the edited one. Each seed loads
 * the project anew, while its rounds build on each other, so later rounds start from scripts that
 * were themselves replayed.
 */
import { expect, test } from "vitest";
import { seededRandom } from "#runtime/testing/random-scripts.ts";
import { VirtualMachine } from "#runtime/vm.ts";
import { Chance } from "../testing/moves.ts";
import { scriptMoves } from "../testing/random-edits.ts";
import { findDamage } from "../testing/saved-project.ts";
import { sharedProject } from "../testing/simulated-room.ts";
import { differenceOf } from "./difference.ts";
import { restoreScripts, takeScripts } from "./scripts-state.ts";

// Hunting for faults: SEEDS=1000 FIRST_SEED=5000 runs many more.
const { SEEDS = "30", FIRST_SEED = "1" } = process.env;

test("the events between two states of scripts lead from one to the other", async () => {
  const vm = new VirtualMachine();
  // differenceOf tells of blocks and comments only, so changes of variables would be missing from
  // the replay.
  const moves = Object.entries(scriptMoves).filter(([name]) => !/Variable/.test(name));
  for (let i = 0; i < Number(SEEDS); i++) {
    const seed = Number(FIRST_SEED) + i;
    await vm.loadProject(sharedProject);
    const chance = new Chance(seededRandom(seed));
    for (let round = 0; round < 10; round++) {
      expect(findDamage(vm), `seed ${seed}`).toEqual([]);
      const before = new Map(vm.runtime.targets.map((target) => [target, takeScripts(target)]));
      const log: string[] = [];
      for (let act = chance.below(12); act >= 0; act--) {
        const [name, move] = chance.pick(moves);
        log.push(name);
        move(vm, chance);
      }
      for (const [target, state] of before) {
        const shown = () => JSON.parse(JSON.stringify([target.blocks._blocks, target.comments], withoutEmpty));
        // This copy and the events both read the live target, so they have to be taken before
        // restoreScripts puts the earlier state back.
        const wanted = shown();
        const events = differenceOf(state, target);
        restoreScripts(target, state);
        for (const event of events) target.blocks.blocklyListen(event);
        expect(
          shown(),
          `seed ${seed}: ${log.join()}\n${events.map((event) => JSON.stringify(event)).join("\n")}`,
        ).toEqual(wanted);
      }
    }
  }
});

/** Slots that hold nothing, and what files say of fields without a variable. */
const withoutEmpty = (name: string, value: unknown) => {
  // A replacer that returns undefined leaves the property out, so an empty slot equals one that is
  // not there at all.
  const isSlot = value && typeof value === "object" && "shadow" in value && "block" in value;
  return (isSlot && !value.shadow && !value.block) || (name === "id" && value === null) ? undefined : value;
};
