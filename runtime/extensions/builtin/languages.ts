import { textLocale } from "../../util/messages.ts";

/** The names of languages in that of the editor, such as "German"; the code where the platform knows none. */
export function languageNames(codes: readonly string[], locale = textLocale()): Record<string, string> {
  let names: Intl.DisplayNames | null = null;
  try {
    names = new Intl.DisplayNames([locale, "en"], { type: "language" });
  } catch {
    // Not a language code that the platform can read.
  }
  return Object.fromEntries(codes.map((code) => [code, names?.of(code) ?? code]));
}

/** Finds a language by code, or by its English name as older projects may hold it. */
export function findLanguage(codes: readonly string[], value: unknown, fallback: string): string {
  const wanted = String(value).toLowerCase();
  if (codes.includes(wanted)) return wanted;
  const english = Object.entries(languageNames(codes, "en")).find(([, name]) => name.toLowerCase() === wanted);
  return english?.[0] ?? codes.find((code) => code === wanted.split("-")[0]) ?? fallback;
}
