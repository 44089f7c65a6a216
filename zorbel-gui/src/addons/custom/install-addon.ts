/*
 * Turns a package that has been read into a stored addon. The manifest is parsed, or made from the
 * file names, and then the id, the manifest and the files are checked in this order. Each refusal
 * is thrown as a `RefusedAddon` before anything is saved.
 */
import { builtinAddonManifests } from "../catalogue.ts";
import type { AddonManifest } from "../manifest.ts";
import {
  normalizeManifest,
  RefusedAddon,
  validateAddonFiles,
  validateAddonId,
  validateManifest,
} from "./check-addon.ts";
import { customAddonsDB } from "./custom-addons-db.ts";
import type { AddonPackage } from "./read-package.ts";

function parseManifest({ name, manifest, fileNames }: AddonPackage): Partial<AddonManifest> & { id?: unknown } {
  if (manifest === null) {
    // A folder of other things, chosen by mistake.
    if (fileNames.length === 0) throw new RefusedAddon("No addon files found");
    // Pictures and JSON files come into neither list.
    const entries = (ending: string) => fileNames.filter((file) => file.endsWith(ending)).map((url) => ({ url }));
    return { name, description: `Custom addon: ${name}`, userscripts: entries(".js"), userstyles: entries(".css") };
  }
  try {
    // The type is only a promise here: the text may hold a number or `null`, which
    // `validateManifest` has to refuse.
    return JSON.parse(manifest);
  } catch (error) {
    throw new RefusedAddon(`Invalid JSON in addon.json: ${(error as Error).message}`);
  }
}

/** Checks an add-on and keeps it. `confirmReplace` is asked when there is one with its id. Gives its name. */
export async function installAddon(addon: AddonPackage, confirmReplace: (id: string) => boolean): Promise<string> {
  const given = parseManifest(addon);
  // `?.` is for a manifest whose text is `null`.
  const id = given?.id ?? addon.name.toLowerCase().replace(/[^a-z0-9-]/g, "-");
  const idError = validateAddonId(id, builtinAddonManifests);
  if (idError) throw new RefusedAddon(`Invalid addon ID: ${idError}`);

  const refuse = (what: string, errors: string[]) => {
    if (errors.length > 0) throw new RefusedAddon([`Invalid ${what}:`, ...errors].join("\n"));
  };
  // Its own id counts as known, even before it is stored.
  const known = [...Object.keys(builtinAddonManifests), ...customAddonsDB.getAllAddonIds(), id as string];
  refuse("manifest", validateManifest(given, known));
  const files = await addon.readFiles();
  refuse("files", validateAddonFiles(files, given as AddonManifest));

  // Asked last, so that nobody agrees to a package that is then refused.
  if (customAddonsDB.hasAddon(id as string) && !confirmReplace(id as string)) {
    throw new RefusedAddon("Installation cancelled by user");
  }
  const manifest = normalizeManifest(given);
  await customAddonsDB.saveAddon(id as string, manifest, files);
  return manifest.name;
}
