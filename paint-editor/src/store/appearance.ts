/*
 * Keeps three settings of the editor's surroundings: the writing direction, the theme and which
 * colour popover is open. Each has its own reducer, and none of them reads another's state.
 */
import { action, slice } from "#widgets/slice.ts";
import { refuse } from "../log.ts";

export const setLayout = action("zorbel-paint/layout/SET_LAYOUT", (layout: "ltr" | "rtl") => ({ layout }));
export const layoutReducer = slice({ rtl: false }).on(setLayout, (state, { layout }) =>
  layout === "ltr" || layout === "rtl"
    ? { rtl: layout === "rtl" }
    : refuse(state, `Unrecognized layout provided: ${layout}`),
);

/** "default" follows the editor around it. */
export type PaintTheme = "default" | "light" | "dark";
export const setTheme = action("zorbel-paint/theme/SET_THEME", (theme: PaintTheme) => ({ theme }));
/**
 * A missing or empty theme falls back to "default".
 */
export const themeReducer = slice<PaintTheme>("default").on(setTheme, (_state, { theme }) => theme || "default");

/** The two colour popovers, of which one at most is open. */
const allClosed = { fillColor: false, strokeColor: false };
export type Modal = keyof typeof allClosed;
export const openModal = action("zorbel-paint/modals/OPEN_MODAL", (modal: Modal) => ({ modal }));
export const closeModal = action("zorbel-paint/modals/CLOSE_MODAL", (modal: Modal) => ({ modal }));
/**
 * Opening starts from both closed, so opening strokeColor while fillColor is open gives {
 * fillColor: false, strokeColor: true }. Closing shuts both, whichever is named.
 */
export const modalsReducer = slice(allClosed)
  .on(openModal, (_state, { modal }) => ({ ...allClosed, [modal]: true }))
  .on(closeModal, () => allClosed);
