import type { PackagerHost } from "#bridge/types.ts";
import { translate } from "./stores.ts";

declare global {
  interface Window {
    pqHost: PackagerHost;
  }
}

/** What each window is to show; null when it is no longer wanted. */
const contents = new WeakMap<object, Blob | null>();

// Whichever side is ready first, the other one gets the page.
globalThis.addEventListener?.("message", ({ data, source }) => {
  if (data?.preview !== "hello" || !source) return;
  const blob = contents.get(source);
  if (blob) (source as Window).postMessage({ blob }, "*");
  // A browser may not close a window whose page was still on its way then. The page does it.
  else if (blob === null) (source as Window).postMessage({ isUnwanted: true }, "*");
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
    contents.set(this.window, null);
    this.window.close();
  }
}
