import { trustedExtensionURLPrefixes } from "#distribution/trusted-sites.ts";
import { isDataAddress } from "#runtime/util/data-address.ts";
import { readStored, writeStored } from "../local-storage.ts";

/** Addresses, to the letter, that the user lets run without the sandbox, until the page closes. */
const approvedUnsandboxedURLs = new Set<string>();

export function approveUnsandboxedURL(url: string): void {
  approvedUnsandboxedURLs.add(url);
}

export function withdrawUnsandboxedURL(url: string): void {
  approvedUnsandboxedURLs.delete(url);
}

/** Whether an extension runs without the sandbox. Scheme and host may be written in any way. */
export function isTrustedExtensionURL(url: string): boolean {
  if (approvedUnsandboxedURLs.has(url)) return true;
  if (isDataAddress(url) || !URL.canParse(url)) return false;
  const { href } = new URL(url);
  return trustedExtensionURLPrefixes.some((prefix) => href.startsWith(prefix));
}

const LAST_CHOICE = "pq:persisted_unsandboxed";

/** How the user left the box "Run without sandbox". */
export const readPersistedUnsandboxed = (): boolean => readStored(LAST_CHOICE) === "true";

export function writePersistedUnsandboxed(flag: boolean): void {
  writeStored(LAST_CHOICE, String(flag));
}
