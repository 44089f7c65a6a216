import { settledWithin } from "../../util/settled-within.ts";
import type { ExtensionInfo } from "../api.ts";
import type { ExtensionHost } from "../host.ts";
import type { Asker, SecurityManager } from "../security-manager.ts";
import { ask, guardedActions, withAddress } from "./guarded-actions.ts";
import { Channel, type ChannelMessage } from "./sandbox/channel.ts";
import { checkSize } from "./size.ts";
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

/** What a sandbox may send in a second without being asked: messages, and milliseconds that it takes to read them. */
const mostMessages = 1000;
const longestReading = 250;

/** Tells when a sandbox sends so much that the page could do nothing else. */
class FloodGuard {
  #start = 0;
  #count = 0;
  #time = 0;

  /** `begun`: when the page began to read the message. */
  isTooMuch(begun: number): boolean {
    const now = performance.now();
    if (now - this.#start > 1000) [this.#start, this.#count, this.#time] = [now, 0, 0];
    this.#time += now - begun;
    return ++this.#count > mostMessages || this.#time > longestReading;
  }
}

/** A script in its sandbox. One that is stuck or sends too much fails, until the project is stopped. */
class RemoteScript {
  #sandbox!: Sandbox;
  #channel!: Channel;
  /** Settles when the script has loaded, again each time that it is started anew. */
  #loaded: Promise<unknown> = Promise.resolve();
  #unanswered = 0;
  #state: "runs" | "is questioned" | "has failed" | "has ended" = "runs";

  constructor(
    private readonly script: Script,
    private readonly createSandbox: () => Sandbox,
    private readonly methods: ReturnType<typeof methodsFor>,
  ) {}

  async start(): Promise<ExtensionInfo[]> {
    const { source, url } = this.script;
    const sandbox = this.createSandbox();
    const channel = new Channel((message) => sandbox.postMessage(message), this.methods);
    const guard = new FloodGuard();
    sandbox.onmessage = (event) => {
      const begun = performance.now();
      const { data } = event;
      if (!channel.isAwaited(data) && guard.isTooMuch(begun)) this.#fail("The extension sent too many messages.");
      else void channel.receive(data);
    };
    [this.#sandbox, this.#channel] = [sandbox, channel];
    try {
      const infos = await whileAnswering(channel, channel.request("load", source, url), url);
      return (infos as ExtensionInfo[]).map(checkSize);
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
    this.#loaded = Promise.reject(new Error(reason));
    this.#loaded.catch(() => {});
    this.#sandbox.terminate();
    this.#channel.close(reason);
  }

  #fail(reason: string): void {
    this.#state = "has failed";
    this.#close(reason);
  }

  end(): void {
    this.#state = "has ended";
    this.#close("The extension was removed.");
  }

  /** A block that never ends holds up all others of its extension, for good. */
  async #question(): Promise<void> {
    this.#state = "is questioned";
    const answer = this.#channel.request("isAwake").catch(() => {});
    const isAwake = await settledWithin(longestPause, answer);
    // It may have failed or gone meanwhile.
    if (this.#state !== "is questioned") return;
    this.#state = "runs";
    if (!isAwake) this.#fail("The extension does not answer.");
  }

  async handleStop(): Promise<void> {
    if (this.#state === "runs" && this.#unanswered > 0) await this.#question();
    if (this.#state !== "has failed") return;
    this.#state = "runs";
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
        const known = info ?? checkSize((await remote.request("getInfo", index)) as ExtensionInfo);
        info = null;
        return known;
      },
      // Only what can be sent goes along; `util` belongs to the page.
      call: (name, args) => remote.request("call", index, name, args),
      handleStop: () => void remote.handleStop(),
      dispose() {
        if (--inUse === 0) remote.end();
      },
    };
  });
}
