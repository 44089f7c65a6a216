type Texts = Readonly<Record<string, string>>;

const files = import.meta.glob<Texts>(["./*.json", "!./en.json"], { import: "default" });

/** The texts of other languages than English, as far as they have been read. */
export const translations: Record<string, Texts> = {};

/** Whether a language has any. */
export const hasBlockTexts = (locale: string): boolean => Object.hasOwn(files, `./${locale}.json`);

/** Reads the texts that `setLocale` then puts into force. A language without any has English ones. */
export async function loadBlockTexts(locale: string): Promise<void> {
  const language = [locale, locale.toLowerCase(), locale.split("-")[0]!].find((each) => files[`./${each}.json`]);
  if (language) translations[locale.toLowerCase()] ??= await files[`./${language}.json`]!();
}
