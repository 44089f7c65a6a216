import type { AddonManifest, AddonManifests } from "./manifest.ts";
import { runOrder } from "./run-order.ts";

const idOf = (file: string): string => file.split("/").at(-2)!;

/** Loaders of the add-ons' code, by id. An add-on whose code is not written yet has a record, but is neither run nor shown. */
export const addonCode: Record<string, () => Promise<unknown>> = Object.fromEntries(
  Object.entries(import.meta.glob("./entries/*/index.ts")).map(([file, load]) => [idOf(file), load]),
);

function buildCatalogue(): AddonManifests {
  const files = import.meta.glob<AddonManifest>("./entries/*/manifest.ts", { import: "default", eager: true });
  const found = Object.fromEntries(Object.entries(files).map(([file, manifest]) => [idOf(file), manifest]));
  const ids = [...runOrder.filter((id) => found[id]), ...Object.keys(found).filter((id) => !runOrder.includes(id))];
  return Object.fromEntries(ids.map((id) => [id, found[id]!]));
}

/** The records of all built-in add-ons, in the order in which they start. */
export const builtinAddonManifests: AddonManifests = buildCatalogue();
