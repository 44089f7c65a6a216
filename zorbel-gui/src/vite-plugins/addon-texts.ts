import { readdir, readFile } from "node:fs/promises";
import path from "node:path";
import type { Plugin } from "vite";

const VIRTUAL = "virtual:addon-texts";
const RESOLVED = `\0${VIRTUAL}`;

/**
 * The texts that add-ons show while they run, put together by language. Each add-on has its own in its folder, and a page
 * would read dozens of files.
 */
export function addonTexts(projectFolder: string): Plugin {
  const addons = path.join(projectFolder, "zorbel-gui/src/addons");

  /** The folders of texts, by what stands before the ids in them. */
  async function folders(): Promise<[id: string, folder: string][]> {
    const ids = await readdir(path.join(addons, "entries"));
    return [["_general", "shared"], ...ids.sort().map((id) => [id, path.join("entries", id)])].map(([id, folder]) => [
      id!,
      path.join(addons, folder!, "messages"),
    ]);
  }

  async function textsOf(language: string): Promise<Record<string, string>> {
    const parts = (await folders()).map(async ([addonId, folder]) => {
      const text = await readFile(path.join(folder, `${language}.json`), "utf8").catch(() => "{}");
      return Object.entries<string>(JSON.parse(text)).map(([id, text]) => [`${addonId}/${id}`, text]);
    });
    return Object.fromEntries((await Promise.all(parts)).flat());
  }

  /** All but English, which is always there. */
  async function languages(): Promise<string[]> {
    const files = await Promise.all((await folders()).map(([, folder]) => readdir(folder).catch(() => [])));
    const names = new Set(files.flat().map((file) => path.basename(file, ".json")));
    names.delete("en");
    return [...names].sort();
  }

  return {
    name: "addon-texts",
    resolveId: (source) => (source.startsWith(VIRTUAL) ? `\0${source}` : null),
    async load(id) {
      if (id.startsWith(`${RESOLVED}/`)) {
        const texts = JSON.stringify(await textsOf(id.slice(RESOLVED.length + 1)));
        return `export default JSON.parse(${JSON.stringify(texts)});`;
      }
      if (id !== RESOLVED) return null;
      const rows = (await languages()).map((name) => `"${name}": () => import("${VIRTUAL}/${name}")`);
      return `export default { ${rows.join(", ")} };`;
    },
  };
}
