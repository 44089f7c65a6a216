/*
 * Decides which add-ons the settings window can list and under which heading. The lists are made
 * once, when the module loads; `buildAddonGroups` then sorts whatever selection it is given.
 */
import { addonCode, builtinAddonManifests } from "../catalogue.ts";
import type { AddonManifest } from "../manifest.ts";
import { addonManifests } from "../manifests.ts";
import type { TextId } from "./texts.ts";

export interface ShownAddon {
  id: string;
  manifest: AddonManifest;
}

/**
 * A built-in add-on without code is left out, while one from elsewhere needs no entry in
 * `addonCode`.
 */
const known: ShownAddon[] = Object.entries(addonManifests)
  .filter(([id]) => !Object.hasOwn(builtinAddonManifests, id) || Object.hasOwn(addonCode, id))
  .map(([id, manifest]) => ({ id, manifest }));

export const supportedAddons = known.filter(({ manifest }) => !manifest.unsupported);
export const unsupportedAddons = known.filter(({ manifest }) => manifest.unsupported);

export interface AddonGroup {
  label: TextId;
  isOpen: boolean;
  addons: ShownAddon[];
}

/**
 * The first match wins: an add-on tagged both "new" and "danger" stands among the new ones.
 */
function groupOf({ tags, noCompiler }: AddonManifest): TextId {
  if (tags.includes("custom")) return "groupCustom";
  if (tags.includes("new")) return "groupNew";
  return tags.includes("danger") || noCompiler ? "groupDanger" : "groupOthers";
}

/**
 * Groups without add-ons are returned too, with an empty list.
 */
export function buildAddonGroups(addons: ShownAddon[]): AddonGroup[] {
  const group = (label: TextId, isOpen: boolean): AddonGroup => ({
    label,
    isOpen,
    addons: addons.filter(({ manifest }) => groupOf(manifest) === label),
  });
  return [group("groupCustom", true), group("groupNew", true), group("groupOthers", true), group("groupDanger", false)];
}
