import { translate } from "./l10n/index.ts";

const FULL = "write-problem.disk-full";
const PROTECTED = "write-problem.protected";
const GONE = "write-problem.folder-gone";
const texts: Partial<Record<string, string>> = {
  ENOSPC: FULL,
  EDQUOT: FULL,
  EACCES: PROTECTED,
  EPERM: PROTECTED,
  EROFS: PROTECTED,
  ENOENT: GONE,
  ENOTDIR: GONE,
  EBUSY: "write-problem.in-use",
};

export const isDiskFull = (error: unknown): boolean => texts[codeOf(error)] === FULL;

const codeOf = (error: unknown): string => (error as NodeJS.ErrnoException | null)?.code ?? "";

/** Why a file could not be written, in the user's language. It names no path, since pages see it. */
export class WriteError extends Error {
  override name = "WriteError";
}

/** What the system says of files, as people say it. Other errors stay as they are. */
export function explainWriteError(error: unknown): unknown {
  const text = texts[codeOf(error)];
  return text ? new WriteError(translate(text), { cause: error }) : error;
}
