import type { SlotValue } from "../model/block-types.ts";

/** So many readings of parts are tried for a query. */
export const MAX_TOKENS = 10_000;
/** From so many results on, blocks are no longer looked for inside others. */
export const MAX_RESULTS = 2000;

/** Readings that were found at one place, and sources that have to be asked again each time. */
export type Sequence = (QueryToken | TokenSource)[];

/** One look at a typed text. */
export class QueryRun {
  /** As it was typed, with plain spaces. */
  readonly str: string;
  /** Words are compared in small letters. */
  readonly lowercase: string;
  tokenCount = 0;
  resultCount = 0;
  readonly #sequences = new Map<TokenSource, (Sequence | undefined)[]>();
  readonly #areNumbers: (boolean | undefined)[] = [];
  readonly #words: (string | undefined)[] = [];
  readonly #nameEnds: (number | undefined)[] = [];

  constructor(
    text: string,
    /** Of variables and other reporters without slots, in small letters. */
    private readonly names: readonly string[],
    /** Words may be left out. */
    readonly isBrief = false,
  ) {
    this.str = text.replaceAll("\u00a0", " ");
    this.lowercase = this.str.toLowerCase();
  }

  get length(): number {
    return this.str.length;
  }

  get canCreateMoreTokens(): boolean {
    return this.tokenCount < MAX_TOKENS;
  }

  get canCreateMoreNestedBlocks(): boolean {
    return this.canCreateMoreTokens && this.resultCount < MAX_RESULTS;
  }

  /** The next place that is no space. */
  skipIgnorable(start: number): number {
    let place = start;
    while (this.lowercase[place] === " ") place++;
    return place;
  }

  /** The next space, or the end. */
  skipUnignorable(start: number): number {
    const place = this.lowercase.indexOf(" ", start);
    return place < 0 ? this.length : place;
  }

  wordAt(start: number): string {
    return (this.#words[start] ??= this.lowercase.slice(start, this.skipUnignorable(start)));
  }

  /** Where the longest name ends that begins there. */
  nameEndAt(start: number): number {
    const { lowercase, names } = this;
    return (this.#nameEnds[start] ??= names.reduce((furthest, name) => {
      const end = start + name.length;
      const isTyped =
        end > furthest && lowercase.startsWith(name, start) && !/[\p{L}\p{N}]/u.test(lowercase[end] ?? "");
      return isTyped ? end : furthest;
    }, 0));
  }

  /** Whether a text stands somewhere from `start` on, or begins where the query ends. */
  mayHold(text: string, start: number): boolean {
    const { length, lowercase } = this;
    if (lowercase.includes(text, start)) return true;
    for (let typed = Math.min(text.length - 1, length - start); typed > 0; typed--) {
      if (lowercase.endsWith(text.slice(0, typed))) return true;
    }
    return false;
  }

  /** Whether all that follows is a number. Nothing counts as one. */
  isNumberFrom(start: number): boolean {
    return (this.#areNumbers[start] ??= isValidNumber(this.lowercase.slice(start)));
  }

  /** What a source has found at a place; undefined the first time that this is asked. Slots are read more strictly. */
  sequenceOf(source: TokenSource, start: number, isInSlot: boolean): Sequence | undefined {
    return this.#sequences.get(source)?.[isInSlot ? start + 1 : 0];
  }

  keepSequence(source: TokenSource, start: number, isInSlot: boolean): Sequence {
    let places = this.#sequences.get(source);
    if (!places) this.#sequences.set(source, (places = []));
    return (places[isInSlot ? start + 1 : 0] = []);
  }
}

/** Finds readings that begin at a place. It may be asked for one after the other, so that the work can end at any time. */
export interface TokenSource {
  /** Its readings are the same each time. */
  readonly shouldCache: boolean;
  /** @param depth Blocks around the place. */
  parseTokens(query: QueryRun, start: number, depth: number): Iterable<QueryToken>;
}

/** One reading of a stretch of the query. */
export abstract class QueryToken {
  /** Of operators, the lower the tighter they bind. */
  precedence = -1;
  /** False for blocks that were found by the beginnings of some words. */
  isProper = true;
  /** The query ends within it. */
  isTruncated = false;
  /** False where a block doesn't fit its slot. It can be shown while the user types, but not made. */
  isLegal = true;
  /** A reporter was found for a few letters that may well be a text. */
  hasGuess = false;
  /** A word of a block: numbers and texts alone tell none. */
  isDefiningFeature = false;

  constructor(
    readonly start: number,
    readonly end: number,
  ) {}

  /** What it puts into its slot. */
  abstract createBlockValue(): SlotValue;

  /** How it reads: for completion as it was typed with what is missing, otherwise in full. */
  abstract createText(query: QueryRun, isCompletion: boolean): string;

  getSubtokens(): readonly QueryToken[] {
    return [];
  }

  asIllegal(): QueryToken {
    return Object.assign(Object.create(Object.getPrototypeOf(this)) as QueryToken, this, { isLegal: false });
  }
}

/** A slot that is left as it is. */
export class EmptyToken extends QueryToken {
  constructor(place: number) {
    super(place, place);
  }

  createBlockValue(): null {
    return null;
  }

  createText(): string {
    return "";
  }
}

const NUMBER = /^([+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?|[+-]?infinity|0x[\da-f]+|0o[0-7]+|0b[01]+|)$/i;

/** An empty text counts as 0. */
export const isValidNumber = (text: string): boolean => NUMBER.test(text.trim());
