import { changeChannel, reloadChannel } from "./channels.ts";
import { addonSettingsStore } from "./settings-store.ts";

/** Lets the editor follow the add-on settings windows, then starts the add-ons. `reload` loads the page anew. */
export function startAddons({ reload }: { reload: () => unknown }): Promise<unknown> {
  if (reloadChannel) reloadChannel.onmessage = reload;
  if (changeChannel) changeChannel.onmessage = ({ data }) => addonSettingsStore.setStoreWithVersionCheck(data);
  return import("./runtime/index.ts");
}
