import type { AddonStoreUpdate } from "./settings-store.ts";

/** A channel between the windows. What a window posts reaches all others. */
interface Channel<Message> {
  postMessage(message: Message): void;
  onmessage: ((event: MessageEvent<Message>) => void) | null;
}

const open = <Message>(name: string): Channel<Message> | null =>
  typeof window === "undefined" || !window.BroadcastChannel ? null : new BroadcastChannel(name);

/** Settings windows post their store here after a change that takes effect at once. */
export const changeChannel = open<AddonStoreUpdate>("addons-change");
/** Settings windows ask the editors here to load anew. */
export const reloadChannel = open<0>("addons-reload");
