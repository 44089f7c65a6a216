import { englishWordings, fixedTextId } from "./fixed-wordings.ts";
import { fillIn, findText } from "./locales/index.ts";

/** The text as it stands in Chinese, its wording in every other language; `{name}` takes `values.name`. */
export function fixedText(locale: string, exact: string, values: Record<string, unknown> = {}): string {
  const wording = locale.startsWith("zh") ? exact : (findText(locale, fixedTextId(exact)) ?? englishWordings[exact]);
  return fillIn(wording ?? exact, values);
}

/** Each wording with a pattern that finds its values in a text that is filled in already. */
const patterns = Object.keys(englishWordings).map((exact) => {
  const escaped = exact.replace(/[.*+?^$()[\]\\|]/g, "\\$&");
  return { exact, pattern: new RegExp(`^${escaped.replace(/\{(\w+)\}/g, "(?<$1>[^]*)")}$`) };
});

/** The same for texts that come with their values in them. */
export function rewordText(locale: string, text: string): string {
  if (locale.startsWith("zh")) return text;
  const found = Object.hasOwn(englishWordings, text)
    ? { exact: text, pattern: null }
    : patterns.find(({ pattern }) => pattern.test(text));
  return found ? fixedText(locale, found.exact, found.pattern?.exec(text)?.groups) : text;
}
