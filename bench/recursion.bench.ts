/*
 * Runs recursive custom blocks in the compiled runtime and compares their time with plain
 * functions that do the same work. Each task brings the blocks and a `reference`, and the run
 * builds a project of them with one sprite. The blocks leave their answer in the variable
 * `result`, which has to equal what the reference returns before anything is timed.
 */
import {
  type Block,
  buildProject,
  call,
  define,
  parameter,
  type Stack,
  set,
  type Value,
} from "#runtime/testing/build.ts";
import { openProject } from "#runtime/testing/run.ts";
import { compare } from "./run.ts";

const minus = (value: Value, less: number): Block => ["operator_subtract", { NUM1: value, NUM2: less }];
const when = (condition: Value, ...stack: Stack): Block => ["control_if", { CONDITION: condition, SUBSTACK: stack }];
const give = (value: Value): Block => ["procedures_return", { VALUE: value }];
const n = parameter("n");
const isMore: Block = ["operator_gt", { OPERAND1: n, OPERAND2: 0 }];
const count: Block = ["data_changevariableby", { VARIABLE: "result", VALUE: 1 }];

/**
 * `script` becomes the body of the block "all" and has to set `result` anew, since the same
 * project runs many times. `block` is the recursive definition, a script of its own.
 */
interface Task {
  script: Stack;
  block: Stack;
  reference(): number;
}

const tasks: Record<string, Task> = {
  "Fibonacci numbers": {
    script: [set("result", call("fib %s", 27))],
    block: [
      define("fib %s", ["n"]),
      when(["operator_lt", { OPERAND1: n, OPERAND2: 2 }], give(n)),
      give(["operator_add", { NUM1: call("fib %s", minus(n, 1)), NUM2: call("fib %s", minus(n, 2)) }]),
    ],
    // Gives 196418, after 635,621 calls.
    reference() {
      const fib = (n: number): number => (n < 2 ? n : fib(n - 1) + fib(n - 2));
      return fib(27);
    },
  },
  "a tree": {
    script: [set("result", 0), call("grow %s", 19)],
    block: [define("grow %s", ["n"]), when(isMore, count, call("grow %s", minus(n, 1)), call("grow %s", minus(n, 1)))],
    // Each call above zero counts once and calls twice, so depth 19 gives 2^19 - 1 = 524287.
    reference() {
      let result = 0;
      const grow = (n: number): void => {
        if (n > 0) {
          result++;
          grow(n - 1);
          grow(n - 1);
        }
      };
      grow(19);
      return result;
    },
  },
  "the towers of Hanoi": {
    script: [set("result", 0), call("move %s from %s to %s over %s", 19, "a", "b", "c")],
    block: [
      define("move %s from %s to %s over %s", ["n", "from", "to", "over"]),
      when(
        isMore,
        call("move %s from %s to %s over %s", minus(n, 1), parameter("from"), parameter("over"), parameter("to")),
        count,
        call("move %s from %s to %s over %s", minus(n, 1), parameter("over"), parameter("to"), parameter("from")),
      ),
    ],
    // The count is 524287 here too. The names of the pegs do not change it, but make each call
    // carry four arguments.
    reference() {
      let result = 0;
      const move = (n: number, from: string, to: string, over: string): void => {
        if (n > 0) {
          move(n - 1, from, over, to);
          result++;
          move(n - 1, over, to, from);
        }
      };
      move(19, "a", "b", "c");
      return result;
    },
  },
};

/** Custom blocks that call themselves, against the same work written by hand. */
export default async () => {
  for (const [name, { script, block, reference }] of Object.entries(tasks)) {
    const scripts: Stack[] = [
      [["event_whenflagclicked"], call("all")],
      [define("all", [], { warp: true }), ...script],
    ];
    const run = await openProject(buildProject({ Sprite: { scripts: [...scripts, block] } }), { compiled: true });
    const { vm } = run;
    // With this timer a long warp script may give way before it is done, so one step need not
    // finish the work.
    vm.setCompilerOptions({ warpTimer: true });
    // The flag merely starts the script. Stepping by hand until no thread is left makes the whole
    // run synchronous, without waiting for the runtime's own clock.
    const ours = () => {
      vm.greenFlag();
      do vm.runtime._step();
      while (vm.runtime.threads.length > 0);
    };
    ours();
    // Turned into text because the comparison with what `read` gives is strict. `reference` was
    // taken off its task, so it must not use `this`.
    const expected = String(reference());
    if (run.errors.length > 0 || run.read("result") !== expected) {
      throw new Error(`${name} gives ${run.read("result")} in place of ${expected}: ${run.errors}`);
    }
    await compare(`recursion: ${name}`, { ours, reference, goal: 1.5, rounds: 15 });
  }
};
