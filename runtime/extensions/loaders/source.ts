/** The text of a data address; no request is made for it. */
function decodeDataAddress(url: string): string {
  const comma = url.indexOf(",");
  const head = url.slice(0, comma);
  const body = decodeURIComponent(url.slice(comma + 1));
  if (!/;\s*base64\s*$/i.test(head)) return body;
  return new TextDecoder().decode(Uint8Array.from(atob(body), (letter) => letter.charCodeAt(0)));
}

/** The script of an extension. Rejects with a text for the user. */
export async function fetchSource(url: string): Promise<string> {
  let response: Response;
  try {
    if (url.startsWith("data:")) return decodeDataAddress(url);
    response = await fetch(url);
  } catch (error) {
    throw new Error(`Error fetching unsandboxed script ${url}: ${(error as Error).message}`, { cause: error });
  }
  if (!response.ok) throw new Error(`Failed to fetch unsandboxed extension source: ${response.status}`);
  return response.text();
}

/** Runs a script as the page would, in the global scope; `url` names it in the developer tools. */
export function runSource(source: string, url: string): void {
  const name = url.startsWith("data:") ? "extension.js" : url.replace(/\s/g, "%20");
  // biome-ignore lint/security/noGlobalEval: extensions are scripts; the security manager has allowed this one
  // biome-ignore lint/complexity/noCommaOperator: called through a value, `eval` runs in the global scope
  (0, eval)(`${source}\n//# sourceURL=${name}`);
}
