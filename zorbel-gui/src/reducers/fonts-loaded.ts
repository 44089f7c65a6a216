import { slice } from "./slice.ts";

/** A project loads only once the stage fonts are there, since bubbles and text costumes measure with them. */
export const fontsLoadedInitialState: boolean = false;

const SET_FONTS_LOADED = "fontsLoaded/SET_FONTS_LOADED";

export const fontsLoadedReducer = slice<boolean>(fontsLoadedInitialState, { [SET_FONTS_LOADED]: () => true });

export const setFontsLoaded = () => ({ type: SET_FONTS_LOADED });
