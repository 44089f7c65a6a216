import { useEffect, useLayoutEffect } from "react";
import { setTheme } from "../reducers/theme.ts";
import type { Wrapper } from "./editor-props.ts";
import { useEditorState, useEditorStore } from "./store-hooks.ts";
import { applyGuiColors } from "./themes/apply.ts";
import { detectTheme, onSystemThemeChange } from "./themes/detect.ts";
import { BLOCKS_CUSTOM } from "./themes/theme.ts";

/** Writes the current theme into the page, and follows the system's preferences while it runs. */
export const ThemeHOC: Wrapper = (Inner) =>
  function ThemeFollower(props) {
    const store = useEditorStore();
    const theme = useEditorState((state) => state.zorbelGui.theme.theme);

    // Before anything is drawn, or the page would flash in the old colours.
    useLayoutEffect(() => applyGuiColors(theme), [theme]);

    useEffect(
      () =>
        onSystemThemeChange(() => {
          const { blocks } = store.getState().zorbelGui.theme.theme;
          const detected = detectTheme();
          // An add-on has put its own block colours in place; the system knows nothing of them.
          store.dispatch(setTheme(blocks === BLOCKS_CUSTOM ? detected.set("blocks", BLOCKS_CUSTOM) : detected));
        }),
      [store],
    );

    return <Inner {...props} />;
  };
