import { createHash } from "node:crypto";
import fs from "node:fs";
import path from "node:path";
import type { Table } from "./tables.ts";

export interface Translation {
  text: string;
  /** Tells the English text that this one was made from. Empty where nobody has noted it. */
  mark: string;
  /** The English word is the right one in this language too. */
  isSame: boolean;
}

/** Ends each file, so that all texts above it end alike and Git can put those of two people together. */
export const LAST_LINE = '  "~": ""\n}\n';

/** Six letters and digits for a text in its English wording. Translators answer by them. */
export function markOf(table: Table, id: string): string {
  const hash = createHash("sha1").update(`${table.name} ${id} ${table.english[id]}`).digest();
  return hash.readUIntBE(0, 6).toString(36).padStart(6, "0").slice(-6);
}

export const fileOf = (table: Table, language: string) => path.join(table.folder, `${language}.json`);

export function readTranslations(table: Table, language: string): Map<string, Translation> {
  const file = fileOf(table, language);
  if (!fs.existsSync(file)) return new Map();
  const { "~": _last, ...lines } = JSON.parse(fs.readFileSync(file, "utf8")) as Record<string, string>;
  return new Map(
    Object.entries(lines).map(([key, text]) => {
      const [id, mark = ""] = key.split("#");
      return [id!, { text, mark: mark.replace("=", ""), isSame: mark.endsWith("=") }];
    }),
  );
}

export function writeTranslations(table: Table, language: string, translations: Map<string, Translation>): void {
  const lines = [...translations]
    .sort(([a], [b]) => (a < b ? -1 : 1))
    .map(([id, { text, mark, isSame }]) => {
      const key = `${id}${mark && `#${mark}`}${isSame ? "=" : ""}`;
      return `  ${JSON.stringify(key)}: ${JSON.stringify(text)},\n`;
    });
  if (lines.length === 0) fs.rmSync(fileOf(table, language), { force: true });
  else fs.writeFileSync(fileOf(table, language), `{\n${lines.join("")}${LAST_LINE}`);
}
