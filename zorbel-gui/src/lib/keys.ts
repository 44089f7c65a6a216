import { useEffect, useRef } from "react";
import { latinKey } from "#widgets/latin-key.ts";

/**
 * All keys that the editor itself answers, wherever the focus is. Of those that fit a press, the first one that has
 * something to do gets it. "Mod" is Ctrl or Cmd; a modifier that isn't named makes no difference, but for that one.
 */
const keys = {
  // Before the rest of the page, where fields and the code area keep keys to themselves.
  debugWindow: { press: "Mod+Shift+Z+9", isFirst: true },
  stopColorPicking: { press: "Escape", isFirst: true },
  undo: { press: "Mod+Z", isFirst: true },
  redo: { press: "Mod+Y", isFirst: true },

  crash: { press: "Mod+Shift+Alt+Z+0" },
  closeMenu: { press: "Escape" },
  leaveFullScreen: { press: "Escape" },
  stayInFullScreen: { press: "Tab" },
  chat: { press: "/" },

  undoSound: { press: "Mod+Z" },
  redoSound: { press: "Mod+Y" },
  copySound: { press: "Mod+C" },
  pasteSound: { press: "Mod+V" },
  selectSound: { press: "Mod+A" },
  playSound: { press: " " },
  deleteSound: { press: "Delete" },
  eraseSound: { press: "Backspace" },
  deselectSound: { press: "Escape" },

  /** The letters stand with the entries of the menus. */
  menuCommand: { press: "Mod" },
} satisfies Record<string, { press: string; isFirst?: boolean }>;
export type KeyName = keyof typeof keys;

/** False when there was nothing to do after all, and the press is for others. */
type Act = (event: KeyboardEvent) => unknown;

const MODIFIERS: Record<string, (event: KeyboardEvent) => boolean> = {
  Mod: (event) => event.ctrlKey || event.metaKey,
  Shift: (event) => event.shiftKey,
  Alt: (event) => event.altKey,
};

const rows = Object.entries<{ press: string; isFirst?: boolean }>(keys).map(([name, { press, isFirst = false }]) => {
  const parts = press.split("+");
  return {
    name: name as KeyName,
    isFirst,
    modifiers: parts.filter((part) => part in MODIFIERS),
    held: parts.filter((part) => !(part in MODIFIERS)).map((part) => part.toLowerCase()),
  };
});
const acts = new Map<KeyName, Set<Act>>();
/** Keys that are down, by all their names. */
const held = new Set<string>();

/** All that a key is called: Shift changes digits, and keyboards for other scripts have letters of their own. */
export const namesOf = (event: KeyboardEvent): string[] => [
  event.key.toLowerCase(),
  latinKey(event),
  ...(/^Digit(\d)$/.exec(event.code)?.slice(1) ?? []),
];

function handleKeyDown(event: KeyboardEvent, isFirst: boolean): void {
  // A word is being put together, and the key is for that.
  if (event.isComposing) return;
  const pressed = namesOf(event);
  const isWanted = (row: (typeof rows)[number]) =>
    row.isFirst === isFirst &&
    row.modifiers.includes("Mod") === MODIFIERS.Mod!(event) &&
    row.modifiers.every((name) => MODIFIERS[name]!(event)) &&
    row.held.every((name) => held.has(name)) &&
    // Of keys that are held together, a modifier may come last.
    (row.held.length !== 1 || pressed.includes(row.held[0]!));
  for (const row of rows.filter(isWanted)) {
    for (const act of acts.get(row.name) ?? []) {
      if (act(event) === false) continue;
      // Keys that are held together count once.
      if (row.held.length > 1) held.clear();
      event.preventDefault();
      if (isFirst) event.stopPropagation();
      return;
    }
  }
}

let isListening = false;
function listen(): void {
  if (isListening) return;
  isListening = true;
  const press = (event: KeyboardEvent) => {
    for (const name of namesOf(event)) held.add(name);
    handleKeyDown(event, true);
  };
  const release = (event: KeyboardEvent) => {
    // Letters that come up while Cmd is down are not reported everywhere, so no key outlives a modifier.
    if (["Control", "Meta", "Shift", "Alt"].includes(event.key)) held.clear();
    for (const name of namesOf(event)) held.delete(name);
  };
  window.addEventListener("keydown", press, true);
  window.addEventListener("keyup", release, true);
  window.addEventListener("blur", () => held.clear());
  document.addEventListener("keydown", (event) => handleKeyDown(event, false));
}

/** Answers a key from now on. Returns how to stop that. */
export function answerKey(name: KeyName, act: Act): () => void {
  listen();
  const own = acts.get(name) ?? new Set();
  acts.set(name, own.add(act));
  return () => void own.delete(act);
}

/** The same while a component is there. A key whose act is missing is for others. */
export function useKeys(own: { [Name in KeyName]?: Act | false | null }): void {
  const latest = useRef(own);
  latest.current = own;
  const names = Object.keys(own).join();
  useEffect(() => {
    const stops = (names.split(",") as KeyName[]).map((name) =>
      answerKey(name, (event) => {
        const act = latest.current[name];
        return act ? act(event) : false;
      }),
    );
    return () => {
      for (const stop of stops) stop();
    };
  }, [names]);
}
