import { putSecret, readSecret } from "../lib/credential-store.ts";
import { readStoredJson, writeStored } from "../lib/local-storage.ts";

/** What is remembered for a remote. The token is kept by the operating system, all else in local storage. */
export interface RemoteAuth {
  username: string;
  token: string;
  disableCorsProxy?: boolean;
}
/** By the remote's address. An older version of the program kept the token here too. */
type StoredAuth = Record<string, { username?: string; disableCorsProxy?: boolean; token?: string }>;

const KEY = "yq:git-auth";
const secretName = (url: string): string => `git:${url}`;

export function getStoredGitAuth(): StoredAuth {
  const stored = readStoredJson(KEY);
  return typeof stored === "object" && stored !== null && !Array.isArray(stored) ? (stored as StoredAuth) : {};
}

const storeAuth = (auth: StoredAuth): void => {
  writeStored(KEY, JSON.stringify(auth));
};

export async function readRemoteAuth(url: string): Promise<RemoteAuth | null> {
  const all = getStoredGitAuth();
  if (!Object.hasOwn(all, url)) return null;
  const { disableCorsProxy, ...stored } = all[url] ?? {};
  const [username, oldToken] = [stored.username, stored.token].map((text) => (typeof text === "string" ? text : ""));
  if (oldToken) {
    await putSecret(secretName(url), oldToken);
    storeAuth({ ...getStoredGitAuth(), [url]: { username, disableCorsProxy } });
  }
  return { username, disableCorsProxy, token: oldToken || (await readSecret(secretName(url))) };
}

export async function storeRemoteAuth(url: string, { username, token, disableCorsProxy }: RemoteAuth): Promise<void> {
  storeAuth({ ...getStoredGitAuth(), [url]: { username, disableCorsProxy } });
  await putSecret(secretName(url), token);
}

/** Longer than names of people are, and without what tells them from tokens. */
const looksLikeToken = (text: string): boolean => /^\w{20,}$/.test(text);

/**
 * An address without the name and token that may stand in it. Nothing follows on its path: git itself puts more behind it.
 */
export function splitRemoteUrl(address: string): { url: string; auth: RemoteAuth | null } {
  const [, place = "", query = ""] = /^([^?#]*)[?#]?(.*)$/s.exec(address.trim()) ?? [];
  const [, scheme, user, rest] = /^(https?:\/\/)([^/]*)@(.*)$/is.exec(place) ?? [];
  // Keyboards of tablets begin with a capital letter, which git does not know.
  const url = (user === undefined ? place : `${scheme}${rest}`).replace(/^https?:/i, (text) => text.toLowerCase());
  const [name = "", ...more] = (user ?? "").split(":").map(decode);
  const inQuery = [...new URLSearchParams(query)].find(([key]) => /token|key|pass/i.test(key));
  const token = more.join(":") || (inQuery?.[1] ?? "");
  if (!name && !token) return { url, auth: null };
  const auth = !token && looksLikeToken(name) ? { username: "", token: name } : { username: name, token };
  return { url, auth };
}

function decode(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}

/** Keeps what stood in an address, unless something is known for it already. Gives the address without it. */
export async function takeRemoteUrl(address: string, isNewer = true): Promise<string> {
  const { url, auth } = splitRemoteUrl(address);
  if (auth && (auth.username || auth.token) && (isNewer || !(await readRemoteAuth(url))))
    await storeRemoteAuth(url, auth);
  return url;
}
