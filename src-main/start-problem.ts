/*
 * Turns an error that stopped the start into a text for the user: the error is reduced to a kind,
 * the kind picks a translated text, and the placeholders in it are filled in.
 */
import { APP_NAME } from "#distribution/product.ts";
import { translate } from "./l10n/index.ts";
import { dataFolder } from "./paths.ts";
import { BrowserError } from "./shell/browser/browser-process.ts";

const byCode: Partial<Record<string, string>> = {
  ENOSPC: "disk-full",
  EDQUOT: "disk-full",
  EACCES: "folder-refused",
  EPERM: "folder-refused",
  EROFS: "folder-refused",
  ENOENT: "folder-refused",
  ENOTDIR: "folder-refused",
  EEXIST: "folder-refused",
};

function kindOf(error: unknown): string {
  if (error instanceof BrowserError) return error.program === null ? "no-browser" : "broken-browser";
  return byCode[(error as NodeJS.ErrnoException).code ?? ""] ?? "other";
}

/** What keeps the application from starting, and what to do about it. */
export function describeStartProblem(error: unknown): string {
  const values: Record<string, string> = {
    app: APP_NAME,
    browser: (error instanceof BrowserError && error.program) || "",
    folder: dataFolder,
    error: (error as Error).message,
  };
  // The function inserts values literally, so a `$&` in a path or message stays as it is. Names
  // without a value become empty.
  return translate(`start-problem.${kindOf(error)}`).replace(/\{(\w+)\}/g, (_, name: string) => values[name] ?? "");
}
