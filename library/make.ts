// Makes the catalogues and files of the built-in libraries: `npm run library [-- figures backdrops sounds]`.
// The previews are always made anew; "previews" alone makes nothing else. See README.md.

import fs from "node:fs";
import path from "node:path";
import type {
  CatalogueSound,
  CostumeCatalogueEntry,
  SoundCatalogueEntry,
  SpriteCatalogueEntry,
} from "#gui/lib/libraries/catalogue-types.ts";
import { Assets, catalogueFile, readCatalogue } from "./assets.ts";
import { makePreviews } from "./make-previews.ts";

const folder = import.meta.dirname;
const assets = new Assets(path.join(folder, "files"));
const catalogues = ["backdrops", "costumes", "sounds", "sprites"];

const byName = (a: { name: string }, b: { name: string }): number => (a.name < b.name ? -1 : 1);

/** One entry a line, in the order in which the libraries show them. */
function write(name: string, entries: readonly { name: string }[], order = byName): void {
  const sorted = entries.toSorted(order);
  const twice = sorted.find((entry) => entries.some((other) => other !== entry && other.name === entry.name));
  if (twice) throw new Error(`Two entries of the ${name} are called ${twice.name}`);
  fs.writeFileSync(catalogueFile(name), `[\n${sorted.map((entry) => JSON.stringify(entry)).join(",\n")}\n]\n`);
  console.log(`${entries.length} ${name}`);
}

/** Sprites carry their sounds as projects do: without tags. */
function soundsByName(): Map<string, CatalogueSound> {
  const entries = readCatalogue<SoundCatalogueEntry>("sounds");
  return new Map(
    entries.map(({ name, assetId, dataFormat, format, rate, sampleCount, md5ext }) => [
      name,
      { assetId, name, dataFormat, format, rate, sampleCount, md5ext },
    ]),
  );
}

const steps = {
  sounds: async () => write("sounds", await (await import("./make-sounds.ts")).makeSounds(assets)),
  backdrops: async () => write("backdrops", (await import("./make-backdrops.ts")).makeBackdrops(assets)),
  figures: async () => {
    const { costumes, sprites } = (await import("./make-figures.ts")).makeFigures(assets, soundsByName());
    write("costumes", costumes, () => 0);
    write("sprites", sprites);
  },
};

/** In the order in which the libraries show them; last what runs past on the cards of sprites. */
function pictures(): Set<string> {
  const all = [
    ...readCatalogue<CostumeCatalogueEntry>("costumes"),
    ...readCatalogue<CostumeCatalogueEntry>("backdrops"),
    ...readCatalogue<SpriteCatalogueEntry>("sprites").flatMap(({ costumes }) => costumes),
  ];
  return new Set(all.map(({ md5ext }) => md5ext));
}

const wanted = process.argv.slice(2);
for (const [name, make] of Object.entries(steps)) if (wanted.length === 0 || wanted.includes(name)) await make();
await makePreviews([...pictures()], assets, path.join(folder, "previews"));
assets.removeOthers(catalogues.map((name) => fs.readFileSync(catalogueFile(name), "utf8")));
