import type { MessageDescriptor } from "react-intl";
import { AddonHooks } from "./addon-hooks.ts";
import { formattingLocale } from "./locales/locale-names.ts";

type Messages = Readonly<Record<string, unknown>>;

/** Those of the editor's language. There are none before it has started. */
const messagesNow = (): Messages => AddonHooks.appStateStore?.getState().locales.messages ?? {};

/** A text in the editor's language, for code that is no component. */
export function formatText({ id, defaultMessage }: MessageDescriptor, values: Record<string, string> = {}): string {
  const text = String(messagesNow()[id!] ?? defaultMessage);
  return text.replace(/\{(\w+)\}/g, (mark, name: string) => values[name] ?? mark);
}

/** By whose rules numbers and times are written in the editor's language. */
export const localeNow = (): string => formattingLocale(AddonHooks.appStateStore?.getState().locales.locale ?? "en");

/** A number with two decimals, after a point or a comma as the editor's language has it. */
export function formatDecimals(value: number): string {
  return value.toLocaleString(localeNow(), {
    maximumFractionDigits: 2,
    minimumFractionDigits: 2,
    numberingSystem: "latn",
    useGrouping: false,
  });
}

const VALUE = /\{(\w+)\}/g;

/**
 * Parts that know no language tell in English what happens. This finds such a text again, values included, as the
 * user's language has it; others stay as they are. The value `{reason}` is such a text itself, often one with a colon: the
 * values before it end at the first one.
 */
export function toldTexts(texts: readonly MessageDescriptor[]) {
  const known = texts.map(({ id, defaultMessage }) => {
    const wording = String(defaultMessage);
    const pattern = wording.replace(/[.?*+()[\]\\^$|]/g, "\\$&").replace(VALUE, "(?<$1>.*?)");
    return { id: id!, wording, pattern: new RegExp(`^${pattern}$`, "s") };
  });
  return function inLanguage(text: string, messages = messagesNow()): string {
    for (const { id, wording, pattern } of known) {
      const found = pattern.exec(text);
      if (!found) continue;
      return String(messages[id] ?? wording).replace(VALUE, (_value, name) => {
        const value = found.groups?.[name] ?? "";
        return name === "reason" ? inLanguage(value, messages) : value;
      });
    }
    return text;
  };
}
