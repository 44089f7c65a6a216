import { toNumber } from "../util/cast.ts";
import { Effects, usedByCalls } from "./effects.ts";
import { HeldVariable } from "./held-variable.ts";
import { INTEGER, InputType, isAlways } from "./input-type.ts";
import { InputWriter } from "./input-writer.ts";
import type { Input, LoopBlock, StackedBlock } from "./intermediate.ts";
import { literal } from "./literal.ts";

export const indent = (lines: readonly string[]): string[] => lines.map((line) => `  ${line}`);

/** Blocks that are written together. */
interface Piece {
  blocks: StackedBlock[];
  /** A loop whose variables nobody else can see meanwhile, behind blocks that set some of them. */
  busy?: {
    /** What the custom blocks touch that it calls. */
    foreign: ReadonlySet<string>;
  };
}

/** Writes loops as code, and keeps the variables of busy ones at hand. */
export abstract class LoopWriter extends InputWriter {
  protected abstract stackedBlock(block: StackedBlock): string[];

  protected stack(blocks: readonly StackedBlock[]): string[] {
    if (this.isBusy) return this.blocks(blocks);
    return this.piecesOf(blocks).flatMap(({ blocks, busy }) =>
      busy ? this.busyBlocks(blocks, busy) : this.blocks(blocks),
    );
  }

  protected blocks(blocks: readonly StackedBlock[]): string[] {
    return blocks.flatMap((block) => this.within(() => this.stackedBlock(block)));
  }

  protected loop(loop: LoopBlock): string[] {
    const [round, end] = [this.newName("i"), this.newName("n")];
    const lines = this.within(() => {
      if (loop.opcode !== "WHILE") this.places?.know(loop.blockId!, `[${round}, ${end}]`);
      const body = [...this.roundStart(loop, round), ...this.stack(loop.body)];
      if (loop.roundEnd === "yield") body.push(this.giveTurn(loop.blockId));
      else if (loop.roundEnd === "yield when stuck") {
        body.push(`if (${this.isStuck()}) {`, `  ${this.giveTurn(loop.blockId)}`, "}");
      }
      return body;
    });
    const head =
      loop.opcode === "WHILE"
        ? `while (${this.condition(loop)}) {`
        : `for (let ${round} = 0, ${end} = ${this.rounds(loop)}; ${round} < ${end}; ${round}++) {`;
    return [head, ...indent(lines), "}"];
  }

  protected condition(loop: LoopBlock & { opcode: "WHILE" }): string {
    const code = this.boolean(loop.condition);
    return loop.isUntil ? `!${code}` : code;
  }

  protected rounds({ opcode, times }: LoopBlock & { times: Input }): string {
    if (opcode === "FOR_EACH") return this.number(times);
    if (times.opcode === "CONSTANT") return literal(Math.round(toNumber(times.value)));
    return isAlways(times.type, INTEGER) ? this.number(times) : `Math.round(${this.number(times)})`;
  }

  protected roundStart(loop: LoopBlock, round: string): string[] {
    return loop.opcode === "FOR_EACH" ? [this.setTo(loop.variable, `${round} + 1`, InputType.POSITIVE_INTEGER)] : [];
  }

  /** Asks whether the script holds up the frame. The clock is looked at after a number of such questions. */
  protected isStuck(weight: number | string = 1): string {
    return `(thread.roundsToClock -= ${weight}) <= 0 && isStuck(thread)`;
  }

  // ---- variables of busy loops ----

  /** Loops whose variables nobody else can see, each with the blocks before it that set them. */
  private piecesOf(blocks: readonly StackedBlock[]): Piece[] {
    const pieces: Piece[] = [];
    let others: StackedBlock[] = [];
    const addOthers = (): void => {
      if (others.length > 0) pieces.push({ blocks: others });
      others = [];
    };
    for (const block of blocks) {
      const effects = "body" in block && block.roundEnd !== "yield" ? this.effectsOf([block]) : null;
      const foreign = effects && !effects.isOpen ? usedByCalls(effects.calls, this.representation, this.script) : null;
      others.push(block);
      if (!effects || !foreign) continue;
      let start = others.length - 1;
      while (start > 0 && this.preparesFor(others[start - 1]!, effects)) start--;
      const busy = others.splice(start);
      addOthers();
      pieces.push({ blocks: busy, busy: { foreign } });
    }
    addOthers();
    return pieces;
  }

  /** Whether the block only sets a variable of the loop. */
  private preparesFor(block: StackedBlock, { used }: Effects): boolean {
    if (block.opcode !== "SET_VARIABLE" || !used.has(block.variable.key)) return false;
    const { isOpen, calls } = this.effectsOf([block]);
    return !isOpen && calls.size === 0;
  }

  private effectsOf(stack: readonly StackedBlock[]): Effects {
    const effects = new Effects(this.representation);
    effects.addStack(stack);
    return effects;
  }

  /** Variables that only these blocks can see stand in names of their own. */
  protected busyBlocks(blocks: readonly StackedBlock[], { foreign }: NonNullable<Piece["busy"]>): string[] {
    const lines: string[] = [];
    const effects = this.effectsOf(blocks);
    const ofLoop = this.effectsOf(blocks.slice(-1)).written;
    const prepared = this.effectsOf(blocks.slice(0, -1)).written;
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
          isReadFirst: this.isResumed || effects.readFirst.has(key),
          written: ofLoop.get(key),
          prepared: prepared.get(key),
        });
        this.held.set(key, held);
      }
    }
    this.isBusy = true;
    const written = this.blocks(blocks);
    this.isBusy = false;
    for (const held of [...this.held.values(), ...this.heldArguments.values()]) lines.push(...held.declaration());
    const giveBack = [...this.held.values()].flatMap((held) => held.writeBack());
    this.held.clear();
    this.heldArguments.clear();
    this.heldLists.clear();
    if (giveBack.length === 0) return [...lines, ...written];
    // However the blocks are left: others see the variables again.
    return [...lines, "try {", ...indent(written), "} finally {", ...indent(giveBack), "}"];
  }
}
