import { type Load, loadedPart, loadOnce } from "#widgets/on-demand/load-once.ts";
import type { CostumeCatalogueEntry, SoundCatalogueEntry, SpriteCatalogueEntry } from "./catalogue-types.ts";
import { loadPreviews } from "./previews.ts";

/** Gives a list that is there already at once, else the promise of it. All its users share it and leave it as it is. */
export type CatalogueLoader<Entry> = () => readonly Entry[] | Promise<readonly Entry[]>;

function catalogue<Entry>(name: string, loadMore?: () => Promise<unknown>): CatalogueLoader<Entry> {
  const load: Load<readonly Entry[]> = async () => {
    const [response] = await Promise.all([fetch(`static/libraries/${name}.json`), loadMore?.()]);
    if (!response.ok) throw new Error(`The library of ${name} cannot be read: status ${response.status}`);
    return response.json();
  };
  return () => loadedPart(load) ?? loadOnce(load);
}

export const loadCostumeCatalogue = catalogue<CostumeCatalogueEntry>("costumes", loadPreviews);
export const loadBackdropCatalogue = catalogue<CostumeCatalogueEntry>("backdrops", loadPreviews);
export const loadSpriteCatalogue = catalogue<SpriteCatalogueEntry>("sprites", loadPreviews);
export const loadSoundCatalogue = catalogue<SoundCatalogueEntry>("sounds");

/** Brings a library's dialog, and its list at the same time. */
export const withList =
  <Part>(loadList: CatalogueLoader<unknown>, load: Load<Part>): Load<Part> =>
  () => {
    // The dialog asks again, and says when there is none.
    Promise.resolve(loadList()).catch(() => {});
    return load();
  };
