import type { AsyncEntry } from "@napi-rs/keyring";
import { APP_NAME } from "#distribution/product.ts";
import { logger } from "./logger.ts";

/** Loaded when it is first needed. Where there is none for this system, it counts as a store that is missing. */
async function openEntry(name: string): Promise<AsyncEntry> {
  const keyring = await import("@napi-rs/keyring");
  return new keyring.AsyncEntry(APP_NAME, name);
}

/** Tokens and keys, which the operating system keeps for the user. They are in no file of ours, and in no log. */
export const secrets = {
  /** The empty text removes the entry. False when the system keeps nothing: then the caller has to. */
  async put(name: string, secret: string): Promise<boolean> {
    try {
      const entry = await openEntry(name);
      if (secret) await entry.setPassword(secret);
      else await entry.deletePassword();
      return true;
    } catch (error) {
      logger.warn("SECRETS", "The system keeps no secrets", (error as Error).message);
      return false;
    }
  },

  async read(name: string): Promise<string | null> {
    try {
      return await (await openEntry(name)).getPassword();
    } catch {
      return null;
    }
  },
};
