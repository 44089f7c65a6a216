import { createContext, useContext } from "react";

/** What the page tells all widgets inside it. */
export interface Appearance {
  /** The theme's colour, as "#rrggbb". */
  accent: string;
  /** Whether the language is written from right to left. */
  isRtl: boolean;
}

export const AppearanceContext = createContext<Appearance>({ accent: "#855cd6", isRtl: false });

export const useAppearance = (): Appearance => useContext(AppearanceContext);
