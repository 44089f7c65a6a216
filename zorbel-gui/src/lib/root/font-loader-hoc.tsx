/*
 * Wraps a component so that mounting it starts loading fonts unless the store already marks them
 * loaded; the inner component renders meanwhile, and the mark is set once loading succeeds.
 */
import { useEffect } from "react";
import { setFontsLoaded } from "../../reducers/fonts-loaded.ts";
import type { Wrapper } from "../editor-props.ts";
import { loadFonts } from "../fonts/pq-zorbel-render-fonts.ts";
import { useEditorStore } from "../store-hooks.ts";

/** Loads the stage's fonts once. Projects wait for them. */
export const FontLoaderHOC: Wrapper = (Inner) =>
  function FontLoader(props) {
    const store = useEditorStore();
    useEffect(() => {
      if (!store.getState().zorbelGui.fontsLoaded) loadFonts().then(() => store.dispatch(setFontsLoaded()));
    }, [store]);
    return <Inner {...props} />;
  };
