import { fromBase64 } from "../../util/base64.ts";
import { settledWithin } from "../../util/settled-within.ts";

/** The text of a data address; no request is made for it. */
function decodeDataAddress(url: string): string {
  const comma = url.indexOf(",");
  const head = url.slice(0, comma);
  const body = decodeURIComponent(url.slice(comma + 1));
  if (!/;\s*base64\s*$/i.test(head)) return body;
  return new TextDecoder().decode(fromBase64(body));
}

/** The script of an extension. Rejects with a text for the user; `kind` says in it how the script would run. */
export async function fetchSource(url: string, kind: "sandboxed" | "unsandboxed"): Promise<string> {
  let response: Response;
  try {
    if (url.startsWith("data:")) return decodeDataAddress(url);
    response = await fetch(url, { signal: AbortSignal.timeout(patience) });
  } catch (error) {
    throw new Error(`Error fetching ${kind} script ${url}: ${(error as Error).message}`, { cause: error });
  }
  if (!response.ok) throw new Error(`Failed to fetch ${kind} extension source: ${response.status}`);
  return response.text();
}

/** How long a script may take to arrive, and from its end to its first registration, in milliseconds. */
const patience = 30_000;

/** Waits for a script that registers its extension late; one that never does fails. */
export async function waitForRegistration(first: Promise<void>, url: string): Promise<void> {
  if (!(await settledWithin(patience, first))) throw new Error(`The script ${url} has registered no extension.`);
}

/** Runs a script as the page would, in the global scope; `url` names it in the developer tools. */
export function runSource(source: string, url: string): void {
  const name = url.startsWith("data:") ? "extension.js" : url.replace(/\s/g, "%20");
  // biome-ignore lint/security/noGlobalEval: extensions are scripts; the security manager has allowed this one
  // biome-ignore lint/complexity/noCommaOperator: called through a value, `eval` runs in the global scope
  (0, eval)(`${source}\n//# sourceURL=${name}`);
}
