/*
 * Builds small projects from lists of blocks, opens them and looks at what their scripts leave
 * behind in variables, in the list "log" and in the runtime's own lists. Time moves by calls of
 * run.step, except where a test starts the machine or steps the frame loop itself. A flag, a key
 * or a click only gets a script going; its effects are read after a step. The order of entries in
 * "log" shows which script came first, and variables read back as strings.
 */
import { describe, expect, test, vi } from "vitest";
import { Keyboard } from "../io/keyboard.ts";
import {
  type Block,
  buildProject,
  call,
  change,
  define,
  forever,
  get,
  type Stack,
  set,
  wait,
} from "../testing/build.ts";
import { openProject } from "../testing/run.ts";
import { STATUS_PROMISE_WAIT, STATUS_RUNNING } from "./status.ts";

const flag: Block = ["event_whenflagclicked"];
const add = (item: Block | string): Block => ["data_addtolist", { LIST: "log", ITEM: item }];

/**
 * Each argument becomes one script of the same sprite, so the scripts share its variables and the
 * list.
 */
const openScripts = (...scripts: Stack[]) => openProject(buildProject({ Sprite: { scripts } }));
const spriteOf = (run: Awaited<ReturnType<typeof openScripts>>) => run.vm.runtime.getSpriteTargetByName("Sprite")!;

describe("frames", () => {
  test("a loop that shows something runs one round per frame, others run many", async () => {
    const run = await openScripts(
      [flag, forever(change("seen"), ["motion_movesteps", { STEPS: 1 }])],
      [["event_whenbroadcastreceived", { BROADCAST_OPTION: "count" }], forever(change("n"))],
    );
    run.vm.greenFlag();
    for (let i = 0; i < 3; i++) await run.step();
    expect(run.read("seen")).toBe("3");
    // The moving loop has to go first, or its redraws would go on cutting the frames short for the
    // loop that is counted next.
    run.vm.stopAll();
    // The hat's field says "count", while the value to match is given here in capitals.
    run.vm.runtime.startHats("event_whenbroadcastreceived", { BROADCAST_OPTION: "COUNT" });
    // How many is up to the machine, which may be busy.
    for (let i = 0; i < 10; i++) await run.step();
    expect(Number(run.read("n"))).toBeGreaterThan(50);
  });

  test("without screen refresh a loop ends within the frame, or when the warp timer says so", async () => {
    const run = await openScripts(
      [flag, call("all"), set("done", 1)],
      [
        define("all", [], { warp: true }),
        ["control_repeat", { TIMES: 1000, SUBSTACK: [change("n"), ["looks_nextcostume"]] }],
      ],
    );
    run.vm.greenFlag();
    await run.step();
    expect([run.read("n"), run.read("done")]).toEqual(["1000", "1"]);
    run.vm.setCompilerOptions({ warpTimer: true });
    let time = 0;
    // Every look at the clock takes one millisecond, so the warp timer runs out after a number of
    // looks and not by the speed of the machine.
    run.vm.runtime.now = () => time++;
    run.vm.greenFlag();
    await run.step();
    // The flag does not reset n, which still holds the 1000 of the first run. What is above that
    // are the rounds of one step; some 500 of them, not 1000, show that time has ended the frame
    // and not the loop.
    const first = Number(run.read("n")) - 1000;
    expect(first).toBeGreaterThan(400);
    expect(first).toBeLessThan(600);
  });

  test("events tell when scripts run, also those that end at once, and pass on to the editor's side", async () => {
    const run = await openScripts([flag, set("a", 1)]);
    const events: string[] = [];
    for (const name of ["PROJECT_STOP_ALL", "PROJECT_START", "PROJECT_RUN_START", "PROJECT_RUN_STOP"] as const) {
      run.vm.on(name, () => events.push(name));
    }
    run.vm.greenFlag();
    await run.step();
    await run.step();
    // The green flag stops everything before it starts the scripts, hence the order. The script is
    // over within its first step and is still reported both as begun and as ended.
    expect(events).toEqual(["PROJECT_STOP_ALL", "PROJECT_START", "PROJECT_RUN_START", "PROJECT_RUN_STOP"]);
  });

  test("a running machine steps by itself, at any rate, until it quits", async () => {
    const run = await openScripts([flag, forever(change("n"), wait(0))]);
    const { runtime } = run.vm;
    // One rate for each way in which FrameLoop can run: 0 follows display frames, 100 uses an
    // interval, and 1000 is above FASTEST_INTERVAL and takes turns with the page's events.
    for (const rate of [0, 100, 1000]) {
      run.vm.setFramerate(rate);
      run.vm.start();
      run.vm.greenFlag();
      const before = Number(run.read("n"));
      // Real time passes here, so the test waits for four more rounds instead of a fixed time; a
      // busy machine has 20 seconds for them.
      await vi.waitFor(() => expect(Number(run.read("n"))).toBeGreaterThan(before + 3), 20_000);
      run.vm.quit();
      expect([runtime._steppingInterval, runtime.threads]).toEqual([null, []]);
    }
  });
});

