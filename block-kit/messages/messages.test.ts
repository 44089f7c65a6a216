// @vitest-environment fresh-jsdom
import { expect, test } from "vitest";
import { kit } from "../kit.ts";
import { installMessages } from "./index.ts";
import { loadBlockTexts } from "./load.ts";

test("a change of language keeps texts written from outside", async () => {
  installMessages();
  kit.Msg.CLEAN_UP = "Tidy";
  // The full name is tried first, then its lower-case form, then "de"; the table is stored under
  // "de-at", where setLocale looks.
  await loadBlockTexts("de-AT");
  kit.ZorbelMsgs.setLocale("de-AT");
  expect([kit.Msg.CLEAN_UP, kit.Msg.UNDO]).toEqual(["Tidy", "Rückgängig"]);
  // Nothing was loaded for "sv", so UNDO returns to English, while CLEAN_UP still differs from the
  // text last written.
  kit.ZorbelMsgs.setLocale("sv");
  expect([kit.Msg.CLEAN_UP, kit.Msg.UNDO]).toEqual(["Tidy", "Undo"]);
});

test("a language whose name has capital letters has its own texts", async () => {
  installMessages();
  await loadBlockTexts("ja-Hira");
  kit.ZorbelMsgs.setLocale("ja-Hira");
  expect(kit.Msg.MENU_BACKWARD).toBe("おくへ");
});
