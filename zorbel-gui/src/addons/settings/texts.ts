import type { AddonManifest } from "../manifest.ts";
import english from "./messages/en.json";
import { detectLocale } from "./page-locale.ts";

type Table = Record<string, string>;
export type TextId = keyof typeof english;

/**
 * Tables by language, read only if the window needs it: its own texts, and those that the records of add-ons have in
 * English. A new file adds its language.
 */
const files = import.meta.glob<Table>(["./messages/*.json", "!./messages/en.json"], { import: "default" });
const translated = Object.keys(files).map((file) => /([^/]+)\.json$/.exec(file)![1]!);
export const settingsPageLocale = detectLocale(["en", ...translated]);
const translations: Table = (await files[`./messages/${settingsPageLocale}.json`]?.()) ?? {};

/** A text of the window; `{name}` takes `values.name`. */
export function text(id: TextId, values: Record<string, unknown> = {}): string {
  return (translations[id] || english[id]).replace(/\{(\w+)\}/g, (placeholder, name) =>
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
