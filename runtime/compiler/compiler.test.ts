/*
 * Builds small projects from block descriptions, runs them through the compiler and compares what
 * they leave in variables, lists, speech and errors with fixed values or with a run that is not
 * compiled. A script is a plain array that buildProject places in a project. With openProject a
 * test can still change the machine before anything starts, while runProject goes straight through
 * to the end. Where time matters, runtime.now is replaced by a counter, so that the outcome does
 * not hang on the speed of the machine. The limits object and Math.random are shared by the whole
 * module, so tests that change them must put them back.
 */
import { describe, expect, test, vi } from "vitest";
import type { BlockFunction } from "../engine/plan.ts";
import { STATUS_PROMISE_WAIT, STATUS_RUNNING } from "../engine/status.ts";
import type { Thread } from "../engine/thread.ts";
import {
  type Block,
  buildProject,
  call,
  change,
  define,
  get,
  parameter,
  repeat,
  type Stack,
  set,
  type Value,
} from "../testing/build.ts";
import { randomSprite, seededRandom } from "../testing/random-scripts.ts";
import { openProject, type Run, runProject, runToEnd, valuesOf } from "../testing/run.ts";
import { reporterCases, scriptCases } from "../testing/script-cases.ts";
import { VirtualMachine } from "../vm.ts";
import { limits } from "./interruptible-writer.ts";
import { scopedEval } from "./scoped-eval.ts";

const flag: Block = ["event_whenflagclicked"];
/**
 * Items land in the list in the order in which the blocks really run, so comparing the whole list
 * checks the order as well as the values.
 */
const add = (item: Value): Block => ["data_addtolist", { LIST: "log", ITEM: item }];

const messages = (run: Run): string[] => run.errors.map((error) => (error as Error).message);
const spriteOf = ({ vm }: Run) => vm.runtime.getSpriteTargetByName("Sprite")!;