describe("threads", () => {
  test("a block that fails ends only its own script", async () => {
    const run = await openScripts([flag, ["test_fail"], set("a", 1)], [flag, set("b", 1)]);
    run.vm.runtime._primitives.test_fail = () => {
      throw new Error("no");
    };
    run.vm.greenFlag();
    await run.step();
    // The failing block comes before the change of a, which therefore stays 0. The other script is
    // not touched, and the error is collected instead of thrown at the caller of step.
    expect([run.read("a"), run.read("b"), run.errors]).toEqual(["0", "1", [new Error("no")]]);
  });

  test("promises hold up a script, and its values are still there afterwards", async () => {
    // The join reads n before it waits for the second value, so the first one has to outlive the
    // wait, although n changes meanwhile.
    const sum: Block = ["operator_join", { STRING1: get("n"), STRING2: ["test_later", { A: get("n") }] }];
    const script: Stack = [["event_whenbroadcastreceived", { BROADCAST_OPTION: "go" }], add(sum)];
    const run = await openScripts(script);
    const waiting: (() => void)[] = [];
    run.vm.runtime._primitives.test_later = (args) =>
      new Promise((resolve, reject) =>
        waiting.push(() => (args.A === 3 ? reject(new Error("late")) : resolve(`/${args.A}`))),
      );
    const sprite = spriteOf(run);
    // Every call makes a further thread of the same script, so that three runs of it wait side by
    // side, each with its own n.
    const start = () => run.vm.runtime._pushThread(sprite.blocks._scripts[0]!, sprite);
    for (const value of [1, 2, 3]) {
      run.vm.setVariableValue(null, "variable n", value);
      start();
      await run.step();
    }
    // Settled from the last to the first, so the runs end in the opposite order to their start.
    // The third is rejected and its join gets nothing for the second value: "3". The others give
    // "2/2" and "1/1", though n is 3 by then; a value read again after the wait would have given
    // "3/2" and "3/1".
    for (const settle of waiting.reverse()) {
      settle();
      await run.step();
    }
    await run.step();
    expect(run.read("log")).toEqual(["3", "2/2", "1/1"]);
  });

  test("a thread whose status is set to waiting stands until it is set back", async () => {
    const run = await openScripts([flag, change("n"), ["test_break"], change("n"), wait(0.1), change("n")]);
    // The block gives back no promise, so nothing but the status, which it sets on its own thread,
    // holds the script up.
    run.vm.runtime._primitives.test_break = (_args, { thread }) => {
      thread.status = STATUS_PROMISE_WAIT;
    };
    run.vm.greenFlag();
    for (let i = 0; i < 3; i++) await run.step();
    expect(run.read("n")).toBe("1");
    // A waiting thread stays in the runtime's list, where it can be found and set going again.
    const [thread] = run.vm.runtime.threads;
    thread!.status = STATUS_RUNNING;
    await run.step();
    expect(run.read("n")).toBe("2");
    // As a pause does: the wait goes on by the time that the thread stood still.
    thread!.peekStackFrame()!.executionContext!.timer!.startTime += 1000;
    // The wait was to last 0.1 seconds, but its start now lies 1000 later on the clock, so twenty
    // steps must not bring it to an end.
    for (let i = 0; i < 20; i++) await run.step();
    expect(run.read("n")).toBe("2");
  });

  test("clicks start a script, stop it, and show what a reporter gives", async () => {
    const run = await openScripts([
      ["event_whengreaterthan", { WHENGREATERTHANMENU: "TIMER", VALUE: 1e9 }],
      forever(change("n"), wait(0)),
    ]);
    const { runtime } = run.vm;
    const reports = vi.fn();
    const glows = vi.fn();
    run.vm.on("VISUAL_REPORT", reports);
    run.vm.on("SCRIPT_GLOW_ON", glows);
    const [top] = spriteOf(run).blocks._scripts;
    const click = (blockId: string) => run.vm.blockListener({ type: "ui", element: "stackClick", blockId });
    click(top!);
    await run.step();
    expect([run.read("n"), runtime.threads.length]).toEqual(["1", 1]);
    expect(glows).toHaveBeenCalledWith({ id: top });
    // A click on a script that runs stops it. It does not get another round either: n is still 1
    // when the reporter shows it below.
    click(top!);
    await run.step();
    expect(runtime.threads).toEqual([]);
    run.vm.blockListener({
      type: "create",
      xml: '<block type="data_variable" id="r"><field name="VARIABLE" id="variable n">n</field></block>',
    });
    click("r");
    await run.step();
    expect(reports).toHaveBeenCalledWith({ id: "r", value: 1 });
    // The click starts the script once more, and its top block is deleted before a step could run
    // it; no thread may be left for a block that is gone.
    click(top!);
    run.vm.blockListener({ type: "delete", blockId: top! });
    await run.step();
    expect(runtime.threads).toEqual([]);
  });
});

