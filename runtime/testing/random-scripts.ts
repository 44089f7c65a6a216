/*
 * Writes random but repeatable scripts full of calculations, as descriptions for buildProject.
 * randomSprite seeds one generator and passes it to a Writer, whose methods call one another with
 * a falling depth until only constants, variables and parameters are left. All choices come from
 * that single sequence, so adding, removing or reordering a draw changes the sprites of every
 * seed. Loops are bounded and custom blocks call one another in one direction only, apart from one
 * limited recursion, so the scripts end.
 */
import { type Block, call, define, get, parameter, type SpriteSource, type Stack, set, type Value } from "./build.ts";

/** Numbers from 0 to 1 that are the same in every run. */
export function seededRandom(seed: number): () => number {
  let state = seed;
  return () => {
    // Keeps the state a 32-bit integer, as the bit operations below expect.
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    // The shift by 0 makes the number unsigned, so the result reaches 0 but never 1. The pick
    // method relies on that, or its index could run past the end.
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}

/**
 * Mixes plain numbers with texts that are hard to convert or compare: padded, hexadecimal and
 * exponential ones, signed zero, infinities, and words in different cases.
 */
const constants: Value[] = [
  ...[0, 1, 2, 3, -1, 0.5, 2.5, -7, 1e21],
  ...["", " ", "apple", "Banana", "05", " 4 ", "0x10", "1e3", "-0", "Infinity", "-Infinity", "NaN", "true", "FALSE"],
  ...["last", "all", "1.0", "0.1", "é"],
];
const variables = ["a", "b", "c", "d"];
const lists = ["l", "m"];
const functions = ["abs", "floor", "ceiling", "sqrt", "sin", "cos", "tan", "atan", "ln", "e ^"];

/** Writes scripts that calculate with everything there is, and come to an end. */
class Writer {
  private rounds = 0;
  /** Custom blocks that the present script may call. */
  callees: readonly string[] = [];

  constructor(private readonly random: () => number) {}

  /**
   * Needs a list that isn't empty. With four values, 0.99 gives index floor(3.96) = 3, the last.
   */
  private pick<T>(values: readonly T[]): T {
    return values[Math.floor(this.random() * values.length)]!;
  }

  /**
   * Takes functions instead of finished blocks, so that only the chosen one recurses and draws
   * numbers.
   */
  private one(...makers: (() => Block)[]): Block {
    return this.pick(makers)();
  }

  /**
   * One draw decides the kind: below 0.08 a constant, below 0.2 a variable, below 0.3 a parameter
   * if inside a custom block, and otherwise an operation. At depth 0 all from 0.08 up are
   * variables, which ends the nesting.
   */
  private value(depth: number, inProcedure: boolean): Value {
    const kind = this.random();
    if (depth <= 0 || kind < 0.2) return kind < 0.08 ? this.pick(constants) : get(this.pick(variables));
    const next = () => this.value(depth - 1, inProcedure);
    if (inProcedure && kind < 0.3) return parameter(this.pick(["x", "y"]));
    const numbers = (): Block => [
      `operator_${this.pick(["add", "subtract", "multiply", "divide", "mod"])}`,
      { NUM1: next(), NUM2: next() },
    ];
    const list = { LIST: this.pick(lists) };
    // Gives one letter at most. The contents of a list pass through it as well, so that their
    // whole text never becomes a value.
    const letter = (text: Value): Block => ["operator_letter_of", { LETTER: next(), STRING: text }];
    // Arithmetic stands in three of the fourteen places and so comes up more often than the rest.
    return this.one(
      numbers,
      numbers,
      numbers,
      () => this.condition(depth, inProcedure),
      // Texts grow by letters only, or loops would fill the memory.
      () => ["operator_join", { STRING1: next(), STRING2: letter(next()) }],
      () => letter(next()),
      () => ["operator_length", { STRING: next() }],
      () => ["operator_round", { NUM: next() }],
      () => ["operator_mathop", { OPERATOR: this.pick(functions), NUM: next() }],
      () => ["data_itemoflist", { ...list, INDEX: next() }],
      () => ["data_itemnumoflist", { ...list, ITEM: next() }],
      () => ["data_lengthoflist", list],
      () => letter(["data_listcontents", list]),
      () => call(this.pick(this.callees), next(), next()),
    );
  }

  private condition(depth: number, inProcedure: boolean): Block {
    const next = () => this.value(depth - 1, inProcedure);
    const compared = (): Block => [
      `operator_${this.pick(["lt", "gt", "equals"])}`,
      { OPERAND1: next(), OPERAND2: next() },
    ];
    return this.one(
      compared,
      compared,
      () => [`operator_${this.pick(["and", "or"])}`, { OPERAND1: next(), OPERAND2: next() }],
      () => ["operator_not", { OPERAND: next() }],
      () => ["operator_contains", { STRING1: next(), STRING2: next() }],
      () => ["data_listcontainsitem", { LIST: this.pick(lists), ITEM: next() }],
    );
  }

  stack(length: number, depth: number, inProcedure: boolean): Stack {
    // Flattened because one entry can be two blocks: a loop with a counter brings the block that
    // resets it.
    return Array.from({ length }, () => this.block(depth, inProcedure)).flat();
  }

  private block(depth: number, inProcedure: boolean): Stack {
    const value = () => this.value(2, inProcedure);
    const list = { LIST: this.pick(lists) };
    const variable = this.pick(variables);
    // About a third of the entries hold other blocks, as long as there is depth left.
    if (depth > 0 && this.random() < 0.35) return this.holder(depth, inProcedure);
    const assign = (): Block => set(variable, value());
    return [
      this.one(
        assign,
        assign,
        () => ["data_changevariableby", { VARIABLE: variable, VALUE: value() }],
        () => ["data_addtolist", { ...list, ITEM: value() }],
        () => ["data_replaceitemoflist", { ...list, INDEX: value(), ITEM: value() }],
        () => ["data_insertatlist", { ...list, INDEX: value(), ITEM: value() }],
        () => ["data_deleteoflist", { ...list, INDEX: value() }],
        () => call(this.pick(this.callees), value(), value()),
      ),
    ];
  }

  /**
   * Makes a condition or a loop whose inner stacks have one to three entries and one level less of
   * depth.
   */
  private holder(depth: number, inProcedure: boolean): Stack {
    const inner = () => this.stack(1 + Math.floor(this.random() * 3), depth - 1, inProcedure);
    const condition = this.condition(1, inProcedure);
    // Each loop gets a counter of its own. The other statements change only a to d, so none of
    // them can set it back.
    const round = `round ${this.rounds++}`;
    // Whatever the condition says, the loop ends.
    const isOver: Block = ["operator_gt", { OPERAND1: get(round), OPERAND2: 3 }];
    // Stands first in the loop's body. From 0 the counter reaches 4 after four rounds, which is
    // more than 3, so the loop runs four times at most.
    const count: Block = ["data_changevariableby", { VARIABLE: round, VALUE: 1 }];
    // Is built even if another form is picked below, so its draws are part of the sequence either
    // way.
    const forEach: Block = ["control_for_each", { VARIABLE: this.pick(variables), VALUE: 3, SUBSTACK: inner() }];
    return this.pick<() => Stack>([
      () => [["control_if_else", { CONDITION: condition, SUBSTACK: inner(), SUBSTACK2: inner() }]],
      () => [["control_repeat", { TIMES: this.pick([0, 2, 2.5, "3"]), SUBSTACK: inner() }]],
      () => [forEach],
      () => [
        set(round, 0),
        [
          "control_repeat_until",
          {
            CONDITION: ["operator_or", { OPERAND1: isOver, OPERAND2: condition }],
            SUBSTACK: [count, ...inner()],
          },
        ],
      ],
    ])();
  }
}

/** A sprite whose scripts are the same for the same seed. */
export function randomSprite(seed: number): SpriteSource {
  const writer = new Writer(seededRandom(seed));
  const stack = (length: number, depth: number, inProcedure: boolean, ...callees: string[]): Stack => {
    // Has to be set before the stack is written, since calls are picked from it. No script may
    // list a block that could lead back to it, or the calls might not end.
    writer.callees = callees.map((name) => `${name} %s %s`);
    return writer.stack(length, depth, inProcedure);
  };
  const result = (value: Value): Block => ["procedures_return", { VALUE: value }];
  const text = (value: Value): Block => ["operator_join", { STRING1: get("a"), STRING2: value }];
  // The same descriptions are used in several places below. That does no harm, as SpriteBuilder
  // makes new records each time it meets them.
  const [x, y] = [parameter("x"), parameter("y")];
  // Limits the recursion of deep. Each call to itself raises x by 1 or 3: from 2 it goes to 3 and
  // 5, from 3 to 4 and 6, and from 4 on it stops.
  const isDeep: Block = ["operator_lt", { OPERAND1: ["operator_mathop", { OPERATOR: "abs", NUM: x }], OPERAND2: 4 }];
  const deeper = (step: number, other: Value) => call("deep %s %s", ["operator_add", { NUM1: x, NUM2: step }], other);
  // Odd seeds hand on the parameter y, even ones the variable d.
  const shorter: Block = ["operator_subtract", { NUM1: deeper(3, seed % 2 ? y : get("d")), NUM2: y }];
  const longer: Block = ["operator_add", { NUM1: deeper(1, y), NUM2: ["operator_length", { STRING: get("b") }] }];
  const both: Block = ["operator_add", { NUM1: longer, NUM2: shorter }];
  return {
    scripts: [
      [["event_whenflagclicked"], ...stack(6, 2, false, "pure", "busy", "deep", "slow", "warp")],
      [define("slow %s %s", ["x", "y"]), ...stack(3, 2, true, "pure", "busy", "deep"), result(text(x))],
      [define("warp %s %s", ["x", "y"], { warp: true }), ...stack(3, 2, true, "pure", "busy", "deep"), result(text(x))],
      [define("busy %s %s", ["x", "y"]), ...stack(3, 2, true, "pure"), result(text(y))],
      [
        define("deep %s %s", ["x", "y"]),
        ...stack(1, 1, true, "pure"),
        ["control_if", { CONDITION: isDeep, SUBSTACK: [result(both)] }],
      ],
      [define("pure %s %s", ["x", "y"]), result(["operator_add", { NUM1: x, NUM2: y }])],
    ],
    variables: { a: 3, b: "7", c: "apple", d: 0.5 },
    lists: { l: [1, "2", "b", 4.5], m: ["x", "Apple", 0] },
  };
}
