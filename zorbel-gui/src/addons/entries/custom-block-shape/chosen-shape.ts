import { type BlockShape, plainBlockShape } from "#block-kit/render/block-shape.ts";
import { addonSettingsStore } from "../../settings-store.ts";

const ID = "custom-block-shape";

/** What the user has chosen. Blocks have this shape before the add-on itself is there. */
export function chosenBlockShape(): BlockShape {
  if (!addonSettingsStore.getAddonEnabled(ID)) return plainBlockShape;
  const setting = (id: string) => addonSettingsStore.getAddonSetting(ID, id) as number;
  return { padding: setting("paddingSize"), corners: setting("cornerSize"), notches: setting("notchSize") };
}
