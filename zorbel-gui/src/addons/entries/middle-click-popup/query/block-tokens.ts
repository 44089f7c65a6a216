import type { PaletteBlockType, SlotValue } from "../model/block-types.ts";
import { type BlockPlan, createBlock } from "../model/plan.ts";
import { type QueryRun, QueryToken } from "./tokens.ts";

/** A block that was typed. Its value is a plan of it. */
abstract class BlockToken extends QueryToken {
  #plan: BlockPlan | undefined;

  constructor(
    start: number,
    end: number,
    readonly block: PaletteBlockType,
  ) {
    super(start, end);
  }

  createBlockValue(): BlockPlan {
    if (!this.isLegal) throw new Error("Cannot create a block from an illegal token.");
    return (this.#plan ??= createBlock(this.block, this.values()));
  }

  /** In the order of the block's slots. */
  protected abstract values(): readonly SlotValue[];
}

/** With so many, the beginning of a reporter's name is one. */
const FEW_LETTERS = 3;

/** A block of which part after part was typed. */
export class PartsToken extends BlockToken {
  constructor(
    start: number,
    end: number,
    block: PaletteBlockType,
    private readonly subtokens: readonly QueryToken[],
    /** For each part of the wording the number of the slot that it is, or −1. */
    private readonly slotNumbers: readonly number[],
  ) {
    super(start, end, block);
    this.isLegal = subtokens.every(({ isLegal }) => isLegal);
    this.isTruncated = subtokens.length < slotNumbers.length || subtokens.some(({ isTruncated }) => isTruncated);
    this.hasGuess = subtokens.some((token, i) => token.hasGuess || this.isGuess(token, i));
  }

  /**
   * "x > 3" compares something called x, but "say no" doesn't mean "not", and "go to mouse" not "mouse x", while a menu has
   * an entry "mouse-pointer".
   */
  private isGuess(token: QueryToken, index: number): boolean {
    if (!(token instanceof BlockToken)) return false;
    const kind = this.block.inputs[this.slotNumbers[index]!]?.kind;
    if (kind === "menu") return token.isTruncated || !token.isProper;
    const isShort = token.isTruncated && token.end - token.start < FEW_LETTERS;
    return kind === "text" && index > 0 && (isShort || !token.isProper);
  }

  protected override values(): SlotValue[] {
    const values: SlotValue[] = [];
    for (const [i, token] of this.subtokens.entries()) {
      const slot = this.slotNumbers[i]!;
      if (slot >= 0) values[slot] = token.createBlockValue();
    }
    return values;
  }

  override getSubtokens(): readonly QueryToken[] {
    return this.subtokens;
  }

  createText(query: QueryRun, isCompletion: boolean): string {
    const { end, isLegal, isTruncated, start, subtokens } = this;
    if (isCompletion && !isTruncated) return query.str.slice(start, end);
    let text = query.str.slice(start, subtokens[0]!.start);
    for (const [i, token] of subtokens.entries()) {
      if (!isLegal && token.start >= query.length) break;
      const part = token.createText(query, isCompletion);
      text += part;
      const next = subtokens[i + 1];
      if (!next) break;
      const isMissing = !isCompletion || next.start >= query.length;
      if (token.end !== next.start) text += query.str.slice(token.end, next.start);
      else if (isMissing && part && !part.endsWith(" ")) text += " ";
    }
    return text;
  }
}

/** A block as its words in a row, with one choice from each of its menus. */
export interface WordForm {
  strings: readonly string[];
  values: readonly SlotValue[];
}

/** A block that was found by the beginnings of some of its words. */
export class WordsToken extends BlockToken {
  override isProper = false;

  constructor(
    start: number,
    end: number,
    block: PaletteBlockType,
    private readonly form: WordForm,
  ) {
    super(start, end, block);
  }

  protected override values(): readonly SlotValue[] {
    return this.form.values;
  }

  createText(query: QueryRun, isCompletion: boolean): string {
    return isCompletion ? query.str.slice(this.start, this.end) : this.form.strings.join(" ");
  }
}
