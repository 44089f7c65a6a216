import type { GitHttpRequest, GitHttpResponse } from "isomorphic-git";
import { requestSignal } from "./exclusive.ts";

async function gather(body: GitHttpRequest["body"]): Promise<Blob | undefined> {
  if (!body) return undefined;
  const parts: Uint8Array<ArrayBuffer>[] = [];
  // It may be a plain list, which this reads as well.
  for await (const part of body) parts.push(part as Uint8Array<ArrayBuffer>);
  return new Blob(parts);
}

/** How the git library talks to servers. An answer counts only when all of it has come. */
export const gitHttpClient = {
  async request({ url, method = "GET", headers = {}, body }: GitHttpRequest): Promise<GitHttpResponse> {
    const { host } = new URL(url);
    try {
      // Without cookies, and without the browser's own question for a password.
      const response = await fetch(url, {
        method,
        headers,
        body: await gather(body),
        credentials: "omit",
        signal: requestSignal(),
      });
      const content = new Uint8Array(await response.arrayBuffer());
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
    }
  },
};
