/*
 * Reads what is typed straight into slots: texts, numbers, colours, and anything in parentheses.
 * The three literal sources look from one place in the query and give tokens with a value and the
 * stretch it came from, while ParenthesesKind asks another source for what stands inside and wraps
 * it. The value goes into the block; a literal's shown text is cut from the query again, so
 * quotation marks stay as typed.
 */
import type { SlotValue } from "../model/block-types.ts";
import { EmptyToken, isValidNumber, type QueryRun, QueryToken, type TokenSource } from "./tokens.ts";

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

/**
 * Past its end a string gives undefined, so the end of the query ends a word or number too.
 */
const TERMINATORS = new Set([undefined, " ", "+", "-", "*", "/", "=", "<", ">", ")", ","]);
const isTerminator = (character: string | undefined): boolean => TERMINATORS.has(character);
/** Of scripts that put no spaces between words. */
const isUnspaced = (character = ""): boolean =>
  /[\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}\p{sc=Thai}]/u.test(character);

/**
 * SourceGroup may keep these tokens, as they depend on the query and the place alone, not on the
 * depth.
 */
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
    // A text may end where a terminator meets another character, and on either side of an unspaced
    // one: "再见3秒" can be cut after each character.
    const isWithinWord = isTerminator(after) === isTerminator(before) && !isUnspaced(after) && !isUnspaced(before);
    if (end < length && isWithinWord) continue;
    // After a space the text would only repeat the shorter one, and at quoteEnd it would come
    // again with its marks.
    if (before !== " " && end !== quoteEnd) yield new LiteralToken(start, end, str.slice(start, end), true);
  }
});

export const numberLiterals = source(({ str, length }, start) => {
  // The shortest valid number wins, if a terminator or unspaced script follows. "8/4" stops after
  // 8, but in "1e+5" the "1e" before the plus is no number, so the search goes on.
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
    // Without a closing parenthesis this may run backwards, which slice answers with an empty
    // text.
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
    // The inner source may hold this kind again, as for "((1". Each level starts at least one
    // character further on, so the nesting ends with the text.
    for (const inner of this.tokenProvider.parseTokens(query, query.skipIgnorable(start + 1), depth)) {
      const after = query.skipIgnorable(inner.end);
      const isTruncated = inner.isTruncated || after === length;
      if (inner instanceof EmptyToken || !(isTruncated || lowercase[after] === ")")) continue;
      const token = new ParenthesesToken(start, isTruncated ? after : after + 1, inner);
      yield Object.assign(token, { isTruncated });
    }
  }
}
