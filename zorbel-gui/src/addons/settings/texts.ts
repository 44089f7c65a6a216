import type { AddonManifest } from "../manifest.ts";
import { english, type TextId } from "./messages/english.ts";
import { detectLocale } from "./page-locale.ts";

type Table = Record<string, string>;

/** Tables by language, each read only if the window needs it. A new file in one of the folders adds its language. */
const messageLoaders = import.meta.glob<Table>("./messages/*.json", { import: "default" });
const manifestTranslationLoaders = import.meta.glob<Table>("./translations/*.json", { import: "default" });

const localeOf = (file: string): string => /([^/]+)\.json$/.exec(file)![1]!;
const translated = Object.keys({ ...messageLoaders, ...manifestTranslationLoaders }).map(localeOf);
export const settingsPageLocale = detectLocale(["en", ...translated]);

const [messages, translations] = await Promise.all([
  messageLoaders[`./messages/${settingsPageLocale}.json`]?.() ?? {},
  manifestTranslationLoaders[`./translations/${settingsPageLocale}.json`]?.() ?? ({} as Table),
]);

const settingsPageMessages: Record<TextId, string> = { ...english, ...messages };

/** A text of the window; `{name}` takes `values.name`. */
export function text(id: TextId, values: Record<string, unknown> = {}): string {
  return settingsPageMessages[id].replace(/\{(\w+)\}/g, (placeholder, name) =>
    Object.hasOwn(values, name) ? String(values[name]) : placeholder,
  );
}

/** What an add-on's own text is called in the tables of translations, behind the add-on's id. */
export type ManifestTextKey =
  | "name"
  | "description"
  | `settings-name-${string}`
  | `settings-select-${string}`
  | `info-${string}`
  | `preset-name-${string}`
  | `preset-description-${string}`;

/** A text of an add-on in the window's language, else as its record has it. */
export function addonText<Text extends string | undefined>(
  addonId: string,
  key: ManifestTextKey,
  own: Text,
): string | Text {
  return translations[`${addonId}/@${key}`] || own;
}

export const addonName = (id: string, { name }: AddonManifest): string => addonText(id, "name", name);
