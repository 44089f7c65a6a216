import type { VirtualMachine } from "#runtime/vm.ts";
import { costumeUpload } from "../../lib/uploads/costume-upload.ts";
import { type GivenFiles, importFiles } from "../../lib/uploads/import-files.ts";
import { spriteFromUploadedFile } from "../../lib/uploads/sprite-upload.ts";
import { activateTab, BLOCKS_TAB_INDEX, COSTUMES_TAB_INDEX } from "../../reducers/editor-tab.ts";
import type { AppStore } from "../../reducers/store.ts";

/** Adds sprite files, and a sprite for each image file. */
export function uploadSprites(files: GivenFiles, vm: VirtualMachine, store: AppStore): Promise<void> {
  return importFiles(files, store, async (file) => {
    await vm.addSprite(await spriteFromUploadedFile(file, vm));
    store.dispatch(activateTab(BLOCKS_TAB_INDEX));
  });
}

/** Adds image files to the stage and shows them there. */
export function uploadBackdrops(files: GivenFiles, vm: VirtualMachine, store: AppStore): Promise<void> {
  return importFiles(files, store, async ({ data, type, name }) => {
    const backdrops = await costumeUpload(data, type, name, vm);
    const stageId = vm.runtime.getTargetForStage()!.id;
    vm.setEditingTarget(stageId);
    await vm.addCostumes(backdrops, stageId);
    store.dispatch(activateTab(COSTUMES_TAB_INDEX));
  });
}
