import { addresses, FILE_PREFIX } from "#distribution/product.ts";
import { readStoredJson, writeStored } from "../lib/local-storage.ts";

export interface Author {
  name: string;
  email: string;
}

/** Who commits while nobody has given a name. */
export const defaultAuthor: Author = { name: "User", email: `user@${FILE_PREFIX}.invalid` };

/** What git takes away at both ends of a name, so that nothing of it looks like a part of the line that it stands in. */
const edges = /^[\p{Cc} .,:;<>"'\\]+|[\p{Cc} .,:;<>"'\\]+$/gu;

const cleanName = (text: string): string => text.replace(edges, "").replace(/[\p{Cc}<>]/gu, "");

/** As it stands in a commit. Servers refuse a history with a commit whose author they cannot read. */
export const cleanAuthor = ({ name, email }: Author): Author => ({
  name: cleanName(name) || defaultAuthor.name,
  email: cleanName(email) || defaultAuthor.email,
});

function readAuthor(key: string): Author | null {
  const { name, email } = (readStoredJson(key) ?? {}) as Partial<Author>;
  return typeof name === "string" && typeof email === "string" ? { name, email } : null;
}

const storeAuthor = (key: string, { name, email }: Author): void => {
  writeStored(key, JSON.stringify({ name, email }));
};

const LAST = "yq:git-author";
const GITHUB = "yq:git-github-author";

/** Who committed last. */
export const getStoredGitAuthor = (): Author => readAuthor(LAST) ?? defaultAuthor;
export const setStoredGitAuthor = (author: Author): void => storeAuthor(LAST, author);

/** Who the account on the code host belongs to. */
export const getStoredGithubAuthor = (): Author | null => readAuthor(GITHUB);
export const setStoredGithubAuthor = (author: Author): void => storeAuthor(GITHUB, author);

/** An address of the code host that leads to the account and tells nobody's own one. */
export function githubNoreplyEmail({ login, id }: { login?: unknown; id?: unknown }): string {
  if (typeof login !== "string" || !login) return "";
  return `${typeof id === "number" ? `${id}+` : ""}${login}@${addresses.github.mailDomain}`;
}

/** Whose token this is; null when the answer names nobody. */
export async function fetchGithubAuthor(token: string): Promise<Author | null> {
  const response = await fetch(`${addresses.github.api}/user`, {
    headers: { Accept: "application/vnd.github+json", Authorization: `Bearer ${token}` },
    credentials: "omit",
  });
  if (!response.ok) throw new Error(`GitHub user lookup failed: ${response.status}`);
  const account = await response.json();
  const email = githubNoreplyEmail(account ?? {});
  return email ? { name: account.login, email } : null;
}
