/** Projects may name the key to them in their address, which errors show. */
export const withoutToken = (url: string): string => url.replace(/\?token=[^&#]*/, "?token=x");

/** Names are written out: they are shown, and a bundler renames classes. */

export class AbortError extends Error {
  override name = "AbortError";

  constructor(
    message = "Aborted. Although this looks like a scary error, it's perfectly normal if you interrupted a loading bar.",
  ) {
    super(message);
  }
}

/** A server has answered, but not with what was asked for. */
export class HTTPError extends Error {
  override name = "HTTPError";

  constructor(
    message: string,
    readonly status: number,
    readonly url?: string,
  ) {
    super(message);
  }
}

export class UnknownNetworkError extends Error {
  override name = "UnknownNetworkError";

  readonly url: string;

  constructor(url: string) {
    super(`Could not fetch ${withoutToken(url)} for unknown reason.`);
    this.url = withoutToken(url);
  }
}

/** The page is older or newer than the files beside it. */
export class OutdatedPackagerError extends Error {
  override name = "OutdatedPackagerError";
}

export class CannotAccessProjectError extends Error {
  override name = "CannotAccessProjectError";
}
