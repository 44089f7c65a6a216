/*
 * Times scripts made of blocks against handwritten functions that do the same work. Small helpers
 * turn values into block tuples, the task table combines them into scripts, and the exported
 * function opens a project for each task, once without and once with the warp timer. A task first
 * runs untimed, and its result has to equal the reference's, so a wrong answer stops the benchmark
 * instead of yielding a figure. The project stays open between rounds, so a script has to reset
 * its variables itself or get its list anew.
 */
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
} from "#runtime/testing/build.ts";
import { openProject } from "#runtime/testing/run.ts";
import { compare } from "./run.ts";

const until = (condition: Value, ...stack: Stack): Block => [
  "control_repeat_until",
  { CONDITION: condition, SUBSTACK: stack },
];
const when = (condition: Value, ...stack: Stack): Block => ["control_if", { CONDITION: condition, SUBSTACK: stack }];
/**
 * Takes the name first and the operands later, so one function serves all five operators: mod(7,
 * 3) becomes operator_mod with NUM1 7 and NUM2 3.
 */
const math =
  (name: string) =>
  (a: Value, b: Value): Block => [`operator_${name}`, { NUM1: a, NUM2: b }];
/**
 * Names are matched to operators by position alone, so both lists have to keep the same order.
 */
const [plus, minus, times, over, mod] = ["add", "subtract", "multiply", "divide", "mod"].map(math) as [
  ReturnType<typeof math>,
  ReturnType<typeof math>,
  ReturnType<typeof math>,
  ReturnType<typeof math>,
  ReturnType<typeof math>,
];
const test =
  (name: string) =>
  (a: Value, b: Value): Block => [`operator_${name}`, { OPERAND1: a, OPERAND2: b }];
const more = test("gt");
const less = test("lt");
const equals = test("equals");
const or = test("or");
const not = (value: Value): Block => ["operator_not", { OPERAND: value }];
const item = (list: string, index: Value): Block => ["data_itemoflist", { LIST: list, INDEX: index }];
const replace = (list: string, index: Value, value: Value): Block => [
  "data_replaceitemoflist",
  { LIST: list, INDEX: index, ITEM: value },
];
const add = (list: string, value: Value): Block => ["data_addtolist", { LIST: list, ITEM: value }];
const empty = (list: string): Block => ["data_deletealloflist", { LIST: list }];
const length = (list: string): Block => ["data_lengthoflist", { LIST: list }];
const join = (a: Value, b: Value): Block => ["operator_join", { STRING1: a, STRING2: b }];

interface Task {
  /** Runs without screen refresh. */
  script: Stack;
  /** Further custom blocks. */
  blocks?: Stack[];
  /**
   * Runs once for the expected value and again whenever it is timed, so it has to start afresh and
   * give the same result at each call.
   */
  reference: () => unknown;
  /** What the list holds at first. */
  list?: () => number[];
  /** The variable that holds the same as what the reference gives. */
  result: string;
}

/**
 * Lives outside the reference so that later runs refill the same array, as the script does with
 * its list.
 */
const sieved: string[] = [];
/**
 * Mixes 0 to count - 1 without chance, so both sides sort the same input. For 4000 it begins 0,
 * 3919, 3838; as 7919 shares no factor with 4000, each number occurs once.
 */
const numbers = (count: number): number[] => Array.from({ length: count }, (_, i) => (i * 7919) % count);

