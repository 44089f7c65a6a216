import { action, slice } from "#widgets/slice.ts";

export const setFontsLoaded = action("fontsLoaded/SET_FONTS_LOADED");

/** A project loads only once the stage fonts are there, since bubbles and text costumes measure with them. */
export const fontsLoadedReducer = slice(false).on(setFontsLoaded, () => true);
