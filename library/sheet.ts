// Shows all that the libraries hold on one page each: `node scripts/run.mjs library/sheet.ts`, then open the files
// that it names. The animations run there as they do in the libraries.

import fs from "node:fs";
import path from "node:path";
import type {
  CatalogueCostume,
  CostumeCatalogueEntry,
  SpriteCatalogueEntry,
} from "#gui/lib/libraries/catalogue-types.ts";
import { Assets, readCatalogue } from "./assets.ts";

/**
 * Paths start from this module's folder and not from the working directory, so the script reads
 * and writes the same places wherever it is started.
 */
const folder = import.meta.dirname;
const output = path.join(folder, "../build/library-sheets");
const assets = new Assets(path.join(folder, "files"));

/**
 * The picture goes into the page as a data URL, so a sheet can be opened or moved without the
 * asset files. The type is fixed to SVG, so the costumes listed must be SVG.
 */
const picture = ({ md5ext }: CatalogueCostume) =>
  `<img src="data:image/svg+xml;base64,${assets.read(md5ext).toString("base64")}">`;

const style = `body { font: 12px sans-serif; margin: 8px; background: Canvas; color-scheme: light dark }
  figure { display: inline-block; margin: 4px; text-align: center; vertical-align: top }
  figcaption { max-width: 100%; overflow: hidden }
  .cards figure { width: 110px; height: 116px }
  .cards img { width: 96px; height: 90px; object-fit: contain }
  .strips figure { border: 1px solid #8884; border-radius: 6px; padding: 4px }
  .strips img { margin: 2px }
  .scenes img { display: block; border-radius: 6px }`;

/**
 * The values are functions, so a catalogue is read only when the loop below reaches its sheet. A
 * new key here also needs one in `looks`, or the page gets the class `undefined`.
 */
const sheets = {
  costumes: () => readCatalogue<CostumeCatalogueEntry>("costumes").map((costume) => [costume.name, picture(costume)]),
  // A sprite needs at least two costumes to move, so those with one are left out.
  animations: () =>
    readCatalogue<SpriteCatalogueEntry>("sprites")
      .filter(({ costumes }) => costumes.length > 1)
      .map(({ name, costumes }) => [name, costumes.map(picture).join("")]),
  backdrops: () =>
    readCatalogue<CostumeCatalogueEntry>("backdrops").map((backdrop) => [backdrop.name, picture(backdrop)]),
};
const looks = { costumes: "cards", animations: "strips", backdrops: "scenes" };

fs.mkdirSync(output, { recursive: true });
for (const [name, list] of Object.entries(sheets)) {
  const figures = list().map(([title, pictures]) => `<figure>${pictures}<figcaption>${title}</figcaption></figure>`);
  const file = path.join(output, `${name}.html`);
  const look = looks[name as keyof typeof looks];
  fs.writeFileSync(
    file,
    `<!doctype html><meta charset="utf-8"><title>${name}</title><style>${style}</style><body class="${look}">${figures.join("\n")}`,
  );
  console.log(file);
}
