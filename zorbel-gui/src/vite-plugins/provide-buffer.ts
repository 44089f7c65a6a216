import type { Plugin } from "vite";

/** Gives a package the class `Buffer`, which it expects of its platform, without showing it to the rest of the page. */
export function provideBuffer(packageName: string): Plugin {
  return {
    name: "provide-buffer",
    transform(code, id) {
      if (!id.includes(`/node_modules/${packageName}/`)) return null;
      return { code: `import { Buffer } from "buffer/index.js";\n${code}`, map: null };
    },
  };
}
