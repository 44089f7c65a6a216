import type { Texts } from "#bridge/types.ts";
import { settings } from "../settings.ts";
import { en } from "./en.ts";

export type TextId = keyof typeof en;

/** Each language may lack texts; English has all. */
const tables: Record<string, Partial<Record<TextId, string>>> = { en };

export function translate(id: string): string {
  return textsOf(settings.get("locale"))[id] ?? id;
}

/** All texts of the host in a language: its own, then those of the language without its region, then English. */
export function textsOf(locale: string): Texts {
  const exact = locale.toLowerCase();
  return { ...en, ...tables[exact.split("-")[0]], ...tables[exact] };
}

export function setLocale(locale: string): void {
  settings.set("locale", locale).catch(() => {});
}