describe("compiled scripts do the same as interpreted ones", () => {
  const projectOf = ({ script, more = [], sprites = {}, lists }: (typeof scriptCases)[number]) => {
    const Sprite = { scripts: [[flag, ...script], ...more], variables: { own: 7 }, lists };
    // As a text, so that no run leaves traces in the next.
    return JSON.stringify(buildProject({ Sprite, ...sprites }));
  };
  // Only the names listed in the case are read back, so a variable that a case does not mention
  // can differ without failing it.
  const expectValues = (run: Run, { expected, said }: (typeof scriptCases)[number]) => {
    expect(Object.fromEntries(Object.keys(expected).map((name) => [name, run.read(name, "Sprite")]))).toEqual(expected);
    if (said) expect(run.said).toEqual(said);
  };

  // A case with notCompiled must report exactly those messages and still reach its values, so a
  // script that the compiler turns down has to run all the same.
  test.each(scriptCases)("$name", async (scriptCase) => {
    const run = await runProject(projectOf(scriptCase), { compiled: true });
    expect(messages(run)).toEqual(scriptCase.notCompiled ?? []);
    expectValues(run, scriptCase);
  });

  test.each(scriptCases.filter(({ notCompiled }) => !notCompiled))("compiled beforehand: $name", async (scriptCase) => {
    const machine = new VirtualMachine();
    const data = await machine.compileProjectFromJSON(projectOf(scriptCase));
    // Going through JSON drops functions, so the data works afterwards only if each script in it
    // is a text.
    const packed = JSON.parse(JSON.stringify(data));
    const run = await openProject({ targets: packed.targets, meta: packed.meta });
    // With no blocks left in the sprite, the values checked below can only come from the installed
    // scripts.
    expect(Object.keys(spriteOf(run).blocks._blocks)).toEqual([]);
    run.vm.runtime.installCompiledProjectData(packed);
    await runToEnd(run);
    expect(run.errors).toEqual([]);
    expectValues(run, scriptCase);
  });

  // The first machine knows the extension and compiles the call of its block. The second starts
  // the loop without it, loads it between two steps, and must find the block in the next round,
  // without a new start of the script.
  test("compiled beforehand, a running script takes up the blocks of an extension that arrives late", async () => {
    const script: Stack = [flag, ["control_forever", { SUBSTACK: [set("own", ["pump_level"])] }]];
    const code = `Zorbel.extensions.register({
      getInfo: () => ({ id: "pump", blocks: [{ opcode: "level", blockType: "reporter", text: "level" }] }),
      level: () => 7,
    });`;
    const url = `data:application/javascript,${encodeURIComponent(code)}`;
    const machine = new VirtualMachine();
    machine.securityManager.getSandboxMode = () => "unsandboxed";
    await machine.extensionManager.loadExtensionURL(url);
    const data = await machine.compileProjectFromJSON(buildProject({ Sprite: { scripts: [script] } }));
    const run = await openProject({ targets: data.targets, meta: data.meta });
    run.vm.runtime.installCompiledProjectData(data);
    // The loop never ends, so the test steps by hand: once before the extension is there and once
    // after.
    run.vm.greenFlag();
    await run.step();
    run.vm.securityManager.getSandboxMode = () => "unsandboxed";
    await run.vm.extensionManager.loadExtensionURL(url);
    await run.step();
    expect(run.read("own", "Sprite")).toBe("7");
  });

  test("compiled beforehand, scripts keep the custom blocks that ran as soon as the project was there", async () => {
    const scripts: Stack[] = [
      [define("grow"), change("own")],
      [flag, call("grow")],
    ];
    const machine = new VirtualMachine();
    // Starting the hats on the compiling machine makes functions of the custom block before the
    // project is written out. Had the cache kept them, they would vanish from the JSON below and
    // the call would find nothing; own shows 8, one more than its 7, only if the block came
    // through as a text.
    machine.runtime.once("PROJECT_LOADED", () => machine.runtime.startHats("event_whenflagclicked"));
    const data = await machine.compileProjectFromJSON(buildProject({ Sprite: { scripts, variables: { own: 7 } } }));
    const packed = JSON.parse(JSON.stringify(data));
    const run = await openProject({ targets: packed.targets, meta: packed.meta });
    run.vm.runtime.installCompiledProjectData(packed);
    await runToEnd(run);
    expect(run.read("own", "Sprite")).toBe("8");
  });

  test("reporters, with values that show only when the script runs", async () => {
    const values: Record<string, unknown> = { own: 7 };
    // Moves a value into a variable of its own, so that the optimizer meets a read where the case
    // had a constant. Nested blocks are searched for values in turn. As own is there already, the
    // first name is "value 1".
    const hide = (value: Value): Value => {
      if (Array.isArray(value)) return hideIn(value);
      values[`value ${Object.keys(values).length}`] = value;
      // The newest name is the last key, because keys that do not look like whole numbers keep the
      // order in which they were added.
      return get(Object.keys(values).at(-1)!);
    };
    const hideIn = ([opcode, slots = {}]: Block): Block => {
      // Other blocks keep their slots as they are, since a slot may hold a name, such as that of a
      // list, which a variable could not replace. OPERATOR below is left alone for the same
      // reason.
      if (!opcode.startsWith("operator_")) return [opcode, slots];
      return [
        opcode,
        Object.fromEntries(
          Object.entries(slots).map(([name, value]) => [name, name === "OPERATOR" ? value : hide(value as Value)]),
        ),
      ];
    };
    const known = reporterCases.filter(([[opcode]]) => opcode !== "no_such_block");
    // Building the script also fills values through hide, so this has to come before the project
    // takes them over.
    const script = known.map(([reporter], i) => set(`r${i}`, hideIn(reporter)));
    const project = buildProject({ Sprite: { scripts: [[flag, ...script]], variables: values } });
    const run = await runProject(project, { compiled: true });
    expect(run.errors).toEqual([]);
    // Each value is paired with its reporter, so a failure shows which block gave it.
    expect(known.map(([reporter], i) => [reporter, run.read(`r${i}`)])).toEqual(known);
  });

  // A copy, since the test below writes into the shared object itself.
  const usualLimits = { ...limits };
  test("random scripts, also where each look at the clock ends the turn", async () => {
    for (let seed = 1; seed <= 60; seed++) {
      const project = JSON.stringify(buildProject({ Sprite: randomSprite(seed) }));
      // The run without the compiled option is the yardstick for the three compiled ones of the
      // same seed.
      const expected = valuesOf(await runProject(project));
      for (const mode of ["without the warp timer", "with it", "always late"]) {
        const run = await openProject(project, { compiled: true });
        run.vm.setCompilerOptions({ warpTimer: mode !== "without the warp timer" });
        let time = 0;
        if (mode === "always late") {
          // Each look at the clock moves it by a whole second, so whatever checks how long it has
          // been running finds itself late at once. The limits of 1 are set before any script
          // starts.
          run.vm.runtime.now = () => (time += 1000);
          Object.assign(limits, { quickRounds: 1, outerRounds: 1, copies: 1, depth: 1 });
        }
        await runToEnd(run);
        // Put back before the checks, so that a failed check does not leave the tiny limits to the
        // tests that follow.
        Object.assign(limits, usualLimits);
        expect(run.errors).toEqual([]);
        expect(valuesOf(run), `seed ${seed}, ${mode}`).toBe(expected);
      }
    }
  });
});

test.each([true, false])(
  "a custom block that ends with a call of itself can go on forever, compiled: %s",
  async (compiled) => {
    // The variable n starts at 0 and grows by 1 in each call, so 160001 is the first value that is
    // greater and leads to the other mouth. That many calls can only work if a call in last place
    // does not pile up on the one before.
    const isOver: Block = ["operator_gt", { OPERAND1: get("n"), OPERAND2: 160_000 }];
    const mouths = { SUBSTACK: [call("end")], SUBSTACK2: [call("go on")] };
    // The block "end" returns a text, but "go on" calls it as a plain step and returns nothing
    // itself. So the join must receive an empty value and give "<", even if the last call has
    // taken the place of its caller. The wait makes the script give up its turn in between.
    const scripts: Stack[] = [
      [flag, set("given", ["operator_join", { STRING1: "<", STRING2: call("go on") }])],
      [define("go on"), change("n"), ["control_if_else", { CONDITION: isOver, ...mouths }]],
      [define("end"), ["control_wait", { DURATION: 0 }], ["procedures_return", { VALUE: "not for the caller" }]],
    ];
    const run = await runProject(buildProject({ Sprite: { scripts } }), { compiled });
    expect([run.read("n"), run.read("given"), run.errors]).toEqual(["160001", "<", []]);
  },
);

