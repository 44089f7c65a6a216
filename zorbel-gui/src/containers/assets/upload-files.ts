/*
 * Takes files given to one of the asset lists and hands each to the importer for what it holds.
 * importFiles reads them, placeOf names the place from the bytes, and that name picks the
 * importer. The target is settled before reading starts, so costumes and sounds still reach it
 * when another sprite is selected meanwhile.
 */
import { isArchive } from "#runtime/serialise/index.ts";
import { detectFormat } from "#runtime/storage/index.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { selectInList } from "../../components/assets/asset-rows/shown-lists.ts";
import type { AssetKind } from "../../lib/editor-hooks/assets.ts";
import { costumeUpload, isPicture } from "../../lib/uploads/costume-upload.ts";
import { uploadFont } from "../../lib/uploads/font-upload.ts";
import { type GivenFiles, type ImportedFile, importFiles } from "../../lib/uploads/import-files.ts";
import { soundUpload } from "../../lib/uploads/sound-upload.ts";
import { activateTab, COSTUMES_TAB_INDEX, SOUNDS_TAB_INDEX } from "../../reducers/editor-tab.ts";
import { openFontsModal } from "../../reducers/modals.ts";
import type { AppStore } from "../../reducers/store.ts";
import { importBackdrop, importSprite } from "../sprites/sprite-uploads.ts";

type ListKind = AssetKind | "backdrop";

const FONTS = ["ttf", "otf", "woff", "woff2"];
const SOUNDS = ["wav", "mp3", "ogg", "flac"];

/** Where a file belongs that was given to a list. By what it holds, since names may lie; what is unknown stays there. */
export function placeOf({ data, type }: Pick<ImportedFile, "data" | "type">, kind: ListKind): ListKind | "font" {
  // Every list but that of sounds can take a picture: a PNG given to the sprites stays there, one
  // given to the sounds becomes a costume.
  if (isPicture(data)) return kind === "sound" ? "costume" : kind;
  if (isArchive(data)) return "sprite";
  const format = detectFormat(data) ?? "";
  if (FONTS.includes(format)) return "font";
  // The stated type counts only after picture, archive and font are ruled out. A PDF given to the
  // costumes passes every test and stays "costume", to be dealt with by that importer.
  return SOUNDS.includes(format) || type.startsWith("audio/") ? "sound" : kind;
}

/**
 * Adds files to a list. What belongs elsewhere goes there, and is shown. All is for what is edited now, whatever the user
 * selects while the files are read.
 */
export function uploadFiles(kind: ListKind, files: GivenFiles, vm: VirtualMachine, store: AppStore): Promise<void> {
  // Backdrops belong to the stage, even while a sprite is being edited.
  const target = kind === "backdrop" ? vm.runtime.getTargetForStage() : vm.editingTarget;
  if (!target) return Promise.resolve();
  const show = (list: ListKind, tabIndex: number) => {
    if (list === kind) return;
    // The stage has to be the edited target before its tab is opened, or the tab would show a
    // sprite's assets.
    if (kind === "backdrop") vm.setEditingTarget(target.id);
    // If the user has gone on to another sprite, the tab stays as it is.
    if (vm.editingTarget === target) store.dispatch(activateTab(tabIndex));
  };
  const importers: Record<ReturnType<typeof placeOf>, (file: ImportedFile) => Promise<void>> = {
    sprite: (file) => importSprite(file, vm, store),
    backdrop: (file) => importBackdrop(file, vm, store),
    async costume({ data, type, name }) {
      await vm.addCostumes(await costumeUpload(data, type, name, vm), target.id);
      show("costume", COSTUMES_TAB_INDEX);
    },
    async sound({ data, type, name }) {
      await vm.addSound(await soundUpload(data, type, name, vm), target.id);
      show("sound", SOUNDS_TAB_INDEX);
      // Selects the last sound, index 2 of three. The list on show may be another sprite's by now,
      // hence the check.
      if (vm.editingTarget === target) selectInList("sound", target.getSounds().length - 1);
    },
    async font(file) {
      await uploadFont(file, vm.runtime.fontManager, vm.storage!);
      store.dispatch(openFontsModal());
    },
  };
  // The place is worked out for each file, so one batch may end up in several lists.
  return importFiles(files, store, (file) => importers[placeOf(file, kind)](file));
}
