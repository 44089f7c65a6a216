import { useEffect, useMemo, useRef } from "react";
import { AppearanceContext } from "#widgets/appearance.ts";
import type { Wrapper } from "../../lib/editor-props.ts";
import { useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import { detectTheme, onOtherThemeChosen, onSystemThemeChange } from "../../lib/themes/detect.ts";
import { applyGuiColors } from "../../lib/themes/gui-helpers.ts";
import { BLOCKS_CUSTOM, type Theme } from "../../lib/themes/theme.ts";
import { setTheme } from "../../reducers/theme.ts";

/** Writes the current theme into the page, and follows the system's preferences and the other windows. */
export const ThemeHOC: Wrapper = (Inner) =>
  function ThemeFollower({ theme: givenTheme, ...props }) {
    const store = useEditorStore();
    const storeTheme = useEditorState((state) => state.zorbelGui.theme.theme);
    const theme = givenTheme ?? storeTheme;
    const isRtl = useEditorState((state) => state.locales.isRtl);
    const appearance = useMemo(() => ({ accent: theme.getGuiColors()["looks-secondary"], isRtl }), [theme, isRtl]);

    // While rendering, since what is inside may read the page's colours as soon as it is drawn itself.
    const applied = useRef<Theme>(null);
    if (applied.current !== theme) {
      applied.current = theme;
      applyGuiColors(theme);
    }

    useEffect(() => {
      const detectAgain = () => {
        const { blocks } = store.getState().zorbelGui.theme.theme;
        const detected = detectTheme();
        // An add-on has put its own block colours in place; which are stored nowhere.
        store.dispatch(setTheme(blocks === BLOCKS_CUSTOM ? detected.set("blocks", BLOCKS_CUSTOM) : detected));
      };
      const stops = [onSystemThemeChange(detectAgain), onOtherThemeChosen(detectAgain)];
      return () => {
        for (const stop of stops) stop();
      };
    }, [store]);

    return (
      <AppearanceContext value={appearance}>
        <Inner {...props} />
      </AppearanceContext>
    );
  };
