/*
 * Turns files that the user gives into sprites of the project or backdrops of the stage. The two
 * entry points at the end hand the files to importFiles with a callback for a single one. The
 * callback reads the file, makes sure that the same project is still open, adds the result to the
 * machine and only then switches the editor tab.
 */
import type { VirtualMachine } from "#runtime/vm.ts";
import { costumeUpload } from "../../lib/uploads/costume-upload.ts";
import { type GivenFiles, type ImportedFile, importFiles } from "../../lib/uploads/import-files.ts";
import { spriteFromUploadedFile } from "../../lib/uploads/sprite-upload.ts";
import { activateTab, BLOCKS_TAB_INDEX, COSTUMES_TAB_INDEX } from "../../reducers/editor-tab.ts";
import type { AppStore } from "../../reducers/store.ts";

/** Adds a sprite file, or a sprite with an image file as its costume. */
export async function importSprite(file: ImportedFile, vm: VirtualMachine, store: AppStore): Promise<void> {
  // Taken before the first wait: reading takes time, and a sprite meant for one project must not
  // land in another that was opened meanwhile.
  const isStillOpen = vm.rememberProject();
  const sprite = await spriteFromUploadedFile(file, vm);
  if (!isStillOpen()) return;
  await vm.addSprite(sprite);
  store.dispatch(activateTab(BLOCKS_TAB_INDEX));
}

/** Adds an image file to the stage and shows it there. */
export async function importBackdrop(file: ImportedFile, vm: VirtualMachine, store: AppStore): Promise<void> {
  const isStillOpen = vm.rememberProject();
  const backdrops = await costumeUpload(file.data, file.type, file.name, vm);
  if (!isStillOpen()) return;
  // Looked up after the check, so the id belongs to the project that was just confirmed as open.
  const stageId = vm.runtime.getTargetForStage()!.id;
  vm.setEditingTarget(stageId);
  await vm.addCostumes(backdrops, stageId);
  store.dispatch(activateTab(COSTUMES_TAB_INDEX));
}

export const uploadSprites = (files: GivenFiles, vm: VirtualMachine, store: AppStore): Promise<void> =>
  importFiles(files, store, (file) => importSprite(file, vm, store));

export const uploadBackdrops = (files: GivenFiles, vm: VirtualMachine, store: AppStore): Promise<void> =>
  importFiles(files, store, (file) => importBackdrop(file, vm, store));