test.each([true, false])("a random place in a list is drawn once, compiled: %s", async (compiled) => {
  // The list has one item, so place 2 lies outside it and place 1 inside. Code that worked out the
  // index once to test the range and again to use it would draw twice and mix up the two.
  const INDEX: Block = ["operator_random", { FROM: 1, TO: 2 }];
  const scripts: Stack[] = [
    [flag, call("draw")],
    [
      define("draw", [], { warp: true }),
      repeat(2, add(["data_itemoflist", { LIST: "l", INDEX }])),
      repeat(2, ["data_replaceitemoflist", { LIST: "l", INDEX, ITEM: get("n") }], change("n")),
    ],
  ];
  const run = await openProject(buildProject({ Sprite: { scripts, lists: { l: ["x"] } } }), { compiled });
  let count = 0;
  // The draws alternate between 0.9 and 0, which give places 2 and 1. Reading logs "" and then
  // "x". Replacing at 2 changes nothing, n becomes 1, and replacing at 1 puts "1" in the list. One
  // extra draw anywhere would shift all later ones.
  const random = vi.spyOn(Math, "random").mockImplementation(() => (count++ % 2 ? 0 : 0.9));
  await runToEnd(run);
  random.mockRestore();
  expect([run.read("log"), run.read("l", "Sprite")]).toEqual([["", "x"], ["1"]]);
});

test("a long custom block can call itself thousands of times", async () => {
  const n = parameter("n");
  // Sixty loops, each counting in a variable named by its number, make the block long. As each
  // call runs each loop once, any of these variables also counts the calls.
  const loops = Array.from(
    { length: 60 },
    (_, i): Block => ["control_repeat", { TIMES: 1, SUBSTACK: [change(`${i}`)] }],
  );
  // The result of the inner call is still needed for the addition, so the calls truly nest and
  // cannot replace one another.
  const again = call("sum %s", ["operator_subtract", { NUM1: n, NUM2: 1 }]);
  const isOver: Block = ["operator_equals", { OPERAND1: n, OPERAND2: 0 }];
  const scripts: Stack[] = [
    [flag, set("result", call("sum %s", 3000))],
    [
      define("sum %s", ["n"], { warp: true }),
      ...loops,
      ["control_if", { CONDITION: isOver, SUBSTACK: [["procedures_return", { VALUE: 0 }]] }],
      ["procedures_return", { VALUE: ["operator_add", { NUM1: n, NUM2: again }] }],
    ],
  ];
  const run = await runProject(buildProject({ Sprite: { scripts } }), { compiled: true });
  // The sum from 1 to 3000 is 3000 × 3001 / 2 = 4501500. The variable "59" shows 3001 because the
  // call with 0, which ends the recursion, runs the loops too.
  expect([run.read("result"), run.read("59"), run.errors]).toEqual(["4501500", "3001", []]);
});

test("a script that holds up the frame sees what others do meanwhile", async () => {
  // The inner loop ends only when the second script sets this text, which it can do only if the
  // warp block lets go of its turn.
  const isStopped: Block = ["operator_equals", { OPERAND1: get("state"), OPERAND2: "stop" }];
  const scripts: Stack[] = [
    [flag, set("state", 0), call("spin"), set("done", get("n"))],
    [flag, ["control_wait", { DURATION: 0.1 }], set("n", "apple"), set("state", "stop")],
    [
      define("spin", [], { warp: true }),
      [
        "control_repeat",
        { TIMES: 2, SUBSTACK: [["control_repeat_until", { CONDITION: isStopped, SUBSTACK: [change("n")] }]] },
      ],
    ],
  ];
  const run = await openProject(buildProject({ Sprite: { scripts } }), { compiled: true });
  run.vm.setCompilerOptions({ warpTimer: true });
  let time = 0;
  // Each look at the clock costs 5 ms, so the spinning block gets late after a fixed number of
  // looks.
  run.vm.runtime.now = () => (time += 5);
  await runToEnd(run);
  // A loop that kept n to itself as a number would write its own count over "apple", or add 1 to
  // it and turn it into a number. After the pause it has to see the new state before it changes n
  // again, in both rounds of the outer repeat.
  expect([run.read("done"), run.errors]).toEqual(["apple", []]);
});

