import { formatDecimals } from "../../../lib/format-text.ts";

/** What projects can hold, in the order in which it is told. */
const FONT_FORMATS = ["ttf", "otf", "woff", "woff2"] as const;

/** As file endings, for file dialogs and for reading. */
export const FONT_FILES = FONT_FORMATS.map((format) => `.${format}`).join(", ");

/** The name and the format that a file's name proposes. */
export function describeFontFile(fileName: string): { name: string; format: string } {
  const parts = fileName.split(".");
  const format = FONT_FORMATS.find((known) => known === parts.at(-1)) ?? "ttf";
  return { name: parts[0]!, format };
}

export const formatFontSize = (bytes: number): string =>
  bytes < 1_000_000 ? `${formatDecimals(bytes / 1000)}KB` : `${formatDecimals(bytes / 1_000_000)}MB`;
