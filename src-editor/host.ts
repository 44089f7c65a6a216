import type { EditorHost } from "#bridge/types.ts";

declare global {
  interface Window {
    pqHost: EditorHost;
  }
}

/** The main process, as this page may use it. */
export const host = window.pqHost;
