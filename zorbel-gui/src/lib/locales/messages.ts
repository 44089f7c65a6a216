import wordings from "virtual:english-messages";
import { hasBlockTexts, loadBlockTexts } from "#block-kit/messages/load.ts";
import { APP_NAME, BRAND } from "#distribution/product.ts";
import { englishWordings } from "../fixed-wordings.ts";
import { guiLog } from "../log.ts";
import { supportedLocales } from "./locale-names.ts";

/** Texts in ICU message format, by message id. */
export type Messages = Record<string, string>;
export type MessagesByLocale = Record<string, Messages>;

/** Fills in the product's names, so that no component has to give them as values. */
const fillInNames = (text: string) => text.replaceAll("{APP_NAME}", APP_NAME).replaceAll("{BRAND}", BRAND);
const withNames = (messages: Messages): Messages =>
  Object.fromEntries(Object.entries(messages).map(([id, text]) => [id, fillInNames(text)]));

/** The components' own wordings. Those few that are Chinese have their English text in every other language. */
const english = withNames(
  Object.fromEntries(Object.entries(wordings).map(([id, text]) => [id, englishWordings[text] ?? text])),
);

const files = import.meta.glob<Messages>("./messages/*.json", { import: "default" });
const readFile = async (locale: string) => (await files[`./messages/${locale}.json`]?.()) ?? {};

/** The languages that the menu shows: those that both the editor and the blocks speak. */
export const offeredLocales = Object.keys(supportedLocales).filter(
  (locale) => locale === "en" || (Object.hasOwn(files, `./messages/${locale}.json`) && hasBlockTexts(locale)),
);

const isAddition = (id: string) => id.startsWith("pq.");

/** The texts of a language over those it lacks. Latin American Spanish takes the additions' texts from Spanish. */
export function mergeGuiTranslations(fallback: Messages, own: Messages, spanish: Messages = {}): Messages {
  const additions = Object.entries(spanish).filter(([id]) => isAddition(id));
  return { ...fallback, ...own, ...Object.fromEntries(additions) };
}

/** Every language that the editor offers. A language has English texts until `loadMessages` has read its own. */
export const messagesByLocale: MessagesByLocale = Object.fromEntries(
  Object.keys(supportedLocales).map((locale) => [locale, english]),
);

const loaded = new Set(["en"]);
export const hasMessages = (locale: string): boolean => loaded.has(locale) || !Object.hasOwn(supportedLocales, locale);

/** Reads a language's texts, those of the blocks too. Never fails: a language that cannot be read stays English. */
export async function loadMessages(locale: string): Promise<void> {
  if (hasMessages(locale)) return;
  try {
    const fallback = locale.startsWith("zh") ? wordings : english;
    const [own, spanish] = await Promise.all([
      readFile(locale),
      locale === "es-419" ? readFile("es") : undefined,
      loadBlockTexts(locale),
    ]);
    messagesByLocale[locale] = withNames(mergeGuiTranslations(fallback, own, spanish));
    loaded.add(locale);
  } catch (error) {
    guiLog.error(`The texts of the language ${locale} could not be read:`, error);
  }
}
