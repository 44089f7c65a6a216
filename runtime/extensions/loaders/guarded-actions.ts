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
    const link = document.createElement("a");
    link.href = url;
    link.download = name;
    document.body.append(link);
    link.click();
    link.remove();
  },
});
