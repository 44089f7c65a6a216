/*
 * Draws a dialog that lists the sprites from front to back and lets the user reorder them by mouse
 * drag, by finger or by typing a layer number. The order lives in the dialog's state as a list of
 * ids, and the project itself is untouched until the confirm button hands that list to
 * applyLayers. All three ways end in the same move step, which works with indexes of the shown
 * rows. A mouse goes through the browser's drag events, while a touch is followed by pointer
 * events and turned into a row index from measured positions.
 */
import { type DragEvent, type PointerEvent, useRef, useState } from "react";
import { defineMessages, FormattedMessage, useIntl } from "react-intl";
import type { Target } from "#runtime/model/target.ts";
import { classNames } from "#widgets/class-names.ts";
import { Modal } from "#widgets/dialogs/modal.tsx";
import { PromptButtons } from "#widgets/dialogs/prompt-buttons.tsx";
import { BufferedInput } from "#widgets/fields/index.ts";
import { usePointerFollower } from "#widgets/use-pointer-follower.ts";
import { useCostumeUrl } from "../../../lib/costume-url.ts";
import { moveListItem } from "../../../lib/drag/sorting.ts";
import { useEditorState, useEditorStore } from "../../../lib/store-hooks.ts";
import { closeSpriteLayerModal } from "../../../reducers/modals.ts";
import { SmallPicture } from "../../assets/small-picture.tsx";
import styles from "./sprite-layer-modal.module.css";
import { applyLayers, getLayerableSprites, placeOfLayer, readLayers } from "./sprite-layers.ts";

const messages = defineMessages({
  title: {
    id: "gui.spriteLayerModal.title",
    defaultMessage: "Manage Sprite Layers",
    description: "Title of the dialog",
  },
  drag: {
    id: "gui.spriteLayerModal.drag",
    defaultMessage: "Drag to reorder",
    description: "Name of the handle of a row",
  },
  cancel: {
    id: "gui.spriteLayerModal.cancel",
    defaultMessage: "Cancel",
    description: "Leaves the layers as they were",
  },
  confirm: {
    id: "gui.spriteLayerModal.confirm",
    defaultMessage: "Confirm",
    description: "Applies the new layers",
  },
});

/** Puts all sprites in front of each other at once. The stage changes when it is confirmed. */
export function ConnectedSpriteLayerModal() {
  const { dispatch } = useEditorStore();
  const vm = useEditorState((state) => state.zorbelGui.vm);
  // Read once, when the dialog opens, so later redraws do not overwrite what the user has
  // arranged. A sprite that is added meanwhile gets no row.
  const [spriteIds, setSpriteIds] = useState(() => readLayers(vm));
  // Stays true after the first move, even if the rows end up in their old order.
  const [hasMoved, setHasMoved] = useState(false);
  const [draggingIndex, setDraggingIndex] = useState<number | null>(null);
  const handleCancel = () => dispatch(closeSpriteLayerModal());

  // A sprite may go while the dialog is open: the store tells when.
  useEditorState((state) => state.zorbelGui.targets.sprites);
  // Built anew at each draw, so ids of sprites that are gone find nothing here.
  const there = new Map(getLayerableSprites(vm).map((target) => [target.id, target]));
  // A missing sprite becomes an empty list, which flatMap drops. Row indexes and layer numbers
  // therefore count the sprites that exist, not the stored ids.
  const sprites = spriteIds.flatMap((id) => there.get(id) ?? []);
  // Both indexes refer to the shown rows, so the new order is made from these and not from
  // spriteIds, where a vanished sprite would shift the places.
  const move = (from: number, to: number) => {
    setHasMoved(true);
    setSpriteIds(
      moveListItem(
        sprites.map(({ id }) => id),
        from,
        to,
      ),
    );
  };

  const handleDragOver = (index: number) => {
    // Dragover events repeat while the pointer rests on a row, and they also come from drags that
    // did not start at a row here.
    if (draggingIndex === null || draggingIndex === index) return;
    move(draggingIndex, index);
    // The dragged sprite now sits at this index and the next step has to start from it. Dragging
    // row 0 over rows 1 and 2 calls move(0, 1) and then move(1, 2).
    setDraggingIndex(index);
  };
  const handleConfirm = () => {
    // Ids of sprites that went since the last move may still be in the list; applyLayers skips
    // them.
    applyLayers(vm, spriteIds);
    handleCancel();
  };

  // The title calls a hook among the props, so an early return above would change the order of
  // hooks between draws.
  return (
    <Modal
      className={styles.modalContent}
      contentLabel={useIntl().formatMessage(messages.title)}
      holdsWork={hasMoved}
      id="spriteLayerModal"
      onRequestClose={handleCancel}
    >
      <div className={styles.body}>
        <p className={styles.hint}>
          <FormattedMessage
            defaultMessage="Sprites are listed from front to back. Drag a sprite or type a layer number, then confirm to apply."
            description="How the dialog is used"
            id="gui.spriteLayerModal.hint"
          />
        </p>
        {sprites.length === 0 && (
          <p className={styles.empty}>
            <FormattedMessage
              defaultMessage="There are no sprites to reorder."
              description="Stands in place of the list"
              id="gui.spriteLayerModal.empty"
            />
          </p>
        )}
        <div className={styles.rows}>
          {sprites.map((target, index) => (
            <Row
              count={sprites.length}
              index={index}
              isDragged={index === draggingIndex}
              key={target.id}
              target={target}
              onDragEnd={() => setDraggingIndex(null)}
              onDragOver={handleDragOver}
              onDragStart={() => setDraggingIndex(index)}
              onCommitLayer={(to) => move(index, to)}
            />
          ))}
        </div>
        <PromptButtons
          cancelText={messages.cancel}
          okText={messages.confirm}
          onCancel={handleCancel}
          onOk={handleConfirm}
        />
      </div>
    </Modal>
  );
}

