// @vitest-environment fresh-jsdom
import { expect, test } from "vitest";
import { kit } from "../kit.ts";
import { english, installMessages, translations } from "./index.ts";

const placeholders = (text: string) => [...text.matchAll(/%\d/g)].map(String).sort();

test.each(Object.entries(translations))("%s has every text, with the slots of the English one", (_, table) => {
  expect(Object.keys(table).sort()).toEqual(Object.keys(english).sort());
  for (const [key, text] of Object.entries(english)) {
    expect(placeholders(table[key]), key).toEqual(placeholders(text));
  }
});

test("a change of language keeps texts written from outside", () => {
  installMessages();
  kit.Msg.CLEAN_UP = "Tidy";
  kit.ZorbelMsgs.setLocale("de-AT");
  expect([kit.Msg.CLEAN_UP, kit.Msg.UNDO]).toEqual(["Tidy", "Rückgängig"]);
  kit.ZorbelMsgs.setLocale("sv");
  expect([kit.Msg.CLEAN_UP, kit.Msg.UNDO]).toEqual(["Tidy", "Undo"]);
});
