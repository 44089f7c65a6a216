import { readdir, readFile } from "node:fs/promises";
import path from "node:path";
import type { Plugin } from "vite";
import { compileStyleModule, SUFFIX } from "./style-modules.ts";

/** Where style modules are whose classes add-ons may change. */
const FOLDERS = ["widgets", "paint-editor/src", "zorbel-gui/src/components"];

async function generatedNames(projectFolder: string): Promise<string[]> {
  const names = FOLDERS.map(async (folder) => {
    const files = await readdir(path.join(projectFolder, folder), { recursive: true });
    const modules = files.filter((file) => file.endsWith(SUFFIX)).map((file) => path.join(folder, file));
    const compiled = modules.map(async (file) => {
      const source = await readFile(path.join(projectFolder, file), "utf8");
      return [...compileStyleModule(source, file.split(path.sep).join("/")).names.values()];
    });
    return (await Promise.all(compiled)).flat();
  });
  return (await Promise.all(names)).flat();
}

/** Puts the classes themselves into a sheet that finds them by a part of their names. Others stay as they are. */
export function writePlainSelectors(css: string, names: readonly string[]): string {
  return css.replace(/\[class([*^])="([^"]+)"\]/g, (written, how, part) => {
    const found = names.filter((name) => (how === "^" ? name.startsWith(part) : name.includes(part)));
    if (found.length === 0) return written;
    return found.length === 1 ? `.${found[0]}` : `:is(${found.map((name) => `.${name}`).join()})`;
  });
}

/**
 * Add-ons know the editor's classes by how their names begin. Left to the browser, that would have it seek the styles of
 * everything inside an element anew whenever a class of that element changes, and each change of `body` those of the page.
 */
export function plainSelectors(projectFolder: string): Plugin {
  let names: Promise<string[]> | undefined;
  return {
    name: "plain-selectors",
    enforce: "pre",
    async transform(css, id) {
      if (!/\/addons\/entries\/.*\.css(\?|$)/.test(id) || !css.includes("[class")) return null;
      return { code: writePlainSelectors(css, await (names ??= generatedNames(projectFolder))), map: null };
    },
  };
}
