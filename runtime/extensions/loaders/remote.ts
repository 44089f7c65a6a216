import { settledWithin } from "../../util/settled-within.ts";
import type { ExtensionInfo } from "../api.ts";
import type { ExtensionHost } from "../host.ts";
import type { Asker, SecurityManager } from "../security-manager.ts";
import { ask, guardedActions, withAddress } from "./guarded-actions.ts";
import { Channel, type ChannelMessage } from "./sandbox/channel.ts";
import { type Script, shortAddress } from "./source.ts";

/** A place away from the page that speaks with it by messages: a hidden frame or a worker. */
export interface Sandbox {
  postMessage(message: unknown): void;
  onmessage: ((event: MessageEvent<ChannelMessage>) => void) | null;
  terminate(): void;
}

/** How long a sandbox may be silent while it loads, in milliseconds. */
const longestSilence = 10_000;
/** And when the user has stopped the project. */
const longestPause = 1000;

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

/** What a sandboxed script may ask of the page. */
function methodsFor(manager: SecurityManager, asker: Asker) {
  const { openWindow, redirect, download } = guardedActions(manager, asker);
  return {
    ask: (question: unknown, texts: unknown) =>
      ask(manager, asker, String(question), Array.isArray(texts) ? texts : []),
    // A window cannot be handed into the sandbox.
    openWindow: async (address: unknown, features?: unknown) =>
      void (await openWindow(String(address), String(features ?? ""))),
    redirect: (address: unknown) => redirect(String(address)),
    // What the extension has made itself lies at an address that the page cannot read, so it comes along whole.
    download: (file: unknown, name: unknown) =>
      file instanceof Blob
        ? withAddress(file, (address) => download(address, String(name)))
        : download(String(file), String(name)),
  };
}

/** A script in its sandbox. */
class RemoteScript {
  #sandbox!: Sandbox;
  #channel!: Channel;
  /** Settles when the script has loaded, again each time that it is started anew. */
  #loaded: Promise<unknown> = Promise.resolve();
  #unanswered = 0;
  #isQuestioned = false;
  #hasEnded = false;

  constructor(
    private readonly script: Script,
    private readonly createSandbox: () => Sandbox,
    private readonly methods: ReturnType<typeof methodsFor>,
  ) {}

  async start(): Promise<ExtensionInfo[]> {
    const { source, url } = this.script;
    const sandbox = this.createSandbox();
    const channel = new Channel((message) => sandbox.postMessage(message), this.methods);
    sandbox.onmessage = ({ data }) => void channel.receive(data);
    [this.#sandbox, this.#channel] = [sandbox, channel];
    try {
      return (await whileAnswering(channel, channel.request("load", source, url), url)) as ExtensionInfo[];
    } catch (error) {
      sandbox.terminate();
      throw error;
    }
  }

  async request(method: string, ...args: unknown[]): Promise<unknown> {
    await this.#loaded;
    this.#unanswered++;
    try {
      return await this.#channel.request(method, ...args);
    } finally {
      this.#unanswered--;
    }
  }

  #close(reason: string): void {
    this.#channel.close(reason);
    this.#sandbox.terminate();
  }

  end(): void {
    this.#hasEnded = true;
    this.#close("The extension was removed.");
  }

  /** A block that never ends holds up all others of its extension, for good. */
  async startAnewIfStuck(): Promise<void> {
    if (this.#unanswered === 0 || this.#isQuestioned) return;
    this.#isQuestioned = true;
    const isAwake = await settledWithin(
      longestPause,
      this.#channel.request("isAwake").catch(() => {}),
    );
    this.#isQuestioned = false;
    if (isAwake || this.#hasEnded) return;
    this.#close("The extension did not answer and was started anew.");
    this.#loaded = this.start();
    this.#loaded.catch(() => {});
  }
}

/** Loads an extension into a sandbox; one script may register several. */
export async function loadRemote(
  script: Script,
  createSandbox: () => Sandbox,
  manager: SecurityManager,
  asker: Asker,
): Promise<ExtensionHost[]> {
  const remote = new RemoteScript(script, createSandbox, methodsFor(manager, asker));
  const infos = await remote.start();
  let inUse = infos.length;
  return infos.map((first, index) => {
    let info: ExtensionInfo | null = first;
    return {
      async getInfo() {
        const known = info ?? ((await remote.request("getInfo", index)) as ExtensionInfo);
        info = null;
        return known;
      },
      // Only what can be sent goes along; `util` belongs to the page.
      call: (name, args) => remote.request("call", index, name, args),
      handleStop: () => void remote.startAnewIfStuck(),
      dispose() {
        if (--inUse === 0) remote.end();
      },
    };
  });
}
