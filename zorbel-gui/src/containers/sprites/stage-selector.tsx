/*
 * Connects the stage's tile to the editor: it reads drag and hover state from the store and turns
 * clicks, drops and uploads into calls on the sprite actions, the machine or the store. The
 * properties pass through a throttle that holds back the asset alone, so a new count or selection
 * shows at once while quick changes of the backdrop are drawn about twice a second. That works
 * only as long as the other properties stay identical between draws.
 */
import { useMemo } from "react";
import type { AssetLike } from "#runtime/model/records.ts";
import { StageSelector } from "../../components/sprites/stage-selector/stage-selector.tsx";
import { DragConstants } from "../../lib/drag/drag-constants.ts";
import { addSurpriseBackdrop, logFailedAddition } from "../../lib/libraries/additions.ts";
import { guiLog } from "../../lib/log.ts";
import { useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import { blankCostume } from "../../lib/uploads/costume-upload.ts";
import { setHoveredSprite } from "../../reducers/hovered-target.ts";
import { openBackdropLibrary } from "../../reducers/modals.ts";
import { DropAreaHOC } from "../drag/drop-area-hoc.tsx";
import { throttledPropertyHOC } from "../throttled-property-hoc.tsx";
import type { SpriteActions } from "./sprite-actions.ts";
import { uploadBackdrops } from "./sprite-uploads.ts";

/** Backdrops of a running project change many times a second. In milliseconds. */
const BACKDROP_DELAY = 500;
/**
 * The throttle sits inside the drop area, so it also compares what the drop area hands down. An
 * asset that changes 100 ms after a draw waits for the remaining 400 ms.
 */
const StageTile = DropAreaHOC([
  DragConstants.COSTUME,
  DragConstants.SOUND,
  DragConstants.BACKPACK_COSTUME,
  DragConstants.BACKPACK_SOUND,
  DragConstants.BACKPACK_CODE,
])(throttledPropertyHOC("asset", BACKDROP_DELAY)(StageSelector));

interface Props {
  actions: SpriteActions;
  /** The backdrop that shows. */
  asset?: AssetLike | null;
  backdropCount: number;
  id: string;
  selected: boolean;
}

/** The stage among the sprites. */
export function ConnectedStageSelector({ actions, asset, backdropCount, id, selected }: Props) {
  const store = useEditorStore();
  const vm = useEditorState((state) => state.zorbelGui.vm);
  const raised = useEditorState((state) => state.zorbelGui.blockDrag);
  // Narrowed to a boolean for this tile, so that a pointer moving between other sprites does not
  // change the value.
  const receivedBlocks = useEditorState(
    ({ zorbelGui: { hoveredTarget } }) => hoveredTarget.receivedBlocks && hoveredTarget.sprite === id,
  );
  // Kept between draws: the throttle compares handlers by identity, and fresh closures would let
  // every change of the asset through at once.
  const handlers = useMemo(
    () => ({
      onClick: () => actions.handleSelectSprite(id),
      onDrop: (drop: Parameters<SpriteActions["dropOnTarget"]>[0]) => void actions.dropOnTarget(drop, id),
      onMouseEnter: () => store.dispatch(setHoveredSprite(id)),
      onMouseLeave: () => store.dispatch(setHoveredSprite(null)),
      onBackdropFileUpload: (files: Iterable<File>) => uploadBackdrops(files, vm, store),
      onEmptyBackdropClick: (name: string) => {
        const backdrop = blankCostume(name, vm);
        // The stage is selected without waiting for the backdrop. If adding it fails, the stage
        // stays selected and the error goes to the log.
        vm.setEditingTarget(id);
        vm.addBackdrop(backdrop.md5ext, backdrop).catch((error) =>
          guiLog.error("An empty backdrop could not be added:", error),
        );
      },
      onNewBackdropClick: () => store.dispatch(openBackdropLibrary()),
      onSurpriseBackdropClick: () => void addSurpriseBackdrop(vm).catch(logFailedAddition),
    }),
    [actions, id, store, vm],
  );
  return (
    <StageTile
      {...handlers}
      asset={asset}
      backdropCount={backdropCount}
      id={id}
      raised={raised}
      receivedBlocks={receivedBlocks}
      selected={selected}
    />
  );
}
