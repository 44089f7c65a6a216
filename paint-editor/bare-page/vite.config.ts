/*
 * Serves and builds the bare page of the paint editor, with plugins for styles and messages that
 * it shares with the GUI.
 */
import path from "node:path";
import { defineConfig } from "vite";
import { englishMessages } from "../../zorbel-gui/src/vite-plugins/english-messages.ts";
import { styleModules } from "../../zorbel-gui/src/vite-plugins/style-modules.ts";

/**
 * The page imports from outside its own root, which the development server refuses unless this
 * folder is allowed.
 */
const folder = path.join(import.meta.dirname, "../..");

/** The paint editor in a page of its own: `npx vite paint-editor/bare-page`. */
export default defineConfig({
  root: import.meta.dirname,
  cacheDir: path.join(folder, "build/vite"),
  base: "./",
  plugins: [styleModules(folder), englishMessages(folder)],
  server: { fs: { allow: [folder] } },
  build: { outDir: path.join(folder, "build/paint-page"), emptyOutDir: true, target: "chrome120" },
});
