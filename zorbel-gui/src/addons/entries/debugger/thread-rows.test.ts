/*
 * Runs a chain of three scripts in one sprite, two of which broadcast and wait for the next, and
 * checks what `ThreadRows` tells of them. The rows are flattened to lines of text, with one `> `
 * for each level of depth, so that order, nesting and the running mark are compared at once. This
 * is done with compilation off and on.
 */
import { expect, test } from "vitest";
import { type Block, buildProject, type Stack } from "#runtime/testing/build.ts";
import { openProject } from "#runtime/testing/run.ts";
import { ThreadRows } from "./thread-rows.ts";

const receive = (message: string): Block => ["event_whenbroadcastreceived", { BROADCAST_OPTION: message }];
const send = (message: string): Block => ["event_broadcastandwait", { BROADCAST_INPUT: message }];
/**
 * Keeps the last script of the chain alive while the test steps, and with it the two that wait.
 */
const wait: Block = ["control_wait", { DURATION: 9 }];

test.each([false, true])("scripts stand below those that wait for them, compiled: %s", async (compiled) => {
  const scripts: Stack[] = [
    [receive("third"), wait],
    [["event_whenflagclicked"], ["control_forever", { SUBSTACK: [send("second")] }]],
    [receive("second"), send("third")],
  ];
  const { vm, step } = await openProject(buildProject({ Sprite: { scripts } }), { compiled });
  const { sequencer } = vm.runtime;
  const rows = new ThreadRows(sequencer);
  const list = () => rows.list(vm.runtime.threads, vm.runtime.threads[0]!);
  vm.greenFlag();
  for (let i = 0; i < 3; i++) await step();
  const shown = list().map((row) => {
    if (row.type === "thread-header") return `${"> ".repeat(row.depth)}${row.targetName} ${row.id}`;
    if (row.type === "compiled") return "?";
    const { opcode } = row.thread.blockContainer.getBlock(row.blockId)!;
    return `${"> ".repeat(row.depth)}- ${opcode}${row.running ? " !" : ""}`;
  });
  expect(shown).toEqual([
    "Sprite 1",
    "- event_whenflagclicked",
    "- control_forever",
    "- event_broadcastandwait !",
    "> Sprite 2",
    "> - event_whenbroadcastreceived",
    "> - event_broadcastandwait",
    "> > Sprite 3",
    "> > - event_whenbroadcastreceived",
    "> > - control_wait",
  ]);
  // The list draws only what is new to it.
  const before = list();
  await step();
  // Identity counts here, not equal content: `VirtualRowList` keeps elements by row object, so a
  // copy would be drawn anew.
  expect(list().every((row, i) => row === before[i])).toBe(true);
  for (const thread of vm.runtime.threads) vm.runtime.stopThread(thread);
  expect(list()).toEqual([]);
});
