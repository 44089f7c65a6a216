/*
 * Gives TypeScript importers the types of the mark remover and the Vite plugin.
 */
import type { Plugin } from "vite";

export const withoutMarks: (json: string) => string;
export const translatedTexts: () => Plugin;
