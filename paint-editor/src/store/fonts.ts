import { action, slice } from "#widgets/slice.ts";

/** The families that the text tool offers. Costumes store these values, so they never change. */
export const paintFontFamilies = {
  SANS_SERIF: "Sans Serif",
  SERIF: "Serif",
  HANDWRITING: "Handwriting",
  MARKER: "Marker",
  CURLY: "Curly",
  PIXEL: "Pixel",
  MOPED_LIKE: "Zorbel",
  CHINESE: "Noto Sans CJK SC, PingFang SC, Microsoft YaHei, sans-serif",
  JAPANESE: "Noto Sans CJK JP, Hiragino Sans, Yu Gothic, sans-serif",
  KOREAN: "Noto Sans CJK KR, Apple SD Gothic Neo, Malgun Gothic, sans-serif",
} as const;

/** Browsers write quotes around some of the names in a list. */
const withoutQuotes = (family: string): string =>
  family
    .replace(/["']/g, "")
    .split(",")
    .map((name) => name.trim())
    .join(", ");

export const isSameFamily = (one: string, other: string): boolean => withoutQuotes(one) === withoutQuotes(other);

/** A family that the browser has told, in the form in which costumes store it. */
export const toStoredFamily = (family: string): string =>
  Object.values<string>(paintFontFamilies).find((each) => isSameFamily(each, family)) ?? family;

/** A family for the browser. Without quotes, "Serif" would be its own font with serifs instead of the stage's. */
export const toCssFamily = (family: string): string => family.replace(/(^|,\s*)Serif(?=\s*(?:,|$))/g, '$1"Serif"');

/** A font of the project. */
export interface CustomFont {
  name: string;
  family: string;
}

export const setCustomFonts = action("zorbel-paint/pq/custom-fonts/SET_CUSTOM_FONTS", (fonts: CustomFont[]) => ({
  fonts,
}));
export const customFontsReducer = slice<CustomFont[]>([]).on(setCustomFonts, (state, { fonts }) => fonts ?? state);

export const changeFont = action("zorbel-paint/fonts/CHANGE_FONT", (font: string) => ({ font }));
export const fontReducer = slice<string>(paintFontFamilies.SANS_SERIF).on(changeFont, (state, { font }) =>
  typeof font === "string" && font ? font : state,
);
