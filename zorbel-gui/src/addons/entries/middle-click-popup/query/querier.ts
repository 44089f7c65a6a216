import type { MenuOption, PaletteBlockType } from "../model/block-types.ts";
import { type BlockPlan, isPlan, keyOf } from "../model/plan.ts";
import { BlockTokenKind, precedenceOf, type SlotSources } from "./block-kind.ts";
import { colourLiterals, LiteralToken, numberLiterals, ParenthesesKind, textLiterals } from "./literals.ts";
import { OptionalSource, SourceGroup } from "./sources.ts";
import { isValidNumber, MAX_RESULTS, QueryRun, type QueryToken, type TokenSource } from "./tokens.ts";
import { MOST_SHOWN } from "./words.ts";

/** A block that the typed text can mean. */
export class QueryMatch {
  constructor(
    private readonly query: QueryRun,
    readonly token: QueryToken,
  ) {}

  getBlock(): BlockPlan {
    return this.token.createBlockValue() as BlockPlan;
  }

  /** For completion it begins as it was typed; otherwise it is the whole block in small letters. */
  toText(isCompletion: boolean): string {
    return this.token.createText(this.query, isCompletion);
  }
}

export interface QueryAnswer {
  /** The best ones first. */
  results: QueryMatch[];
  /** Where there are no results, something that reads well but can't be made, to go on from. */
  illegalResult: QueryMatch | null;
  /** There may be more: the search took too long. */
  limited: boolean;
}

const ofShape = (types: readonly PaletteBlockType[], ...shapes: string[]) =>
  types.filter(({ shape }) => shapes.includes(shape.name));

/** Finds blocks by what the user types. */
export class PaletteQuerier {
  private tokenGroupBlocks: TokenSource | null = null;
  private names: readonly string[] = [];

  indexWorkspace(types: readonly PaletteBlockType[]): void {
    // What binds tighter is looked for first, so that it is known when the others look for what they hold.
    const ordered = types
      // A custom block or variable may have no name at all. It can only be chosen from the whole list.
      .filter(({ parts }) => parts.length > 0)
      .toSorted((one, other) => precedenceOf(one) - precedenceOf(other));

    const round = new SourceGroup();
    const boolean = new SourceGroup();
    const stack = new SourceGroup();
    const hat = new SourceGroup();
    const withParentheses = (...sources: TokenSource[]) => {
      const group = new SourceGroup(sources);
      const slot = new OptionalSource(group);
      group.pushProviders([new ParenthesesKind(slot)]);
      return { group, slot };
    };
    const { group: inBoolean, slot: booleanSlot } = withParentheses(boolean);
    inBoolean.pushProviders([round], false);
    const sources: SlotSources = {
      text: withParentheses(new SourceGroup([textLiterals]), round, boolean).slot,
      number: withParentheses(new SourceGroup([numberLiterals]), round, boolean).slot,
      boolean: booleanSlot,
      colour: new OptionalSource(colourLiterals),
      stack: new OptionalSource(stack),
      roundMenu: round,
    };

    const own = ({ string }: MenuOption) => string;
    const english = ({ english, string }: MenuOption) => english ?? string;
    const kindsOf = (block: PaletteBlockType) => [
      new BlockTokenKind(block, block.parts, sources, own),
      ...(block.englishParts ? [new BlockTokenKind(block, block.englishParts, sources, english)] : []),
    ];
    round.pushProviders(ofShape(ordered, "Round").flatMap(kindsOf));
    boolean.pushProviders(ofShape(ordered, "Boolean").flatMap(kindsOf));
    stack.pushProviders(ofShape(ordered, "Stack", "End").flatMap(kindsOf));
    hat.pushProviders(ofShape(ordered, "Hat").flatMap(kindsOf));
    this.tokenGroupBlocks = new SourceGroup([stack, boolean, round, hat]);
    this.names = ofShape(types, "Round", "Boolean").flatMap(({ parts: [name, ...others] }) =>
      typeof name === "string" && !others.length ? name.toLowerCase() : [],
    );
  }

  clearWorkspaceIndex(): void {
    this.tokenGroupBlocks = null;
  }

