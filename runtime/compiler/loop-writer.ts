import { toNumber } from "../util/cast.ts";
import { Effects, usedByCalls } from "./effects.ts";
import { HeldVariable } from "./held-variable.ts";
import { INTEGER, InputType, isAlways, UNKNOWN } from "./input-type.ts";
import { InputWriter } from "./input-writer.ts";
import { type Input, type LoopBlock, loopsIn, type StackedBlock, stacksOf } from "./intermediate.ts";
import { literal } from "./literal.ts";

/** Rounds that a loop runs before it looks at the clock, where the warp timer is on. */
const ROUNDS = 256;

export const indent = (lines: readonly string[]): string[] => lines.map((line) => `  ${line}`);

/** How to leave a loop, with all that are around it, when the script is stuck in it. */
interface WayOut {
  /** Name of what tells which loop was left. */
  at: string;
  /** Name of the rounds that the innermost loops run before they look at the clock. */
  rounds: string;
  label: string;
}

/** Writes loops as code. */
export abstract class LoopWriter extends InputWriter {
  private wayOut: WayOut | null = null;

  protected abstract stack(blocks: readonly StackedBlock[]): string[];

  protected loop(loop: LoopBlock): string[] {
    if (this.wayOut && loop.roundEnd === "yield when stuck") return this.watchedLoop(loop, this.wayOut);
    const effects = this.effectsOf(loop);
    const foreign = effects.isOpen ? null : usedByCalls(effects.calls, this.representation);
    if (foreign === null || this.isBusy || loop.roundEnd === "yield") return this.plainLoop(loop);
    if (loop.roundEnd === "go on") return this.holdVariables(effects, foreign, () => this.plainLoop(loop));
    return this.loopWithWayOut(loop, foreign);
  }

  private plainLoop(loop: LoopBlock): string[] {
    const [round, end] = [this.newName("i"), this.newName("n")];
    const lines = [...this.roundStart(loop, round), ...this.stack(loop.body)];
    if (loop.roundEnd === "yield") lines.push("yield;");
    else if (loop.roundEnd === "yield when stuck") lines.push("if (isStuck(thread)) yield;");
    const head =
      loop.opcode === "WHILE"
        ? `while (${this.condition(loop)}) {`
        : `for (let ${round} = 0, ${end} = ${this.rounds(loop)}; ${round} < ${end}; ${round}++) {`;
    return [head, ...indent(lines), "}"];
  }

  private condition(loop: LoopBlock & { opcode: "WHILE" }): string {
    const code = this.boolean(loop.condition);
    return loop.isUntil ? `!${code}` : code;
  }

  private rounds({ opcode, times }: LoopBlock & { times: Input }): string {
    if (opcode === "FOR_EACH") return this.number(times);
    if (times.opcode === "CONSTANT") return literal(Math.round(toNumber(times.value)));
    return isAlways(times.type, INTEGER) ? this.number(times) : `Math.round(${this.number(times)})`;
  }

  private roundStart(loop: LoopBlock, round: string): string[] {
    return loop.opcode === "FOR_EACH" ? [this.setTo(loop.variable, `${round} + 1`, InputType.POSITIVE_INTEGER)] : [];
  }

  // ---- loops that a script can be stuck in ----

  /**
   * Loops that can yield in each round are several times slower, and others could see their variables. So the loop is
   * written twice. As a rule it runs without yielding, with all that is known of its variables. When it takes too long
   * or a variable holds something unforeseen, the slow form takes over from where the fast one stands.
   */
  private loopWithWayOut(loop: LoopBlock, foreign: ReadonlySet<string>): string[] {
    const wayOut = { at: this.newName("at"), rounds: this.newName("rounds"), label: this.newName("loops") };
    const { at, rounds, label } = wayOut;
    const fastLoop = this.script.undisturbedLoops.get(loop.point!)!;
    const effects = this.effectsOf(fastLoop);
    const tests = [...effects.readFirst].flatMap(([key, type]) =>
      type === UNKNOWN ? [] : [`fits(${this.variable(effects.used.get(key)!)}.value, ${type})`],
    );
    this.wayOut = wayOut;
    const fast = this.holdVariables(effects, foreign, () => [
      `${label}: {`,
      ...indent(this.watchedLoop(fastLoop, wayOut)),
      "}",
    ]);
    this.wayOut = null;
    const counters = loopsIn([loop]).map(({ point }) => `i${point}_ = 0, n${point}_ = 0`);
    return [
      `let ${at} = 0, ${rounds} = 1, ${counters.join(", ")};`,
      ...(tests.length > 0
        ? [`if (${tests.join(" && ")}) {`, ...indent(fast), `} else ${at} = -1;`]
        : ["{", ...indent(fast), "}"]),
      `if (${at} !== 0) {`,
      `  if (${at} > 0) yield;`,
      `  else ${at} = 0;`,
      ...indent(this.resumedLoop(loop, at)),
      "}",
    ];
  }

