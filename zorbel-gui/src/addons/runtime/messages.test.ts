import { expect, test, vi } from "vitest";
import { addonMessagesEn, addonTranslationsReady, createTranslate, loadTranslations } from "./messages.ts";

const blocks = "{num, plural, one {1 block} other {# blocks}}";

/** What an add-on shows for its texts "hello" and "blocks" before and after the files of the user's language came. */
async function speak(locale: string, num: number, texts: Record<string, Record<string, string>>) {
  Object.assign(addonMessagesEn, { "probe/hello": "Hello", "probe/blocks": blocks });
  const msg = createTranslate("probe");
  const speakNow = () => `${msg("hello")}, ${msg("blocks", { num })}`;
  const files = Object.entries(texts).map(([file, content]) => [`../entries/${file}.json`, async () => content]);
  const broken = () => Promise.reject(new Error("gone"));
  loadTranslations(locale, { ...Object.fromEntries(files), [`../entries/other/messages/${locale}.json`]: broken });
  const before = speakNow();
  await addonTranslationsReady;
  return [before, speakNow()];
}

const portuguese = { "probe/messages/pt": { hello: "Olá", blocks: "{num, plural, one {# bloco} other {# blocos}}" } };

test.each([
  ["en", 2, portuguese, "Hello, 2 blocks"],
  ["pt", 0, portuguese, "Olá, 0 bloco"],
  ["pt-br", 2, { ...portuguese, "probe/messages/pt-br": { hello: "Oi" } }, "Oi, 2 blocos"],
  // By Ukrainian rules 21 is a kind of one, which the English text writes as 1.
  ["uk", 21, { "probe/messages/uk": { hello: "Привіт", blocks: "" } }, "Привіт, 21 blocks"],
  ["uk", 21, { "another/messages/uk": { hello: "Привіт" } }, "Hello, 21 blocks"],
])(
  "in %s, texts that are missing or cannot be read are English, with English plurals",
  async (...[locale, num, texts, expected]) => {
    vi.spyOn(console, "error").mockImplementation(() => {});
    expect(await speak(locale, num, texts)).toEqual([num === 1 ? "Hello, 1 block" : `Hello, ${num} blocks`, expected]);
  },
);
