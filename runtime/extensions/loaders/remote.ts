import type { ExtensionInfo } from "../api.ts";
import type { ExtensionHost } from "../host.ts";
import type { SecurityManager } from "../security-manager.ts";
import { ask, type GuardedQuestion, guardedActions, withAddress } from "./guarded-actions.ts";
import { Channel, type ChannelMessage } from "./sandbox/channel.ts";
import { fetchSource, shortAddress } from "./source.ts";

/** A place away from the page that speaks with it by messages: a hidden frame or a worker. */
export interface Sandbox {
  postMessage(message: unknown): void;
  onmessage: ((event: MessageEvent<ChannelMessage>) => void) | null;
  terminate(): void;
}

/** How long a sandbox may be silent while it loads, in milliseconds. */
const longestSilence = 10_000;

/** A script in an endless loop would never end its loading, and the project that names it would never open. */
async function whileAnswering<T>(channel: Channel, loading: Promise<T>, url: string): Promise<T> {
  let timer: ReturnType<typeof setInterval> | undefined;
  const silent = new Promise<never>((_resolve, reject) => {
    let hasAnswered = true;
    const ask = () => {
      if (!hasAnswered) reject(new Error(`The script ${shortAddress(url)} does not answer.`));
      hasAnswered = false;
      const answered = () => {
        hasAnswered = true;
      };
      channel.request("isAwake").then(answered, answered);
    };
    ask();
    timer = setInterval(ask, longestSilence);
  });
  return Promise.race([loading, silent]).finally(() => clearInterval(timer));
}

/** Loads an extension into a sandbox; one script may register several. */
export async function loadRemote(url: string, sandbox: Sandbox, manager: SecurityManager): Promise<ExtensionHost[]> {
  const { openWindow, redirect, download } = guardedActions(manager);
  const channel = new Channel((message) => sandbox.postMessage(message), {
    ask: (question: GuardedQuestion, args: string[]) => ask(manager, question, args),
    // A window cannot be handed into the sandbox.
    openWindow: async (address: string, features?: string) => void (await openWindow(address, features)),
    redirect,
    // What the extension has made itself lies at an address that the page cannot read, so it comes along whole.
    download: (file: string | Blob, name: string) =>
      typeof file === "string" ? download(file, name) : withAddress(file, (address) => download(address, name)),
  });
  sandbox.onmessage = ({ data }) => void channel.receive(data);
  try {
    const loading = channel.request("load", await fetchSource(url, "sandboxed"), url);
    const infos = (await whileAnswering(channel, loading, url)) as ExtensionInfo[];
    let inUse = infos.length;
    return infos.map((first, index) => {
      let info: ExtensionInfo | null = first;
      return {
        async getInfo() {
          const known = info ?? ((await channel.request("getInfo", index)) as ExtensionInfo);
          info = null;
          return known;
        },
        // Only what can be sent goes along; `util` belongs to the page.
        call: (name, args) => channel.request("call", index, name, args),
        dispose() {
          if (--inUse > 0) return;
          channel.close("The extension was removed.");
          sandbox.terminate();
        },
      };
    });
  } catch (error) {
    sandbox.terminate();
    throw error;
  }
}