describe("with the warp timer, a custom block without screen refresh leaves others their turn", () => {
  const [depth, name] = [parameter("depth"), "go on %s"];
  // Each call passes on a depth greater by 1. For the calls that branch out this matters: two
  // calls at each level below 60 make a tree far too large to finish, though no single path is
  // deep.
  const deeper = call(name, ["operator_add", { NUM1: depth, NUM2: 1 }]);
  const isShallow: Block = ["operator_lt", { OPERAND1: depth, OPERAND2: 60 }];
  // Four ways to keep a block busy without end: a loop, a call of itself in last place, the same
  // with a wait before it, and calls that double at each level. Each needs its own way of stopping
  // in the middle and going on later.
  test.each<[string, Stack]>([
    ["that loops forever", [["control_forever", { SUBSTACK: [change("n")] }]]],
    ["that ends with a call of itself", [change("n"), deeper]],
    ["that also waits, for no time", [change("n"), ["control_wait", { DURATION: 0 }], deeper]],
    ["whose calls branch out", [change("n"), ["control_if", { CONDITION: isShallow, SUBSTACK: [deeper, deeper] }]]],
  ])("%s", async (_name, body) => {
    // The second script copies n once its wait is over. A value above 0 in seen therefore proves
    // both that the block had been running and that another script got its turn meanwhile.
    const scripts: Stack[] = [
      [flag, call(name, 0)],
      [flag, ["control_wait", { DURATION: 0.1 }], set("seen", get("n"))],
      [define(name, ["depth"], { warp: true }), ...body],
    ];
    const run = await openProject(buildProject({ Sprite: { scripts } }), { compiled: true });
    run.vm.setCompilerOptions({ warpTimer: true });
    let time = 0;
    run.vm.runtime.now = () => (time += 5);
    run.vm.greenFlag();
    for (let i = 0; i < 5; i++) await run.step();
    // Exactly one thread must be left: the endless one. None would mean that the block had been
    // broken off, and two that the waiting script never finished.
    expect([Number(run.read("seen")) > 0, run.vm.runtime.threads.length, run.errors]).toEqual([true, 1, []]);
  });

  test.each([true, false])("and the page its own, however many there are, compiled: %s", async (compiled) => {
    const names = ["a", "b", "c", "d", "e"];
    // Five endless blocks compete. If each took its full time in one frame, their shares would add
    // up, so what is measured further down is the length of the whole step.
    const scripts = names.flatMap((name): Stack[] => [
      [flag, call(name)],
      [define(name, [], { warp: true }), ["control_forever", { SUBSTACK: [change(name)] }]],
    ]);
    const others: Stack = [flag, ["control_forever", { SUBSTACK: [change("n"), ["control_wait", { DURATION: 0 }]] }]];
    const project = buildProject({ Sprite: { scripts: [...scripts, others] } });
    const run = await openProject(project, { compiled });
    run.vm.setCompilerOptions({ warpTimer: true });
    let time = 0;
    run.vm.runtime.now = () => (time += 5);
    run.vm.greenFlag();
    let longest = 0;
    for (let i = 0; i < 20; i++) {
      const start = time;
      await run.step();
      // The clock moves only when somebody looks at it, so the difference is the simulated time
      // that one step has used, not real time.
      longest = Math.max(longest, time - start);
    }
    expect(longest).toBeLessThan(1000);
    // No script may be starved to keep the frames short: each of the five must have counted at
    // least once, and the loop that waits must have come round more than once.
    expect(names.filter((name) => run.read(name) === "0")).toEqual([]);
    expect(Number(run.read("n"))).toBeGreaterThan(1);
  });

  test("also where each of its rounds takes long", async () => {
    const found: Block = ["data_listcontainsitem", { LIST: "slow", ITEM: "x" }];
    const scripts: Stack[] = [
      [flag, call("search")],
      [define("search", [], { warp: true }), ["control_repeat", { TIMES: 200, SUBSTACK: [set("found", found)] }]],
    ];
    const run = await openProject(buildProject({ Sprite: { scripts } }), { compiled: true });
    run.vm.setCompilerOptions({ warpTimer: true });
    let time = 0;
    // Here a look at the clock costs nothing. Time passes only when the item below is turned into
    // text, so the cost lies in the rounds themselves.
    run.vm.runtime.now = () => time;
    // Each conversion takes 20 ms, so 200 rounds with one conversion each last 4000 ms. A loop
    // that ran a large fixed number of rounds before looking at the clock would go far past the
    // 700 ms allowed. The text is a number and never equals "x", so the search always goes through
    // the item.
    const item = { toString: () => String((time += 20)) };
    // The object is put into the list of the running machine, since a project as data could not
    // hold it.
    run.vm.runtime.getTargetForStage()!.lookupVariableByNameAndType("slow", "list")!.value = [item];
    run.vm.greenFlag();
    let longest = 0;
    while (run.vm.runtime.threads.length > 0) {
      const start = time;
      // Stepping the thread directly measures a single turn of it. The full step that follows lets
      // the rest of the machine go on and removes the thread in the end.
      run.vm.runtime.sequencer.stepThread(run.vm.runtime.threads[0]!);
      longest = Math.max(longest, time - start);
      await run.step();
    }
    expect(longest).toBeLessThan(700);
  });
});

