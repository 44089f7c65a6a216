import { isDataAddress, readDataAddress } from "../../util/data-address.ts";
import { settledWithin } from "../../util/settled-within.ts";
import type { PageExtension } from "../host.ts";
import type { SandboxMode } from "../security-manager.ts";

/** An address in a text for the user; one that holds the whole script would fill the screen. */
export const shortAddress = (url: string): string =>
  isDataAddress(url) ? url.replace(/^([^,]{0,80}).*/s, "$1...") : url;

export interface Script {
  source: string;
  /** The address that has answered: the one that was asked may have passed the question on. */
  url: string;
}

/** The script of an extension. Rejects with a text for the user, which says how the script would run. */
export async function fetchScript(url: string, mode: SandboxMode): Promise<Script> {
  const kind = mode === "unsandboxed" ? mode : "sandboxed";
  let response: Response;
  try {
    if (isDataAddress(url)) return { source: readDataAddress(url), url };
    response = await fetch(url, { signal: AbortSignal.timeout(patience) });
  } catch (error) {
    const { message } = error as Error;
    throw new Error(`Error fetching ${kind} script ${shortAddress(url)}: ${message}`, { cause: error });
  }
  if (!response.ok) throw new Error(`Failed to fetch ${kind} extension source: ${response.status}`);
  return { source: await response.text(), url: response.redirected ? response.url : url };
}

/** How long a script may take to arrive, and from its end to its first registration, in milliseconds. */
const patience = 30_000;

/** Waits for a script that registers its extension late; one that never does fails. */
export async function waitForRegistration(first: Promise<void>, url: string): Promise<void> {
  if (!(await settledWithin(patience, first)))
    throw new Error(`The script ${shortAddress(url)} has registered no extension.`);
}

/** Scripts may hand over anything. */
export function checkExtension(extension: PageExtension): void {
  if (typeof extension?.getInfo !== "function") throw new TypeError("An extension needs a function getInfo.");
}

/** Runs a script as the page would, in the global scope, and gives its value; `url` names it in the developer tools. */
export function runSource(source: string, url: string): unknown {
  const name = isDataAddress(url) ? "extension.js" : url.replace(/\s/g, "%20");
  // biome-ignore lint/security/noGlobalEval: extensions are scripts; the security manager has allowed this one
  // biome-ignore lint/complexity/noCommaOperator: called through a value, `eval` runs in the global scope
  return (0, eval)(`${source}\n//# sourceURL=${name}`);
}
