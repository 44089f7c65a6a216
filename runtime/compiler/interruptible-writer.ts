import { sizeOf } from "./inlining.ts";
import {
  type Input,
  inputsOf,
  type KeepBlock,
  type LoopBlock,
  loopsIn,
  type ProcedureCall,
  type StackedBlock,
  stacksOf,
} from "./intermediate.ts";
import { pointsIn } from "./interruptions.ts";
import { indent, LoopWriter } from "./loop-writer.ts";
import { translationOf } from "./operations/index.ts";

/** How far a script goes before it asks whether it is stuck. Tests set these to less. */
export const limits = {
  /** Rounds that a loop runs at once. Each question costs as much as some quick rounds. */
  quickRounds: 1000,
  /** Rounds around quick loops; a power of two. */
  outerRounds: 64,
  /** Small rounds are written this often, one behind the other. */
  copies: 4,
  /** Calls of itself after which a custom block leaves the language's own stack. */
  depth: 1000,
};

/** Searching as many items as this power of two counts as a round. */
const LONG_LIST = 12;

const isWithin = (points: readonly number[]): string =>
  points.length > 1 ? `(at >= ${points[0]} && at <= ${points.at(-1)})` : `at === ${points[0]}`;

/**
 * Writes custom blocks that can be left in the middle. They are written twice: as they begin, and as they go on after
 * an interruption, where all is skipped that comes before the point `at`.
 */
export abstract class InterruptibleWriter extends LoopWriter {
  /** What has to be known to go on from the present place. */
  private live: string[] = [];
  /** All that was live somewhere. */
  protected readonly everLive = new Set<string>();
  /** `at` may still be a point further on. */
  private isSkipping = false;

  protected withLive(names: readonly string[], write: () => string[]): string[] {
    const outer = this.live;
    this.live = [...outer, ...names];
    const lines = write();
    this.live = outer;
    return lines;
  }

  /** The blocks as they go on. */
  protected resumed(stack: readonly StackedBlock[]): string[] {
    this.isResumed = this.isSkipping = true;
    const lines = this.stack(stack);
    this.isResumed = this.isSkipping = false;
    return lines;
  }

  /** Point 0 is the beginning. */
  protected interrupt(point: number): string {
    for (const name of this.live) this.everLive.add(name);
    return `return interrupt(thread, rest, { ${[`at: ${point}`, ...this.live].join(", ")} });`;
  }

  protected override stack(blocks: readonly StackedBlock[]): string[] {
    return this.withLive([], () => super.stack(blocks));
  }

  protected override blocks(blocks: readonly StackedBlock[]): string[] {
    if (!this.isSkipping) return super.blocks(blocks);
    const lines: string[] = [];
    let others: StackedBlock[] = [];
    const addOthers = (): void => {
      if (others.length > 0)
        lines.push("if (at === 0) {", ...indent(this.notSkipping(() => super.blocks(others))), "}");
      others = [];
    };
    for (const block of blocks) {
      const points = pointsIn([block]);
      if (points.length === 0) others.push(block);
      else {
        addOthers();
        lines.push(`if (at === 0 || ${isWithin(points)}) {`, ...indent(super.blocks([block])), "}");
      }
    }
    addOthers();
    return lines;
  }

  private notSkipping(write: () => string[]): string[] {
    const wasSkipping = this.isSkipping;
    this.isSkipping = false;
    const lines = write();
    this.isSkipping = wasSkipping;
    return lines;
  }

  protected override busyBlocks(
    blocks: readonly StackedBlock[],
    busy: Parameters<LoopWriter["busyBlocks"]>[1],
  ): string[] {
    if (!this.isSkipping) return super.busyBlocks(blocks, busy);
    const points = pointsIn(blocks);
    if (points.length === 0)
      return ["if (at === 0) {", ...indent(this.notSkipping(() => super.busyBlocks(blocks, busy))), "}"];
    return [`if (at === 0 || ${isWithin(points)}) {`, ...indent(super.busyBlocks(blocks, busy)), "}"];
  }

  protected choice(block: StackedBlock & { opcode: "IF" }): string[] {
    const points = this.isSkipping ? pointsIn(block.whenTrue) : [];
    const condition = this.boolean(block.condition);
    const isTrue = !this.isSkipping
      ? condition
      : `at === 0 ? ${condition} : ${points.length > 0 ? isWithin(points) : false}`;
    const lines = [`if (${isTrue}) {`, ...indent(this.stack(block.whenTrue))];
    if (block.whenFalse.length > 0) lines.push("} else {", ...indent(this.stack(block.whenFalse)));
    return [...lines, "}"];
  }

  // ---- calls ----

  /** A call that may be interrupted. It then gives null, and the caller leaves what is to be done after it. */
  protected interruptibleCall(block: ProcedureCall | KeepBlock): string[] {
    const isKept = block.opcode === "KEEP";
    const code = this.procedureStart(isKept ? (block.value as ProcedureCall) : block);
    if (!isKept && block.isLast) return [`if (${code} === null) return withoutValue(thread, null);`, "return;"];
    const name = isKept ? `kept${block.slot}` : "";
    const call = `if (${isKept ? `(${name} = ${code})` : code} === null) ${this.interrupt(block.point!)}`;
    if (!this.isSkipping) return [call];
    const goOn = isKept ? `at = 0; ${name} = value;` : "at = 0;";
    return [`if (at === ${block.point}) { ${goOn} } else ${call}`];
  }

  protected keepForLater(block: KeepBlock): string[] {
    const name = `kept${block.slot}`;
    const lines = block.point === undefined ? [`${name} = ${this.exact(block.value)};`] : this.interruptibleCall(block);
    // Until the end of the stack.
    this.live.push(name);
    this.everLive.add(name);
    return lines;
  }

