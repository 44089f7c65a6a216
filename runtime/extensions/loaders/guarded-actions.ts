import { isDataAddress } from "../../util/data-address.ts";
import type { Asker, SecurityManager } from "../security-manager.ts";

/** What an extension may ask, and how many texts belong to each question. */
const questions = {
  canFetch: 1,
  canOpenWindow: 1,
  canRedirect: 1,
  canEmbed: 1,
  canDownload: 2,
  canRecordAudio: 0,
  canRecordVideo: 0,
  canReadClipboard: 0,
  canNotify: 0,
  canGeolocate: 0,
} as const;

type Question = keyof typeof questions;

/** Letters of an address or a name that a user could judge. An address may hold a whole picture or recording. */
const LONGEST_TEXT = 1 << 14;
const LONGEST_CONTENT = 1 << 26;

const isSensible = (text: string): boolean => text.length <= (isDataAddress(text) ? LONGEST_CONTENT : LONGEST_TEXT);

/** Asks the manager of this moment; only true allows. Question and texts may come out of a sandbox, and be anything. */
export async function ask(
  manager: SecurityManager,
  asker: Asker,
  question: string,
  given: readonly unknown[],
): Promise<boolean> {
  if (!Object.hasOwn(questions, question)) throw new Error(`There is no question ${question.slice(0, 100)}.`);
  const texts = Array.from({ length: questions[question as Question] }, (_, i) => String(given[i] ?? ""));
  if (!texts.every(isSensible)) return false;
  const answer = manager[question as Question] as (...values: unknown[]) => unknown;
  return (await answer.apply(manager, [...texts, asker])) === true;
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
export function guardedActions(manager: SecurityManager, asker: Asker) {
  const demand = async (question: Question, ...texts: string[]) => {
    if (!(await ask(manager, asker, question, texts)))
      throw new Error(`Permission denied: ${texts[0]?.slice(0, 1000)}`);
  };
  return {
    ...(Object.fromEntries(
      Object.keys(questions).map((question) => [
        question,
        (...texts: unknown[]) => ask(manager, asker, question, texts),
      ]),
    ) as Record<Question, (...texts: string[]) => Promise<boolean>>),

    async fetch(url: string | URL | Request, options?: RequestInit): Promise<Response> {
      const address = url instanceof Request ? url.url : String(url);
      await demand("canFetch", new URL(address, globalThis.location?.href).href);
      return fetch(url, options);
    },

    async openWindow(url: string, features = ""): Promise<Window | null> {
      await demand("canOpenWindow", url);
      return window.open(url, "_blank", features === "" ? "noreferrer" : `noreferrer,${features}`);
    },

    async redirect(url: string): Promise<void> {
      await demand("canRedirect", url);
      location.href = url;
    },

    async download(url: string, name?: string): Promise<void> {
      // The user is told the name that the file gets.
      const fileName = name || "download";
      await demand("canDownload", url, fileName);
      const file = await readFile(url);
      if (file) await withAddress(file, (address) => save(address, fileName));
      else save(url, fileName);
    },
  };
}
