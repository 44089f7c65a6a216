import { writable } from "svelte/store";

export const MAX_LOG_ENTRIES = 500;

export interface LogEntry {
  level: "info" | "warn" | "error";
  msg: string;
  time: Date;
}

/** What has been packaged and built of one project, for the user to read. Texts are those of `fixed-text.ts`. */
export function makeBuildLog() {
  const { set, subscribe, update } = writable<LogEntry[]>([]);
  return {
    subscribe,
    clear: () => set([]),
    append(level: LogEntry["level"], msg: unknown): void {
      const entry = { level, msg: String(msg), time: new Date() };
      update((all) => [...all, entry].slice(-MAX_LOG_ENTRIES));
    },
  };
}

/** The first time of day costs a page a tenth of a second, so it is written only where the log shows. */
export const textOfEntry = ({ level, msg, time }: LogEntry): string => `${time.toLocaleTimeString()} [${level}] ${msg}`;
export const reasonOf = (error: unknown, otherwise = String(error)): string =>
  (error as Error | null)?.message || otherwise;
