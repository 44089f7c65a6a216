import type { BlockPart, BlockSlot, MenuOption, PaletteBlockType, SlotValue } from "../model/block-types.ts";
import { PartsToken, type WordForm, WordsToken } from "./block-tokens.ts";
import { SourceGroup } from "./sources.ts";
import { isValidNumber, MAX_RESULTS, type QueryRun, type QueryToken, type TokenSource } from "./tokens.ts";
import { LabelKind, MenuKind } from "./words.ts";

/** What can be typed into a slot, by its kind. Menus have their own entries, and round ones take reporters too. */
export type SlotSources = Readonly<Record<Exclude<BlockSlot["kind"], "menu"> | "roundMenu", TokenSource>>;

/** Operators by the strength with which they bind. Numbers begin at 1. */
const ORDER_OF_OPERATIONS = [
  "",
  "operator_join",
  "operator_round",
  "operator_mathop",
  "operator_mod",
  "operator_divide",
  "operator_multiply",
  "operator_subtract",
  "operator_add",
  "operator_equals",
  "operator_lt",
  "operator_gt",
  "operator_or",
  "operator_and",
  "operator_not",
];
const NOT = ORDER_OF_OPERATIONS.indexOf("operator_not");

/** −1 for blocks that are no operators. */
export const precedenceOf = ({ id }: PaletteBlockType): number => ORDER_OF_OPERATIONS.indexOf(id);

const NOTHING: readonly QueryToken[] = [];

const wordsOf = (text: string): string[] => text.toLowerCase().split(" ");

/** Reads one block of the palette as it is worded in one language. */
export class BlockTokenKind implements TokenSource {
  readonly shouldCache = true;
  private readonly precedence: number;
  private readonly slotNumbers: readonly number[];
  private readonly fullTokenProviders: readonly TokenSource[];
  /** All words by which it can be found. */
  private readonly words: readonly string[];
  /** The label behind a slot with which it begins: without this in the query there is no need to look further. */
  private readonly landmark: string | null;
  #stringForms: readonly WordForm[] | undefined;

