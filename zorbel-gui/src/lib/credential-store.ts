/** Where secrets such as access tokens are kept, for all windows. Without one each page has those of its own. */
export interface CredentialStore {
  /** Gives false when the secret will not be there after a restart. The empty text removes it. */
  putSecret(name: string, secret: string): Promise<boolean>;
  readSecret(name: string): Promise<string | null>;
}

let host: CredentialStore | null = null;
const memory = new Map<string, string>();

export function setCredentialStore(store: CredentialStore | null): void {
  host = store;
}

let lastPut: Promise<unknown> = Promise.resolve();

/**
 * One after another: what is typed is stored with each letter, and the last state has to stay. Tells whether it will be
 * there after a restart.
 */
export function putSecret(name: string, secret: string): Promise<boolean> {
  const put = lastPut.then(() => keepSecret(name, secret));
  lastPut = put;
  return put;
}

async function keepSecret(name: string, secret: string): Promise<boolean> {
  if (!host) memory.set(name, secret);
  return (await host?.putSecret(name, secret).catch(() => false)) || !secret;
}

/** The empty text when there is none. */
export async function readSecret(name: string): Promise<string> {
  const secret = host ? await host.readSecret(name).catch(() => null) : memory.get(name);
  return secret ?? "";
}
