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

/** A font of the project. */
export interface CustomFont {
  name: string;
  family: string;
}

export const setCustomFonts = action("zorbel-paint/pq/custom-fonts/SET_CUSTOM_FONTS", (fonts: CustomFont[]) => ({
  fonts,
}));
export const customFontsReducer = slice<CustomFont[]>([]).on(setCustomFonts, (_state, { fonts }) => fonts);

export const changeFont = action("zorbel-paint/fonts/CHANGE_FONT", (font: string) => ({ font }));
export const fontReducer = slice<string>(paintFontFamilies.SANS_SERIF).on(changeFont, (state, { font }) =>
  font ? font : state,
);
