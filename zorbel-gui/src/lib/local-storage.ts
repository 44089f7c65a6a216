// Local storage may be missing, blocked or full. The editor then works on with its defaults.

export function readStored(key: string): string | null {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}

/** Tells whether the value was stored. */
export function writeStored(key: string, value: string): boolean {
  try {
    localStorage.setItem(key, value);
    return true;
  } catch {
    return false;
  }
}

export function removeStored(key: string): void {
  try {
    localStorage.removeItem(key);
  } catch {
    // Then nothing is stored either.
  }
}

/** Calls back when another window has stored or removed the value. Returns how to stop it. */
export function onStoredElsewhere(key: string, callback: () => void): () => void {
  const handleStorage = (event: StorageEvent) => {
    // There is no key when everything was removed.
    if (event.key === key || event.key === null) callback();
  };
  globalThis.addEventListener?.("storage", handleStorage);
  return () => globalThis.removeEventListener?.("storage", handleStorage);
}

/** The parsed value, or null when there is none or it is no JSON. */
export function readStoredJson(key: string): unknown {
  try {
    return JSON.parse(readStored(key) ?? "null");
  } catch {
    return null;
  }
}
