import { expect, test } from "vitest";
import { englishMessages } from "./en.ts";
import { fillIn, firstLocale, localeNames, makeTranslate, packagerCatalogues } from "./index.ts";

const placeholders = (text: string): string[] => (text.match(/\{\w+\}/g) ?? []).sort();

test("translations have the placeholders of the English texts, and no others", () => {
  for (const [locale, catalogue] of Object.entries(packagerCatalogues)) {
    for (const [group, texts] of Object.entries(catalogue)) {
      for (const [id, text] of Object.entries(texts)) {
        const english = (englishMessages as any)[group]?.[id];
        expect([locale, `${group}.${id}`, placeholders(text)]).toEqual([
          locale,
          `${group}.${id}`,
          placeholders(english ?? "{unknown}"),
        ]);
      }
    }
  }
  expect(localeNames.map(([code]) => code).sort()).toEqual(Object.keys(packagerCatalogues).sort());
});

test("a first start speaks English unless the language is one of the chosen few", () => {
  expect(["en-GB", "de-DE", "zh-CN", "constructor"].map(firstLocale)).toEqual(["en", "en", "en", "en"]);
});

test("an id without a text stands for itself, and values go in as they are", () => {
  expect([makeTranslate("de")("q5.close"), makeTranslate("fr")("q5.close"), makeTranslate("de")("a.b")]).toEqual([
    "Schließen",
    "Close",
    "a.b",
  ]);
  const text = fillIn(makeTranslate("en")("downloads.link"), { size: "1.23MB", filename: "$& {size}.html" });
  expect(text).toBe("Download $& {size}.html (1.23MB)");
});