test("edge-activated hats fire once each time their condition becomes true", async () => {
  const run = await openScripts([["event_whengreaterthan", { WHENGREATERTHANMENU: "TIMER", VALUE: 0.1 }], add("rang")]);
  for (let i = 0; i < 10; i++) await run.step();
  // The timer had passed 0.1 and the condition stayed true, which gave a single entry. At zero the
  // condition is false again, so it can become true a second time; without the reset the log would
  // end at one.
  run.vm.runtime.ioDevices.clock.resetProjectTimer();
  for (let i = 0; i < 10; i++) await run.step();
  expect(run.read("log")).toEqual(["rang", "rang"]);
});

test("scripts that start each other go on side by side, and leave the page its turn", async () => {
  const pass = (from: string, to: string): Stack => [
    ["event_whenbroadcastreceived", { BROADCAST_OPTION: from }],
    change("n"),
    ["event_broadcast", { BROADCAST_INPUT: to }],
  ];
  const run = await openScripts(
    [flag, ["event_broadcast", { BROADCAST_INPUT: "tick" }]],
    pass("tick", "tock"),
    pass("tock", "tick"),
  );
  run.vm.greenFlag();
  for (let i = 0; i < 5; i++) {
    await run.step();
    // Each script ends right after it has started the other one, so finished threads must leave
    // the list or it would grow with every pass.
    expect(run.vm.runtime.threads.length).toBeLessThan(3);
  }
  // More than five changes in five steps: a script started by another one can run within the same
  // step and need not wait for the next.
  expect(Number(run.read("n"))).toBeGreaterThan(5);
});

test("clones stop at the limit and make room when they go", async () => {
  const clone: Block = ["control_create_clone_of", { CLONE_OPTION: "_myself_" }];
  const run = await openScripts([flag, ["control_repeat", { TIMES: 9, SUBSTACK: [clone] }]]);
  run.vm.setRuntimeOptions({ maxClones: 4 });
  const { runtime } = run.vm;
  run.vm.greenFlag();
  for (let i = 0; i < 12; i++) await run.step();
  // Nine clones are asked for and the limit lets four through. With the stage and the sprite
  // itself that makes six targets.
  expect([runtime._cloneCounter, runtime.targets.length]).toEqual([4, 6]);
  // However many there are, none is looked for among the others.
  const left: number[] = [];
  // Both lengths are noted at every removal. They read 2 and 1 from the first one on, so all four
  // clones have left both lists before anybody is told.
  runtime.on("targetWasRemoved", () => left.push(runtime.targets.length, runtime.drawOrder.length));
  run.vm.stopAll();
  expect(left).toEqual([2, 1, 2, 1, 2, 1, 2, 1]);
  expect([runtime._cloneCounter, runtime.targets.length, runtime.clonesAvailable()]).toEqual([0, 2, true]);
});

