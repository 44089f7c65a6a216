import type { Plugin } from "vite";

/**
 * Lets the page ask for modules that are imported on demand beside its first script. The browser would learn of them
 * only when that script has run.
 */
export function preloadModules(files: string[]): Plugin {
  return {
    name: "preload-modules",
    transformIndexHtml: {
      order: "post",
      handler: (_page, { bundle = {} }) =>
        Object.values(bundle)
          .filter((chunk) => chunk.type === "chunk" && files.includes(chunk.facadeModuleId ?? ""))
          .map(({ fileName }) => ({
            tag: "link",
            attrs: { rel: "modulepreload", crossorigin: true, href: `./${fileName}` },
            injectTo: "head",
          })),
    },
  };
}
