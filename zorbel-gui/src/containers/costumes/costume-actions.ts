/*
 * Makes the handlers with which the costume tab adds, deletes, exports and reorders costumes of
 * the edited sprite. Each handler asks the virtual machine for the current target when it is
 * called, so the object stays usable when another sprite is selected. Work that takes time reports
 * its failures to the log or leaves them to the helper it calls. `select` tells the tab which
 * index is selected.
 */
import type { Costume } from "#runtime/model/records.ts";
import { markCostumeDensity } from "#runtime/svg/index.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { selectInList } from "../../components/assets/asset-rows/shown-lists.ts";
import { costumeOfItem } from "../../lib/backpack/item.ts";
import { downloadBlob } from "../../lib/download-blob.ts";
import { DragConstants } from "../../lib/drag/drag-constants.ts";
import { addSurpriseBackdrop, addSurpriseCostume, logFailedAddition } from "../../lib/libraries/additions.ts";
import { guiLog } from "../../lib/log.ts";
import { deleteRestorably } from "../../lib/undo/restore-deletion.ts";
import { blankCostume, costumeUpload } from "../../lib/uploads/costume-upload.ts";
import { type GivenFiles, importFiles } from "../../lib/uploads/import-files.ts";
import { activateTab, SOUNDS_TAB_INDEX } from "../../reducers/editor-tab.ts";
import type { AppStore } from "../../reducers/store.ts";
import type { Drop } from "../drag/sortable-hoc.tsx";

/** Adds image files as costumes to the sprite that is edited now, whichever is selected while they are read. */
function uploadCostumes(files: GivenFiles, vm: VirtualMachine, store: AppStore): Promise<void> {
  const targetId = vm.editingTarget?.id;
  return importFiles(files, store, async ({ data, type, name }) => {
    await vm.addCostumes(await costumeUpload(data, type, name, vm), targetId);
  });
}

/** What the costume tab does with the costumes of the edited sprite. */
export function createCostumeActions(vm: VirtualMachine, store: AppStore, select: (index: number) => void) {
  const costumes = (): Costume[] => vm.editingTarget?.getCostumes() ?? [];
  const logFailure = (error: unknown) => guiLog.error("What was dropped could not be added:", error);

  return {
    handleSelectCostume: (index: number) => {
      vm.editingTarget?.setCostume(index);
      select(index);
    },

    handleDeleteCostume: (index: number) => deleteRestorably(store, "Costume", () => vm.deleteCostume(index)),

    handleDuplicateCostume: (index: number) => void vm.duplicateCostume(index),

    handleExportCostume: async (index: number) => {
      // The costume is picked before the wait, so a different order or sprite afterwards does not
      // change which one is exported. Its format and data are read only once the edits have
      // settled.
      const costume = costumes()[index]!;
      await vm.settleEdits();
      const { dataFormat } = costume.asset ?? costume;
      const data = vm.getExportedCostume(costume);
      // Only a `bitmapResolution` of exactly 2 gets the density mark; other data goes out as it
      // is. The cast is for the type checker alone.
      const file = (costume.bitmapResolution === 2 ? markCostumeDensity(data) : data) as Uint8Array<ArrayBuffer>;
      downloadBlob(`${costume.name}.${dataFormat}`, new Blob([file], { type: contentTypes[dataFormat] }));
    },

    handleNewBlankCostume: (name: string) => {
      const costume = blankCostume(name, vm);
      vm.addCostume(costume.md5ext, costume, vm.editingTarget?.id).catch((error) =>
        guiLog.error("An empty costume could not be added:", error),
      );
    },

    handleSurpriseCostume: () => void addSurpriseCostume(vm).catch(logFailedAddition),
    handleSurpriseBackdrop: () => void addSurpriseBackdrop(vm).catch(logFailedAddition),

    handleCostumeUpload: (files: Iterable<File>) => void uploadCostumes(files, vm, store),

    handleDrop: ({ dragType, index, newIndex, payload }: Drop, selectedIndex: number) => {
      // The cast checks nothing. Only the backpack cases read `item`, so a costume dragged within
      // the list need not have this shape.
      const item = payload as { name: string; body: string };
      switch (dragType) {
        case DragConstants.COSTUME: {
          // The costume itself is remembered, since its index may shift. If the move turns a, b, c
          // into b, c, a, a selected c goes from index 2 to 1.
          const selected = costumes()[selectedIndex];
          vm.reorderCostume(vm.editingTarget!.id, index!, newIndex);
          // A costume that is not found gives -1, which becomes 0, the first place.
          select(Math.max(0, costumes().indexOf(selected!)));
          return;
        }
        case DragConstants.BACKPACK_COSTUME:
          vm.addCostume(item.body, costumeOfItem(item)).catch(logFailure);
          return;
        case DragConstants.BACKPACK_SOUND:
          store.dispatch(activateTab(SOUNDS_TAB_INDEX));
          vm.addSound({ md5: item.body, name: item.name }).then((sound) => {
            // Another sprite may be edited by the time the sound is added. It is not found in that
            // one's list then, and nothing is selected.
            const place = vm.editingTarget?.getSounds().indexOf(sound!) ?? -1;
            if (place !== -1) selectInList("sound", place);
          }, logFailure);
      }
    },
  };
}

/**
 * Stands below its use, which works because it is read only when an export runs. A format that is
 * not listed gives undefined, and the blob then has no type.
 */
const contentTypes: Record<string, string | undefined> = {
  svg: "image/svg+xml",
  png: "image/png",
  jpg: "image/jpeg",
};
