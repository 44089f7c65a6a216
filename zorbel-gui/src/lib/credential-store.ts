/** Where secrets such as access tokens are kept: by the operating system, else in this window's memory. */
export interface CredentialStore {
  /** Gives false when the secret was not kept. The empty text removes it. */
  putSecret(name: string, secret: string): Promise<boolean>;
  readSecret(name: string): Promise<string | null>;
}

let host: CredentialStore | null = null;
const memory = new Map<string, string>();

export function setCredentialStore(store: CredentialStore | null): void {
  host = store;
}

let lastPut: Promise<void> = Promise.resolve();

/** One after another: what is typed is stored with each letter, and the last state has to stay. */
export function putSecret(name: string, secret: string): Promise<void> {
  lastPut = lastPut.then(() => keepSecret(name, secret));
  return lastPut;
}

async function keepSecret(name: string, secret: string): Promise<void> {
  const isKept = await host?.putSecret(name, secret).catch(() => false);
  if (isKept || !secret) memory.delete(name);
  else memory.set(name, secret);
}

/** The empty text when there is none. */
export async function readSecret(name: string): Promise<string> {
  return memory.get(name) ?? (await host?.readSecret(name).catch(() => null)) ?? "";
}
