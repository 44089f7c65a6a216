import languages from "virtual:addon-texts";
import englishTexts from "virtual:addon-texts/en";
import { formattingLocale } from "../../lib/locales/locale-names.ts";
import { guiLog } from "../../lib/log.ts";
import { formatMessage, parseMessage, type Values } from "./message-format.ts";

type Texts = Record<string, string>;

interface Table {
  /** The language whose plurals and numbers the texts follow. */
  locale: string;
  texts: Texts;
}
/** The English texts of all add-ons, by the add-on's id and their own. */
export const addonMessagesEn: Texts = englishTexts;
const english: Table = { locale: "en", texts: addonMessagesEn };

/** The first one that has a text gives it. */
let tables = [english];

/** Fulfilled when the texts of the user's language are there. Until then every text is English. */
export let addonTranslationsReady = Promise.resolve();

/** Chooses the language of the add-ons, which stays until the page is loaded anew. "pt-br" has the texts of "pt" too. */
export function loadTranslations(locale: string, files = languages): void {
  const wanted = [...new Set([locale, locale.split("-")[0]!])].filter((language) => language !== "en");
  tables = [english];
  addonTranslationsReady = Promise.all(wanted.map((language) => readTable(language, files))).then((found) => {
    tables = [...found, english];
  });
}

/** Never fails: what cannot be read stays English. */
async function readTable(language: string, files: typeof languages): Promise<Table> {
  const table: Table = { locale: formattingLocale(language), texts: {} };
  try {
    if (Object.hasOwn(files, language)) table.texts = (await files[language]!()).default;
  } catch (error) {
    guiLog.error(`Add-ons stay English, since their texts in the language ${language} could not be read:`, error);
  }
  return table;
}

const escapeMarkup = (text: string) => text.replace(/[<>'"&]/g, (character) => `&#${character.charCodeAt(0)};`);

/** How an add-on looks up its texts. Each is parsed once. */
export function createTranslate(addonId: string, { forMarkup = false } = {}) {
  const parsed = new Map<string, ReturnType<typeof parseMessage>>();
  return (key: string, values: Values = {}): string => {
    const fullKey = key.startsWith("/") ? key.slice(1) : `${addonId}/${key}`;
    const table = tables.find(({ texts }) => Object.hasOwn(texts, fullKey) && texts[fullKey]);
    if (!table) return fullKey;
    const text = table.texts[fullKey]!;
    let message = parsed.get(text);
    if (!message) parsed.set(text, (message = parseMessage(text, forMarkup ? escapeMarkup : undefined)));
    return formatMessage(message, values, table.locale);
  };
}
