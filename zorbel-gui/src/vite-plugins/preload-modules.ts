import type { Plugin } from "vite";

/**
 * Lets the page ask for modules that are imported on demand beside its first script, with all that they import. The
 * browser would learn of them only when that script has run.
 */
export function preloadModules(files: string[]): Plugin {
  return {
    name: "preload-modules",
    transformIndexHtml: {
      order: "post",
      handler(page, { bundle = {} }) {
        const needed = new Set<string>();
        const add = (fileName: string) => {
          const chunk = bundle[fileName];
          if (chunk?.type !== "chunk" || needed.has(fileName) || page.includes(fileName)) return;
          needed.add(fileName);
          chunk.imports.forEach(add);
        };
        for (const chunk of Object.values(bundle)) {
          if (chunk.type === "chunk" && files.includes(chunk.facadeModuleId ?? "")) add(chunk.fileName);
        }
        return [...needed].map((fileName) => ({
          tag: "link",
          attrs: { rel: "modulepreload", crossorigin: true, href: `./${fileName}` },
          injectTo: "head",
        }));
      },
    },
  };
}
