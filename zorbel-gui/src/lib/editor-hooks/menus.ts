import { Filter, Signal } from "./hook-point.ts";

export type AddMenuKind = "sprite" | "backdrop" | "costume" | "sound";

/** An entry of an add menu. The editor's own ids: "upload", "surprise", "paint", "record", "library". */
export interface AddEntry {
  id: string;
  title: string;
  icon: string;
  onClick?: () => void;
  file?: { accept: string; multiple: boolean; onFiles(files: FileList | File[]): void };
}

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