  // ---- loops ----

  protected override loop(loop: LoopBlock): string[] {
    if (loop.point === undefined) return super.loop(loop);
    const isQuick = pointsIn(loop.body).length === 0 && !this.takesLong(loop);
    if (loop.opcode === "WHILE") {
      const goOn = this.isSkipping ? [`if (at === ${loop.point}) at = 0;`] : [];
      return [...goOn, ...(isQuick ? this.notSkipping(() => this.quickWhile(loop)) : this.while(loop))];
    }
    const [round, end] = [`round${loop.point}`, `end${loop.point}`];
    const start = [`${round} = 0;`, `${end} = ${this.rounds(loop)};`];
    const lines = this.isSkipping
      ? ["if (at === 0) {", ...indent(start), `} else if (at === ${loop.point}) at = 0;`]
      : start;
    return this.withLive([round, end], () => [
      ...lines,
      ...(isQuick ? this.notSkipping(() => this.quickRounds(loop, round, end)) : this.roundsOf(loop, round, end)),
    ]);
  }

  private roundsOf(loop: LoopBlock, round: string, end: string): string[] {
    const first = this.roundStart(loop, round);
    return [
      // A round that was left goes on, whatever the test says now.
      `while (${this.isSkipping ? "at !== 0 || " : ""}${round} < ${end}) {`,
      ...indent(this.isSkipping ? first.map((line) => `if (at === 0) { ${line} }`) : first),
      ...indent(this.stack(loop.body)),
      `  ${round}++;`,
      ...indent(this.endOfRound(loop, round)),
      "}",
    ];
  }

  private while(loop: LoopBlock & { opcode: "WHILE" }): string[] {
    const test = `${this.isSkipping ? "at !== 0 || " : ""}${this.condition(loop)}`;
    return [`while (${test}) {`, ...indent(this.stack(loop.body)), ...indent(this.endOfRound(loop)), "}"];
  }

  private endOfRound(loop: LoopBlock, round = ""): string[] {
    if (loop.roundEnd === "go on") return [];
    const weights = ["1", ...this.searchedLists([loop]).map((length) => `(${length} >> ${LONG_LIST})`)];
    let isStuck = this.isStuck(weights.join(" + "));
    // Around quick loops it is enough to ask now and then. More levels would multiply what goes by unasked.
    if (round && !this.takesLong(loop) && loopsIn(loop.body).every(({ body }) => loopsIn(body).length === 0)) {
      isStuck = `(${round} & ${limits.outerRounds - 1}) === 0 && ${this.isStuck(limits.outerRounds)}`;
    }
    return [`if (${isStuck}) ${this.interrupt(loop.point!)}`];
  }

  /** Asks only after many rounds, for which the language needs no counter. */
  private quickRounds(loop: LoopBlock, round: string, end: string): string[] {
    const stop = this.newName("stop");
    const body = [...this.roundStart(loop, round), ...this.stack(loop.body)];
    return [
      `while (${round} < ${end}) {`,
      `  const ${stop} = Math.min(${round} + ${limits.quickRounds}, ${end});`,
      `  for (; ${round} < ${stop}; ${round}++) {`,
      ...indent(indent(body)),
      "  }",
      `  if (${round} < ${end} && isStuck(thread)) ${this.interrupt(loop.point!)}`,
      "}",
    ];
  }

  /** The same. A counter that counts up to a constant, for several rounds at once, costs next to nothing. */
  private quickWhile(loop: LoopBlock & { opcode: "WHILE" }): string[] {
    const count = this.newName("count");
    const condition = this.condition(loop);
    const body = ["{", ...indent(this.stack(loop.body)), "}"];
    const copy = [`if (!(${condition})) break;`, ...body];
    const copies = Array.from({ length: this.copiesOf(loop) - 1 }, () => copy).flat();
    return [
      "for (;;) {",
      `  let ${count} = 0;`,
      `  while (${count} < ${limits.quickRounds} && ${condition}) {`,
      ...indent(indent([...body, ...copies])),
      `    ${count}++;`,
      "  }",
      `  if (${count} < ${limits.quickRounds}) break;`,
      `  if (isStuck(thread)) ${this.interrupt(loop.point!)}`,
      "}",
    ];
  }

  private copiesOf(loop: LoopBlock): number {
    const size = sizeOf([...inputsOf(loop), ...loop.body], this.representation);
    return size > 80 ? 1 : size > 25 ? Math.min(2, limits.copies) : limits.copies;
  }

  /** Whether one round may take longer than thousands of others. */
  private takesLong(block: StackedBlock | Input): boolean {
    if (block.opcode === "PROCEDURE_CALL") {
      const callee = this.representation.procedures[block.variant];
      if (callee?.isInterruptible || callee?.stack?.some((inner) => this.takesLong(inner))) return true;
    }
    if (block.opcode === "BLOCK") return true;
    if (block.opcode === "OPERATION" && translationOf(block.block)?.isSlow) return true;
    return [...inputsOf(block), ...stacksOf(block).flat()].some((inner) => this.takesLong(inner));
  }

  /** Lengths of the lists that a round goes through, for each time. */
  private searchedLists(blocks: readonly (StackedBlock | Input)[]): string[] {
    return blocks.flatMap((block) => {
      const isSearch = block.opcode === "OPERATION" && block.variable && translationOf(block.block)?.isSlow;
      const inner = [...inputsOf(block), ...stacksOf(block).flat()];
      return [...(isSearch ? [`${this.items(block.variable!)}.length`] : []), ...this.searchedLists(inner)];
    });
  }
}