test.each([false, true])("a script that fails in a loop keeps what it has done, warp timer: %s", async (warpTimer) => {
  // Joining the text with itself doubles it, so a hundred rounds would need 2 to the power of 101
  // characters, and the engine refuses long before that.
  const join: Block = ["operator_join", { STRING1: get("text"), STRING2: get("text") }];
  const scripts: Stack[] = [
    [flag, call("grow")],
    [
      define("grow", [], { warp: true }),
      set("text", "ab"),
      ["control_repeat", { TIMES: 100, SUBSTACK: [change("n"), set("text", join)] }],
    ],
  ];
  const project = JSON.stringify(buildProject({ Sprite: { scripts } }));
  const [expected, run] = [await runProject(project), await openProject(project, { compiled: true })];
  run.vm.setCompilerOptions({ warpTimer });
  await runToEnd(run);
  // In which round the text gets too long depends on the engine, so the count comes from the other
  // run. As n changes before the join, the round that fails is counted too; compiled code that
  // held n back until the end of the loop would lose it.
  expect([run.read("n"), messages(run)]).toEqual([expected.read("n"), messages(expected)]);
  expect(messages(run)).toHaveLength(1);
});

describe.each([false, true])("blocks of others, compiled: %s", (compiled) => {
  // The functions are put in place after the project is open but before a script starts, so both
  // ways of running find them.
  const open = async (primitives: Record<string, BlockFunction>, ...scripts: Stack[]) => {
    const run = await openProject(buildProject({ Sprite: { scripts } }), { compiled });
    Object.assign(run.vm.runtime._primitives, primitives);
    return run;
  };

  test("answer at once, later or never, and are called again when they yield", async () => {
    const seen: unknown[] = [];
    const primitives: Record<string, BlockFunction> = {
      test_later: ({ A }) => Promise.resolve(`later ${A}`),
      test_fails: () => Promise.reject(new Error("no")),
      test_nothing: () => undefined,
      test_third(args, util) {
        // A copy is stored because the next line changes the object. If that change reached the
        // next call, "changed" would turn up among the values seen.
        seen.push({ ...args });
        args.A = "changed";
        const frame = util.stackFrame as { calls?: number };
        // The frame outlasts a yield, which is how the function counts its calls. It yields on the
        // first two and its answer counts on the third, hence "3" in the log.
        frame.calls = (frame.calls ?? 0) + 1;
        if (frame.calls < 3) util.yield();
        return frame.calls;
      },
    };
    const join = (a: Value, b: Value): Block => ["operator_join", { STRING1: a, STRING2: b }];
    const run = await open(primitives, [
      flag,
      add(join(["test_later", { A: 1 }], ["test_later", { A: 2 }])),
      add(["test_fails"]),
      add(["test_nothing"]),
      add(["test_third", { A: "x" }]),
      add(["test_third", { A: "x" }]),
    ]);
    await runToEnd(run);
    expect(run.read("log")).toEqual(["later 1later 2", "", "", "3", "3"]);
    // Two blocks with three calls each make six entries. The second block also ends at 3, so it
    // must have started with a frame of its own.
    expect(seen).toEqual(Array(6).fill({ A: "x" }));
  });

  test("show nothing for a clicked block that has failed late or was set going by hand", async () => {
    const primitives: Record<string, BlockFunction> = {
      test_fails: () => Promise.reject(new Error("no")),
      // Freezes the thread without a promise and lets it go from a timer, so there is no answer
      // that could be shown.
      test_freeze(_args, { thread }) {
        thread.status = STATUS_PROMISE_WAIT;
        setTimeout(() => {
          thread.status = STATUS_RUNNING;
        });
      },
      test_tells: () => Promise.resolve("told"),
    };
    const run = await open(primitives, [["test_fails"]], [["test_freeze"]], [["test_tells"]]);
    const shown: unknown[] = [];
    run.vm.on("VISUAL_REPORT", ({ value }) => shown.push(value));
    const sprite = spriteOf(run);
    for (const id of sprite.blocks.getScripts()) run.vm.runtime._pushThread(id, sprite, { stackClick: true });
    // The rejection, the answer and the timer arrive in real time, so steps are repeated until no
    // thread is left.
    await vi.waitFor(async () => {
      await run.step();
      expect(run.vm.runtime.threads).toEqual([]);
    });
    expect(shown).toEqual(["told"]);
  });

  test("run the mouths that they ask for", async () => {
    const primitives: Record<string, BlockFunction> = {
      test_twice(_args, util) {
        const frame = util.stackFrame as { rounds?: number };
        frame.rounds = (frame.rounds ?? 0) + 1;
        // With true as its second argument the branch is a loop, and the block is called again
        // after the mouth has run. The third call starts nothing, which lets the script go on to
        // "end".
        if (frame.rounds <= 2) util.startBranch(1, true);
      },
      test_second: (_args, util) => util.startBranch(2),
    };
    // The first mouth holds "wrong", which would show up in the log if the number of the branch
    // were ignored.
    const second: Block = ["test_second", { SUBSTACK: [add("wrong")], SUBSTACK2: [add("second")] }];
    const run = await open(primitives, [flag, ["test_twice", { SUBSTACK: [add("round"), second] }], add("end")]);
    await runToEnd(run);
    expect(run.read("log")).toEqual(["round", "second", "round", "second", "end"]);
  });

  test("know apart from one another what they keep, and whether they hold a mouth or a value", async () => {
    const primitives: Record<string, BlockFunction> = {
      test_later(_args, util) {
        const frame = util.stackFrame as { calls?: number };
        frame.calls = (frame.calls ?? 0) + 1;
        if (frame.calls < 2) util.yield();
        return frame.calls;
      },
      test_twice(_args, util) {
        // This count must stay apart from the one that test_later keeps while it works out the
        // slot A, although both use the name calls.
        const frame = util.stackFrame as { calls?: number };
        frame.calls = (frame.calls ?? 0) + 1;
        if (frame.calls <= 2) util.startBranch(1, true);
      },
    };
    const both: Block = ["operator_join", { STRING1: ["test_later"], STRING2: ["test_later"] }];
    const run = await open(primitives, [
      flag,
      ["test_twice", { A: ["test_later"], SUBSTACK: [add(both)] }],
      add("end"),
    ]);
    run.vm.greenFlag();
    for (let i = 0; i < 20; i++) await run.step();
    // Each test_later yields once and answers 2, so a join gives "22". A frame shared by both
    // slots would give other numbers, and so would one kept from the first round of the mouth to
    // the second.
    expect(run.read("log")).toEqual(["22", "22", "end"]);
  });

  test("may freeze their script until somebody sets it going", async () => {
    let thread: Thread | undefined;
    const primitives: Record<string, BlockFunction> = {
      test_freeze(_args, util) {
        thread = util.thread;
        thread.status = STATUS_PROMISE_WAIT;
        // A thread that was set waiting by hand has no answer to go on with, so an empty text is
        // logged in place of this one.
        return "ignored";
      },
    };
    const run = await open(primitives, [flag, add(["test_freeze"]), ["control_wait", { DURATION: 0.1 }], add("on")]);
    run.vm.greenFlag();
    for (let i = 0; i < 5; i++) await run.step();
    expect(run.read("log")).toEqual([]);
    thread!.status = STATUS_RUNNING;
    await run.step();
    // The wait follows its timer when that is moved.
    thread!.timer!.startTime += 200;
    // Moving the start by 200 ms makes the wait of 100 ms end about 300 ms after it began. Five
    // steps must therefore still show nothing new, and the seven after them must be enough.
    for (let i = 0; i < 5; i++) await run.step();
    expect(run.read("log")).toEqual([""]);
    for (let i = 0; i < 7; i++) await run.step();
    expect(run.read("log")).toEqual(["", "on"]);
  });

  // This compiled hides the one of the group, and the option set below decides, whatever the
  // project was opened with.
  test.each([true, false])("of the editor get their values by name (compiled: %s)", async (compiled) => {
    const callback = vi.fn(({ text, mark }: Record<string, unknown>) => `${text}${mark}`);
    const run = await open({}, [flag, add(call("mark %s with %s", get("n"), "!"))]);
    run.vm.setCompilerOptions({ enabled: compiled });
    // No script defines this code. The callback gets its values under the names given here, so n,
    // which is 0, and "!" become "0!".
    run.vm.addAddonBlock({ procedureCode: "mark %s with %s", arguments: ["text", "mark"], callback });
    await runToEnd(run);
    expect(run.read("log")).toEqual(["0!"]);
  });
});

