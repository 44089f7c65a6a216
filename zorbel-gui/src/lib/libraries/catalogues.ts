import { type Load, loadedPart, loadOnce } from "#widgets/on-demand/load-once.ts";
import type { CostumeCatalogueEntry, SoundCatalogueEntry, SpriteCatalogueEntry } from "./catalogue-types.ts";

/** Gives a list that is there already at once, else the promise of it. All its users share it and leave it as it is. */
export type CatalogueLoader<Entry> = () => readonly Entry[] | Promise<readonly Entry[]>;

function catalogue<Entry>(name: string): CatalogueLoader<Entry> {
  const load: Load<readonly Entry[]> = async () => {
    const response = await fetch(`static/libraries/${name}.json`);
    if (!response.ok) throw new Error(`The library of ${name} cannot be read: status ${response.status}`);
    return response.json();
  };
  return () => loadedPart(load) ?? loadOnce(load);
}

export const loadCostumeCatalogue = catalogue<CostumeCatalogueEntry>("costumes");
export const loadBackdropCatalogue = catalogue<CostumeCatalogueEntry>("backdrops");
export const loadSpriteCatalogue = catalogue<SpriteCatalogueEntry>("sprites");
export const loadSoundCatalogue = catalogue<SoundCatalogueEntry>("sounds");

/** Brings a library's dialog, and its list at the same time. */
export const withList =
  <Part>(loadList: CatalogueLoader<unknown>, load: Load<Part>): Load<Part> =>
  () => {
    // The dialog asks again, and says when there is none.
    Promise.resolve(loadList()).catch(() => {});
    return load();
  };
