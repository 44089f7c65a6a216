import { formattingLocale } from "../../lib/locales/locale-names.ts";
import { guiLog } from "../../lib/log.ts";
import { formatMessage, parseMessage, type Values } from "./message-format.ts";

type Texts = Record<string, string>;

/** The texts of a file with the add-on's id before their own: it is the name of the folder around `messages/`. */
function withAddonId(file: string, texts: Texts): Texts {
  const folder = file.split("/").at(-3)!;
  const id = folder === "shared" ? "_general" : folder;
  return Object.fromEntries(Object.entries(texts).map(([key, text]) => [`${id}/${key}`, text]));
}

/** The English texts of all add-ons. Those of other languages are read only when theirs is chosen. */
export const addonMessagesEn: Texts = Object.assign(
  {},
  ...Object.entries(
    import.meta.glob<Texts>("../{entries/*,shared}/messages/en.json", { eager: true, import: "default" }),
  ).map(([file, texts]) => withAddonId(file, texts)),
);
const translations = import.meta.glob<Texts>(["../{entries/*,shared}/messages/*.json", "!**/en.json"], {
  import: "default",
});

interface Table {
  /** The language whose plurals and numbers the texts follow. */
  locale: string;
  texts: Texts;
}
const english: Table = { locale: "en", texts: addonMessagesEn };

/** The first one that has a text gives it. */
let tables = [english];

/** Fulfilled when the texts of the user's language are there. Until then every text is English. */
export let addonTranslationsReady = Promise.resolve();

/** Chooses the language of the add-ons, which stays until the page is loaded anew. "pt-br" has the texts of "pt" too. */
export function loadTranslations(locale: string, files = translations): void {
  const languages = new Set([locale, locale.split("-")[0]!]);
  tables = [english];
  addonTranslationsReady = Promise.all([...languages].map((language) => readTable(language, files))).then((found) => {
    tables = [...found, english];
  });
}

/** Never fails: what cannot be read stays English. */
async function readTable(language: string, files: typeof translations): Promise<Table> {
  const wanted = Object.entries(files).filter(([file]) => file.endsWith(`/${language}.json`));
  const parts = wanted.map(async ([file, load]) => {
    try {
      return withAddonId(file, await load());
    } catch (error) {
      guiLog.error(`Texts of add-ons stay English, since ${file} could not be read:`, error);
    }
  });
  return { locale: formattingLocale(language), texts: Object.assign({}, ...(await Promise.all(parts))) };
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