test.each([false, true])(
  "a call that was made for another definition of its code keeps its values, compiled: %s",
  async (compiled) => {
    const code = "put %s and %s";
    const body = set("text", ["operator_join", { STRING1: parameter("one"), STRING2: parameter("two") }]);
    const read = async (slots: Record<string, string>) => {
      const scripts: Stack[] = [
        [flag, ["procedures_call", { code, ...slots }]],
        [define(code, ["one", "two"]), body],
      ];
      const run = await openProject(buildProject({ Sprite: { scripts } }), { compiled });
      await runToEnd(run);
      return run.read("text");
    };
    // In the first call no slot bears the name of a parameter, so the values are taken in the
    // order in which they stand. In the second the names match, so arg0 gives "b" to the first
    // parameter and arg1 gives "a" to the second, although they stand the other way round.
    expect([await read({ other: "a", else: "b" }), await read({ arg1: "a", arg0: "b" })]).toEqual(["ab", "ba"]);
  },
);

test.each([true, false])(
  "a call works out its values in the order of its definition, compiled: %s",
  async (compiled) => {
    // A call that logs its mark when it is worked out, which makes the order of the values
    // visible.
    const note = (mark: string) => call("note %s", mark);
    const scripts: Stack[] = [
      [
        flag,
        ["procedures_call", { code: "both %s %s", arg1: note("second"), arg0: note("first") }],
        call("gone", note("no")),
      ],
      [define("both %s %s", ["a", "b"])],
      [define("note %s", ["mark"]), add(parameter("mark"))],
    ];
    const run = await runProject(buildProject({ Sprite: { scripts } }), { compiled });
    // The slots stand in the call with the second one first, so the order must come from the
    // definition. A call of a block that nobody defined does not work out its values at all, so
    // "no" is missing.
    expect(run.read("log")).toEqual(["first", "second"]);
  },
);

