import { AddonHooks } from "./addon-hooks.ts";
import { englishWordings, fixedTextId } from "./fixed-wordings.ts";

/** A text that is given in Chinese, in the user's language; `{name}` takes `values.name`. */
export function fixedText(exact: string, values: Record<string, unknown> = {}): string {
  const { locale = "en", messages = {} } = AddonHooks.appStateStore?.getState().locales ?? {};
  const text = messages[fixedTextId(exact)] ?? (locale.startsWith("zh") ? exact : (englishWordings[exact] ?? exact));
  return text.replace(/\{(\w+)\}/g, (placeholder, name) =>
    Object.hasOwn(values, name) ? String(values[name]) : placeholder,
  );
}