  queryWorkspace(text: string): QueryAnswer {
    if (!this.tokenGroupBlocks) throw new Error("A workspace must be indexed before it can be queried!");
    if (!text.trim()) return { results: [], illegalResult: null, limited: false };
    const answer = this.#run(new QueryRun(text, this.names));
    if (answer.results.length || answer.limited) return answer;
    // Hurried people leave out the small words.
    const { limited, results } = this.#run(new QueryRun(text, this.names, true));
    return { ...answer, limited, results };
  }

  #run(query: QueryRun): QueryAnswer {
    const matches: QueryMatch[] = [];
    let illegalResult: QueryMatch | null = null;
    let limited = false;
    for (const token of this.tokenGroupBlocks!.parseTokens(query, 0, 0)) {
      if (token.end >= query.length) {
        const match = new QueryMatch(query, token);
        if (token.isLegal) matches.push(match);
        else if (!illegalResult || match.toText(true).length < illegalResult.toText(true).length) illegalResult = match;
      }
      query.resultCount++;
      if (query.resultCount === MAX_RESULTS) {
        console.warn("Warning: Workspace query exceeded maximum result count.");
        limited = true;
      }
      if (!query.canCreateMoreTokens) break;
    }
    if (!query.canCreateMoreTokens) {
      console.warn("Warning: Workspace query exceeded maximum token count.");
      limited = true;
    }
    const results = rank(dropTypedWords(query, matches));
    return { results, illegalResult: results.length ? null : illegalResult, limited };
  }
}

/** The readings that aren't made of others. */
const leavesOf = (token: QueryToken): QueryToken[] => {
  const subtokens = token.getSubtokens();
  return subtokens.length ? subtokens.flatMap(leavesOf) : [token];
};

/** Drops results that take for typed text what others know as words of blocks. */
function dropTypedWords(query: QueryRun, matches: readonly QueryMatch[]): QueryMatch[] {
  const isTaken = Array<boolean>(query.length).fill(false);
  const leaves = matches.map(({ token }) => leavesOf(token));
  const isTyped = (token: QueryToken): token is LiteralToken => token instanceof LiteralToken && token.isText;
  for (const token of leaves.flat()) {
    if (!isTyped(token) && token.isProper && !token.isTruncated) isTaken.fill(true, token.start, token.end);
  }
  return matches.filter(
    (_match, i) =>
      !leaves[i]!.some(
        (token) =>
          isTyped(token) && !isValidNumber(token.value) && isTaken.slice(token.start, token.end).includes(true),
      ),
  );
}

interface Lengths {
  stringLength: number;
  tokenLength: number;
}

/** How much of a block there is to read. What was typed into a text slot counts far more than words of blocks. */
export function getLengths({ inputs, typeInfo }: BlockPlan): Lengths {
  let stringLength = typeInfo.parts.length - 1;
  let tokenLength = typeInfo.parts.length;
  for (const part of typeInfo.parts) if (typeof part === "string") stringLength += part.length;
  for (const [i, value] of inputs.entries()) {
    if (value === null) continue;
    if (isPlan(value)) {
      const inner = getLengths(value);
      stringLength += inner.stringLength;
      tokenLength += inner.tokenLength;
    } else if (typeof value === "object") stringLength += value.string.length;
    else {
      const { defaultValue, kind } = typeInfo.inputs[i]!;
      stringLength += value.length * (kind === "text" && value !== defaultValue ? 100 : 1);
    }
  }
  return { stringLength, tokenLength };
}

/** Guesses last, then the shortest first, each once: it may have been found in two languages. */
function rank(matches: readonly QueryMatch[]): QueryMatch[] {
  const ranked = matches
    .map((match) => ({ match, ...getLengths(match.getBlock()) }))
    .sort(
      (one, other) =>
        Number(one.match.token.hasGuess) - Number(other.match.token.hasGuess) ||
        one.stringLength - other.stringLength ||
        one.tokenLength - other.tokenLength,
    );
  const found = new Map<string, QueryMatch>();
  for (const { match } of ranked) {
    const key = keyOf(match.getBlock());
    if (!found.has(key)) found.set(key, match);
    if (found.size === MOST_SHOWN) break;
  }
  return [...found.values()];
}