/** Each frame lasts until all scripts wait, however busy the machine is. */
async function openPatiently(scripts: Stack[], compiled: boolean) {
  const run = await openProject(buildProject({ Sprite: { scripts } }), { compiled });
  run.vm.runtime.currentStepTime = 60_000;
  return run;
}

test.each([true, false])("a running script takes up what is edited in it, compiled: %s", async (compiled) => {
  const wait: Block = ["control_wait", { DURATION: 0 }];
  const rounds: Stack = [repeat(2, change("n")), call("more"), wait];
  // It goes on compiled from within.
  const inner: Stack = [
    [
      "control_if",
      { CONDITION: ["operator_not"], SUBSTACK: [["control_while", { CONDITION: ["operator_not"], SUBSTACK: rounds }]] },
    ],
  ];
  const loop: Block = ["control_forever", { SUBSTACK: inner }];
  const scripts: Stack[] = [
    [flag, loop],
    [define("more"), change("n")],
  ];
  const run = await openPatiently(scripts, compiled);
  const { blocks } = spriteOf(run);
  const all = Object.values(blocks._blocks);
  // These are the amounts of the two changes of n: the first in the repeat, the last in the custom
  // block.
  const steps = all.filter(({ opcode }) => opcode === "math_number").map(({ id }) => id);
  const seen: number[] = [];
  // Notes by how much n grew in one frame, so each entry shows the blocks as they were during that
  // frame.
  const see = async () => {
    const before = Number(run.read("n"));
    await run.step();
    seen.push(Number(run.read("n")) - before);
  };
  const setTo = (id: string, newValue: string) =>
    blocks.blocklyListen({ type: "change", blockId: id, element: "field", name: "NUM", newValue });
  run.vm.greenFlag();
  await see();
  setTo(steps[0]!, "10");
  await see();
  setTo(steps.at(-1)!, "100");
  await see();
  expect(run.vm.runtime.threads[0]!.isCompiled).toBe(compiled);
  blocks.blocklyListen({ type: "delete", blockId: all.find(({ opcode }) => opcode === "control_forever")!.id });
  await see();
  await see();
  // A frame adds twice the first amount and once the second: 2 × 1 + 1 = 3, then 2 × 10 + 1 = 21,
  // then 2 × 10 + 100 = 120. Once the loop is deleted nothing is added, and the thread ends.
  expect(seen).toEqual([3, 21, 120, 0, 0]);
  expect(run.vm.runtime.threads).toEqual([]);
});

test("random scripts that are edited while they run do the same in each frame", async () => {
  const watch = async (seed: number, compiled: boolean) => {
    const run = await openProject(JSON.stringify(buildProject({ Sprite: randomSprite(seed) })), { compiled });
    const { runtime } = run.vm;
    // One round in each frame, however fast the machine is.
    Object.defineProperty(runtime, "redrawRequested", { get: () => true, set() {} });
    const { blocks } = spriteOf(run);
    // Choices come from the seed, so the compiled and the other run get the same edits after the
    // same frames. This also needs the blocks in the same order, which the same project gives.
    const random = seededRandom(seed);
    const numbers = Object.values(blocks._blocks).filter(({ opcode }) => opcode === "math_number");
    const seen: string[] = [];
    run.vm.greenFlag();
    do {
      await run.step();
      seen.push(valuesOf(run));
      const { id } = numbers[Math.floor(random() * numbers.length)]!;
      blocks.changeBlock({ id, element: "field", name: "NUM", value: String(Math.floor(random() * 5)) });
    } while (runtime.threads.length > 0 && run.frames < 50);
    return seen;
  };
  for (let seed = 1; seed <= 40; seed++) {
    // The lists hold one entry for each frame, so they differ even when the final values agree but
    // one run took longer.
    expect(await watch(seed, true), `seed ${seed}`).toEqual(await watch(seed, false));
  }
});

test.each([true, false])(
  "a running script calls a custom block that is named so meanwhile, compiled: %s",
  async (compiled) => {
    // At first "new" has no definition, and calling it does nothing. The wait ends the frame, so
    // the block can be renamed between two rounds.
    const scripts: Stack[] = [
      [flag, ["control_forever", { SUBSTACK: [call("new"), ["control_wait", { DURATION: 0 }]] }]],
      [define("old"), change("n")],
    ];
    const run = await openPatiently(scripts, compiled);
    const { blocks } = spriteOf(run);
    run.vm.greenFlag();
    await run.step();
    const { id, mutation } = Object.values(blocks._blocks).find(({ opcode }) => opcode === "procedures_prototype")!;
    blocks.update(id, { mutation: { ...mutation!, proccode: "new" } });
    // The caches are emptied after the new name is in place, so the next call looks among the
    // definitions as they are now.
    blocks.resetCache();
    await run.step();
    // The first step found no definition and the second ran it once. A call that was settled for
    // good when the script was compiled would leave n at 0.
    expect(run.read("n")).toBe("1");
  },
);