  /** The fast form. A call in the innermost loop would cost it time in each round, even if it is never made. */
  private watchedLoop(loop: LoopBlock, { at, rounds, label }: WayOut): string[] {
    const [round, end] = [`i${loop.point}_`, `n${loop.point}_`];
    const body = [...this.roundStart(loop, round), ...this.stack(loop.body)];
    const look = ["if (isStuck(thread)) {", `  ${at} = ${loop.point};`, `  break ${label};`, "}"];
    const lookSeldom = [`if (${rounds} < ${ROUNDS}) ${rounds} *= 2;`, ...look];
    const isInnermost = loopsIn(loop.body).length === 0;
    if (loop.opcode === "WHILE") {
      const head = `while (${this.condition(loop)}) {`;
      if (!isInnermost) return [head, ...indent([...body, ...look]), "}"];
      const left = this.newName("left");
      const piece = [head, ...indent([...body, `if (--${left} === 0) break;`]), "}", `if (${left} > 0) break;`];
      return ["for (;;) {", ...indent([`let ${left} = ${rounds};`, ...piece, ...lookSeldom]), "}"];
    }
    const start = [`${round} = 0;`, `${end} = ${this.rounds(loop)};`, `while (${round} < ${end}) {`];
    if (!isInnermost) return [...start, ...indent([...body, `${round}++;`, ...look]), "}"];
    const stop = this.newName("stop");
    const head = `for (const ${stop} = Math.min(${round} + ${rounds}, ${end}); ${round} < ${stop}; ${round}++) {`;
    return [...start, ...indent([head, ...indent(body), "}", ...lookSeldom]), "}"];
  }

  /** The slow form; `at` tells in which loop it goes on, or is 0. */
  private resumedLoop(loop: LoopBlock, at: string): string[] {
    const [round, end] = [`i${loop.point}_`, `n${loop.point}_`];
    const isCounted = loop.opcode !== "WHILE";
    const start = isCounted ? [`if (${at} === 0) {`, `  ${round} = 0;`, `  ${end} = ${this.rounds(loop)};`, "}"] : [];
    const test = isCounted ? `${round} < ${end}` : this.condition(loop);
    const first = this.roundStart(loop, round).map((line) => `if (${at} === 0) { ${line} }`);
    return [
      ...start,
      `if (${at} === ${loop.point}) ${at} = 0;`,
      // A round that was left in a loop inside it goes on, whatever the test says now.
      `while (${at} > 0 || ${test}) {`,
      ...indent([...first, ...this.resumedStack(loop.body, at)]),
      ...(isCounted ? [`  ${round}++;`] : []),
      "  if (isStuck(thread)) yield;",
      "}",
    ];
  }

  /** Skips what comes before the loop where the script goes on. */
  private resumedStack(stack: readonly StackedBlock[], at: string): string[] {
    const lines: string[] = [];
    let others: StackedBlock[] = [];
    const addOthers = (): void => {
      if (others.length > 0) lines.push(`if (${at} === 0) {`, ...indent(this.stack(others)), "}");
      others = [];
    };
    for (const block of stack) {
      const isHere = this.isWithin([block], at);
      if (!isHere) {
        others.push(block);
        continue;
      }
      addOthers();
      const inner = "body" in block ? this.resumedLoop(block, at) : this.resumedChoice(block, at);
      lines.push(`if (${at} === 0 || ${isHere}) {`, ...indent(inner), "}");
    }
    addOthers();
    return lines;
  }

  private resumedChoice(block: StackedBlock, at: string): string[] {
    if (block.opcode !== "IF") return this.stack([block]);
    const [whenTrue, whenFalse] = stacksOf(block) as [StackedBlock[], StackedBlock[]];
    const isHere = this.isWithin(whenTrue, at) || "false";
    return [
      `if (${at} === 0 ? ${this.boolean(block.condition)} : ${isHere}) {`,
      ...indent(this.resumedStack(whenTrue, at)),
      "} else {",
      ...indent(this.resumedStack(whenFalse, at)),
      "}",
    ];
  }

  /** Whether the script goes on in one of the loops here; empty when there is none. */
  private isWithin(stack: readonly StackedBlock[], at: string): string {
    const loops = loopsIn(stack);
    return loops.length > 0 ? `(${at} >= ${loops[0]!.point} && ${at} <= ${loops.at(-1)!.point})` : "";
  }

  // ---- variables of busy loops ----

  private effectsOf(loop: LoopBlock): Effects {
    const effects = new Effects(this.representation);
    effects.add(loop);
    return effects;
  }

  /** Within `write`, variables that only this piece of the script can see stand in names of their own. */
  private holdVariables(effects: Effects, foreign: ReadonlySet<string>, write: () => string[]): string[] {
    const lines: string[] = [];
    for (const variable of effects.used.values()) {
      const { key, isList } = variable;
      // A list stays the same object, whoever changes its items.
      if (isList) {
        const name = this.newName("l");
        lines.push(`const ${name} = ${this.items(variable)};`);
        this.heldLists.set(key, name);
      } else if (!foreign.has(key)) {
        const held = new HeldVariable(this.newName("v"), this.newName("s"), {
          place: `${this.variable(variable)}.value`,
          isReadFirst: effects.readFirst.has(key),
          written: effects.written.get(key),
        });
        lines.push(...held.declaration());
        this.held.set(key, held);
      }
    }
    this.isBusy = true;
    lines.push(...write());
    this.isBusy = false;
    lines.push(...this.writeBack());
    this.held.clear();
    this.heldLists.clear();
    return lines;
  }

  /** Done before the present loop is left: its variables go back to where others see them. */
  protected writeBack(): string[] {
    return [...this.held.values()].flatMap((held) => held.writeBack());
  }
}
