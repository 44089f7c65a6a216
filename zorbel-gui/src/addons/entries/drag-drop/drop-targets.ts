/*
 * Finds out which part of the editor lies under a dragged file and what a drop there does. A
 * lookup walks a fixed table of selectors and returns the matching element with a drop function
 * bound to it. Panes pass files on to the asset upload, list monitors to the list import, and the
 * question field gets the text typed in. The caller decides when to look and when to drop.
 */
import { isInSnapshot } from "../../../lib/active-root.ts";
import { AddonHooks } from "../../../lib/addon-hooks.ts";
import { assetHooks } from "../../../lib/editor-hooks/assets.ts";
import { type AddMenuKind, menuHooks } from "../../../lib/editor-hooks/menus.ts";
import { stageHooks } from "../../../lib/editor-hooks/stage.ts";
import { readText } from "../../../lib/uploads/decode-text.ts";
import { importFiles } from "../../../lib/uploads/import-files.ts";
import { SOUNDS_TAB_INDEX } from "../../../reducers/editor-tab.ts";
import type { AddonPublicAPI } from "../../api.ts";

type Addon = AddonPublicAPI["addon"];

interface Target {
  selector: string;
  drop(files: File[], element: HTMLElement, addon: Addon): void;
}

function upload(kind: AddMenuKind, files: File[], { settings }: Addon): void {
  // The menu entries are asked for only when HD uploads are wanted. If no such entry is there, or
  // it takes no files, the ordinary upload below steps in.
  const entries = settings.get("use-hd-upload") ? menuHooks.addMenuEntries.apply([], { kind }) : [];
  const hdEntry = entries.find(({ id }) => id === "hd-upload");
  if (hdEntry?.file) hdEntry.file.onFiles(files);
  else void assetHooks.upload(kind, files);
}

/** Texts of files as one line, such as a question takes. */
const asOneLine = (texts: readonly string[]): string =>
  texts
    .join("")
    .replace(/[\r\n]+$/, "")
    .replace(/\r\n|\r|\n/g, " ");

/** Puts the texts of files in place of what is selected in the field. */
async function typeIn(files: File[], field: HTMLInputElement): Promise<void> {
  const texts: string[] = [];
  // The texts are gathered first and inserted once, so that several files make one change to the
  // field.
  await importFiles(files, AddonHooks.appStateStore!, async ({ data }) => void texts.push(await readText(data.buffer)));
  // Without a single text, the selection in the field must survive.
  if (texts.length === 0) return;
  // Where the field reports no selection, the text goes to the end.
  const end = field.value.length;
  field.setRangeText(asOneLine(texts), field.selectionStart ?? end, field.selectionEnd ?? end, "select");
  // setRangeText fires no events of its own, so without these the listeners of the field would not
  // learn of the new value.
  for (const type of ["input", "change"]) field.dispatchEvent(new Event(type, { bubbles: true }));
}

/** The first that holds the place under the pointer takes what is dropped. */
const targets: readonly Target[] = [
  {
    selector: '[class^="sprite-selector_sprite-selector_"]',
    drop: (files, _element, addon) => upload("sprite", files, addon),
  },
  {
    selector: '[class^="stage-selector_stage-selector_"]',
    drop: (files, _element, addon) => upload("backdrop", files, addon),
  },
  {
    selector: '[class^="selector_wrapper_"]',
    drop(files, _element, addon) {
      // Read at the moment of the drop, as costumes and sounds share the same list element.
      const { activeTabIndex } = addon.tab.redux.state.zorbelGui.editorTab;
      upload(activeTabIndex === SOUNDS_TAB_INDEX ? "sound" : "costume", files, addon);
    },
  },
  {
    selector: '[class*="monitor_list-monitor_"]',
    // A list takes the first file only; further ones are ignored.
    drop([file], element) {
      // The id of the monitor stands on an element at or above the one that matched.
      const monitor = element.closest<HTMLElement>("[data-id]");
      if (monitor) void stageHooks.importList(monitor.dataset.id!, file!);
    },
  },
  {
    selector: '[class^="question_question-input_"] > input',
    drop: (files, element) => void typeIn(files, element as HTMLInputElement),
  },
];

export interface DropTarget {
  element: HTMLElement;
  drop(files: File[]): void;
}

export function findTarget(place: EventTarget | null, addon: Addon): DropTarget | null {
  if (!(place instanceof Element)) return null;
  // closest also matches the place itself and climbs to the root. Table order decides between
  // nested targets, not their depth.
  for (const { drop, selector } of targets) {
    const element = place.closest<HTMLElement>(selector);
    // A match inside a snapshot ends the search with null, and later selectors are not tried.
    if (element) return isInSnapshot(element) ? null : { element, drop: (files) => drop(files, element, addon) };
  }
  return null;
}
