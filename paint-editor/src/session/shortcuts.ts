import { latinKey } from "#widgets/latin-key.ts";
import { hasSelectedText } from "#widgets/selected-text.ts";
import { groupSelection, shouldShowGroup, shouldShowUngroup, ungroupSelection } from "../items/groups.ts";
import { deselectEverything, selectedRootItems } from "../items/selection.ts";
import paper from "../paper.ts";
import { isBitmap, type Mode } from "../store/enums.ts";
import type { PointerTool } from "../tools/pointer-tool.ts";
import { removeSelected, selectAll } from "./selection-commands.ts";
import type { PaintSession } from "./session.ts";

/** The letter of each tool, by the kind of costume. The palette shows them. */
export const toolKeys: { vector: Partial<Record<Mode, string>>; bitmap: Partial<Record<Mode, string>> } = {
  vector: {
    SELECT: "s",
    RESHAPE: "a",
    BRUSH: "b",
    ERASER: "e",
    FILL: "f",
    TEXT: "t",
    LINE: "l",
    OVAL: "c",
    RECT: "r",
    ROUNDED_RECT: "o",
    G2_CURVATURE: "g",
  },
  bitmap: {
    BIT_BRUSH: "b",
    BIT_LINE: "l",
    BIT_OVAL: "c",
    BIT_RECT: "r",
    BIT_TEXT: "t",
    BIT_FILL: "f",
    BIT_ERASER: "e",
    BIT_SELECT: "s",
  },
};

function changeToASelectMode(session: PaintSession): void {
  const { format, mode } = session.state;
  if (isBitmap(format)) {
    if (mode !== "BIT_SELECT") session.changeMode("BIT_SELECT");
  } else if (mode !== "SELECT" && mode !== "RESHAPE") session.changeMode("SELECT");
}

interface Shortcut {
  run(session: PaintSession): unknown;
  /** The browser copies and pastes as well. */
  keepsDefault?: boolean;
}

/** With Ctrl, or Cmd on a Mac. */
const commands: Record<string, Shortcut> = {
  z: { run: (session) => session.onUndo() },
  "shift+z": { run: (session) => session.onRedo() },
  y: { run: (session) => session.onRedo() },
  "shift+y": { run: (session) => session.onRedo() },
  g: {
    run(session) {
      if (!shouldShowGroup()) return;
      groupSelection(session.clearSelectedItems, session.setSelectedItems, session.onUpdateImage);
    },
  },
  "shift+g": {
    run(session) {
      if (!shouldShowUngroup()) return;
      ungroupSelection(session.clearSelectedItems, session.setSelectedItems, session.onUpdateImage);
    },
  },
  // Text elsewhere in the page. What a press on the drawing or Ctrl+A selects here takes its place.
  c: { run: (session) => !hasSelectedText() && session.onCopyToClipboard(), keepsDefault: true },
  v: {
    run(session) {
      changeToASelectMode(session);
      session.onPasteFromClipboard();
    },
    keepsDefault: true,
  },
  x: {
    run(session) {
      if (selectedRootItems().length === 0) return;
      session.onCopyToClipboard();
      removeSelected(session);
    },
  },
  a: {
    run(session) {
      const { mode } = session.state;
      changeToASelectMode(session);
      getSelection()?.empty();
      // As the mode does that was in force before.
      selectAll(session, mode);
    },
  },
};

const plainKeys: Record<string, Shortcut> = {
  escape: { run: (session) => deselectEverything(session.clearSelectedItems) },
  delete: { run: removeSelected },
  backspace: { run: removeSelected },
};

function toolShortcut(session: PaintSession, key: string): Shortcut | undefined {
  const keys = toolKeys[isBitmap(session.state.format) ? "bitmap" : "vector"];
  const [mode] = Object.entries(keys).find(([, letter]) => letter === key) ?? [];
  return mode ? { run: () => session.changeMode(mode as Mode) } : undefined;
}

export function handleKeyPress(session: PaintSession, event: KeyboardEvent): void {
  // Escape closes an open menu, and is for nothing else then.
  if (event.defaultPrevented) return;
  const { color, textEditTarget } = session.state;
  // A tool that begins while a colour is picked would draw with the press that picks it.
  if (!session.hearsKey(event) || textEditTarget !== null || color.eyeDropper.active) return;
  const key = latinKey(event);
  const isCommand = event.ctrlKey || event.metaKey;
  const shortcut =
    plainKeys[key] ??
    (isCommand
      ? commands[event.shiftKey ? `shift+${key}` : key]
      : event.altKey
        ? undefined
        : toolShortcut(session, key));
  if (!shortcut) return;
  if (!shortcut.keepsDefault) event.preventDefault();
  // A drag has the drawing in hand until it ends.
  if ((paper.tool as PointerTool | null)?.active) return;
  session.settle();
  shortcut.run(session);
}
