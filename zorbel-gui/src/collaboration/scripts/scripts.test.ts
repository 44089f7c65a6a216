/*
 * Plays several editor windows in one simulated room, with timers and clock faked so that the
 * tests decide when time passes. Windows enter and settle first; then a network delay is set and
 * edits are made without letting time pass in between, so no window has heard of the others' edits
 * when it makes its own. After enough time has passed, the tests look at what the windows have
 * ended up with.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { mutationToXml } from "#runtime/model/block-xml.ts";
import type { Blocks } from "#runtime/model/blocks.ts";
import type { WorkspaceEvent } from "#runtime/model/workspace-events.ts";
import { scriptMoves } from "../testing/random-edits.ts";
import { RandomWork } from "../testing/random-work.ts";
import { SimulatedRoom, type SimulatedWindow } from "../testing/simulated-room.ts";

// Names just the clocks and timeouts to fake. Microtasks stay real, so awaited promises still go
// on while the clock stands still.
beforeEach(() => void vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date", "performance"] }));
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

// Hunting for faults: SEEDS=1000 FIRST_SEED=5000 runs many more.
const { SEEDS = "10", FIRST_SEED = "1" } = process.env;

// Each round has its own seed, which the failure messages name: with FIRST_SEED=5000 the third
// round is seed 5002. Setting FIRST_SEED to that number and SEEDS to 1 runs it alone.
test("whatever three people do to scripts at the same time, all end with the same ones", async () => {
  for (let i = 0; i < Number(SEEDS); i++) {
    const seed = Number(FIRST_SEED) + i;
    const work = new RandomWork(seed, Object.keys(scriptMoves));
    await work.begin();
    // The host's order alone has to do it, and nothing that is put right afterwards.
    for (const window of work.windows) window.handle("state-digest", () => {});
    await work.workTogether(60, { isSteady: true });
    const [host, ...guests] = work.projects;
    // Looking for damage in the host's project is enough, since the guests' projects have to equal
    // it.
    expect(host!.damage, `seed ${seed}`).toEqual([]);
    for (const guest of guests) expect(guest, `seed ${seed}\n${work.log.join("\n")}`).toEqual(host);
    // The hook after the test runs once for all rounds, so mocks have to be undone here before the
    // next seed begins.
    vi.restoreAllMocks();
  }
});

test("what somebody does alone after leaving a room stays in the next one", async () => {
  const room = new SimulatedRoom();
  await room.until(room.enter("Ada"));
  const bo = await room.until(room.enter("Bo"));
  await room.pass(1000);
  // Taken once, before Bo leaves, and used up to the last check. The blocks therefore have to turn
  // up in this very object, not in one that took its place.
  const { blocks } = bo.machine.editingTarget!;
  const write = (id: string) => blocks.blocklyListen({ type: "create", xml: `<block type="looks_hide" id="${id}"/>` });
  write("in the room");
  bo.disconnect();
  write("alone");
  await room.until(bo.connectToRoom("Own-Room-456", "Bo", true));
  // Cy comes into the room that Bo opened, and his block shows that edits still reach Bo there.
  const cy = await room.until(room.enter("Cy", "Own-Room-456"));
  await room.pass(1000);
  cy.machine.editingTarget!.blocks.blocklyListen({ type: "create", xml: '<block type="looks_show" id="by Cy"/>' });
  await room.pass(1000);
  for (const id of ["in the room", "alone", "by Cy"]) expect(blocks.getBlock(id), id).toBeDefined();
});

test("a call that is put in while somebody edits its custom block belongs to the edited one", async () => {
  const room = new SimulatedRoom();
  const ada = await room.until(room.enter("Ada"));
  const bo = await room.until(room.enter("Bo"));
  const cy = await room.until(room.enter("Cy"));
  await room.pass(1000);
  // An edit now needs 40 ms to reach another window. Both calls and the change of the head are
  // made within one moment, so Bo writes even the second call without knowing of the new head.
  room.network.delay = () => 40;
  const pips = [ada, bo, cy].map(({ machine }) => machine.runtime.getSpriteTargetByName("Pip")!.blocks);
  const [here, there] = pips as [Blocks, Blocks];
  // The prototype holds the mutation with the block's text and arguments, so this is the block
  // that an edit of the custom block changes.
  const head = Object.values(here._blocks).find(({ opcode }) => opcode === "procedures_prototype")!;
  const call = (id: string) =>
    there.blocklyListen({
      type: "create",
      xml: `<block type="procedures_call" id="${id}"><mutation proccode="jump %s" argumentids="[]"/></block>`,
    });
  call("before");
  here.blocklyListen({
    type: "change",
    element: "mutation",
    blockId: head.id,
    newValue: `<mutation proccode="jump %s and turn %n" argumentids='["far", "round"]' warp="false"/>`,
    oldValue: mutationToXml(head.mutation!),
  } as WorkspaceEvent);
  call("after");
  await room.pass(200);
  for (const blocks of pips) {
    for (const id of ["before", "after"]) {
      const { inputs, mutation } = blocks.getBlock(id)!;
      expect(mutation!.proccode).toBe("jump %s and turn %n");
      // The calls were written for "jump %s" and without any inputs. Both must have gained one for
      // each argument of the edited block: a text shadow for %s and a number shadow for %n, in
      // that order.
      const slots = Object.values(inputs).map(({ shadow }) => blocks.getBlock(shadow!)!.opcode);
      expect(slots).toEqual(["text", "math_number"]);
    }
    // Compares the block maps alone, so other members of the `Blocks` objects may differ between
    // windows.
    expect(blocks).toEqual(expect.objectContaining({ _blocks: here._blocks }));
  }
});

test("blocks that several people make at the same moment can all be seen", async () => {
  const room = new SimulatedRoom();
  for (const name of ["Ada", "Bo", "Cy"]) await room.until(room.enter(name));
  await room.pass(1000);
  room.network.delay = () => 40;
  const all = room.windows.map(({ machine }) => machine.runtime.getSpriteTargetByName("Cat")!.blocks);
  // Window 0 makes block "0", window 1 block "1" and window 2 block "2", all at 40,60. Left there,
  // they would hide one another.
  for (const [i, blocks] of all.entries()) {
    blocks.blocklyListen({ type: "create", xml: `<block type="procedures_definition" id="${i}" x="40" y="60"/>` });
  }
  await room.pass(200);
  const places = all.map((blocks) => [0, 1, 2].map((i) => blocks.getBlock(`${i}`)!.x));
  // Three different x values mean that no two blocks lie at the same place. The next line then
  // asks that all windows chose the same places, in the same order of ids.
  expect(new Set(places[0]).size).toBe(3);
  for (const each of places) expect(each).toEqual(places[0]);
  // Whoever puts one over another knows what he does.
  all[1]!.blocklyListen({ type: "create", xml: '<block type="procedures_definition" id="over" x="40" y="60"/>' });
  await room.pass(200);
  for (const blocks of all) expect(blocks.getBlock("over")!.x).toBe(40);
});

test("what two agents make of one script at the same moment is all in it", async () => {
  const room = new SimulatedRoom();
  for (const name of ["Ada", "Bo"]) await room.until(room.enter(name));
  await room.pass(1000);
  room.network.delay = () => 40;
  const all = room.windows.map(({ machine }) => machine.runtime.getSpriteTargetByName("Bo")!.blocks);
  for (const [i, blocks] of all.entries()) {
    const [hat] = blocks.getScripts() as [string];
    const opcode = ["looks_show", "looks_hide"][i];
    // The new script comes in the place of the old one, with the same ids.
    const xml = blocks.blockToXML(hat, {});
    // The pattern is greedy and reaches from the first `<next>` to the last closing one, so
    // everything below the hat moves under the new block. Ada puts in looks_show and Bo
    // looks_hide, both directly below the hat.
    const longer = xml.replace(
      /<next>(.*)<\/next>/,
      `<next><block type="${opcode}" id="${opcode}"><next>$1</next></block></next>`,
    );
    // Had the pattern found nothing, the text would be unchanged and the rest of the test would
    // prove nothing.
    expect(longer).not.toBe(xml);
    blocks.blocklyListen({ type: "delete", blockId: hat, ids: blocks.collectBlocks(hat) });
    blocks.blocklyListen({ type: "create", xml: longer });
  }
  await room.pass(200);
  for (const blocks of all) {
    const [hat, ...others] = blocks.getScripts();
    const opcodes = [];
    for (let id: string | null = hat!; id; id = blocks.getNextBlock(id)) opcodes.push(blocks.getBlock(id)!.opcode);
    // A second script here would mean that one version was put beside the other instead of being
    // merged with it.
    expect(others).toEqual([]);
    // Both new blocks are there once, and the old follower of the hat still ends the script.
    expect(opcodes).toEqual(["event_whenbroadcastreceived", "looks_show", "looks_hide", "looks_nextcostume"]);
  }
});

test("whoever gives a variable to a sprite and deletes that one keeps what he does next", async () => {
  const room = new SimulatedRoom();
  for (const name of ["Ada", "Bo"]) await room.until(room.enter(name));
  await room.pass(1000);
  room.network.delay = () => 100;
  const [ada, bo] = room.windows.map(({ machine }) => machine) as [
    SimulatedWindow["machine"],
    SimulatedWindow["machine"],
  ];
  const targetOf = (vm: typeof ada, name: string) => vm.runtime.getSpriteTargetByName(name)!;
  const add = (vm: typeof ada, id: string) =>
    targetOf(vm, "Cat").blocks.blocklyListen({ type: "create", xml: `<block type="looks_show" id="${id}"/>` });
  const [score] = Object.values(bo.runtime.getTargetForStage()!.variables);
  // The variable goes from the stage to Pip, and the next line deletes Pip along with it. The
  // block for Cat follows at once, while the others have not heard of either step.
  targetOf(bo, "Pip").blocks.blocklyListen({ type: "var_move", varId: score!.id, isLocal: true });
  bo.deleteSprite(targetOf(bo, "Pip").id);
  add(bo, "by Bo");
  add(ada, "by Ada");
  // With 100 ms for each way, 110 ms let an edit cross once, but not an answer to it, which would
  // need 200. Bo's own block therefore has to be there in the meantime as well.
  await room.pass(110);
  for (const id of ["by Ada", "by Bo"]) expect(targetOf(bo, "Cat").blocks.getBlock(id), id).toBeDefined();
});
