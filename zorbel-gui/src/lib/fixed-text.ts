import { AddonHooks } from "./addon-hooks.ts";
import { englishWordings } from "./fixed-wordings.ts";
import { readStored } from "./local-storage.ts";

const isChinese = (locale: string): boolean => locale.startsWith("zh");

// The add-on settings page has no store.
const currentLocale = () =>
  AddonHooks.appStateStore?.getState().locales.locale ?? readStored("pq:language") ?? navigator.language;

/** The text as it stands in Chinese, its English wording in every other language; `{name}` takes `values.name`. */
export function fixedText(exact: string, values: Record<string, unknown> = {}): string {
  const text = isChinese(currentLocale()) ? exact : (englishWordings[exact] ?? exact);
  return text.replace(/\{(\w+)\}/g, (placeholder, name) =>
    Object.hasOwn(values, name) ? String(values[name]) : placeholder,
  );
}
