/**
 * Brings a part of the program that is fetched when it is first needed, as in
 * `async () => (await import("./paint-editor.tsx")).PaintEditor`. The function itself stands for the part, so a row of
 * data can hold it.
 */
export type Load<Part> = () => Promise<Part>;

const parts = new WeakMap<Load<unknown>, { promise: Promise<unknown>; part?: unknown }>();

/** Loads the part at the first call and keeps it. After a failure the next call tries again. */
export function loadOnce<Part>(load: Load<Part>): Promise<Part> {
  let entry = parts.get(load);
  if (!entry) {
    const promise = load();
    entry = { promise };
    parts.set(load, entry);
    promise.then(
      (part) => parts.set(load, { promise, part }),
      () => parts.delete(load),
    );
  }
  return entry.promise as Promise<Part>;
}

/** What `loadOnce` has brought already. */
export function loadedPart<Part>(load: Load<Part>): Part | undefined {
  return parts.get(load)?.part as Part | undefined;
}
