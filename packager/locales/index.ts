import { type Catalogue, englishMessages } from "./en.ts";

/** All languages that the window may have, each by its own name, in the order in which they are offered. */
const names: readonly [code: string, name: string][] = [
  ["en", "English"],
  ["ca", "Català"],
  ["cs", "Česky"],
  ["de", "Deutsch"],
  ["es", "Español (España)"],
  ["fi", "Suomi"],
  ["fr", "Français"],
  ["hu", "Magyar"],
  ["it", "Italiano"],
  ["ja", "日本語"],
  ["ko", "한국어"],
  ["lt", "Lietuvių"],
  ["nb", "Norsk Bokmål"],
  ["nl", "Nederlands"],
  ["pl", "Polski"],
  ["pt", "Português"],
  ["pt-br", "Português Brasileiro"],
  ["ru", "Русский"],
  ["sl", "Slovenščina"],
  ["sv", "Svenska"],
  ["tr", "Türkçe"],
  ["uk", "Українська"],
  ["zh-cn", "简体中文"],
  ["zh-tw", "繁體中文"],
];

/** A catalogue is one file; the window offers the languages that have one. */
const files = import.meta.glob<Catalogue>("./messages/*.json", { eager: true, import: "default" });

export const packagerCatalogues: Readonly<Record<string, Catalogue>> = {
  en: englishMessages,
  ...Object.fromEntries(Object.entries(files).map(([path, texts]) => [/([\w-]+)\.json$/.exec(path)![1], texts])),
};

export const localeNames = names.filter(([code]) => Object.hasOwn(packagerCatalogues, code));

/** The only ones that a first start chooses by itself. */
const automatic = new Set(["en", "es", "ja", "nl", "it", "sl"]);

export function firstLocale(preferred: string): string {
  const tag = preferred.toLowerCase();
  const candidates = [tag, tag.split("-")[0]!];
  return candidates.find((code) => automatic.has(code) && Object.hasOwn(packagerCatalogues, code)) ?? "en";
}

function find(catalogue: Catalogue, id: string): string | undefined {
  let found: unknown = catalogue;
  for (const part of id.split(".")) {
    found = found && typeof found === "object" && Object.hasOwn(found, part) ? (found as any)[part] : undefined;
  }
  return typeof found === "string" && found !== "" ? found : undefined;
}

/** The text of an id, in English where the language has none; ids without a text stand for themselves. */
export const makeTranslate =
  (locale: string) =>
  (id: string): string =>
    find(packagerCatalogues[locale] ?? englishMessages, id) ?? find(englishMessages, id) ?? id;

/** Puts values in place of the names in braces, one after another and as they are. */
export const fillIn = (text: string, values: Record<string, unknown>): string =>
  Object.entries(values).reduce((result, [name, value]) => result.replace(`{${name}}`, () => String(value)), text);
