import * as Blockly from "blockly/core";
import { kit } from "../kit.ts";
import { english } from "./english.ts";
import { inEnglish } from "./in-english.ts";
import { translations } from "./load.ts";

declare module "../kit.ts" {
  interface Kit {
    Msg: Record<string, string>;
    ZorbelMsgs: typeof ZorbelMsgs;
    inEnglish: typeof inEnglish;
  }
}

/** What this file wrote last; whatever differs from it was written from outside and stays. */
const written: Record<string, string> = {};

export const ZorbelMsgs = {
  /** Puts all texts into a language that `loadBlockTexts` has read; English where one is missing. */
  setLocale(locale: string): void {
    const table = translations[locale.toLowerCase()] ?? {};
    for (const [key, text] of Object.entries(english)) {
      if (key in written && kit.Msg[key] !== written[key]) continue;
      kit.Msg[key] = written[key] = table[key] ?? text;
    }
  },

  translate(id: string, fallback?: string): string | undefined {
    return kit.Msg[id] ?? fallback;
  },
};

export function installMessages(): void {
  kit.Msg = Blockly.Msg;
  kit.ZorbelMsgs = ZorbelMsgs;
  kit.inEnglish = inEnglish;
  ZorbelMsgs.setLocale("en");
}
