import { changeChannel, reloadChannel } from "./channels.ts";
import { addonSettingsStore } from "./settings-store.ts";

interface Start {
  /** Loads the page anew. */
  reload: () => unknown;
  /** Until then the add-ons wait. */
  ready?: Promise<unknown>;
}

/** Lets the editor follow the add-on settings windows, and starts the add-ons. */
export async function startAddons({ reload, ready }: Start): Promise<void> {
  if (reloadChannel) reloadChannel.onmessage = reload;
  const started = Promise.resolve(ready).then(() => import("./runtime/index.ts"));
  if (changeChannel) {
    // Only running add-ons can follow a change, so those that come before wait for them.
    changeChannel.onmessage = ({ data }) =>
      started.then(
        () => addonSettingsStore.setStoreWithVersionCheck(data),
        () => {},
      );
    // What was changed while the page was loading has reached nobody here.
    if (!addonSettingsStore.remote) addonSettingsStore.readLocalStorage();
  }
  await started;
}
