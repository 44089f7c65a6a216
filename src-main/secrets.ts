import type { AsyncEntry } from "@napi-rs/keyring";
import { APP_NAME } from "#distribution/product.ts";
import { logger } from "./logger.ts";

/** Loaded when it is first needed. Where there is none for this system, it counts as a store that is missing. */
async function openEntry(name: string): Promise<AsyncEntry> {
  const keyring = await import("@napi-rs/keyring");
  return new keyring.AsyncEntry(APP_NAME, name);
}

/** What the system did not take. All windows have it until the application ends. */
const refused = new Map<string, string>();

/** Tokens and keys, which the operating system keeps for the user. They are in no file of ours, and in no log. */
export const secrets = {
  /** The empty text removes the entry. False when the system keeps nothing: then it is gone after a restart. */
  async put(name: string, secret: string): Promise<boolean> {
    // At once, since another window may ask before the system has answered.
    refused.set(name, secret);
    try {
      const entry = await openEntry(name);
      if (secret) await entry.setPassword(secret);
      else await entry.deletePassword();
      if (refused.get(name) === secret) refused.delete(name);
      return true;
    } catch (error) {
      logger.warn("SECRETS", "The system keeps no secrets", (error as Error).message);
      return false;
    }
  },

  async read(name: string): Promise<string | null> {
    const held = refused.get(name);
    if (held !== undefined) return held || null;
    try {
      return await (await openEntry(name)).getPassword();
    } catch {
      return null;
    }
  },
};
