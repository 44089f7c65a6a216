import { AbortError, HTTPError, UnknownNetworkError, withoutToken } from "../errors.ts";

type Kinds = { arraybuffer: Uint8Array; text: string; json: unknown };
export type ResponseKind = keyof Kinds;

export interface DownloadRequest<Kind extends ResponseKind> {
  /** Several are tried in order. */
  url: string | readonly string[];
  type: Kind;
  /** Told of the part that is there, from 0 to 1. */
  progressCallback?(progress: number): void;
  /** Stands in for a length that the server does not tell. */
  estimatedSize?: number;
  /** Ends the download with its event "abort". */
  abortTarget?: EventTarget;
}

/** Reads a body piece by piece, so that its progress can be seen. */
export async function readBody(
  response: Response,
  report?: (progress: number) => void,
  estimatedSize = 0,
): Promise<Uint8Array> {
  if (!response.body || !report) return new Uint8Array(await response.arrayBuffer());
  // The length of a compressed answer is not that of what is read here.
  const length = response.headers.has("Content-Encoding") ? 0 : Number(response.headers.get("Content-Length"));
  const total = length || estimatedSize;
  const pieces: Uint8Array[] = [];
  let read = 0;
  const reader = response.body.getReader();
  for (;;) {
    const { done, value } = await reader.read();
    if (done) break;
    pieces.push(value);
    read += value.length;
    if (total > 0) report(Math.min(1, read / total));
  }
  const whole = new Uint8Array(read);
  let offset = 0;
  for (const piece of pieces) {
    whole.set(piece, offset);
    offset += piece.length;
  }
  return whole;
}

async function request<Kind extends ResponseKind>(url: string, options: DownloadRequest<Kind>): Promise<Kinds[Kind]> {
  const { abortTarget, estimatedSize, progressCallback, type } = options;
  const controller = new AbortController();
  const abort = () => controller.abort();
  abortTarget?.addEventListener("abort", abort, { once: true });
  try {
    const response = await fetch(url, { signal: controller.signal });
    if (response.status !== 200) {
      throw new HTTPError(`Couldn't fetch ${withoutToken(url)}: status code ${response.status}`, response.status);
    }
    const bytes = await readBody(response, progressCallback, estimatedSize);
    if (type === "arraybuffer") return bytes as Kinds[Kind];
    const text = new TextDecoder().decode(bytes);
    return (type === "json" ? JSON.parse(text) : text) as Kinds[Kind];
  } catch (error) {
    if (controller.signal.aborted) throw new AbortError(`Couldn't fetch ${withoutToken(url)}: aborted`);
    if (error instanceof HTTPError || error instanceof SyntaxError) throw error;
    throw new UnknownNetworkError(url);
  } finally {
    abortTarget?.removeEventListener("abort", abort);
  }
}

/** A server that says that the file is not there speaks for all mirrors. */
const isFinal = (error: unknown): boolean =>
  error instanceof AbortError || (error instanceof HTTPError && (error.status === 400 || error.status === 404));

/** Downloads from the first address that answers. What a server said counts more than that another did not answer. */
export async function fetchFromUrls<Kind extends ResponseKind>(options: DownloadRequest<Kind>): Promise<Kinds[Kind]> {
  const urls = typeof options.url === "string" ? [options.url] : options.url;
  if (urls.length === 0) throw new Error("no URLs");
  let failure: unknown;
  for (const url of urls) {
    try {
      return await request(url, options);
    } catch (error) {
      if (isFinal(error)) throw error;
      const isWorseKnown = failure instanceof UnknownNetworkError && !(error instanceof UnknownNetworkError);
      if (failure === undefined || isWorseKnown) failure = error;
    }
  }
  throw failure;
}
