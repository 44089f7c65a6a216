/*
 * Carries out what the user does with the sounds of the edited sprite, from adding and sorting to
 * deleting and exporting. The machine changes the project, and the given select function moves the
 * selection afterwards. The list of sounds is fetched anew whenever it is needed, because the
 * edited sprite may change while an addition is under way. New sounds therefore pass through one
 * handler, which selects them only if they are found in the sprite that is edited by then.
 */
import type { Sound } from "#runtime/model/records.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { costumeOfItem } from "../../lib/backpack/item.ts";
import { downloadBlob } from "../../lib/download-blob.ts";
import { DragConstants } from "../../lib/drag/drag-constants.ts";
import { addSurpriseSound, logFailedAddition } from "../../lib/libraries/additions.ts";
import { guiLog } from "../../lib/log.ts";
import { deleteRestorably } from "../../lib/undo/restore-deletion.ts";
import { type GivenFiles, importFiles } from "../../lib/uploads/import-files.ts";
import { soundUpload } from "../../lib/uploads/sound-upload.ts";
import { activateTab, COSTUMES_TAB_INDEX } from "../../reducers/editor-tab.ts";
import type { AppStore } from "../../reducers/store.ts";
import type { Drop } from "../drag/sortable-hoc.tsx";

/** Adds sound files to the sprite that is edited now, whichever is selected while they are read. */
function uploadSounds(
  files: GivenFiles,
  vm: VirtualMachine,
  store: AppStore,
  onNewSound: (sound?: Sound) => void = () => {},
): Promise<void> {
  const targetId = vm.editingTarget?.id;
  return importFiles(files, store, async ({ data, type, name }) => {
    const sound = await vm.addSound(await soundUpload(data, type, name, vm), targetId);
    // The sound is added in either case; only the report is left out when another sprite has been
    // chosen since.
    if (vm.editingTarget?.id === targetId) onNewSound(sound);
  });
}

/** What the sound tab does with the sounds of the edited sprite. */
export function createSoundActions(vm: VirtualMachine, store: AppStore, select: (index: number) => void) {
  const sounds = (): Sound[] => vm.editingTarget?.getSounds() ?? [];
  /** It need not be the last one: add-ons may sort it in. Another sprite may have been chosen meanwhile. */
  const handleNewSound = (sound?: Sound) => {
    // Looks for the very same object. A missing sound, or one that went to another sprite, gives
    // -1, and the selection stays where it is.
    const index = sounds().indexOf(sound!);
    if (index >= 0) select(index);
  };
  const logFailure = (error: unknown) => guiLog.error("A sound could not be added:", error);

  return {
    handleNewSound,

    handleDeleteSound: (index: number, selectedIndex: number) => {
      // If sound 2 is selected and deleted, sound 1 is selected next; deleting a selected sound 0
      // keeps index 0.
      deleteRestorably(store, "Sound", () => vm.deleteSound(index));
      // Another one that is selected stays so, as costumes do.
      if (index === selectedIndex) select(Math.max(0, index - 1));
    },

    handleDuplicateSound: (index: number) => void vm.duplicateSound(index).then(handleNewSound, logFailure),

    handleExportSound: async (index: number) => {
      // Picked before the wait, so the export keeps to this sound even if the list is sorted
      // meanwhile. Its data and name are read only after the pending edits have settled.
      const sound = sounds()[index]!;
      await vm.settleEdits();
      const { asset, name } = sound;
      if (!asset) return;
      const type = vm.storage!.AssetType.Sound.contentType;
      downloadBlob(`${name}.${asset.dataFormat}`, new Blob([asset.data as Uint8Array<ArrayBuffer>], { type }));
    },

    handleSurpriseSound: () => void addSurpriseSound(vm).then(handleNewSound).catch(logFailedAddition),

    handleSoundUpload: (files: Iterable<File>) => void uploadSounds(files, vm, store, handleNewSound),

    handleDrop: ({ dragType, index, newIndex, payload }: Drop, selectedIndex: number) => {
      const item = payload as { name: string; body: string };
      switch (dragType) {
        case DragConstants.SOUND: {
          // The selection follows the sound, not the index. With sound 0 selected and sound 2
          // moved to the front, the selected one is found again at 1.
          const selected = sounds()[selectedIndex];
          vm.reorderSound(vm.editingTarget!.id, index!, newIndex);
          select(Math.max(0, sounds().indexOf(selected!)));
          return;
        }
        case DragConstants.BACKPACK_COSTUME:
          // The other tab opens at once, without waiting for the costume; if adding it fails, that
          // is only logged.
          store.dispatch(activateTab(COSTUMES_TAB_INDEX));
          vm.addCostume(item.body, costumeOfItem(item)).catch(logFailure);
          return;
        case DragConstants.BACKPACK_SOUND:
          vm.addSound({ md5: item.body, name: item.name }).then(handleNewSound, logFailure);
      }
    },
  };
}
