import * as Blockly from "blockly/core";
import { blockTexts, menuTexts } from "../blocks/texts.ts";
import { kit } from "../kit.ts";
import { ar } from "./ar.ts";
import { de } from "./de.ts";
import { kitTexts } from "./kit-texts.ts";
import { zhCn } from "./zh-cn.ts";

declare module "../kit.ts" {
  interface Kit {
    Msg: Record<string, string>;
    ZorbelMsgs: typeof ZorbelMsgs;
  }
}

export const english: Readonly<Record<string, string>> = { ...kitTexts, ...blockTexts, ...menuTexts };
export const translations: Readonly<Record<string, Readonly<Record<string, string>>>> = { de, ar, "zh-cn": zhCn };

/** What this file wrote last; whatever differs from it was written from outside and stays. */
const written: Record<string, string> = {};

export const ZorbelMsgs = {
  /** Puts all texts into that language; English where one is missing. */
  setLocale(locale: string): void {
    const code = locale.toLowerCase();
    const table = translations[code] ?? translations[code.split("-")[0]] ?? {};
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
  ZorbelMsgs.setLocale("en");
}
