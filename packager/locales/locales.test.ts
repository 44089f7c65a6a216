/*
 * Checks, on the message files themselves, which language a first start picks and what stands in
 * for a missing text.
 */
import { expect, test } from "vitest";
import { fillIn, firstLocale, loadTexts, makeTranslate } from "./index.ts";

test("a first start speaks English unless the language is one of the chosen few", () => {
  expect(["en-GB", "de-DE", "zh-CN", "constructor"].map(firstLocale)).toEqual(["en", "en", "en", "en"]);
});

test("an id without a text stands for itself, and values go in as they are", async () => {
  await loadTexts("de");
  // Nobody loads "fr" here, so it has no table and English answers.
  expect([makeTranslate("de")("q5.close"), makeTranslate("fr")("q5.close"), makeTranslate("de")("a.b")]).toEqual([
    "Schließen",
    "Close",
    "a.b",
  ]);
  // `fillIn` replaces in one pass and through a function, so neither `$&` nor `{size}` inside a
  // value is expanded.
  const text = fillIn(makeTranslate("en")("downloads.link"), { filename: "$& {size}.html", size: "1.23MB" });
  expect(text).toBe("Download $& {size}.html (1.23MB)");
});
