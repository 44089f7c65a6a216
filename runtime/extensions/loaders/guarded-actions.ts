import type { SecurityManager } from "../security-manager.ts";

const questions = [
  "canFetch",
  "canOpenWindow",
  "canRedirect",
  "canEmbed",
  "canDownload",
  "canRecordAudio",
  "canRecordVideo",
  "canReadClipboard",
  "canNotify",
  "canGeolocate",
] as const;

export type GuardedQuestion = (typeof questions)[number];

/** Asks the manager of this moment; only true allows. */
export async function ask(manager: SecurityManager, question: GuardedQuestion, args: string[]): Promise<boolean> {
  const answer = manager[question] as (...values: string[]) => unknown;
  return (await answer.apply(manager, args)) === true;
}

async function demand(manager: SecurityManager, question: GuardedQuestion, ...args: string[]): Promise<void> {
  if (!(await ask(manager, question, args))) throw new Error(`Permission denied: ${args[0]}`);
}

/** The contents of a file on another site: the web engine saves only what is the page's own, and opens the rest. */
async function readFile(url: string): Promise<Blob | null> {
  if (!/^https?:/i.test(url)) return null;
  const response = await fetch(url).catch(() => null);
  return response?.ok ? response.blob() : null;
}

/** Milliseconds after which a file has surely been saved. */
const SAVING = 60_000;

/** Does something with an address at which the web engine finds the file. */
export async function withAddress<Result>(file: Blob, act: (address: string) => Result): Promise<Awaited<Result>> {
  const address = URL.createObjectURL(file);
  try {
    return await act(address);
  } finally {
    setTimeout(() => URL.revokeObjectURL(address), SAVING);
  }
}

function save(address: string, name: string): void {
  const link = document.createElement("a");
  link.href = address;
  link.download = name;
  // What cannot be saved is opened elsewhere, not in place of the project.
  link.target = "_blank";
  link.rel = "noreferrer";
  document.body.append(link);
  link.click();
  link.remove();
}

/** What an extension may do to the world outside, each act behind its question. */
export const guardedActions = (manager: SecurityManager) => ({
  ...(Object.fromEntries(
    questions.map((question) => [question, (...args: string[]) => ask(manager, question, args.map(String))]),
  ) as Record<GuardedQuestion, (...args: string[]) => Promise<boolean>>),

  async fetch(url: string | URL | Request, options?: RequestInit): Promise<Response> {
    const address = url instanceof Request ? url.url : String(url);
    await demand(manager, "canFetch", new URL(address, globalThis.location?.href).href);
    return fetch(url, options);
  },

  async openWindow(url: string, features = ""): Promise<Window | null> {
    await demand(manager, "canOpenWindow", url);
    return window.open(url, "_blank", features === "" ? "noreferrer" : `noreferrer,${features}`);
  },

  async redirect(url: string): Promise<void> {
    await demand(manager, "canRedirect", url);
    location.href = url;
  },

  async download(url: string, name: string): Promise<void> {
    await demand(manager, "canDownload", url, name);
    const file = await readFile(url);
    if (file) await withAddress(file, (address) => save(address, name));
    else save(url, name);
  },
});
