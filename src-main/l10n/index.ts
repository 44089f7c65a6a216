import type { Texts } from "#bridge/types.ts";
import { logger } from "../logger.ts";
import { settings } from "../settings.ts";
import { ar } from "./ar.ts";
import { de } from "./de.ts";
import { en } from "./en.ts";
import { zhCn } from "./zh-cn.ts";

export type TextId = keyof typeof en;

/** Each language may lack texts; English has all. */
const tables: Record<string, Partial<Record<TextId, string>>> = { ar, de, en, "zh-cn": zhCn };

export function translate(id: string): string {
  return textsOf(settings.get("locale"))[id] ?? id;
}

/** All texts of the host in a language: its own, then those of the language without its region, then English. */
export function textsOf(locale: string): Texts {
  const exact = locale.toLowerCase();
  return { ...en, ...tables[exact.split("-")[0]], ...tables[exact] };
}

export function setLocale(locale: string): void {
  settings
    .set("locale", locale)
    .catch((error) => logger.warn("SETTINGS", "The language was not stored", String(error)));
}
