import { action, slice } from "#widgets/slice.ts";
import { writeStored } from "../lib/local-storage.ts";
import { isRtlLocale } from "../lib/locales/locale-names.ts";
import { type Messages, type MessagesByLocale, messagesByLocale } from "../lib/locales/messages.ts";

export interface LocalesState {
  isRtl: boolean;
  locale: string;
  messagesByLocale: MessagesByLocale;
  /** Every text of the current language by id, English where a translation is missing. */
  messages: Messages;
}

export const initialLocaleState: LocalesState = {
  isRtl: false,
  locale: "en",
  messagesByLocale,
  messages: messagesByLocale.en,
};

/** Kept for the next window as well. */
export const selectLocale = action("zorbel-gui/locales/SELECT_LOCALE", (locale: string) => {
  writeStored("pq:language", locale);
  return { locale };
});
const updateLocales = action("zorbel-gui/locales/UPDATE_LOCALES", (messagesByLocale: MessagesByLocale) => ({
  messagesByLocale,
}));

/** An add-on's table has English wherever it was copied before the texts of that language were read. */
function textsOf(table: MessagesByLocale, locale: string): Messages {
  const given = table[locale];
  const read = messagesByLocale[locale];
  if (!given || !read || given === read) return given;
  const translate = ([id, text]: [string, string]) => [id, text === messagesByLocale.en[id] ? read[id] : text];
  return Object.fromEntries(Object.entries(given).map(translate));
}

const inLocale = (state: LocalesState, locale: string): LocalesState => ({
  ...state,
  isRtl: isRtlLocale(locale),
  locale,
  messages: textsOf(state.messagesByLocale, locale),
});

export const localesReducer = slice(initialLocaleState)
  .on(selectLocale, (state, { locale }) => inLocale(state, locale))
  .on(updateLocales, (state, { messagesByLocale }) => ({
    ...state,
    messagesByLocale,
    messages: messagesByLocale[state.locale],
  }));

/** The state of a window that starts in the given language. */
export const applyInitialLocale = (state: LocalesState, locale: string): LocalesState =>
  Object.hasOwn(state.messagesByLocale, locale) ? inLocale(state, locale) : state;
