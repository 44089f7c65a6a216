import type { MenuOption, SlotValue } from "../model/block-types.ts";
import { EmptyToken, isValidNumber, type QueryRun, QueryToken, type TokenSource } from "./tokens.ts";

/** No more results than these are shown. */
export const MOST_SHOWN = 50;

/** A word or several of a block. */
class WordToken extends QueryToken {
  constructor(
    start: number,
    end: number,
    private readonly text: string,
    private readonly option: MenuOption | null = null,
  ) {
    super(start, end);
  }

  createBlockValue(): MenuOption | null {
    return this.option;
  }

  createText(): string {
    return this.text;
  }
}

/** A text that has to be typed as it reads. At the end of the query its beginning is enough. */
function readWord(query: QueryRun, start: number, text: string, option: MenuOption | null = null): WordToken | null {
  const { length, lowercase } = query;
  const isTruncated = text.length > length - start;
  const isTyped = isTruncated ? text.startsWith(lowercase.slice(start)) : lowercase.startsWith(text, start);
  if (!isTyped) return null;
  const token = new WordToken(start, isTruncated ? length : start + text.length, text, option);
  token.isTruncated = isTruncated;
  token.isDefiningFeature = !query.isNumberFrom(start);
  return token;
}

/** In a brief query, some words at the end of a label are missing, or all of it. */
class BriefToken extends WordToken {
  override createText(query?: QueryRun, isCompletion = false): string {
    return isCompletion ? query!.str.slice(this.start, this.end) : super.createText();
  }
}

export class LabelKind implements TokenSource {
  readonly shouldCache = true;
  private readonly text: string;
  /** Nobody types the comma of "falls x > 3, dann". */
  private readonly bare: string;

  constructor(
    text: string,
    private readonly isFirst: boolean,
  ) {
    this.text = text.toLowerCase();
    this.bare = /^, *(.+)/.exec(this.text)?.[1] ?? "";
  }

  parseTokens(query: QueryRun, start: number, depth: number): QueryToken[] {
    const { bare, text } = this;
    const token = readWord(query, start, text) ?? (bare ? readWord(query, start, bare) : null);
    if (token) return [token];
    return query.isBrief && depth === 1 ? this.#readBriefly(query, start) : [];
  }

  #readBriefly(query: QueryRun, start: number): QueryToken[] {
    const { isFirst, text } = this;
    for (let end = text.lastIndexOf(" "); end > 0; end = text.lastIndexOf(" ", end - 1)) {
      if (query.lowercase.startsWith(`${text.slice(0, end)} `, start)) {
        const token = new BriefToken(start, start + end, text);
        token.isDefiningFeature = true;
        return [token];
      }
      // Without "x to", "set x to" could be anything.
      if (isFirst) break;
    }
    return isFirst ? [] : [new BriefToken(start, start, text)];
  }
}

export class MenuKind implements TokenSource {
  readonly shouldCache = true;
  private readonly texts: readonly string[];

  constructor(
    private readonly options: readonly MenuOption[],
    textOf: (option: MenuOption) => string,
  ) {
    this.texts = options.map((option) => textOf(option).toLowerCase());
  }

  parseTokens(query: QueryRun, start: number): readonly QueryToken[] {
    return shortest(this.texts.flatMap((text, i) => readWord(query, start, text, this.options[i]) ?? []));
  }
}

/** Results are ranked by their length: of hundreds of variables that begin alike only the shortest are ever shown. */
function shortest(tokens: readonly WordToken[]): readonly WordToken[] {
  if (tokens.length <= MOST_SHOWN) return tokens;
  const lengthOf = (token: WordToken) => token.createText().length;
  const kept = new Set(tokens.toSorted((one, other) => lengthOf(one) - lengthOf(other)).slice(0, MOST_SHOWN));
  return tokens.filter((token) => kept.has(token));
}

