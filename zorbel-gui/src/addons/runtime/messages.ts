import englishTexts from "virtual:addon-texts";
import { guiLog } from "../../lib/log.ts";
import { formatMessage, parseMessage, type Values } from "./message-format.ts";

type Texts = Record<string, string>;

interface Table {
  /** The language whose plurals and numbers the texts follow. */
  locale: string;
  texts: Texts;
}

const languages = import.meta.glob<Texts>("../messages/*.json", { import: "default" });

/** The English texts of all add-ons, by the add-on's id and their own. */
export const addonMessagesEn: Texts = englishTexts;
const english: Table = { locale: "en", texts: addonMessagesEn };

/** The first one that has a text gives it. */
type Tables = readonly Table[];

let tables: Tables = [english];

/** Fulfilled when the texts of the user's language are there. Until then every text is English. */
export let addonTranslationsReady = Promise.resolve();

/** Chooses the language of the add-ons, which stays until the page is loaded anew. "pt-br" has the texts of "pt" too. */
export function loadTranslations(locale: string, files = languages): void {
  tables = [english];
  addonTranslationsReady = readTables(locale, files).then((found) => {
    tables = found;
  });
}

/** The texts of a language, for an add-on that follows its changes while it runs. */
export async function readTables(locale: string, files = languages): Promise<Tables> {
  const wanted = [...new Set([locale, locale.split("-")[0]!])].filter((language) => language !== "en");
  return [...(await Promise.all(wanted.map((language) => readTable(language, files)))), english];
}

/** Never fails: what cannot be read stays English. */
async function readTable(language: string, files: typeof languages): Promise<Table> {
  const table: Table = { locale: language, texts: {} };
  try {
    table.texts = (await files[`../messages/${language}.json`]?.()) ?? {};
  } catch (error) {
    guiLog.error(`Add-ons stay English, since their texts in the language ${language} could not be read:`, error);
  }
  return table;
}

const escapeMarkup = (text: string) => text.replace(/[<>'"&]/g, (character) => `&#${character.charCodeAt(0)};`);

interface TranslateOptions {
  forMarkup?: boolean;
  /** Gives the texts of another language than that of the start, if there is one now. */
  getTables?: () => Tables | undefined;
}

/** How an add-on looks up its texts. Each is parsed once. */
export function createTranslate(addonId: string, { forMarkup = false, getTables }: TranslateOptions = {}) {
  const parsed = new Map<string, ReturnType<typeof parseMessage>>();
  return (key: string, values: Values = {}): string => {
    const fullKey = key.startsWith("/") ? key.slice(1) : `${addonId}/${key}`;
    const table = (getTables?.() ?? tables).find(({ texts }) => Object.hasOwn(texts, fullKey) && texts[fullKey]);
    if (!table) return fullKey;
    const text = table.texts[fullKey]!;
    let message = parsed.get(text);
    if (!message) parsed.set(text, (message = parseMessage(text, forMarkup ? escapeMarkup : undefined)));
    return formatMessage(message, values, table.locale);
  };
}
