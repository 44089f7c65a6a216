/** By this the editor windows tell each other that something has changed which all of them share. */
export class OtherWindows {
  readonly #channel: BroadcastChannel | null;

  constructor(name: string) {
    this.#channel = "BroadcastChannel" in globalThis ? new BroadcastChannel(name) : null;
    // Programs without windows would wait for it for ever.
    (this.#channel as { unref?(): void } | null)?.unref?.();
  }

  readonly tell = (): void => this.#channel?.postMessage(null);

  /** Calls back when another window has told. Returns how to stop it. */
  readonly listen = (callback: () => void): (() => void) => {
    const handleMessage = () => callback();
    this.#channel?.addEventListener("message", handleMessage);
    return () => this.#channel?.removeEventListener("message", handleMessage);
  };
}
