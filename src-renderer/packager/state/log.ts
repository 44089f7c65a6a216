import { writable } from "svelte/store";

export const MAX_LOG_ENTRIES = 500;

export interface LogEntry {
  level: "info" | "warn" | "error";
  msg: string;
  time: string;
}

const entries = writable<LogEntry[]>([]);

/** What has been packaged and built, for the user to read. Texts are those of `fixed-text.ts`. */
export const buildLog = {
  subscribe: entries.subscribe,
  clear: () => entries.set([]),
  append(level: LogEntry["level"], msg: unknown): void {
    const entry = { level, msg: String(msg), time: new Date().toLocaleTimeString() };
    entries.update((all) => [...all, entry].slice(-MAX_LOG_ENTRIES));
  },
};

export const textOfEntry = ({ level, msg, time }: LogEntry): string => `${time} [${level}] ${msg}`;
export const reasonOf = (error: unknown): string => (error as Error | null)?.message || String(error);