export const tasks: Record<string, Task> = {
  "number loop": {
    script: [set("i", 0), set("sum", 0), repeat(10_000_000, change("i"), change("sum", mod(times(get("i"), 3), 7)))],
    // Seven values of i in a row add 21 to the sum. Ten million are 1,428,571 such groups and
    // three more values, which add 3, 6 and 2: 30,000,002.
    reference() {
      let i = 0;
      let sum = 0;
      for (let round = 0; round < 10_000_000; round++) {
        i += 1;
        sum += (i * 3) % 7;
      }
      return sum;
    },
    result: "sum",
  },
  "nested loops over a list of 100,000 items": {
    script: [
      empty("list"),
      set("i", 1),
      repeat(100_000, add("list", mod(times(get("i"), 31), 1000)), change("i")),
      set("sum", 0),
      repeat(100, set("i", 1), repeat(length("list"), change("sum", item("list", get("i"))), change("i"))),
    ],
    // The list holds each number from 0 to 999 a hundred times, so one pass adds 49,950,000 and
    // all hundred give 4,995,000,000, still an exact integer.
    reference() {
      const list: number[] = [];
      for (let i = 1; i <= 100_000; i++) list.push((i * 31) % 1000);
      let sum = 0;
      for (let round = 0; round < 100; round++) {
        for (let i = 0; i < list.length; i++) sum += list[i]!;
      }
      return sum;
    },
    result: "sum",
  },
  "text building": {
    script: [
      set("text", ""),
      set("i", 0),
      repeat(500_000, change("i"), set("text", join(get("text"), join(get("i"), ",")))),
      set("count", 0),
      set("i", 1),
      repeat(
        ["operator_length", { STRING: get("text") }],
        when(equals(["operator_letter_of", { LETTER: get("i"), STRING: get("text") }], ","), change("count")),
        change("i"),
      ),
    ],
    // Each number brings one comma, so the count has to be 500,000, found by looking at every one
    // of the 3,388,895 characters.
    reference() {
      let text = "";
      for (let i = 1; i <= 500_000; i++) text += `${i},`;
      let count = 0;
      for (let i = 0; i < text.length; i++) if (text[i] === ",") count++;
      return count;
    },
    result: "count",
  },
  "a custom block called a million times": {
    script: [set("total", 0), set("i", 0), repeat(1_000_000, change("i"), call("add %s", get("i")))],
    blocks: [[define("add %s", ["n"]), change("total", parameter("n"))]],
    reference() {
      let total = 0;
      // Writes to a variable outside itself, as the custom block does, instead of returning a sum.
      const addTo = (n: number) => {
        total += n;
      };
      let i = 0;
      for (let round = 0; round < 1_000_000; round++) {
        i += 1;
        addTo(i);
      }
      return total;
    },
    result: "total",
  },
  "prime numbers, each tested by a custom block": {
    script: [
      set("count", 0),
      set("i", 2),
      repeat(60_000, call("test %s", get("i")), when(equals(get("prime"), 1), change("count")), change("i")),
    ],
    blocks: [
      [
        define("test %s", ["n"]),
        set("prime", 1),
        set("d", 2),
        until(
          or(more(times(get("d"), get("d")), parameter("n")), equals(get("prime"), 0)),
          when(equals(mod(parameter("n"), get("d")), 0), set("prime", 0)),
          change("d"),
        ),
      ],
    ],
    // Tests 2 to 60,001, the same 60,000 numbers as the script. The outcome travels through the
    // shared variable prime, because the custom block hands back no value.
    reference() {
      let count = 0;
      let prime = 0;
      let d = 0;
      const test = (n: number) => {
        prime = 1;
        d = 2;
        // The script's stop condition turned round. For 9, d = 2 leaves a remainder, then d = 3
        // still passes because 9 <= 9, and clears prime. With < in place of <=, squares of primes
        // would count as primes.
        while (d * d <= n && prime !== 0) {
          if (n % d === 0) prime = 0;
          d++;
        }
      };
      for (let i = 2; i < 60_002; i++) {
        test(i);
        if (prime === 1) count++;
      }
      return count;
    },
    result: "count",
  },
  "a sort": {
    script: [
      set("i", 2),
      repeat(
        minus(length("list"), 1),
        set("x", item("list", get("i"))),
        set("j", minus(get("i"), 1)),
        until(
          or(less(get("j"), 1), not(more(item("list", get("j")), get("x")))),
          replace("list", plus(get("j"), 1), item("list", get("j"))),
          change("j", -1),
        ),
        replace("list", plus(get("j"), 1), get("x")),
        change("i"),
      ),
      set("first", item("list", 2)),
    ],
    // An insertion sort whose indexes are one lower than the script's, since lists of blocks count
    // from 1: i starts at 1 here and at 2 there.
    reference() {
      const list = numbers(4000);
      for (let i = 1; i < list.length; i++) {
        const x = list[i]!;
        let j = i - 1;
        // The bound has to be checked first: at j = -1 there is no item to compare.
        while (j >= 0 && list[j]! > x) {
          list[j + 1] = list[j]!;
          j--;
        }
        list[j + 1] = x;
      }
      // The second item, which the script reads as item 2. Sorted, the list is 0, 1, 2 and so on,
      // so this is 1.
      return list[1];
    },
    // Needed before every run: a list left sorted by the last one would spare the script nearly
    // all of its moves.
    list: () => numbers(4000),
    result: "first",
  },
  "a sieve": {
    script: [
      empty("list"),
      repeat(1_000_000, add("list", 1)),
      set("count", 0),
      set("i", 2),
      repeat(
        999_999,
        when(
          equals(item("list", get("i")), 1),
          change("count"),
          set("j", times(get("i"), get("i"))),
          until(more(get("j"), 1_000_000), replace("list", get("j"), 0), change("j", get("i"))),
        ),
        change("i"),
      ),
    ],
    // What is typed into a list's block is a text, and lists live on.
    reference() {
      const list = sieved;
      // Empties the array but keeps the object, so the module's array is the one refilled.
      list.length = 0;
      for (let i = 0; i < 1_000_000; i++) list.push("1");
      let count = 0;
      for (let i = 2; i <= 1_000_000; i++) {
        if (list[i - 1] !== "1") continue;
        count++;
        // Smaller multiples were struck out by smaller primes, so it starts at the square. From i
        // = 1001 on the square lies beyond the list and the loop does nothing.
        for (let j = i * i; j <= 1_000_000; j += i) list[j - 1] = "0";
      }
      return count;
    },
    result: "count",
  },
  "a Mandelbrot set": {
    script: [
      set("count", 0),
      set("y", 0),
      repeat(
        200,
        set("x", 0),
        repeat(
          200,
          set("a", 0),
          set("b", 0),
          set("n", 0),
          until(
            or(more(plus(times(get("a"), get("a")), times(get("b"), get("b"))), 4), equals(get("n"), 100)),
            set("t", plus(minus(times(get("a"), get("a")), times(get("b"), get("b"))), minus(over(get("x"), 80), 2))),
            set("b", plus(times(2, times(get("a"), get("b"))), minus(over(get("y"), 80), 1.25))),
            set("a", get("t")),
            change("n"),
          ),
          change("count", get("n")),
          change("x"),
        ),
        change("y"),
      ),
    ],
    // Sums the steps of all 40,000 points. The point x = 0, y = 0 stands for -2 and -1.25 and
    // leaves after one step, while x = 160, y = 100 stands for zero and stays for the full 100.
    reference() {
      let count = 0;
      for (let y = 0; y < 200; y++) {
        for (let x = 0; x < 200; x++) {
          let a = 0;
          let b = 0;
          let n = 0;
          while (a * a + b * b <= 4 && n !== 100) {
            // Held back until b is computed, which still needs the old a.
            const t = a * a - b * b + (x / 80 - 2);
            b = 2 * (a * b) + (y / 80 - 1.25);
            a = t;
            n++;
          }
          count += n;
        }
      }
      return count;
    },
    result: "count",
  },
};

