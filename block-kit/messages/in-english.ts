import { kit } from "../kit.ts";
import { english } from "./english.ts";

let isWanted = false;

/** Whether blocks of extensions are to be made with English texts too. */
export const isEnglishWanted = (): boolean => isWanted;

/** Whatever blocks `act` makes or reads, their texts are English. */
export function inEnglish<T>(act: () => T): T {
  const own = { ...kit.Msg };
  Object.assign(kit.Msg, english);
  isWanted = true;
  try {
    return act();
  } finally {
    isWanted = false;
    Object.assign(kit.Msg, own);
  }
}
