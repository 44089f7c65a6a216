import { readStored } from "../local-storage.ts";
import { supportedLocales } from "./locale-names.ts";
import { loadMessages, offeredLocales } from "./messages.ts";

const isSupported = (locale: string | null | undefined): locale is string =>
  typeof locale === "string" && Object.hasOwn(supportedLocales, locale);

/** How we call languages that systems name otherwise. */
const otherNames: [RegExp, string][] = [
  [/^zh\b.*-(hant|tw|hk|mo)\b/, "zh-tw"],
  [/^zh\b/, "zh-cn"],
  [/^es-(?!es\b)/, "es-419"],
  [/^no\b/, "nb"],
  [/^gsw\b/, "de"],
];

/** The system's language itself, else a close relative, else its part before the first hyphen. */
function findOffered(systemLanguage: string, offered: readonly string[]): string | undefined {
  // Some systems still use codes that have changed since, such as "iw" for Hebrew.
  const wanted = new Intl.Locale(systemLanguage).toString().toLowerCase();
  const relatives = otherNames.filter(([pattern]) => pattern.test(wanted)).map(([, locale]) => locale);
  return [wanted, ...relatives, wanted.split("-")[0]!].find((locale) => offered.includes(locale));
}

/**
 * The language in which a window starts: an address that names one, the user's choice, else the system's if it has texts
 * here.
 */
export function findStartLocale(
  query = location.search,
  systemLanguage = navigator.language,
  offered = offeredLocales,
): string {
  const parameters = new URLSearchParams(query);
  const exact = parameters.get("locale");
  if (isSupported(exact)) return exact;

  const stored = readStored("pq:language");
  if (isSupported(stored)) return stored;

  const asked = [...parameters.getAll("locale"), ...parameters.getAll("lang")].find((value) => value !== "");
  if (isSupported(asked?.toLowerCase())) return asked!.toLowerCase();
  return findOffered(systemLanguage, offered) ?? "en";
}

/** The language of this window at its start. Its texts are there before any module that imports this one runs. */
export const startLocale = globalThis.location ? findStartLocale() : "en";
await loadMessages(startLocale);
