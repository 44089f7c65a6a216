/*
 * Ranks add-ons against a typed query. Each add-on's weighted texts are cut into plain words once,
 * when the index is built, and the query goes through the same cutting, so both sides compare
 * alike. A hit names its entry by the position in the constructor's array, so the caller has to
 * keep its own list in that order.
 */
import type { AddonManifest } from "../manifest.ts";
import { addonText, type ManifestTextKey } from "./texts.ts";

interface WeightedText {
  score: number;
  text: string;
}

/** Words without accents, capitals and marks. */
export function tokenizeSearchText(text: string): string[] {
  // NFD parts a letter from its accent, so that the accent alone can be dropped: "É" ends as "e".
  const plain = text
    .normalize("NFD")
    .replace(/[\u0300-\u036f]/g, "")
    .toLowerCase();
  return plain
    .replace(/['"()\-+,./[\]]/g, " ")
    .trim()
    .split(" ")
    .filter((word) => word !== "");
}

/** What an add-on is found by: its own texts and those in the window's language. */
export function addonSearchItems(id: string, manifest: AddonManifest): WeightedText[] {
  const { name, description, settings = [], presets = [], info = [] } = manifest;
  const items: WeightedText[] = [{ score: 1, text: id }];
  const add = (score: number, key: ManifestTextKey, own?: string) => {
    // The set drops a translation equal to the own text, and a missing text is skipped.
    for (const text of new Set([own, addonText(id, key, own)])) if (text) items.push({ score, text });
  };
  add(1, "name", name);
  add(0.5, "description", description);
  for (const setting of settings) add(0.25, `settings-name-${setting.id}`, setting.name);
  for (const preset of presets) {
    add(0.1, `preset-name-${preset.id}`, preset.name);
    add(0.1, `preset-description-${preset.id}`, preset.description);
  }
  for (const notice of info) add(0.25, `info-${notice.id}`, notice.text);
  return items;
}

/** Finds the entries that have every word of a query, the best ones first. */
export class AddonSearch {
  readonly #items: { score: number; words: string[] }[][];

  constructor(entries: WeightedText[][]) {
    this.#items = entries.map((texts) => texts.map(({ score, text }) => ({ score, words: tokenizeSearchText(text) })));
  }

  search(query: string): { index: number; score: number }[] {
    const wanted = tokenizeSearchText(query);
    return this.#items
      .map((texts, index) => {
        const scores = wanted.map((word) => scoreOf(word, texts));
        // One word without a hit brings the whole entry to 0. An empty query adds up to 0 too and
        // so finds nothing.
        return { index, score: scores.includes(0) ? 0 : scores.reduce((sum, score) => sum + score, 0) };
      })
      .filter(({ score }) => score > 0)
      .sort((a, b) => b.score - a.score);
  }
}

/** A word counts more where it begins another one. */
function scoreOf(wanted: string, texts: { score: number; words: string[] }[]): number {
  let best = 0;
  for (const { score, words } of texts) {
    for (const word of words) {
      const place = word.indexOf(wanted);
      // Only the best place counts, not the sum: "lamp" in a name gives 1.5, "atts" within the
      // setting name "watts" 0.25.
      if (place >= 0) best = Math.max(best, place === 0 ? score * 1.5 : score);
    }
  }
  return best;
}
