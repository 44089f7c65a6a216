import type { AddonPublicAPI } from "../api.ts";
import { isEnglish } from "./is-english.ts";
import english from "./messages/en.json";

/** Pictures on blocks that stand for a word, by their file. */
const pictures = {
  "green-flag.svg": "blocks/green-flag",
  "rotate-right.svg": "blocks/clockwise",
  "rotate-left.svg": "blocks/anticlockwise",
} as const;
export type PictureWord = (typeof pictures)[keyof typeof pictures];

const signs: Readonly<Record<PictureWord, string>> = {
  "blocks/green-flag": "⚑",
  "blocks/clockwise": "↻",
  "blocks/anticlockwise": "↺",
};

export function pictureWordOf(address: unknown): PictureWord | undefined {
  const file = String(address).replace(/^.*\//, "");
  return Object.hasOwn(pictures, file) ? pictures[file as keyof typeof pictures] : undefined;
}

/** The user's word for a picture, or a sign that is like it where his language has no word for it. */
export function sayPicture({ addon, msg }: AddonPublicAPI, word: PictureWord): string {
  const text = msg(`/_general/${word}`);
  return text === english[word] && !isEnglish(addon.tab) ? signs[word] : text;
}
