import type { MenuOption } from "../model/block-types.ts";
import { type QueryRun, QueryToken, type TokenSource } from "./tokens.ts";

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
    // "go to x 5 y 5"
    const [name] = text.split(/[:：]$/);
    if (name && name !== text && query.lowercase.startsWith(`${name} `, start)) {
      const token = new BriefToken(start, start + name.length, text);
      token.isDefiningFeature = true;
      return [token];
    }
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
