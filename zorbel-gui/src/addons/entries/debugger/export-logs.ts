import type { LogEntry } from "./logs-tab.ts";

export const DEFAULT_FORMAT = "{sprite}: {content} ({type})";

/** A loop may have logged the same thing a billion times. From here on the number stands behind the line instead. */
const MOST_REPEATS = 10_000;

/** One line for each time that something was logged. Whatever a logged text looks like, it stays as it is. */
export function exportLogs(entries: readonly LogEntry[], format: string, unknownSprite: string): Blob {
  const lines = entries.map(({ count, targetInfo, text, type }) => {
    const values: Record<string, string> = { sprite: targetInfo?.name ?? unknownSprite, content: text, type };
    const line = format.replace(/\{(sprite|content|type)\}/g, (_mark, name: string) => values[name]!);
    return count > MOST_REPEATS ? `${line} × ${count}\n` : `${line}\n`.repeat(count);
  });
  return new Blob(lines, { type: "text/plain" });
}
