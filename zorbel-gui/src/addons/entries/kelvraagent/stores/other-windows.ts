/** What an editor window tells the others, which share its local storage but not its memory. */
export type News = { deletedSession: string; at: number } | { changedKeyOf: string };

const channel = "BroadcastChannel" in globalThis ? new BroadcastChannel("kelvraagent") : null;
// Programs without windows would wait for it for ever.
(channel as { unref?(): void } | null)?.unref?.();

export const tellOtherWindows = (news: News): void => channel?.postMessage(news);

export const onNews = (listener: (news: News) => void): void =>
  channel?.addEventListener("message", ({ data }) => listener(data as News));