  constructor(
    private readonly block: PaletteBlockType,
    private readonly parts: readonly BlockPart[],
    sources: SlotSources,
    private readonly textOf: (option: MenuOption) => string,
  ) {
    this.precedence = precedenceOf(block);
    this.slotNumbers = parts.map((part) => (typeof part === "string" ? -1 : block.inputs.indexOf(part)));
    this.fullTokenProviders = parts.map((part, i) => {
      if (typeof part === "string") return new LabelKind(part, i === 0);
      if (part.kind !== "menu") return sources[part.kind];
      const menu = new MenuKind(part.values, textOf);
      return part.isRound ? new SourceGroup([menu, sources.roundMenu]) : menu;
    });
    this.words = [...new Set(parts.flatMap((part) => this.#textsOf(part)).flatMap(wordsOf))];
    const [first, second] = parts;
    const isOpen = typeof first === "object" && first.kind !== "menu" && typeof second === "string";
    this.landmark = isOpen ? second.toLowerCase() : null;
  }

  #textsOf(part: BlockPart): string[] {
    if (typeof part === "string") return [part];
    return part.kind === "menu" ? part.values.map(this.textOf) : [];
  }

  parseTokens(query: QueryRun, from: number, depth: number): Iterable<QueryToken> {
    const start = query.skipIgnorable(from);
    // A block shows by one of its words, so there has to be something to read.
    if (start >= query.length || (depth > 0 && !query.canCreateMoreNestedBlocks)) return NOTHING;
    const mayBegin = this.landmark === null || query.mayHold(this.landmark, start);
    const word = query.wordAt(start);
    const hasWord = this.words.some((known) => known.startsWith(word));
    return mayBegin || hasWord ? this.#read(query, start, depth, mayBegin, hasWord) : NOTHING;
  }

  *#read(query: QueryRun, start: number, depth: number, mayBegin: boolean, hasWord: boolean): Iterable<QueryToken> {
    let isFound = false;
    if (mayBegin) {
      for (const subtokens of this.#parseSubtokens(query, 0, start, depth, true)) {
        if (!subtokens.some((_token, i) => this.#isDefined(query, subtokens, i))) continue;
        isFound = true;
        const end = query.skipIgnorable(subtokens.at(-1)!.end);
        const token = new PartsToken(start, end, this.block, subtokens, this.slotNumbers);
        token.precedence = this.precedence;
        yield token;
      }
    }
    if (!isFound && hasWord) yield* this.#parseWords(query, start, depth);
  }

  /** Whether a part tells that the block is meant: numbers and texts alone don't. */
  #isDefined(query: QueryRun, subtokens: readonly QueryToken[], index: number): boolean {
    const token = subtokens[index]!;
    if (token.start >= query.length) return false;
    if (token.isDefiningFeature) return true;
    // The rest of "score-1" could be a number, but something stands before it.
    const before = subtokens[index - 1];
    return this.precedence >= 0 && typeof this.parts[index] === "string" && !!before && before.end > before.start;
  }

  /** Readings of the parts from `index` on. */
  *#parseSubtokens(
    query: QueryRun,
    index: number,
    from: number,
    depth: number,
    goesOn: boolean,
  ): Iterable<readonly QueryToken[]> {
    const start = query.skipIgnorable(from);
    for (const token of this.fullTokenProviders[index]!.parseTokens(query, start, depth + 1)) {
      query.tokenCount++;
      if (!query.canCreateMoreTokens || (depth > 0 && !query.canCreateMoreNestedBlocks)) return;
      if (!this.#mayHold(token, index)) continue;
      if (goesOn && token.isLegal && index < this.parts.length - 1) {
        // What follows the end of the query is only there to be shown.
        for (const rest of this.#parseSubtokens(query, index + 1, token.end, depth, !token.isTruncated)) {
          yield [token, ...rest];
        }
      } else yield [token];
    }
  }

  /** An operator holds others that bind tighter, and its like in its first slot: "1 - 2 - 3" subtracts 2 first. */
  #mayHold({ precedence }: QueryToken, index: number): boolean {
    if (this.precedence < 0) return true;
    if (precedence > this.precedence) return index > 0 && precedence === NOT;
    return precedence !== this.precedence || !this.parts.slice(0, index).some(takesBlocks);
  }

  /** Beginnings of words in their order are enough, where nothing is to be put into slots. */
  *#parseWords(query: QueryRun, start: number, depth: number): Iterable<QueryToken> {
    const { length, lowercase } = query;
    // Who has typed "score" in a slot doesn't mean "high score".
    const known = depth > 0 ? query.nameEndAt(start) : 0;
    // Nor is a word such as "to" there for all blocks that have it.
    const mayBeginWithin = depth === 0 || this.parts.length === 1;
    for (const form of (this.#stringForms ??= this.#findStringForms())) {
      let last = -1;
      let isDefined = false;
      let place = start;
      while (place < length) {
        const end = query.skipUnignorable(place);
        const word = lowercase.slice(place, end);
        const next = form.strings.findIndex((string, i) => i > last && string.startsWith(word));
        if (next < 0 || (last < 0 && next > 0 && !mayBeginWithin)) break;
        last = next;
        isDefined ||= !isValidNumber(word);
        place = query.skipIgnorable(end);
        // In a slot more can follow.
        const isWhole = place >= length;
        if (isDefined && end > known && (isWhole || depth > 0))
          yield new WordsToken(start, isWhole ? length : end, this.block, form);
      }
    }
  }

  #findStringForms(): readonly WordForm[] {
    let forms: WordForm[] = [{ strings: [], values: [] }];
    for (const [i, part] of this.parts.entries()) {
      if (typeof part === "string") {
        forms = forms.map(({ strings, values }) => ({ strings: [...strings, ...wordsOf(part)], values }));
      } else if (part.kind === "menu") {
        forms = forms.flatMap(({ strings, values }) =>
          part.values.map((option) => ({
            strings: [...strings, ...wordsOf(this.textOf(option))],
            values: Object.assign([...values], { [this.slotNumbers[i]!]: option }) as SlotValue[],
          })),
        );
        // Several long menus have more combinations than anybody can look through.
        forms.length = Math.min(forms.length, MAX_RESULTS);
      }
    }
    return forms;
  }
}

const takesBlocks = (part: BlockPart): boolean => typeof part !== "string" && (part.kind !== "menu" || part.isRound);
