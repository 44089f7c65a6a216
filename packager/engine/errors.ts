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

  constructor(readonly url: string) {
    super(`Could not fetch ${url} for unknown reason.`);
  }
}

/** The page is older or newer than the files beside it. */
export class OutdatedPackagerError extends Error {
  override name = "OutdatedPackagerError";
}

export class CannotAccessProjectError extends Error {
  override name = "CannotAccessProjectError";
}
