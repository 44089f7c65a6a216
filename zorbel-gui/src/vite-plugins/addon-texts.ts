import { readdir, readFile } from "node:fs/promises";
import path from "node:path";
import type { Plugin } from "vite";

const VIRTUAL = "virtual:addon-texts";
const RESOLVED = `\0${VIRTUAL}`;

/** The English texts of all add-ons, each of which has its own in its folder. What they share is called "_general". */
export async function gatherAddonTexts(projectFolder: string): Promise<Record<string, string>> {
  const addons = path.join(projectFolder, "zorbel-gui/src/addons");
  const ids = (await readdir(path.join(addons, "entries"))).sort();
  const folders = [["_general", "shared"], ...ids.map((id) => [id, `entries/${id}`])];
  const tables = folders.map(async ([id, folder]) => {
    const json = await readFile(path.join(addons, folder!, "messages/en.json"), "utf8").catch(() => "{}");
    const { "~": _last, ...texts } = JSON.parse(json) as Record<string, string>;
    return Object.entries(texts).map(([key, text]) => [`${id}/${key}`, text]);
  });
  return Object.fromEntries((await Promise.all(tables)).flat());
}

/** Puts them into one module, since a page would read dozens of files. */
export function addonTexts(projectFolder: string): Plugin {
  return {
    name: "addon-texts",
    resolveId: (source) => (source === VIRTUAL ? RESOLVED : null),
    async load(id) {
      if (id !== RESOLVED) return null;
      return `export default JSON.parse(${JSON.stringify(JSON.stringify(await gatherAddonTexts(projectFolder)))});`;
    },
  };
}
