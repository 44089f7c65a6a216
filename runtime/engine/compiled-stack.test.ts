import { expect, test } from "vitest";
import { type Block, buildProject, call, define, parameter, type Stack, type Value } from "../testing/build.ts";
import { randomSprite, seededRandom } from "../testing/random-scripts.ts";
import { openProject, type Run, runProject, runToEnd, valuesOf } from "../testing/run.ts";
import { leaveCompiled } from "./compiled-stack.ts";

const flag: Block = ["event_whenflagclicked"];
const add = (item: Value): Block => ["data_addtolist", { LIST: "log", ITEM: item }];

const end: Block = ["procedures_return", { VALUE: "." }];
const deeper = call("down from %s", ["operator_subtract", { NUM1: parameter("n"), NUM2: 1 }]);

/** Blocks that answer at once, later, or when they are called again. */
const makeSlow = ({ vm }: Run, ...opcodes: string[]) => {
  let count = 0;
  for (const opcode of opcodes) {
    const run = vm.runtime._primitives[opcode]!;
    vm.runtime._primitives[opcode] = (args, util) => {
      const context = util.stackFrame;
      const kind = context.isAgain ? 0 : count++ % 3;
      if (kind < 2) return kind ? Promise.resolve(run(args, util)) : run(args, util);
      context.isAgain = true;
      util.yield();
    };
  }
};

test.each([1, 0.3, 0.05])("the interpreter takes over from waits of every kind, share of frames: %s", async (share) => {
  const note = (mark: string): Block => add(["operator_join", { STRING1: mark, STRING2: ["sensing_timer"] }]);
  const wait = (seconds: number): Block => ["control_wait", { DURATION: seconds }];
  const rounds = [note("round"), wait(0.1), ["test_second", { SUBSTACK2: [add("second"), wait(0)] }]] as Stack;
  const isLate: Block = ["operator_gt", { OPERAND1: ["sensing_timer"], OPERAND2: 2 }];
  const scripts: Stack[] = [
    [
      flag,
      ...[wait(0.1), note("a"), ["looks_sayforsecs", { MESSAGE: "x", SECS: 0.2 }], note("b")],
      ...[["motion_glidesecstoxy", { SECS: 0.2, X: 30, Y: 0 }], add(["motion_xposition"])],
      ...[["event_broadcastandwait", { BROADCAST_INPUT: "go" }], note("c"), ["test_twice", { SUBSTACK: rounds }]],
      ...[["control_wait_until", { CONDITION: isLate }], note("d"), add(call("down from %s", 3))],
      ["control_all_at_once", { SUBSTACK: [["control_repeat", { TIMES: 3, SUBSTACK: [wait(0.1), note("e")] }]] }],
    ] as Stack,
    [["event_whenbroadcastreceived", { BROADCAST_OPTION: "go" }], wait(0.2), add("went")],
    [
      define("down from %s", ["n"]),
      wait(0),
      ["control_if", { CONDITION: ["operator_equals", { OPERAND1: parameter("n"), OPERAND2: 0 }], SUBSTACK: [end] }],
      ["procedures_return", { VALUE: ["operator_join", { STRING1: parameter("n"), STRING2: deeper }] }],
    ],
  ];
  const random = seededRandom(3);
  const logOf = async (compiled: boolean) => {
    const run = await openProject(buildProject({ Sprite: { scripts } }), { compiled });
    const { _primitives, sequencer } = run.vm.runtime;
    _primitives.test_second = (_args, util) => util.startBranch(2);
    _primitives.test_twice = (_args, util) => {
      const frame = util.stackFrame as { rounds?: number };
      frame.rounds = (frame.rounds ?? 0) + 1;
      if (frame.rounds <= 2) util.startBranch(1, true);
    };
    run.vm.greenFlag();
    do {
      for (const thread of run.vm.runtime.threads) {
        if (thread.isCompiled && random() < share) expect(leaveCompiled(thread, sequencer.interpreter)).toBe(true);
      }
      await run.step();
    } while (run.vm.runtime.threads.length > 0);
    return run.read("log");
  };
  expect(await logOf(true)).toEqual(await logOf(false));
});

test.each([["random scripts"], ["random scripts with slow blocks", "operator_add", "operator_join", "operator_round"]])(
  "the interpreter takes over from %s",
  async (_name, ...slow) => {
    let taken = 0;
    for (let seed = 1; seed <= 40; seed++) {
      const project = JSON.stringify(buildProject({ Sprite: randomSprite(seed) }));
      const expected = valuesOf(await runProject(project));
      for (const share of [1, 0.1]) {
        const random = seededRandom(seed);
        const run = await openProject(project, { compiled: true });
        makeSlow(run, ...slow);
        const { sequencer } = run.vm.runtime;
        const { stepThread } = sequencer;
        sequencer.stepThread = (thread) => {
          if (thread.isCompiled && random() < share && leaveCompiled(thread, sequencer.interpreter)) taken++;
          stepThread.call(sequencer, thread);
        };
        await runToEnd(run);
        expect(run.errors).toEqual([]);
        expect(valuesOf(run), `seed ${seed}, share ${share}`).toBe(expected);
      }
    }
    expect(taken).toBeGreaterThan(60);
  },
);
