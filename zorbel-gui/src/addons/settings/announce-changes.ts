import { buildId } from "../build-id.ts";
import type { AddonSettingsStore, AddonStoreUpdate } from "../settings-store.ts";

/** A colour picker changes its setting with each movement. */
const QUIET_TIME = 100;

/** Tells the open editors of changes that take effect at once: once for many that come close together. */
export function announceChanges(
  store: AddonSettingsStore,
  channel: { postMessage(update: AddonStoreUpdate): void },
): void {
  let pending: AddonStoreUpdate | null = null;
  let timer: ReturnType<typeof setTimeout>;
  const post = () => {
    clearTimeout(timer);
    if (pending) channel.postMessage(pending);
    pending = null;
  };
  store.addEventListener("setting-changed", ({ detail }) => {
    if (detail.reloadRequired) return;
    pending = { version: buildId, store: structuredClone(store.store) };
    clearTimeout(timer);
    timer = setTimeout(post, QUIET_TIME);
  });
  // The window may close before the time is over, and then it is not always told that it is hidden.
  for (const end of ["beforeunload", "pagehide"]) window.addEventListener(end, post);
}
