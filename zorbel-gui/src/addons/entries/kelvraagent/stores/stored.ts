import { type Dispatch, type SetStateAction, useEffect, useState } from "react";

/** What stands under a key of the local storage, or the fallback when nothing readable does. */
export function readStored<Value>(key: string, fallback: Value): Value {
  try {
    return (JSON.parse(localStorage.getItem(key) || "null") as Value | null) ?? fallback;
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
