import { addUserstyles } from "../../runtime/styles.ts";
import { addonSettingsStore } from "../../settings-store.ts";
import { compactStyles, lowerHeader } from "./look.ts";
import manifest from "./manifest.ts";

const ID = "editor-compact";

/** Add-ons start when the editor is there. This one's look is there before, or everything would move then. */
export function lookCompactFromStart(): void {
  if (!addonSettingsStore.getAddonEnabled(ID)) return;
  addUserstyles(
    ID,
    manifest,
    compactStyles,
    ({ if: condition }) =>
      addonSettingsStore.getAddonEnabled(ID) && addonSettingsStore.evaluateCondition(ID, condition),
  );
  lowerHeader();
}
