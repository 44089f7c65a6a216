import { inKana } from "../../util/kana.ts";
import { textLocale } from "../../util/messages.ts";

/** Languages whose names for others are nearly all the same: browsers know Bokmål, but not Nynorsk. */
const NEAR: Record<string, string> = { nn: "nb" };

/**
 * The names of languages in that of the editor, such as "German". Browsers don't know them in every language: then each
 * is called as its own speakers say, "Deutsch", which children who read no English find more easily.
 */
export function languageNames(codes: readonly string[], locale = textLocale()): Record<string, string> {
  const name = namer(locale);
  const near = namer(NEAR[locale] ?? locale);
  const english = namer("en");
  return Object.fromEntries(
    codes.map((code) => [code, name(code) ?? near(code) ?? namer(code)(code) ?? english(code) ?? code]),
  );
}

function namer(locale: string): (code: string) => string | undefined {
  try {
    if (Intl.DisplayNames.supportedLocalesOf(locale).length === 0) return () => undefined;
    const names = new Intl.DisplayNames(locale, { type: "language", fallback: "none" });
    return (code) => {
      const name = names.of(code);
      return name && inKana(locale, name);
    };
  } catch {
    // Not a language code that the platform can read.
    return () => undefined;
  }
}

/** Finds a language by code, or by its English name as older projects may hold it. */
export function findLanguage(codes: readonly string[], value: unknown, fallback: string): string {
  const wanted = String(value).toLowerCase();
  if (codes.includes(wanted)) return wanted;
  const english = Object.entries(languageNames(codes, "en")).find(([, name]) => name.toLowerCase() === wanted);
  return english?.[0] ?? codes.find((code) => code === wanted.split("-")[0]) ?? fallback;
}
