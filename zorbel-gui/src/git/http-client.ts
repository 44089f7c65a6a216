import type { GitHttpRequest, GitHttpResponse } from "isomorphic-git";
import { requestSignal } from "./exclusive.ts";

/** How long a server may be silent, in milliseconds. */
const PATIENCE = 30_000;
/** What is sent may take longer: a slow connection carries so many bytes in a millisecond. */
const SLOWEST = 10;

async function gather(body: GitHttpRequest["body"]): Promise<Blob | undefined> {
  if (!body) return undefined;
  const parts: Uint8Array<ArrayBuffer>[] = [];
  // It may be a plain list, which this reads as well.
  for await (const part of body) parts.push(part as Uint8Array<ArrayBuffer>);
  return new Blob(parts);
}

/** Aborts when the server gives no sign for too long. */
function watchSilence() {
  const silence = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const wait = (patience = PATIENCE) => {
    clearTimeout(timer);
    timer = setTimeout(() => silence.abort(), patience);
  };
  return { signal: silence.signal, wait, end: () => clearTimeout(timer) };
}

async function readAnswer(response: Response, onPart: () => void): Promise<Uint8Array> {
  const parts: Uint8Array<ArrayBuffer>[] = [];
  const reader = response.body?.getReader();
  for (let next = await reader?.read(); next && !next.done; next = await reader!.read()) {
    parts.push(next.value);
    onPart();
  }
  return new Uint8Array(await new Blob(parts).arrayBuffer());
}

/** How the git library talks to servers. An answer counts only when all of it has come. */
export const gitHttpClient = {
  async request({ url, method = "GET", headers = {}, body }: GitHttpRequest): Promise<GitHttpResponse> {
    const { host } = new URL(url);
    const silence = watchSilence();
    try {
      const sent = await gather(body);
      silence.wait(PATIENCE + (sent?.size ?? 0) / SLOWEST);
      // Without cookies, and without the browser's own question for a password.
      const response = await fetch(url, {
        method,
        headers,
        body: sent,
        credentials: "omit",
        signal: AbortSignal.any([requestSignal(), silence.signal]),
      });
      silence.wait();
      const content = await readAnswer(response, silence.wait);
      return {
        url: response.url,
        method,
        statusCode: response.status,
        statusMessage: response.statusText,
        body: [content] as unknown as GitHttpResponse["body"],
        headers: Object.fromEntries(response.headers),
      };
    } catch {
      throw new Error(`The connection to ${host} failed`);
    } finally {
      silence.end();
    }
  },
};
