/*
 * Flattens the manifests into one record of texts, whose keys join the add-on's id, `/@` and a key
 * for the text within that add-on.
 */
import type { AddonManifests } from "../manifest.ts";

/** The texts that the records of add-ons have in English, by the ids that their translations have. */
export function recordTexts(manifests: AddonManifests): Record<string, string> {
  const texts: Record<string, string> = {};
  for (const [id, { name, description, info = [], settings = [], presets = [] }] of Object.entries(manifests)) {
    const add = (key: string, text?: string) => {
      if (text) texts[`${id}/@${key}`] = text;
    };
    add("name", name);
    add("description", description);
    for (const notice of info) add(`info-${notice.id}`, notice.text);
    for (const setting of settings) {
      add(`settings-name-${setting.id}`, setting.name);
      // Only the options of a select have names to collect: option "big" of setting "size" gets
      // `settings-select-size-big`.
      if (setting.type !== "select") continue;
      for (const option of setting.potentialValues) add(`settings-select-${setting.id}-${option.id}`, option.name);
    }
    for (const preset of presets) {
      add(`preset-name-${preset.id}`, preset.name);
      add(`preset-description-${preset.id}`, preset.description);
    }
  }
  return texts;
}
