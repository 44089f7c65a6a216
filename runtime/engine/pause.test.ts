/*
 * Runs small built projects and checks what a pause stops, what it lets go on and what happens
 * when it ends. The `open` helper loads the sprites' scripts and adds a block that pauses the
 * project from inside a running script, as a breakpoint does. Tests then advance by frames or
 * single steps, and compare variables and the block that is next. The whole suite runs interpreted
 * and compiled with the same expectations, so a pause must look alike in both.
 */
import { describe, expect, test } from "vitest";
import {
  type Block,
  buildProject,
  call,
  change,
  define,
  forever,
  get,
  parameter,
  type Stack,
  set,
  wait,
} from "../testing/build.ts";
import { openProject } from "../testing/run.ts";

const flag: Block = ["event_whenflagclicked"];
const plus = (a: Block, b: Block): Block => ["operator_add", { NUM1: a, NUM2: b }];
const stop = call("stop");

describe.each([false, true])("a pause, compiled: %s", (compiled) => {
  const open = async (sprites: Record<string, Stack[]>) => {
    const sources = Object.entries(sprites).map(([name, scripts]) => [name, { scripts }]);
    const run = await openProject(buildProject(Object.fromEntries(sources)), { compiled });
    // The callback runs during a thread's turn, so `freezeAll` finds an active thread in the
    // sequencer and makes it the running one. A pause from outside a script leaves nobody marked.
    run.vm.addAddonBlock({ procedureCode: "stop", arguments: [], callback: () => run.vm.setPaused(true) });
    const { pauseControl, sequencer } = run.vm.runtime;
    /** The sprite whose block is next, and the kinds of the blocks that it is in. */
    const marked = () => {
      const thread = pauseControl.getRunningThread();
      if (!thread) return "nobody";
      // Levels come outermost first, and the category before the first underscore is cut off:
      // `control_repeat` becomes "repeat".
      const opcodes = sequencer.levelsOf(thread).map(({ blockId }) => thread.blockContainer.getBlock(blockId!)!.opcode);
      return [thread.target.getName(), ...opcodes.map((opcode) => opcode.replace(/^[a-z]+_/, ""))].join(" ");
    };
    const frames = async (count: number) => {
      for (let i = 0; i < count; i++) await run.step();
    };
    return { ...run, pauseControl, marked, frames };
  };

  test("single steps go block by block through loops, custom blocks and sprites, and lose nothing", async () => {
    const { vm, read, pauseControl, marked, frames, errors } = await open({
      One: [
        [
          flag,
          stop,
          ["control_repeat", { TIMES: 2, SUBSTACK: [change("n"), call("count")] }],
          set("sum", plus(get("n"), call("double %s", get("n")))),
          forever(change("end")),
        ],
        [define("count"), change("counted")],
        [
          define("double %s", ["x"]),
          change("doubled"),
          ["procedures_return", { VALUE: plus(parameter("x"), parameter("x")) }],
        ],
      ],
      Two: [[flag, forever(change("other"))]],
    });
    vm.greenFlag();
    // The first frame already ends in the pause; the other two must change nothing.
    await frames(3);
    const seen = [marked()];
    for (let i = 0; i < 19; i++) {
      pauseControl.singleStep();
      seen.push(marked());
      // An ordinary frame after each step shows that only `singleStep` moves the scripts. If
      // frames ran them too, "other" would end above 3.
      await frames(1);
    }
    // One entry from before the first step and one after each of the 19. An entry names the block
    // that comes next, not the one that has just run. Two turns up whenever the repeat in One
    // gives up its turn and a new frame begins.
    expect(seen).toEqual([
      "One call",
      "One repeat",
      "One repeat changevariableby",
      "One repeat call",
      "One repeat call changevariableby",
      "Two forever",
      "Two forever changevariableby",
      "One repeat",
      "One repeat changevariableby",
      "One repeat call",
      "One repeat call changevariableby",
      "Two forever",
      "Two forever changevariableby",
      "One repeat",
      "One setvariableto",
      "One setvariableto changevariableby",
      "One setvariableto return",
      "One setvariableto",
      "One forever",
      "One forever changevariableby",
    ]);
    const names = ["n", "counted", "doubled", "sum", "other", "end"];
    // The sum is n plus its double, 2 + 4 = 6. Two had its turn before One reached the breakpoint,
    // which gives 1, and two stepped rounds make it 3. "end" is still 0 because its block is
    // marked but has not run.
    expect(names.map((name) => read(name))).toEqual(["2", "2", "1", "6", "3", "0"]);
    vm.setPaused(false);
    await frames(1);
    expect([Number(read("end")) > 0, errors]).toEqual([true, []]);
    // What was stepped through is as fast as before from the next round on.
    expect(vm.runtime.threads.map(({ isCompiled }) => isCompiled)).toEqual([compiled, compiled]);
  });

  test("single steps also start what waits for another backdrop, and wait for it", async () => {
    const { vm, read, pauseControl } = await open({
      Sprite: [
        [["event_whenbackdropswitchesto", { BACKDROP: "two" }], change("switched")],
        [flag, stop, ["looks_switchbackdroptoandwait", { BACKDROP: "two" }], set("seen", get("switched"))],
      ],
    });
    vm.greenFlag();
    vm.runtime._step();
    // No frames run in between, so these steps alone must start the backdrop script, run it and
    // let the waiting script go on. Had that one not waited, "seen" would be 0.
    for (let i = 0; i < 8; i++) pauseControl.singleStep();
    expect(read("seen")).toBe("1");
  });

  test("waits, glides, bubbles, questions and the timer stand still", async () => {
    const { vm, read, frames } = await open({
      Waits: [[flag, wait(1), change("waited")]],
      Glides: [[flag, ["motion_glidesecstoxy", { SECS: 1, X: 100, Y: 0 }]]],
      Speaks: [[flag, ["looks_sayforsecs", { MESSAGE: "hello", SECS: 1 }], change("said")]],
      Asks: [[flag, ["sensing_askandwait", { QUESTION: "why?" }], change("answered")]],
    });
    const { runtime } = vm;
    const speaker = runtime.getSpriteTargetByName("Speaks")!;
    const state = () => [
      read("waited"),
      read("said"),
      Math.round(runtime.getSpriteTargetByName("Glides")!.x),
      runtime.bubbles.get(speaker)?.text,
      runtime.ioDevices.clock.projectTimer().toFixed(1),
    ];
    vm.greenFlag();
    await frames(15);
    const before = state();
    vm.setPaused(true);
    // The answer arrives during the pause. Its script must neither go on now nor lose it:
    // "answered" stays 0 until the pause ends, then becomes 1.
    runtime.emit("ANSWER", "so");
    // At about thirty frames a second this is more than six seconds, enough to end each one-second
    // wait if time went on.
    await frames(200);
    expect([...state(), read("answered")]).toEqual([...before, "0"]);
    vm.setPaused(false);
    await frames(10);
    expect([...state().slice(0, 2), read("answered")]).toEqual(["0", "0", "1"]);
    expect(runtime.bubbles.get(speaker)?.text).toBe("hello");
    await frames(10);
    // Only unpaused frames count: 15 + 10 + 10 = 35, or about 1.17 seconds, shown as 1.2. After 25
    // of them the waits were still open.
    expect(state()).toEqual(["1", "1", 100, undefined, "1.2"]);
  });

  test("a second breakpoint in the interrupted frame keeps its own pause, and the green flag starts all anew", async () => {
    const { vm, read, marked, frames } = await open({
      Last: [[flag, change("last"), stop, change("last"), forever(wait(0))]],
      First: [[flag, change("first"), stop, change("first"), forever(wait(0))]],
    });
    const state = () => [vm.isPaused(), marked(), read("first"), read("last")];
    vm.greenFlag();
    await frames(2);
    expect(state()).toEqual([true, "First call", "1", "0"]);
    vm.setPaused(false);
    // No frame has run since. Unpausing itself finishes the interrupted round: First goes on to 2,
    // then Last has its turn and pauses again at its own breakpoint.
    expect(state()).toEqual([true, "Last call", "2", "1"]);
    vm.greenFlag();
    // The interrupted round is dropped here, not finished; otherwise "last" would already be 2.
    expect(state()).toEqual([false, "nobody", "2", "1"]);
    await frames(1);
    expect(state()).toEqual([true, "First call", "3", "1"]);
    // The thread is not taken for running any more.
    vm.greenFlag();
    vm.setPaused(true);
    expect(marked()).toBe("nobody");
  });

  test("the next project begins without the pause, the time and the answer of this one", async () => {
    const { vm, frames } = await open({ Asks: [[flag, ["sensing_askandwait", { QUESTION: "why?" }], stop]] });
    const { ioDevices, questions } = vm.runtime;
    const state = () => [vm.isPaused(), questions.answer, ioDevices.clock.projectTimer().toFixed(1)];
    vm.greenFlag();
    // The breakpoint comes after the question, so the pause begins only once the answer is in,
    // about one second after the start.
    await frames(28);
    vm.runtime.emit("ANSWER", "so");
    await frames(2);
    expect(state()).toEqual([true, "so", "1.0"]);
    await vm.loadProject(buildProject({ Next: {} }));
    expect(state()).toEqual([false, "", "0.0"]);
  });

  test("only what is clicked runs meanwhile, with the scripts that it starts", async () => {
    const { vm, read, frames } = await open({
      Sprite: [
        [["event_whenkeypressed", { KEY_OPTION: "any" }], change("key")],
        [["event_whengreaterthan", { WHENGREATERTHANMENU: "TIMER", VALUE: 0.5 }], change("late")],
        [["event_whenbroadcastreceived", { BROADCAST_OPTION: "go" }], change("received")],
        [["event_broadcastandwait", { BROADCAST_INPUT: "go" }], change("clicked")],
        [flag, forever(change("running"))],
      ],
    });
    const { blocks } = vm.runtime.getSpriteTargetByName("Sprite")!;
    vm.greenFlag();
    await frames(1);
    vm.setPaused(true);
    const before = read("running");
    vm.postIOData("keyboard", { key: "a", isDown: true });
    // The fourth stack has no hat and starts by the click. It is not among the frozen threads, as
    // it begins after the pause, and its broadcast may start a receiver even now.
    vm.blockListener({ type: "ui", element: "stackClick", blockId: blocks.getScripts()[3]! });
    // Longer than the half second that the timer hat waits for, so "late" would count if the timer
    // ran on.
    await frames(40);
    const names = ["key", "late", "received", "clicked", "running"];
    expect(names.map((name) => read(name))).toEqual(["0", "0", "1", "1", before]);
  });

  test("what stands still does not run once more when it is stopped", async () => {
    const { vm, frames } = await open({ One: [[flag, forever(wait(0))]], Two: [[flag, forever(wait(0))]] });
    const events: string[] = [];
    for (const name of ["PROJECT_RUN_START", "PROJECT_RUN_STOP"] as const) vm.on(name, () => events.push(name));
    vm.greenFlag();
    await frames(2);
    vm.setPaused(true);
    await frames(2);
    vm.runtime.stopForTarget(vm.runtime.getSpriteTargetByName("One")!);
    await frames(2);
    vm.stopAll();
    await frames(2);
    // A second start and stop would appear here if stopping frozen scripts made the project count
    // as running again.
    expect(events).toEqual(["PROJECT_RUN_START", "PROJECT_RUN_STOP"]);
  });
});
