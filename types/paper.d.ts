/// <reference types="paper" />

// The library without its scripting language.
declare module "paper/dist/paper-core.js" {
  const scope: Omit<paper.PaperScope, "PaperScript">;
  export default scope;
}

// What the library's own types leave out.
declare namespace paper {
  interface Color {
    /** Ends of a gradient, in the coordinates of its item. */
    origin: paper.Point;
    destination: paper.Point;
    highlight: paper.Point | null;
  }
  interface ToolEvent {
    /** The browser's event. Touches have no button. */
    readonly event: globalThis.MouseEvent;
  }
  interface KeyEvent {
    readonly event: globalThis.KeyboardEvent;
  }
}
