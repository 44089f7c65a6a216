import { AbortError, HTTPError, withoutToken } from "../errors.ts";

const MOST_AT_ONCE = 100;
const MOST_TRIES = 4;
/** Before another try, in milliseconds; each wait is longer by as much. */
const RETRY_DELAY = 5000;

/** Tells of answers that are none. */
export function checkAnswer({ ok, status }: Response, url: string): void {
  const shown = withoutToken(url);
  if (!ok) throw new HTTPError(`Unexpected status ${status} while fetching ${shown}`, status, shown);
}

export function checkAborted(signal?: AbortSignal): void {
  if (signal?.aborted) throw new AbortError("The operation was aborted.");
}

function wait(time: number, signal?: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    const timer = setTimeout(resolve, time);
    signal?.addEventListener("abort", () => {
      clearTimeout(timer);
      resolve();
    });
  });
}

let active = 0;
const waiting: (() => void)[] = [];

async function takePlace(): Promise<void> {
  if (active < MOST_AT_ONCE) active++;
  else await new Promise<void>((resolve) => waiting.push(resolve));
}

function leavePlace(): void {
  // The place goes on to the next.
  const next = waiting.shift();
  if (next) next();
  else active--;
}

/** Downloads a file in its turn, and tries again when the server fails. */
export async function fetchInTurn(url: string, signal?: AbortSignal, tries = MOST_TRIES): Promise<Uint8Array> {
  await takePlace();
  try {
    let first: unknown;
    for (let attempt = 1; attempt <= tries; attempt++) {
      checkAborted(signal);
      try {
        const response = await fetch(url, { signal });
        checkAnswer(response, url);
        return new Uint8Array(await response.arrayBuffer());
      } catch (error) {
        checkAborted(signal);
        first ??= error;
        console.warn(`Attempt to fetch ${url} failed`, error);
        if (attempt < tries) await wait(RETRY_DELAY * (attempt - 1 + Math.random()), signal);
      }
    }
    const { message, name } = first as Error;
    throw new Error(`Failed to fetch ${url}: ${name}: ${message}`);
  } finally {
    leavePlace();
  }
}
