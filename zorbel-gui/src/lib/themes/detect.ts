import { onStoredElsewhere, readStored, removeStored, writeStored } from "../local-storage.ts";
import { BLOCKS_CUSTOM, Theme } from "./theme.ts";

const KEY = "pq:theme";

const query = (media: string) => globalThis.matchMedia?.(media) as MediaQueryList | undefined;
const highContrastQuery = query("(prefers-contrast: more)");
const darkQuery = query("(prefers-color-scheme: dark)");

/** What the operating system asks for. */
export function getSystemTheme(): Theme {
  if (highContrastQuery?.matches) return Theme.highContrast;
  return darkQuery?.matches ? Theme.dark : Theme.light;
}

/** Calls back when the system's preference changes, up to twice for one change. Returns how to stop it. */
export function onSystemThemeChange(callback: (event: MediaQueryListEvent) => void): () => void {
  const queries = [highContrastQuery, darkQuery];
  if (!queries.every((list) => list?.addEventListener)) return () => {};
  for (const list of queries) list!.addEventListener("change", callback);
  return () => {
    for (const list of queries) list!.removeEventListener("change", callback);
  };
}

/** Calls back when another window has stored the user's choices. Returns how to stop it. */
export const onOtherThemeChosen = (callback: () => void): (() => void) => onStoredElsewhere(KEY, callback);

/** The user's choices laid over the system's preference. */
export function detectTheme(): Theme {
  const system = getSystemTheme();
  const stored = readStored(KEY);
  if (stored === null) return system;
  if (stored === "dark" || stored === "light") return Theme[stored];
  try {
    const { accent, gui, blocks } = JSON.parse(stored);
    return new Theme(accent || system.accent, gui || system.gui, blocks || system.blocks);
  } catch {
    return system;
  }
}

/** Keeps only what differs from the system's preference, so that everything else goes on following it. */
export function persistTheme(theme: Theme): void {
  const system = getSystemTheme();
  const choices: Partial<Record<"accent" | "gui" | "blocks", string>> = {};
  if (theme.accent !== system.accent) choices.accent = theme.accent;
  if (theme.gui !== system.gui) choices.gui = theme.gui;
  // The add-on behind the custom colours chooses them again at every start. What it covers comes back when it is off.
  const blocks = theme.blocks === BLOCKS_CUSTOM ? detectTheme().blocks : theme.blocks;
  if (blocks !== system.blocks && blocks !== BLOCKS_CUSTOM) choices.blocks = blocks;
  if (Object.keys(choices).length > 0) writeStored(KEY, JSON.stringify(choices));
  else removeStored(KEY);
}