describe("scripts as texts", () => {
  test("a script's source can be read, and runs wherever it is put", async () => {
    const script: Stack = [flag, ["control_repeat", { TIMES: 3, SUBSTACK: [change("n")] }], call("more")];
    const run = await openProject(buildProject({ Sprite: { scripts: [script, [define("more"), change("n")]] } }), {
      compiled: true,
    });
    const [id, definition] = spriteOf(run).blocks.getScripts() as [string, string];
    expect(run.vm.getBlockCompiledSource("nobody")).toBe("");
    expect(run.vm.getBlockCompiledSource(definition)).toContain("function");
    const source = run.vm.getBlockCompiledSource(id);
    // What was written for people to read does not keep the custom block from running.
    await runToEnd(run);
    // Three rounds and one custom block make 4. The compiler stores the text in the same place as
    // functions, so it must make a function anew when it finds only a text there.
    expect(run.read("n")).toBe("4");
    // The source goes through two layers, a function body and a text given to eval, so it must be
    // one complete expression that needs nothing from the place where it stands.
    const packed = `eval(${JSON.stringify(`(()=>{const out=${source};return out;})()`)})`;
    expect(scopedEval(packed)).toBeInstanceOf(Function);
  });

  test("scripts follow changes of blocks and of the compiler's options", async () => {
    const scripts: Stack[] = [
      [flag, call("count")],
      [define("count", [], { warp: true }), set("n", 1)],
    ];
    const run = await openProject(buildProject({ Sprite: { scripts } }), { compiled: true });
    await runToEnd(run);
    const { blocks } = spriteOf(run);
    const text = Object.values(blocks._blocks).find(({ opcode }) => opcode === "text")!;
    blocks.blocklyListen({ type: "change", blockId: text.id, element: "field", name: "TEXT", newValue: "2" });
    await runToEnd(run);
    // The custom block was compiled in the first run. If its old function were still in use, n
    // would be 1.
    expect(run.read("n")).toBe("2");
    const before = blocks._cache.compiledProcedures.Wcount;
    run.vm.setCompilerOptions({ warpTimer: true });
    await runToEnd(run);
    // The loop checks depend on the options, so a function made under the old ones must not be
    // used again, even if the blocks are the same.
    expect(blocks._cache.compiledProcedures.Wcount).not.toBe(before);
  });

  test.each<[Block, unknown]>([
    [["operator_add", { NUM1: get("n"), NUM2: 2 }], 2],
    [["data_itemoflist", { LIST: "l", INDEX: 1 }], ""],
  ])("a clicked reporter shows its value: %j", async (reporter, value) => {
    const run = await openProject(buildProject({ Sprite: { scripts: [[reporter]] } }), { compiled: true });
    const shown: unknown[] = [];
    run.vm.on("VISUAL_REPORT", (report) => shown.push(report));
    const [id] = spriteOf(run).blocks.getScripts() as [string];
    run.vm.runtime._pushThread(id, spriteOf(run), { stackClick: true });
    await run.step();
    // The value arrives as it is, a number in the first case, and an empty text is reported too.
    // Exactly one report may come.
    expect(shown).toEqual([{ id, value }]);
  });
});

describe("comments on top blocks", () => {
  const open = async (comment: string) => {
    const scripts: Stack[] = [[flag, set("by", "blocks")]];
    const run = await openProject(buildProject({ Sprite: { scripts } }), { compiled: true });
    const sprite = spriteOf(run);
    sprite.createComment("c", sprite.blocks.getScripts()[0]!, comment, 0, 0, 200, 200, false);
    return run;
  };
  const code = `#code\ntarget.lookupVariableByNameAndType("by").value = "code";`;

  // The mark counts on the second line of a comment as well. The script still runs from its
  // blocks, and the reason is reported like an error.
  test("can keep a script from being compiled", async () => {
    const run = await open("Why?\n#nocompile");
    await runToEnd(run);
    expect([run.read("by"), messages(run)]).toEqual(["blocks", ["Script explicitly disables compilation"]]);
  });

  test("run their own code only where that was allowed, for each project anew", async () => {
    const run = await open(code);
    await runToEnd(run);
    expect(run.read("by")).toBe("blocks");
    let allow = (_answer: boolean): void => {};
    // The question stays open until the test calls allow, so a run can happen while no answer has
    // come yet.
    const canRunCustomCode = vi.fn(() => new Promise<boolean>((resolve) => (allow = resolve)));
    run.vm.securityManager.canRunCustomCode = canRunCustomCode;
    run.vm.setCompilerOptions({});
    // The script does not wait for the answer: it runs from its blocks in the meantime.
    await runToEnd(run);
    expect(run.read("by")).toBe("blocks");
    allow(true);
    // This step gives the answer time to arrive before the flag starts the script again.
    await run.step();
    await runToEnd(run);
    expect([run.read("by"), canRunCustomCode.mock.calls.length]).toEqual(["code", 1]);
    const other = run.vm.toJSON();
    await run.vm.loadProject(other);
    await runToEnd(run);
    // Loading a project asks a second time, and that question is never answered here. The
    // permission given before does not carry over, so the blocks run again.
    expect([run.read("by"), canRunCustomCode.mock.calls.length]).toEqual(["blocks", 2]);
  });
});
