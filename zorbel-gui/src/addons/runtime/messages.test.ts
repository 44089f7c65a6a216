/*
 * Checks what add-on texts fall back to while translations load, and when a text or a whole file
 * is missing. Each case puts English texts into the shared table, loads made-up files and compares
 * what is shown before and after.
 */
import { expect, test, vi } from "vitest";
import { addonMessagesEn, addonTranslationsReady, createTranslate, loadTranslations } from "./messages.ts";

const blocks = "{num, plural, one {1 block} other {# blocks}}";

/** What an add-on shows for its texts "hello" and "blocks" before and after the files of the user's language came. */
async function speak(locale: string, num: number, texts: Record<string, Record<string, string> | null>) {
  Object.assign(addonMessagesEn, { "probe/hello": "Hello", "probe/blocks": blocks });
  const msg = createTranslate("probe");
  const speakNow = () => `${msg("hello")}, ${msg("blocks", { num })}`;
  // A null stands for a file that cannot be read.
  const read = async (own: Record<string, string> | null) => own ?? Promise.reject(new Error("gone"));
  const files = Object.entries(texts).map(([file, own]) => [`../messages/${file}.json`, () => read(own)]);
  loadTranslations(locale, Object.fromEntries(files));
  // Taken before anything is awaited, so the files cannot have arrived and English is expected in
  // each case.
  const before = speakNow();
  await addonTranslationsReady;
  return [before, speakNow()];
}

const portuguese = {
  pt: { "probe/hello": "Olá", "probe/blocks": "{num, plural, one {# bloco} other {# blocos}}" },
};

// Fallback goes text by text: "pt-br" takes "Oi" from its own file and "2 blocos" from "pt". An
// empty translation counts as missing. In Portuguese 0 falls under "one", hence "0 bloco".
test.each([
  ["en", 2, portuguese, "Hello, 2 blocks"],
  ["pt", 0, portuguese, "Olá, 0 bloco"],
  ["pt-br", 2, { ...portuguese, "pt-br": { "probe/hello": "Oi" } }, "Oi, 2 blocos"],
  // By Ukrainian rules 21 is a kind of one, which the English text writes as 1.
  ["uk", 21, { uk: { "probe/hello": "Привіт", "probe/blocks": "" } }, "Привіт, 21 blocks"],
  ["uk", 21, { uk: { "another/hello": "Привіт" } }, "Hello, 21 blocks"],
  ["pt-br", 2, { ...portuguese, "pt-br": null }, "Olá, 2 blocos"],
])(
  "in %s, texts that are missing or cannot be read are English, with English plurals",
  async (...[locale, num, texts, expected]) => {
    // Keeps the console quiet in the case whose file fails to load.
    vi.spyOn(console, "error").mockImplementation(() => {});
    expect(await speak(locale, num, texts)).toEqual([num === 1 ? "Hello, 1 block" : `Hello, ${num} blocks`, expected]);
  },
);
