import { derived, type Writable, writable } from "svelte/store";
import { firstLocale, hasLocale, loadTexts, makeTranslate } from "#packager/locales/index.ts";
import { isRecord } from "#runtime/serialise/stored.ts";

/** The page goes on without its storage, and forgets. */
function readStored(key: string): string | null {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}

function writeStored(key: string, value: string | null): void {
  try {
    if (value === null) localStorage.removeItem(key);
    else localStorage.setItem(key, value);
  } catch (error) {
    console.warn("The browser keeps no settings", error);
  }
}

/** Undefined when there is nothing, or nothing that can be read. */
export function readKept(key: string): unknown {
  try {
    return JSON.parse(readStored(key) ?? "null") ?? undefined;
  } catch {
    // Somebody else has written it.
    return undefined;
  }
}

/** What is stored, with that in it which is another now than it was before. */
function withChanges(stored: unknown, before: unknown, now: unknown): unknown {
  if (!isRecord(stored) || !isRecord(before) || !isRecord(now)) return now;
  const entries = Object.keys({ ...stored, ...now }).map((name) => {
    const isSame = JSON.stringify(before[name]) === JSON.stringify(now[name]);
    return [name, isSame ? stored[name] : withChanges(stored[name], before[name], now[name])];
  });
  return Object.fromEntries(entries);
}

/**
 * A store whose value is there again the next time, or what `toKept` makes of it. Of a record only the changes are
 * written: another window may have changed the rest.
 */
export function writablePersistentStore<Value>(
  key: string | (() => string),
  initial: Value,
  toKept: (value: Value) => unknown = (value) => value,
): Writable<Value> {
  const keyNow = () => (typeof key === "string" ? key : key());
  const store = writable((readKept(keyNow()) as Value | undefined) ?? initial);
  let before: string | undefined;
  store.subscribe((value) => {
    // The value itself may be changed in place.
    const now = JSON.stringify(toKept(value));
    if (before !== undefined)
      writeStored(keyNow(), JSON.stringify(withChanges(readKept(keyNow()), JSON.parse(before), JSON.parse(now))));
    before = now;
  });
  return store;
}

/** Shown in a dialog until it is null again. */
export const errorStore = writable<unknown>(null);

const noProgress = { progress: 0, visible: false, text: "" };
const progress = writable({ ...noProgress });
export const progressStore = { ...progress, reset: () => progress.set({ ...noProgress }) };

const THEME_KEY = "Q5.theme";
export type Theme = "system" | "dark" | "light";
const isTheme = (text: unknown): text is Theme => text === "system" || text === "dark" || text === "light";

// The page's first script reads it before any other runs, so it is plain text.
const storedTheme = readStored(THEME_KEY);
export const themeStore = writable<Theme>(isTheme(storedTheme) ? storedTheme : "system");
themeStore.subscribe((theme) => writeStored(THEME_KEY, theme === "system" ? null : theme));

export const localeStore = writablePersistentStore("Q5.locale", firstLocale(globalThis.navigator?.language ?? "en"));
// The first to hear of a language, so that nobody looks for texts in one that there is not.
localeStore.subscribe((locale) => {
  const known = hasLocale(locale) ? locale : "en";
  if (known !== locale) localeStore.set(known);
  if (globalThis.document) document.documentElement.lang = known;
});

/** Gives the text of an id in the language of the moment, once its texts are there. */
export const translator = derived(
  localeStore,
  (locale, set) => {
    let isChosen = true;
    void loadTexts(locale).then(() => isChosen && set(makeTranslate(locale)));
    return () => {
      isChosen = false;
    };
  },
  makeTranslate("en"),
);
let current = makeTranslate("en");
translator.subscribe((translate) => {
  current = translate;
});
export const translate = (id: string): string => current(id);
