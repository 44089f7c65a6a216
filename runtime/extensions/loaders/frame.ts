import { newId } from "../../util/ids.ts";
import type { ExtensionHost } from "../host.ts";
import type { Asker, SecurityManager } from "../security-manager.ts";
import { loadRemote, type Sandbox } from "./remote.ts";
import type { ChannelMessage } from "./sandbox/channel.ts";
import { iframeExtensionWorkerSource } from "./sandbox/source.ts";
import type { Script } from "./source.ts";

/** Device features that no sandboxed extension gets. */
const deniedFeatures =
  "accelerometer autoplay bluetooth camera clipboard-read clipboard-write display-capture encrypted-media fullscreen geolocation gyroscope hid magnetometer microphone midi payment picture-in-picture publickey-credentials-get screen-wake-lock serial usb".split(
    " ",
  );

/** Browsers let the timers of a frame that nobody can see run once a second, so this one shows a single faint pixel. */
const barelyVisible =
  "position: fixed; top: 0; left: 0; width: 1px; height: 1px; border: 0; opacity: 0.01; pointer-events: none";

/** Marks the messages of one frame. */
const idMember = "vmIframeId";

/** A frame with scripts and nothing else; it has no address of its own and cannot reach the page. */
export class IframeExtensionWorker implements Sandbox {
  onmessage: ((event: MessageEvent<ChannelMessage>) => void) | null = null;
  readonly id = newId();
  readonly #frame = document.createElement("iframe");
  /** What was sent before the frame could listen. */
  #queue: unknown[] | null = [];

  constructor() {
    const frame = this.#frame;
    frame.style.cssText = barelyVisible;
    frame.tabIndex = -1;
    frame.setAttribute("aria-hidden", "true");
    frame.setAttribute("sandbox", "allow-scripts");
    frame.allow = deniedFeatures.map((feature) => `${feature} 'none'`).join("; ");
    const name = `window.${idMember}=${JSON.stringify(this.id)}`;
    const script = `${name};${iframeExtensionWorkerSource}`.replace(/<(?=\/script|!--)/gi, "\\x3C");
    frame.srcdoc = `<!DOCTYPE html><body><script>${script}</script></body>`;
    addEventListener("message", this.#receive);
    document.body.append(frame);
  }

  readonly #receive = (event: MessageEvent) => {
    if (event.source !== this.#frame.contentWindow) return;
    const queue = this.#queue;
    // Its first word: it listens.
    this.#queue = null;
    if (queue) for (const message of queue) this.postMessage(message);
    else this.onmessage?.(event);
  };

  postMessage(message: unknown): void {
    if (this.#queue) this.#queue.push(message);
    // The frame has no origin that could be named.
    else this.#frame.contentWindow?.postMessage(message, "*");
  }

  terminate(): void {
    removeEventListener("message", this.#receive);
    this.#frame.remove();
  }
}

export const loadInFrame = (script: Script, manager: SecurityManager, asker: Asker): Promise<ExtensionHost[]> =>
  loadRemote(script, () => new IframeExtensionWorker(), manager, asker);
