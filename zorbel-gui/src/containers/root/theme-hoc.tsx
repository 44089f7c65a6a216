import { useEffect, useMemo, useRef } from "react";
import { AppearanceContext } from "#widgets/appearance.ts";
import type { Wrapper } from "../../lib/editor-props.ts";
import { useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import { detectTheme, onSystemThemeChange } from "../../lib/themes/detect.ts";
import { applyGuiColors } from "../../lib/themes/gui-helpers.ts";
import { BLOCKS_CUSTOM, type Theme } from "../../lib/themes/theme.ts";
import { setTheme } from "../../reducers/theme.ts";

/** Writes the current theme into the page, and follows the system's preferences while it runs. */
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
      const handleSystemThemeChange = () => {
        const { blocks } = store.getState().zorbelGui.theme.theme;
        const detected = detectTheme();
        // An add-on has put its own block colours in place; the system knows nothing of them.
        store.dispatch(setTheme(blocks === BLOCKS_CUSTOM ? detected.set("blocks", BLOCKS_CUSTOM) : detected));
      };
      return onSystemThemeChange(handleSystemThemeChange);
    }, [store]);

    return (
      <AppearanceContext value={appearance}>
        <Inner {...props} />
      </AppearanceContext>
    );
  };
