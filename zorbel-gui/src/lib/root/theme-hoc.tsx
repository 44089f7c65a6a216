import { useEffect, useRef } from "react";
import { setTheme } from "../../reducers/theme.ts";
import type { Wrapper } from "../editor-props.ts";
import { useEditorState, useEditorStore } from "../store-hooks.ts";
import { detectTheme, onSystemThemeChange } from "../themes/detect.ts";
import { applyGuiColors } from "../themes/gui-helpers.ts";
import { BLOCKS_CUSTOM, type Theme } from "../themes/theme.ts";

/** Writes the current theme into the page, and follows the system's preferences while it runs. */
export const ThemeHOC: Wrapper = (Inner) =>
  function ThemeFollower({ theme: givenTheme, ...props }) {
    const store = useEditorStore();
    const storeTheme = useEditorState((state) => state.zorbelGui.theme.theme);
    const theme = givenTheme ?? storeTheme;

    // While rendering, since the icons inside ask for the new accent as soon as they are drawn themselves.
    const applied = useRef<Theme>(null);
    if (applied.current !== theme) {
      applied.current = theme;
      applyGuiColors(theme);
    }

    useEffect(() => {
      const handleSystemThemeChange = () => {
        const { blocks } = store.getState().zorbelGui.theme.theme;
        const detected = detectTheme();
        // An add-on has put its own block colours in place; the system knows nothing of them.
        store.dispatch(setTheme(blocks === BLOCKS_CUSTOM ? detected.set("blocks", BLOCKS_CUSTOM) : detected));
      };
      return onSystemThemeChange(handleSystemThemeChange);
    }, [store]);

    return <Inner {...props} />;
  };
