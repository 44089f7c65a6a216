import path from "node:path";
import { defineConfig } from "vite";
import { APP_NAME } from "./distribution/product.ts";
import { translatedTexts } from "./scripts/translated-texts.mjs";
import { addonTexts } from "./zorbel-gui/src/vite-plugins/addon-texts.ts";
import { englishMessages } from "./zorbel-gui/src/vite-plugins/english-messages.ts";
import { plainSelectors } from "./zorbel-gui/src/vite-plugins/plain-selectors.ts";
import { preloadModules } from "./zorbel-gui/src/vite-plugins/preload-modules.ts";
import { provideBuffer } from "./zorbel-gui/src/vite-plugins/provide-buffer.ts";
import { styleModules } from "./zorbel-gui/src/vite-plugins/style-modules.ts";

const folder = import.meta.dirname;

// The editor page. The main process and the bridge scripts are built by scripts/build.mjs.
export default defineConfig({
  root: path.join(folder, "src-editor"),
  base: "./",
  // Pages write it as %APP_NAME%.
  define: { "import.meta.env.APP_NAME": JSON.stringify(APP_NAME) },
  plugins: [
    styleModules(folder),
    plainSelectors(folder),
    englishMessages(folder),
    addonTexts(folder),
    translatedTexts(),
    preloadModules([path.join(folder, "block-kit/index.ts")]),
    provideBuffer("isomorphic-git"),
  ],
  build: {
    outDir: path.join(folder, "build/pages/pq-editor"),
    emptyOutDir: true,
    target: "chrome120",
    // A module finds what it imports by itself, as quickly as from this computer. Asking for it beforehand, dozens of add-ons
    // at once would hold up the page for longer.
    modulePreload: false,
    // The first that knows light-dark(). What would be written for older ones never follows the editor's theme.
    cssTarget: "chrome123",
    assetsInlineLimit: 0,
    chunkSizeWarningLimit: 10_000,
    rolldownOptions: {
      input: path.join(folder, "src-editor/editor.html"),
      // One file for all that runs at the start. Else it would be dozens: one for each group of modules that it shares with
      // some dialog.
      output: { codeSplitting: { groups: [{ name: "start", tags: ["$initial"] }] } },
      // Some packages mark their code for a server that we do not have.
      onLog: (level, log, report) => log.code !== "MODULE_LEVEL_DIRECTIVE" && report(level, log),
    },
  },
});
