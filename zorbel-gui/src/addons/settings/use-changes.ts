import { useEffect, useState } from "react";
import { changeChannel } from "../channels.ts";
import { type AddonSettingsEvent, addonSettingsStore } from "../settings-store.ts";
import { announceChanges } from "./announce-changes.ts";

if (changeChannel) announceChanges(addonSettingsStore, changeChannel);

/** The add-ons that were changed here, and whether the editors have to load anew for it. Each change draws anew. */
export function useChanges() {
  const [changed, setChanged] = useState<ReadonlySet<string>>(new Set());
  const [needsReload, setNeedsReload] = useState(false);

  useEffect(() => {
    const handleChange = ({ detail }: AddonSettingsEvent<"setting-changed">) => {
      setChanged((ids) => new Set(ids).add(detail.addonId));
      if (detail.reloadRequired || !changeChannel) setNeedsReload(true);
    };
    addonSettingsStore.addEventListener("setting-changed", handleChange);
    if (changeChannel) {
      // Another window like this one has stored a change.
      changeChannel.onmessage = () => {
        addonSettingsStore.readLocalStorage();
        setChanged(new Set());
      };
    }
    return () => addonSettingsStore.removeEventListener("setting-changed", handleChange);
  }, []);

  const forgetChanges = () => {
    setChanged(new Set());
    setNeedsReload(false);
  };
  return { changed, needsReload, forgetChanges };
}
