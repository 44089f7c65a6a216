import type { StandaloneBlocks } from "#runtime/machine/scripts.ts";
import type { BlockRecord } from "#runtime/model/records.ts";
import type { RotationStyle } from "#runtime/model/target.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import type { Point } from "#widgets/geometry.ts";
import { fetchBackpackBytes, fetchBackpackJson } from "../../lib/backpack/fetch-body.ts";
import { costumeOfItem } from "../../lib/backpack/item.ts";
import { downloadBlob } from "../../lib/download-blob.ts";
import { DragConstants } from "../../lib/drag/drag-constants.ts";
import { findTopBlock, positionScriptForTarget } from "../../lib/drag/scripts.ts";
import { assetHooks } from "../../lib/editor-hooks/assets.ts";
import { addSurpriseSprite, logFailedAddition } from "../../lib/libraries/additions.ts";
import { guiLog } from "../../lib/log.ts";
import { deleteRestorably } from "../../lib/undo/restore-deletion.ts";
import { blankSprite } from "../../lib/uploads/sprite-upload.ts";
import { activateTab, BLOCKS_TAB_INDEX, COSTUMES_TAB_INDEX } from "../../reducers/editor-tab.ts";
import { openSpriteLayerModal, openSpriteLibrary } from "../../reducers/modals.ts";
import type { AppStore } from "../../reducers/store.ts";
import { highlightTarget } from "../../reducers/targets.ts";
import type { Drop } from "../drag/sortable-hoc.tsx";
import { uploadSprites } from "./sprite-uploads.ts";

/** What the backpack tells of an item that is dragged out of it. */
interface BackpackItem {
  name: string;
  /** File name of a costume or sound. */
  body: string;
  bodyUrl: string;
}

export type SpriteActions = ReturnType<typeof createSpriteActions>;

/** What the sprite pane does. Everything is read at the moment of the act. */
export function createSpriteActions(
  vm: VirtualMachine,
  store: AppStore,
  /** Brings a sprite into an editor window, where there are such windows. */
  onRequestSelectTarget?: (id: string) => void,
) {
  const { dispatch, getState } = store;
  const editedId = () => getState().zorbelGui.targets.editingTarget ?? "";
  const showCode = () => dispatch(activateTab(BLOCKS_TAB_INDEX));

  const handleSelectSprite = (id: string) => {
    if (onRequestSelectTarget) onRequestSelectTarget(id);
    else vm.setEditingTarget(id);
    const { stage } = getState().zorbelGui.targets;
    if (stage.id && id !== stage.id) dispatch(highlightTarget(id));
  };

  /** Copies a script to another target, to that place or to where its code area was left. */
  const shareBlocks = (script: StandaloneBlocks, targetId: string, sourceId?: string, place?: Point | null) => {
    if (place) Object.assign(findTopBlock(script) ?? {}, place);
    else {
      const blocks = vm.runtime.getTargetById(targetId)?.blocks;
      const others = blocks?.getScripts().map((id) => blocks.getBlock(id)!);
      positionScriptForTarget(script, getState().zorbelGui.workspaceMetrics.targets[targetId], others);
    }
    return vm.shareBlocksToTarget(script, targetId, sourceId);
  };

  /** Takes what was dropped on a sprite or the stage. */
  const dropOnTarget = async (
    { dragType, index, payload }: Omit<Drop, "newIndex">,
    targetId: string,
    place?: Point | null,
  ) => {
    const item = payload as BackpackItem;
    // A row of an add-on is nothing that a target can have.
    if (index === null) return;
    switch (dragType) {
      case DragConstants.COSTUME:
        return vm.shareCostumeToTarget(index!, targetId);
      case DragConstants.SOUND:
        return vm.shareSoundToTarget(index!, targetId);
      case DragConstants.BACKPACK_COSTUME:
        return vm.addCostume(item.body, costumeOfItem(item), targetId);
      case DragConstants.BACKPACK_SOUND:
        return vm.addSound({ md5: item.body, name: item.name }, targetId);
      case DragConstants.BACKPACK_CODE:
        return shareBlocks((await fetchBackpackJson(item.bodyUrl)) as StandaloneBlocks, targetId, undefined, place);
    }
  };

  const logFailure = (error: unknown) => guiLog.error("What was dropped could not be added:", error);

  return {
    handleSelectSprite,

    /** Blocks were dragged out of the code area of one target onto the tile or into the window of another. */
    dropBlocks: (blocks: BlockRecord[], targetId: string, sourceId: string, place?: Point | null) =>
      shareBlocks(blocks, targetId, sourceId, place).catch(logFailure),

    dropOnTarget: (...drop: Parameters<typeof dropOnTarget>) => dropOnTarget(...drop).catch(logFailure),

    handleChangeSpriteName: (name: string) => vm.renameSprite(editedId(), name),
    handleChangeSpriteX: (x: number) => vm.postSpriteInfo({ x }),
    handleChangeSpriteY: (y: number) => vm.postSpriteInfo({ y }),
    handleChangeSpriteSize: (size: number) => vm.postSpriteInfo({ size }),
    handleChangeSpriteDirection: (direction: number) => vm.postSpriteInfo({ direction }),
    handleChangeSpriteVisibility: (visible: boolean) => vm.postSpriteInfo({ visible }),
    handleChangeSpriteRotationStyle: (rotationStyle: RotationStyle) => vm.postSpriteInfo({ rotationStyle }),
    handleManageSpriteLayersClick: () => dispatch(openSpriteLayerModal()),
    handleDuplicateSprite: (id: string) => void vm.duplicateSprite(id),

    handleExportSprite: async (id: string) => {
      const name = vm.runtime.getTargetById(id)!.getName();
      downloadBlob(`${name}.sprite3`, await vm.exportSprite(id));
    },

    handleDeleteSprite: (id: string) =>
      assetHooks.deleteSprite.run({ id }, () =>
        deleteRestorably(store, "Sprite", () => {
          const restore = vm.deleteSprite(id);
          return () => restore().then(showCode);
        }),
      ),

    handleNewSpriteClick: () => dispatch(openSpriteLibrary()),

    handleSurpriseSpriteClick: () => addSurpriseSprite(vm).then(showCode).catch(logFailedAddition),

    handlePaintSpriteClick: async (name: string, costumeName: string) => {
      await vm.addSprite(blankSprite(name, costumeName, vm));
      dispatch(activateTab(COSTUMES_TAB_INDEX));
    },

    handleSpriteUpload: (files: Iterable<File>) => uploadSprites(files, vm, store),

    /** A drag has ended over the list of sprites. */
    handleDrop: async (drop: Drop) => {
      const { dragType, index, newIndex, payload } = drop;
      if (dragType === DragConstants.SPRITE) {
        // The stage is the first of all targets.
        vm.reorderTarget(index! + 1, newIndex + 1);
        return;
      }
      const hovered = getState().zorbelGui.hoveredTarget.sprite;
      if (dragType !== DragConstants.BACKPACK_SPRITE) {
        if (hovered) await dropOnTarget(drop, hovered).catch(logFailure);
        return;
      }
      await fetchBackpackBytes((payload as BackpackItem).bodyUrl)
        .then((bytes) => vm.addSprite(bytes))
        .catch(logFailure);
    },
  };
}
