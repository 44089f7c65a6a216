import { readStored } from "../local-storage.ts";
import { supportedLocales } from "./locale-names.ts";
import { loadMessages } from "./messages.ts";

const isSupported = (locale: string | null | undefined): locale is string =>
  typeof locale === "string" && Object.hasOwn(supportedLocales, locale);

/** The language itself, else its part before the first hyphen. */
function nearest(locale: string): string | undefined {
  return [locale, locale.split("-")[0]].find(isSupported);
}

/** The language in which a window starts: an address that names one, the user's choice, else the system's. */
export function findStartLocale(query = location.search, systemLanguage = navigator.language): string {
  const parameters = new URLSearchParams(query);
  const exact = parameters.get("locale");
  if (isSupported(exact)) return exact;

  const stored = readStored("pq:language");
  if (isSupported(stored)) return stored;

  const asked = [...parameters.getAll("locale"), ...parameters.getAll("lang")].find((value) => value !== "");
  if (isSupported(asked?.toLowerCase())) return asked!.toLowerCase();
  return nearest(systemLanguage.toLowerCase()) ?? "en";
}

/** The language of this window at its start. Its texts are there before any module that imports this one runs. */
export const startLocale = globalThis.location ? findStartLocale() : "en";
await loadMessages(startLocale);
