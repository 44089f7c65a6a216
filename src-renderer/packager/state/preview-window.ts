import type { PackagerHost } from "#bridge/types.ts";
import { translate } from "./stores.ts";

declare global {
  interface Window {
    pqHost: PackagerHost;
  }
}

const contents = new WeakMap<object, Blob>();

// Whichever side is ready first, the other one gets the page.
globalThis.addEventListener?.("message", ({ data, source }) => {
  const blob = data?.preview === "hello" && source ? contents.get(source) : undefined;
  if (blob) (source as Window).postMessage({ blob }, "*");
});

/** A window that shows how the packaging goes, and then the packaged project. */
export class PreviewWindow {
  private readonly window: Window;

  constructor() {
    const opened = window.pqHost.openPreview(translate("preview.loading"));
    if (!opened) throw new Error("Cannot open popup");
    this.window = opened;
  }

  setContent(blob: Blob): void {
    contents.set(this.window, blob);
    this.window.postMessage({ blob }, "*");
  }

  setProgress(progress: number, text: string): void {
    this.window.postMessage({ progress, text }, "*");
  }

  close(): void {
    this.window.close();
  }
}
