import { slice } from "#widgets/slice.ts";

const SET_FONTS_LOADED = "fontsLoaded/SET_FONTS_LOADED";

/** A project loads only once the stage fonts are there, since bubbles and text costumes measure with them. */
export const fontsLoadedReducer = slice<boolean>(false, { [SET_FONTS_LOADED]: () => true });

export const setFontsLoaded = () => ({ type: SET_FONTS_LOADED });
