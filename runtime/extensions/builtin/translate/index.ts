/*
 * Translates a text by a request to the service and names the language of the viewer. getTranslate
 * first sorts out what needs no request, then looks into #known, and only then lets #ask fetch. A
 * failed request is logged and forgotten, and the block gets its own words back.
 */
import { addresses } from "#distribution/product.ts";
import { translationLanguages } from "../../../blocks/catalog.ts";
import type { BlockArguments } from "../../../engine/plan.ts";
import { createLogger } from "../../../util/logger.ts";
import { describe } from "../describe.ts";
import { findLanguage, languageNames } from "../languages.ts";

const languages = translationLanguages.values;

const log = createLogger("vm");

const longestText = 512;
/**
 * Milliseconds until a request is aborted, which then counts as a failure like any other.
 */
const patience = 10_000;

/** Asks the platform's service for translations; without an answer a text stays as it is. */
export class Translate {
  /**
   * Holds promises rather than texts, so that a block asking for the same words while the first
   * request is under way shares its answer. Nothing but a failure removes an entry.
   */
  readonly #known = new Map<string, Promise<string>>();

  getInfo() {
    return describe("translate", {
      name: { id: "translate.categoryName", defaultMessage: "Translate" },
      icon: "M3 5h10M8 3v2M11 5c-1 5-4 8-8 9M5 9c1 3 4 5 7 6M12 21l4-10l4 10M13.5 18h5",
      texts: {
        getTranslate: { id: "translate.translate", defaultMessage: "translate [WORDS] to [LANGUAGE]" },
        getViewerLanguage: { id: "translate.language", defaultMessage: "language" },
      },
      menuTexts: { languages: languageNames(languages) },
    });
  }

  getTranslate({ WORDS, LANGUAGE }: BlockArguments): Promise<string> | string {
    const words = String(WORDS);
    // Numbers and empty texts are the same in every language.
    if (words.trim() === "" || !Number.isNaN(Number(words))) return words;
    const language = findLanguage(languages, LANGUAGE, this.getViewerLanguageCode());
    // The language is part of the key, because the same words have another answer in each: "de
    // hello" and "fr hello" are two entries.
    const key = `${language} ${words}`;
    const known = this.#known.get(key);
    if (known) return known;
    const answer = this.#ask(words.slice(0, longestText), language).catch((error) => {
      log.warn("cannot translate", error);
      // Forgetting the failure lets the next call ask again. This runs after the entry is set
      // below, as a rejection is never handled synchronously.
      this.#known.delete(key);
      return words;
    });
    this.#known.set(key, answer);
    return answer;
  }

  async #ask(text: string, language: string): Promise<string> {
    // Without an address for the service no request is made.
    if (!addresses.translation) return text;
    const query = new URLSearchParams({ language, text });
    const response = await fetch(`${addresses.translation}?${query}`, { signal: AbortSignal.timeout(patience) });
    if (!response.ok) throw new Error(`status ${response.status}`);
    const answer = (await response.json()) as { result?: unknown };
    // The cast above checks nothing at run time, so a reply of another shape has to be caught here
    // before it reaches a script.
    if (typeof answer.result !== "string") throw new Error("the answer holds no text");
    return answer.result;
  }

  getViewerLanguageCode(): string {
    return findLanguage(languages, globalThis.navigator?.language ?? "en", "en");
  }

  /** The viewer's language by its own name. */
  getViewerLanguage(): string {
    const code = this.getViewerLanguageCode();
    return languageNames([code], code)[code]!;
  }
}