/** Something typed into a slot. */
export class LiteralToken extends QueryToken {
  constructor(
    start: number,
    end: number,
    readonly value: string,
    readonly isText = false,
  ) {
    super(start, end);
  }

  createBlockValue(): string {
    return this.value;
  }

  createText(query: QueryRun): string {
    return query.str.slice(this.start, this.end);
  }
}

const TERMINATORS = new Set([undefined, " ", "+", "-", "*", "/", "=", "<", ">", ")", ","]);
const isTerminator = (character: string | undefined): boolean => TERMINATORS.has(character);
/** Of scripts that put no spaces between words. */
const isUnspaced = (character = ""): boolean =>
  /[\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}\p{sc=Thai}]/u.test(character);

const source = (find: (query: QueryRun, start: number) => Iterable<QueryToken>): TokenSource => ({
  shouldCache: true,
  parseTokens: find,
});

/** A text in quotation marks, then all that could be meant without them, the shortest first. */
export const textLiterals = source(function* ({ str, length }, start) {
  const quoted = /^(["'])((?:\\.|(?!\1)[^\\])*)\1/s.exec(str.slice(start));
  const quoteEnd = quoted ? start + quoted[0].length : -1;
  if (quoted) yield new LiteralToken(start, quoteEnd, quoted[2]!.replace(/\\(.)/gs, "$1"), true);
  for (let end = start + 1; end <= length; end++) {
    const [before, after] = [str[end - 1], str[end]];
    const isWithinWord = isTerminator(after) === isTerminator(before) && !isUnspaced(after) && !isUnspaced(before);
    if (end < length && isWithinWord) continue;
    if (before !== " " && end !== quoteEnd) yield new LiteralToken(start, end, str.slice(start, end), true);
  }
});

export const numberLiterals = source(({ str, length }, start) => {
  for (let end = start + 1; end <= length; end++) {
    const text = str.slice(start, end);
    if ((isTerminator(str[end]) || isUnspaced(str[end])) && isValidNumber(text))
      return [new LiteralToken(start, end, text)];
  }
  return [];
});

export const colourLiterals = source(({ str }, start) => {
  const text = str.slice(start, start + 7);
  return /^#[\da-f]{6}$/i.test(text) ? [new LiteralToken(start, start + 7, text)] : [];
});

class ParenthesesToken extends QueryToken {
  override precedence = 0;

  constructor(
    start: number,
    end: number,
    private readonly innerToken: QueryToken,
  ) {
    super(start, end);
    this.isLegal = innerToken.isLegal;
    this.hasGuess = innerToken.hasGuess;
  }

  createBlockValue(): SlotValue {
    return this.innerToken.createBlockValue();
  }

  override getSubtokens(): QueryToken[] {
    return [this.innerToken];
  }

  createText(query: QueryRun, isCompletion: boolean): string {
    const { end, innerToken, start } = this;
    const before = query.str.slice(start + 1, innerToken.start);
    const after = query.str.slice(innerToken.end, end - 1);
    return `(${before}${innerToken.createText(query, isCompletion)}${after})`;
  }
}

/** Something else in parentheses, of which the last may still be missing. */
export class ParenthesesKind implements TokenSource {
  readonly shouldCache = true;

  constructor(private readonly tokenProvider: TokenSource) {}

  *parseTokens(query: QueryRun, start: number, depth: number): Iterable<QueryToken> {
    const { length, lowercase } = query;
    if (lowercase[start] !== "(") return;
    for (const inner of this.tokenProvider.parseTokens(query, query.skipIgnorable(start + 1), depth)) {
      const after = query.skipIgnorable(inner.end);
      const isTruncated = inner.isTruncated || after === length;
      if (inner instanceof EmptyToken || !(isTruncated || lowercase[after] === ")")) continue;
      const token = new ParenthesesToken(start, isTruncated ? after : after + 1, inner);
      yield Object.assign(token, { isTruncated });
    }
  }
}
