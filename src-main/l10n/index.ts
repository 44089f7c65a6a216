import fs from "node:fs";
import path from "node:path";
import type { Texts } from "#bridge/types.ts";
import { logger } from "../logger.ts";
import { settings } from "../settings.ts";
import en from "./messages/en.json" with { type: "json" };

/** The build lays the other languages beside the program. */
const folder = path.join(import.meta.dirname, "messages");
const tables: Record<string, Texts> = { en };

export function translate(id: string): string {
  return textsOf(settings.get("locale"))[id] ?? id;
}

/** All texts of the host in a language: its own, then those of the language without its region, then English. */
export function textsOf(locale: string): Texts {
  const exact = locale.toLowerCase();
  return { ...en, ...readTable(exact.split("-")[0]!), ...readTable(exact), ...readTable(locale) };
}

/** Read once. The name comes from a page, so only letters and the like make it a file. */
function readTable(language: string): Texts {
  if (!/^[a-z\d-]{2,12}$/i.test(language)) return en;
  if (!Object.hasOwn(tables, language)) {
    const file = path.join(folder, `${language}.json`);
    tables[language] = fs.existsSync(file) ? JSON.parse(fs.readFileSync(file, "utf8")) : {};
  }
  return tables[language]!;
}

export function setLocale(locale: string): void {
  settings
    .set("locale", locale)
    .catch((error) => logger.warn("SETTINGS", "The language was not stored", String(error)));
}