interface RowProps {
  count: number;
  /**
   * Counts from 0 at the front; the number in the field is one higher.
   */
  index: number;
  isDragged: boolean;
  target: Target;
  onDragEnd: () => void;
  /** Gets the index of the row that is under the pointer. */
  onDragOver: (index: number) => void;
  onDragStart: () => void;
  /**
   * Gets a place from 0, not the number that was typed.
   */
  onCommitLayer: (to: number) => void;
}

/** Dragging over the number selects it. */
const keepRow = (event: DragEvent) => {
  // Cancelling the drag leaves the gesture to text selection, and stopping the event keeps the
  // row's own handler from marking the row as dragged.
  event.preventDefault();
  event.stopPropagation();
};

function Row({ count, index, isDragged, target, onDragEnd, onDragOver, onDragStart, onCommitLayer }: RowProps) {
  const intl = useIntl();
  const thumbnail = useCostumeUrl(target.getCurrentCostume()?.asset);
  const handleDragStart = (event: DragEvent) => {
    event.dataTransfer.effectAllowed = "move";
    onDragStart();
  };
  const handleDragOver = (event: DragEvent) => {
    // Browsers refuse a drop on an element unless its dragover event is cancelled.
    event.preventDefault();
    onDragOver(index);
  };

  // The browser lets a mouse drag the row, and no finger.
  const followPointer = usePointerFollower();
  // The follower keeps the callback it got when the finger went down, and at that time
  // draggingIndex was still null. Calling through the ref reaches the handler of the latest draw,
  // which knows where the row is now.
  const latest = useRef(onDragOver);
  latest.current = onDragOver;
  const handleTouch = ({ currentTarget, pointerId, pointerType }: PointerEvent) => {
    if (pointerType !== "touch") return;
    const rows = [...currentTarget.closest(`.${styles.rows}`)!.children];
    // Measured when the touch starts. The number of rows that end above the finger is the index
    // below it: with ends at 40, 80, 120 and 160, a finger at 95 gives 2, and one at 200 gives 4,
    // which is cut to 3.
    const ends = rows.map((row) => row.getBoundingClientRect().bottom);
    onDragStart();
    followPointer(
      pointerId,
      ({ clientY }) => latest.current(Math.min(ends.filter((end) => end < clientY).length, count - 1)),
      onDragEnd,
      onDragEnd,
    );
  };
  return (
    <div
      className={classNames(styles.row, isDragged && styles.dragging)}
      draggable
      onDragEnd={onDragEnd}
      onDragOver={handleDragOver}
      onDragStart={handleDragStart}
    >
      <button
        aria-label={intl.formatMessage(messages.drag)}
        className={styles.handle}
        type="button"
        onPointerDown={handleTouch}
      >
        ::
      </button>
      <div className={styles.thumbnail}>{thumbnail && <SmallPicture src={thumbnail} />}</div>
      <div className={styles.name} dir="auto">
        {target.getName()}
      </div>
      <label className={styles.layer}>
        <FormattedMessage
          defaultMessage="Layer"
          description="Before the number of a sprite's layer"
          id="gui.spriteLayerModal.layer"
        />
        <BufferedInput
          className={styles.layerInput}
          draggable
          max={count}
          min={1}
          small
          type="number"
          value={String(index + 1)}
          onDragStart={keepRow}
          onSubmit={(text) => {
            // Text without a number gives null and moves nothing. Among four sprites, "2" gives
            // place 1 and "99" gives place 3.
            const place = placeOfLayer(text, count);
            if (place !== null) onCommitLayer(place);
          }}
        />
      </label>
    </div>
  );
}
