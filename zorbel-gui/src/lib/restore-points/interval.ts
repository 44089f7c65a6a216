import { onStoredElsewhere, readStored, readStoredJson, writeStored } from "../local-storage.ts";

const KEY = "pq:restore-point-interval";
const FIVE_MINUTES = 300_000;
const NEVER = -1;

/** Milliseconds from one restore point to the next; negative for never. */
export function readInterval(): number {
  const stored = readStored(KEY);
  if (stored && Number.isFinite(Number(stored))) return Number(stored);
  // Earlier versions had an add-on for this. The next change of any add-on drops its entry, so the choice moves here.
  const addons = readStoredJson("pq:addons") as Record<string, { enabled?: boolean }> | null;
  if (!addons?.["pq-disable-restore-points"]?.enabled) return FIVE_MINUTES;
  setInterval(NEVER);
  return NEVER;
}

export function setInterval(milliseconds: number): void {
  writeStored(KEY, String(milliseconds));
}

/** Calls back when another window has chosen another interval. Returns how to stop it. */
export const onOtherIntervalChosen = (callback: () => void): (() => void) => onStoredElsewhere(KEY, callback);