test("without a limit, clones that clone themselves leave the page its turn, while a sprite makes all that it wants", async () => {
  const clone: Block = ["control_create_clone_of", { CLONE_OPTION: "_myself_" }];
  const run = await openScripts(
    [["control_start_as_clone"], forever(clone)],
    [flag, clone],
    [["event_whenbroadcastreceived", { BROADCAST_OPTION: "all" }], call("all")],
    [define("all", [], { warp: true }), ["control_repeat", { TIMES: 3000, SUBSTACK: [clone] }]],
  );
  const { runtime } = run.vm;
  run.vm.setRuntimeOptions({ maxClones: Number.POSITIVE_INFINITY });
  // A fault must not keep the test from ending.
  runtime.on("targetWasCreated", () => {
    if (runtime._cloneCounter > 10_000) run.vm.setRuntimeOptions({ maxClones: 0 });
  });
  // Each look at the clock takes a millisecond.
  let time = 0;
  // FrameLoop measures its steps with performance.now, so this clock, and not runtime.now, decides
  // when isLate becomes true: after more than 250 looks in one step.
  const clock = vi.spyOn(performance, "now").mockImplementation(() => time++);
  const grow = () => {
    const before = runtime._cloneCounter;
    runtime.frameLoop.step();
    return runtime._cloneCounter - before;
  };
  try {
    run.vm.greenFlag();
    // Unchecked doubling from one clone would add about 2000 in the last of 13 steps. A largest
    // growth between 100 and 600 shows that the clones are held back, but not stopped.
    const growth = Array.from({ length: 13 }, grow);
    expect(Math.max(...growth)).toBeGreaterThan(100);
    expect(Math.max(...growth)).toBeLessThan(600);
    run.vm.stopAll();
    // A step with nothing to run. FrameLoop remembers how long the last frame took, and the long
    // ones from before would still count as late in the step that follows.
    grow();
    runtime.startHats("event_whenbroadcastreceived", { BROADCAST_OPTION: "ALL" });
    // The warped script makes its 3000 clones in a single step, far beyond what the clones were
    // allowed above.
    expect(grow()).toBeGreaterThanOrEqual(3000);
  } finally {
    // The spy replaces a global function, so it has to go even when an expectation fails.
    clock.mockRestore();
  }
});

test("questions are asked one after another, and go when their script stops", async () => {
  const ask = (text: string): Stack => [flag, ["sensing_askandwait", { QUESTION: text }], add(["sensing_answer"])];
  const run = await openScripts(ask("a?"), ask("b?"), ask("c?"));
  const questions: unknown[] = [];
  run.vm.on("QUESTION", (text) => questions.push(text));
  run.vm.greenFlag();
  await run.step();
  run.vm.runtime.emit("ANSWER", "1");
  await run.step();
  await run.step();
  const { runtime } = run.vm;
  expect([run.read("log"), runtime.currentQuestion]).toEqual([["1"], "b?"]);
  runtime.questions.draft = "half an ans";
  // The first script has its answer and has ended, so the first thread is now the one that asks
  // "b?".
  runtime.stopThread(runtime.threads[0]!);
  await run.step();
  // The next question moves up, and what was typed for the stopped one must not turn up as its
  // answer.
  expect([runtime.currentQuestion, runtime.questions.draft]).toEqual(["c?", ""]);
  run.vm.stopAll();
  // Null tells that no question is left. It comes once, at the end, and not between two questions.
  expect(questions).toEqual(["a?", "b?", "c?", null]);
});

