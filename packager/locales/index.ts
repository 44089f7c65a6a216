import english from "./messages/en.json";
import { names } from "./names.ts";

type Texts = Readonly<Record<string, string>>;

const files = import.meta.glob<Texts>(["./messages/*.json", "!./messages/en.json"], { import: "default" });
const tables: Record<string, Texts> = { en: english };

export const hasLocale = (code: string): boolean => code === "en" || Object.hasOwn(files, `./messages/${code}.json`);

export const localeNames = names.filter(([code]) => hasLocale(code));

/** Reads the texts of a language. Never fails: one that cannot be read stays English. */
export async function loadTexts(locale: string): Promise<void> {
  try {
    tables[locale] ??= await files[`./messages/${locale}.json`]!();
  } catch (error) {
    console.warn(`The texts of the language ${locale} could not be read`, error);
  }
}

/** The only ones that a first start chooses by itself. */
const automatic = new Set(["en", "es", "ja", "nl", "it", "sl"]);

export function firstLocale(preferred: string): string {
  const tag = preferred.toLowerCase();
  const candidates = [tag, tag.split("-")[0]!];
  return candidates.find((code) => automatic.has(code) && hasLocale(code)) ?? "en";
}

/** The text of an id, if the language has one and was read. */
export const findText = (locale: string, id: string): string | undefined => tables[locale]?.[id];

/** The text of an id, in English where the language has none; ids without a text stand for themselves. */
export const makeTranslate =
  (locale: string) =>
  (id: string): string =>
    [tables[locale], english as Texts].find((texts) => texts && Object.hasOwn(texts, id) && texts[id])?.[id] ?? id;

/** Puts values in place of the names in braces, as they are. */
export const fillIn = (text: string, values: Record<string, unknown>): string =>
  text.replace(/\{(\w+)\}/g, (placeholder, name) => (Object.hasOwn(values, name) ? String(values[name]) : placeholder));
