import { addresses } from "#distribution/product.ts";
import type { OnProgress } from "../messages.ts";

/** How a remote is reached, and who asks. */
export interface Connection {
  auth: { username: string; token: string };
  disableCorsProxy?: boolean;
  onProgress?: OnProgress;
}

/** The name that servers take with any token. */
const ANYBODY = "oauth2";

export function answerAuth({ username, token }: Connection["auth"]): { username?: string; password?: string } {
  return username.trim() || token ? { username: username.trim() || ANYBODY, password: token } : {};
}

/** What the git library is told in every call that talks to a server. */
export function connectionOptions({ disableCorsProxy }: Connection) {
  return {
    // Always given: else the library takes the one that a project's configuration may name.
    corsProxy: disableCorsProxy ? "" : addresses.gitCorsProxyUrl,
    onAuthFailure: (): never => {
      throw new Error("Authentication failed. Check your username and personal access token.");
    },
  };
}
