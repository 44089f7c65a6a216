import path from "node:path";
import { defineConfig } from "vite";

/** `npx vite --config block-kit/demo/vite.config.ts` serves the page for trying the kit. */
export default defineConfig({
  root: path.join(import.meta.dirname, ".."),
  // The page is reloaded by hand, not in the middle of a try.
  server: { hmr: false },
  cacheDir: path.join(import.meta.dirname, "../../node_modules/.vite-block-kit"),
});
