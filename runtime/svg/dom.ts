type PageWindow = Window & typeof globalThis;

let handedIn: PageWindow | null = null;

/** Under Node, once at start: the window whose document the SVG functions use. */
export function setDom(window: unknown): void {
  handedIn = window as PageWindow;
}

export function currentWindow(): PageWindow {
  if (handedIn) return handedIn;
  if (typeof window === "undefined") throw new Error("There is no document: call setDom first.");
  return window as unknown as PageWindow;
}
