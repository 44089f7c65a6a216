import { guiLog } from "../../lib/log.ts";
import { formatMessage, parseMessage, type Values } from "./message-format.ts";

type Messages = Record<string, string>;

const read = (files: Record<string, Messages>, idOf: (path: string) => string): Messages =>
  Object.fromEntries(
    Object.entries(files).flatMap(([path, texts]) =>
      Object.entries(texts).map(([key, text]) => [`${idOf(path)}/${key}`, text]),
    ),
  );

/**
 * The texts of all add-ons, by add-on id, "/" and the text's own id. The English ones stand in `messages.json` of each
 * add-on's folder, those that add-ons share in `messages/general.json`; the user's language is laid over them.
 */
export const addonMessagesEn: Messages = {
  ...read(
    import.meta.glob<Messages>("../entries/*/messages.json", { eager: true, import: "default" }),
    (path) => path.split("/").at(-2)!,
  ),
  ...read(import.meta.glob<Messages>("../messages/general.json", { eager: true, import: "default" }), () => "_general"),
};

/** One table for each language that add-ons are translated to, with the keys of the whole table. */
const files = import.meta.glob<Messages>("../messages/translations/*.json", { import: "default" });
const addonMessageLoaders = Object.fromEntries(
  Object.entries(files).map(([path, load]) => [path.split("/").at(-1)!.slice(0, -".json".length), load]),
);

/** The language itself where add-ons have its texts, else the one that it is a form of. */
export function chooseLocale(locale: string, translated: readonly string[]): string {
  return translated.includes(locale) ? locale : locale.split("-")[0];
}

let addonLocale = "en";
export let addonTranslationsReady = Promise.resolve();

/** Lays the texts of the user's language over the English ones. They stay until the page is loaded anew. */
export function loadTranslations(locale: string): void {
  addonLocale = chooseLocale(locale, Object.keys(addonMessageLoaders));
  addonTranslationsReady = readTranslations();
}

async function readTranslations(): Promise<void> {
  try {
    Object.assign(addonMessagesEn, await addonMessageLoaders[addonLocale]?.());
  } catch (error) {
    guiLog.error(`Add-ons stay English, since their texts for ${addonLocale} could not be read:`, error);
  }
}

const escapeMarkup = (text: string) => text.replace(/[<>'"&]/g, (character) => `&#${character.charCodeAt(0)};`);

/** How an add-on looks up its texts. Each text is read once. */
export function createTranslate(addonId: string, { forMarkup = false } = {}) {
  const cache = new Map<string, ReturnType<typeof parseMessage>>();
  return (key: string, values: Values = {}): string => {
    const fullKey = key.startsWith("/") ? key.slice(1) : `${addonId}/${key}`;
    let message = cache.get(fullKey);
    if (!message) {
      const text = Object.hasOwn(addonMessagesEn, fullKey) && addonMessagesEn[fullKey];
      if (!text) return fullKey;
      cache.set(fullKey, (message = parseMessage(text, forMarkup ? escapeMarkup : undefined)));
    }
    return formatMessage(message, values, addonLocale);
  };
}
