import { type Dispatch, type SetStateAction, useEffect, useState } from "react";

/** Whether a value can stand for another one: lists for lists, and records with the same fields. */
function isLike(value: unknown, model: unknown): boolean {
  if (Array.isArray(model)) return Array.isArray(value);
  if (typeof value !== typeof model || value === null) return false;
  if (typeof model !== "object") return true;
  return Object.entries(model!).every(([name, field]) => isLike((value as Record<string, unknown>)[name], field));
}

/** What stands under a key of the local storage, or the fallback when nothing does that could take its place. */
export function readStored<Value>(key: string, fallback: Value): Value {
  try {
    const value: unknown = JSON.parse(localStorage.getItem(key) || "null");
    return isLike(value, fallback) ? (value as Value) : fallback;
  } catch {
    return fallback;
  }
}

/** Gives false when the storage is full or closed. */
export function writeStored(key: string, value: unknown): boolean {
  try {
    localStorage.setItem(key, JSON.stringify(value));
    return true;
  } catch {
    return false;
  }
}

/** A state that is there again after a restart. */
export function usePersistentState<Value>(key: string, fallback: Value): [Value, Dispatch<SetStateAction<Value>>] {
  const [value, setValue] = useState(() => readStored(key, fallback));
  useEffect(() => void writeStored(key, value), [key, value]);
  return [value, setValue];
}
