import { EmptyToken, type QueryRun, QueryToken, type TokenSource } from "./tokens.ts";

/** Offers to leave a slot empty first. */
export class OptionalSource implements TokenSource {
  readonly shouldCache: boolean;

  constructor(private readonly inner: TokenSource) {
    this.shouldCache = inner.shouldCache;
  }

  *parseTokens(query: QueryRun, start: number, depth: number): Iterable<QueryToken> {
    yield new EmptyToken(start);
    yield* this.inner.parseTokens(query, start, depth);
  }
}

/**
 * All readings of several sources, one after the other. What it has found at a place it offers again when it is asked
 * there a second time, also while it is still looking: so "1 + 2" is known when "1 + 2 + 3" is read, and nothing runs in
 * circles.
 */
export class SourceGroup implements TokenSource {
  readonly shouldCache = false;
  private readonly providers: TokenSource[] = [];
  private readonly illegalProviders: TokenSource[] = [];

  constructor(providers: readonly TokenSource[] = []) {
    this.pushProviders(providers);
  }

  pushProviders(providers: readonly TokenSource[], isLegal = true): void {
    (isLegal ? this.providers : this.illegalProviders).push(...providers);
  }

  *parseTokens(query: QueryRun, start: number, depth: number): Iterable<QueryToken> {
    const known = query.sequenceOf(this, start, depth > 0);
    // It may grow while it is read.
    if (known)
      for (const found of known) yield* found instanceof QueryToken ? [found] : found.parseTokens(query, start, depth);
    else yield* this.#find(query, start, depth);
    for (const provider of this.illegalProviders) {
      for (const token of provider.parseTokens(query, start, depth)) yield token.asIllegal();
    }
  }

  *#find(query: QueryRun, start: number, depth: number): Iterable<QueryToken> {
    const sequence = query.keepSequence(this, start, depth > 0);
    for (const provider of this.providers) {
      if (!provider.shouldCache) sequence.push(provider);
      for (const token of provider.parseTokens(query, start, depth)) {
        if (provider.shouldCache) sequence.push(token);
        yield token;
      }
    }
  }
}
