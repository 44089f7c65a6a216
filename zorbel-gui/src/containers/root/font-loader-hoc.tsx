/*
 * Starts loading the fonts after mounting and sets a flag in the store once they have arrived.
 */
import { useEffect } from "react";
import type { Wrapper } from "../../lib/editor-props.ts";
import { loadFonts } from "../../lib/fonts/pq-zorbel-render-fonts.ts";
import { useEditorStore } from "../../lib/store-hooks.ts";
import { setFontsLoaded } from "../../reducers/fonts-loaded.ts";

/** Loads the stage's fonts once. Projects wait for them. */
export const FontLoaderHOC: Wrapper = (Inner) =>
  function FontLoader(props) {
    const store = useEditorStore();
    useEffect(() => {
      // Because the flag lives in the store, mounting again after that loads nothing.
      if (!store.getState().zorbelGui.fontsLoaded) loadFonts().then(() => store.dispatch(setFontsLoaded()));
    }, [store]);
    return <Inner {...props} />;
  };