/** Compiled scripts against the same work written by hand. */
export default async () => {
  for (const warpTimer of [false, true]) {
    for (const [name, { script, blocks = [], reference, list, result }] of Object.entries(tasks)) {
      const scripts: Stack[] = [
        [["event_whenflagclicked"], call("all")],
        [define("all", [], { warp: true }), ...script],
      ];
      const run = await openProject(buildProject({ Sprite: { scripts: [...scripts, ...blocks] } }), { compiled: true });
      const { vm } = run;
      vm.setCompilerOptions({ warpTimer });
      const variable = vm.runtime.getTargetForStage()!.lookupVariableByNameAndType("list", "list");
      const ours = () => {
        // Comes before the green flag so that the script finds fresh numbers; the sort changes the
        // list in place.
        if (list) variable!.value = list();
        vm.greenFlag();
        // With the warp timer a long script may pause before its end, so one step need not be
        // enough.
        do vm.runtime._step();
        while (vm.runtime.threads.length > 0);
      };
      ours();
      const expected = String(reference());
      // Compares as text, so a number and a text that read the same count as equal.
      if (run.errors.length > 0 || run.read(result) !== expected) {
        throw new Error(`${name} gives ${run.read(result)} in place of ${expected}: ${run.errors}`);
      }
      await compare(warpTimer ? `${name}, with the warp timer` : name, {
        ours,
        reference,
        goal: 1.5,
      });
    }
  }
};
