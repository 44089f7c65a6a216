import { slice } from "#widgets/slice.ts";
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

export const SELECT_LOCALE = "zorbel-gui/locales/SELECT_LOCALE";
const UPDATE_LOCALES = "zorbel-gui/locales/UPDATE_LOCALES";

const inLocale = (state: LocalesState, locale: string): LocalesState => ({
  ...state,
  isRtl: isRtlLocale(locale),
  locale,
  messages: state.messagesByLocale[locale],
});

export const localesReducer = slice<LocalesState>(initialLocaleState, {
  [SELECT_LOCALE]: (state, { locale }) => inLocale(state, locale),
  [UPDATE_LOCALES]: (state, action) => ({
    ...state,
    messagesByLocale: action.messagesByLocale,
    messages: action.messagesByLocale[state.locale],
  }),
});

/** Kept for the next window as well. */
export function selectLocale(locale: string) {
  writeStored("pq:language", locale);
  return { type: SELECT_LOCALE, locale };
}

/** The state of a window that starts in the given language. */
export const applyInitialLocale = (state: LocalesState, locale: string): LocalesState =>
  Object.hasOwn(state.messagesByLocale, locale) ? inLocale(state, locale) : state;
