/*
 * Checks that English texts are found again in another language, and that decimals follow the
 * editor's locale.
 */
import { expect, test } from "vitest";
import { AddonHooks } from "./addon-hooks.ts";
import { formatDecimals, toldTexts } from "./format-text.ts";

test("a text told in English is found again with its values, and so is the reason in it", () => {
  const inLanguage = toldTexts([
    { id: "failed", defaultMessage: "Pull failed: {reason}" },
    { id: "none", defaultMessage: 'There is no remote "{name}"' },
    { id: "branch", defaultMessage: "No branch {name}: {reason}" },
  ]);
  const german = { failed: "Nicht geholt: {reason}", none: "Es gibt kein „{name}“", branch: "{name} fehlt: {reason}" };
  // The reason is itself a known text and is translated too. Braces inside a value stay, since
  // inserted values are not searched for placeholders.
  expect(inLanguage('Pull failed: There is no remote "a {b}"', german)).toBe("Nicht geholt: Es gibt kein „a {b}“");
  expect(inLanguage("Pull failed: ENOENT", german)).toBe("Nicht geholt: ENOENT");
  // The name ends at the first colon, which leaves "ENOENT: /dev" as the reason.
  expect(inLanguage("No branch dev: ENOENT: /dev", german)).toBe("dev fehlt: ENOENT: /dev");
  expect(inLanguage("Something else", german)).toBe("Something else");
});

test.each([
  ["en", "1234.50"],
  ["de", "1234,50"],
  ["fa", "1234.50"],
  ["zh-cn", "1234.50"],
])("two decimals in %s are %s", (locale, text) => {
  // The locale is read from this shared object at each call.
  AddonHooks.appStateStore = { getState: () => ({ locales: { locale } }) } as never;
  expect(formatDecimals(1234.5)).toBe(text);
  AddonHooks.appStateStore = undefined as never;
});
