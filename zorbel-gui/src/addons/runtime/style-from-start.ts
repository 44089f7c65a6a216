import type { AddonResources } from "../api.ts";
import { addonSettingsStore as store } from "../settings-store.ts";
import { addUserstyles } from "./styles.ts";

/** Puts the sheets of an add-on into the page before the add-on itself is there. Tells whether it is on. */
export function styleFromStart(id: string, resources: AddonResources): boolean {
  if (!store.getAddonEnabled(id)) return false;
  addUserstyles(
    id,
    store.getAddonManifest(id),
    resources,
    ({ if: condition }) => store.getAddonEnabled(id) && store.evaluateCondition(id, condition),
  );
  return true;
}