test("keys and clicks start scripts", async () => {
  const pressed: Block = ["sensing_keypressed", { KEY_OPTION: "up arrow" }];
  const run = await openScripts(
    [["event_whenkeypressed", { KEY_OPTION: "a" }], add("a"), add(pressed)],
    [["event_whenkeypressed", { KEY_OPTION: "any" }], add("any")],
    [["event_whenkeypressed", { KEY_OPTION: "down arrow" }], add("down")],
  );
  run.vm.postIOData("keyboard", { key: "ArrowUp", isDown: true });
  run.vm.postIOData("keyboard", { key: "A", isDown: true });
  await run.step();
  run.vm.postIOData("mouse", { x: 10, y: 90, canvasWidth: 100, canvasHeight: 100 });
  // Both keys come before the step, so the "any" script logs only once. The up arrow is still held
  // when the script of "a" asks for it, hence "true".
  expect(run.read("log")).toEqual(["any", "a", "true"]);
  run.vm.postIOData("mouseWheel", { deltaX: 0, deltaY: 3 });
  await run.step();
  expect(run.read("log").at(-1)).toBe("down");
  // The stage is 480 by 360 with its origin in the middle, and y grows upwards: (10/100 - 0.5) *
  // 480 = -192 and (0.5 - 90/100) * 360 = -144.
  expect([run.vm.runtime.ioDevices.mouse.getX(), run.vm.runtime.ioDevices.mouse.getY()]).toEqual([-192, -144]);
});

test("a script hears the key that its hat was given just before, though that edit is still on its way", async () => {
  const run = await openScripts([["event_whenkeypressed", { KEY_OPTION: "a" }], add("heard")]);
  const { blocks } = spriteOf(run);
  const [id] = blocks.getScripts();
  // Plays the editor that still holds back an edit: the hat says "a" until flush writes "b" into
  // it. The runtime has to call this before it compares the key with the hats, or nothing would be
  // heard.
  const flush = () => blocks.changeBlock({ id: id!, element: "field", name: "KEY_OPTION", value: "b" });
  run.vm.runtime.attachBlocks({ Events: { flush } });
  run.vm.postIOData("keyboard", { key: "b", isDown: true });
  await run.step();
  expect(run.read("log")).toEqual(["heard"]);
});

test("on a keyboard for another script a key is also the Latin letter that menus offer", async () => {
  const heard = (key: string) => [["event_whenkeypressed", { KEY_OPTION: key }], add(key)] as Stack;
  const run = await openScripts(heard("a"), heard("ش"), heard("any"), heard("1"));
  const { keyboard } = run.vm.runtime.ioDevices;
  // Code 65 is the key that bears A on a Latin keyboard. The letter typed comes first in the log,
  // then the Latin one, then "any".
  run.vm.postIOData("keyboard", { key: "ش", keyCode: 65, isDown: true });
  await run.step();
  expect(run.read("log")).toEqual(["ش", "a", "any"]);
  expect(["a", "ش", "s"].map((key) => keyboard.getKeyIsDown(key))).toEqual([true, true, false]);
  // The user may have changed to another keyboard meanwhile.
  run.vm.postIOData("keyboard", { key: "a", keyCode: 65, isDown: false });
  // Code 50 is the key of the digit 2, which gives é on some keyboards. Only é counts as down: a
  // Latin letter gets no second name.
  run.vm.postIOData("keyboard", { key: "é", keyCode: 50, isDown: true });
  expect(["a", "ش", "é", "2"].map((key) => keyboard.getKeyIsDown(key))).toEqual([false, false, true, false]);
});

test("a key comes up by another name than it went down, and unknown keys are none", () => {
  const keyboard = new Keyboard(() => {});
  keyboard.postData({ key: "1", keyCode: 49, isDown: true });
  // The code of F1 is 112, which is also the character code of "p". Taken for a character, it
  // would press a letter that nobody touched.
  keyboard.postData({ key: "F1", keyCode: 112, isDown: true });
  expect(["1", "p"].map((key) => keyboard.getKeyIsDown(key))).toEqual([true, false]);
  // With Shift held, the key of "1" comes up as "!". The same code 49 releases it, and "any" shows
  // that F1 was not kept as a pressed key either.
  keyboard.postData({ key: "!", keyCode: 49, isDown: false });
  expect(keyboard.getKeyIsDown("any")).toBe(false);
  keyboard.postData({ key: "z", keyCode: 90, isDown: true });
  // On a Mac, browsers do not report the release of a key while Meta is held, so when Meta comes
  // up z must be let go too, or it would stay down.
  keyboard.postData({ key: "Meta", keyCode: 91, isDown: false });
  expect(keyboard.getKeyIsDown("z")).toBe(false);
});
