import { Filter, Signal } from "#widgets/hook-point.ts";
import type { ActionMenuEntry } from "#widgets/menus/action-menu.tsx";

export type AddMenuKind = "sprite" | "backdrop" | "costume" | "sound";

/** An entry of an add menu. The editor's own ids: "upload", "surprise", "paint", "record", "library". */
export type AddEntry = ActionMenuEntry;

export const menuHooks = {
  /** A menu of a tile or a monitor is in the page and not yet drawn. What is appended to it goes with it. */
  contextMenuOpening: new Signal<{
    menu: HTMLElement;
    trigger: HTMLElement;
    type: string;
    id: string | number;
    name: string;
    index: number;
  }>(),
  addMenuEntries: new Filter<AddEntry[], { kind: AddMenuKind }>(),
  /** Id of the entry that the menu's main button runs. */
  addMenuMain: new Filter<string, { kind: AddMenuKind }>(),
};
