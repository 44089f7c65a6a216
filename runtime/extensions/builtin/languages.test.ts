/*
 * Checks the fallbacks for naming languages, and finding a code by its English name.
 */
import { expect, test } from "vitest";
import { findLanguage, languageNames } from "./languages.ts";

test("languages are named in that of the editor, or by themselves where the platform has no names in it", () => {
  expect(languageNames(["de", "ja"], "fr")).toEqual({ de: "allemand", ja: "japonais" });
  expect(languageNames(["de", "ja"], "rap")).toEqual({ de: "Deutsch", ja: "日本語" });
  expect(languageNames(["en", "es", "ja", "ko", "zh-tw"], "ja-Hira")).toEqual({
    en: "えいご",
    es: "スペインご",
    ja: "にほんご",
    ko: "かんこくご",
    "zh-tw": "ちゅうごくご (たいわん)",
  });
  // "german" is no code, so the English names decide; "ja" would come back if they failed.
  expect(findLanguage(["de", "ja"], "German", "ja")).toBe("de");
});
