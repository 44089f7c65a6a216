/*
 * Checks that decodeText gets back the exact text from bytes in several encodings, with only the
 * user's language as a hint.
 */
import { expect, test } from "vitest";
import { decodeText } from "./decode-text.ts";

/** Texts as older programs wrote them, in Base64. */
const bytesOf = (base64: string) => Uint8Array.from(atob(base64), (character) => character.charCodeAt(0));

test.each([
  ["en", "0NXD+yyzx8rQCtChw/cssbG+qQo=", "姓名,城市\n小明,北京\n"],
  ["en", "TmFtZTtHcvbfZQpN/GxsZXI7MTIK", "Name;Größe\nMüller;12\n"],
  ["zh-cn", "TmFtZTtHcvbfZQpN/GxsZXI7MTIK", "Name;Größe\nMüller;12\n"],
  ["en", "//5hACwA/AAKAA==", "a,ü\n"],
  ["ru", "6u7yLDMK", "кот,3\n"],
  ["ja", "lryRTyyUTpfuCpG+mFksMTIK", "名前,年齢\n太郎,12\n"],
  ["zh-tw", "qW2mVyymfsTWCg==", "姓名,年齡\n"],
  ["pl", "SW1p6ixXaWVrCqN1a2FzeiwxMgo=", "Imię,Wiek\nŁukasz,12\n"],
])("guesses the encoding of a text, for a user of %s", async (language, base64, text) => {
  // The sample that begins with ff fe is read as UTF-16 whatever the language, and that mark is no
  // part of the text.
  expect(await decodeText(bytesOf(base64).buffer, language)).toBe(text);
});
