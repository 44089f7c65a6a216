import { expect, test } from "vitest";
import { toldTexts } from "./format-text.ts";

test("a text told in English is found again with its values, and so is the reason in it", () => {
  const inLanguage = toldTexts([
    { id: "failed", defaultMessage: "Pull failed: {reason}" },
    { id: "none", defaultMessage: 'There is no remote "{name}"' },
  ]);
  const german = { failed: "Nicht geholt: {reason}", none: "Es gibt kein „{name}“" };
  expect(inLanguage('Pull failed: There is no remote "a {b}"', german)).toBe("Nicht geholt: Es gibt kein „a {b}“");
  expect(inLanguage("Pull failed: ENOENT", german)).toBe("Nicht geholt: ENOENT");
  expect(inLanguage("Something else", german)).toBe("Something else");
});
