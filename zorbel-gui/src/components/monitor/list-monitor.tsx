/*
 * Shows the items of a list variable in a box and, while `draggable` is set, lets them be edited,
 * added to and the box resized. What is on show comes from the monitor's value, but each change
 * starts from a fresh read through the vm and is written back there. The edit in progress is local
 * state; `applyEdit` turns list, edit and command into the next list and the next edit. The size
 * is local as well, and the owner hears of it when a drag of the handle ends.
 */
import { type PointerEvent, useEffect, useRef, useState } from "react";
import { FormattedMessage } from "react-intl";
import { useEditorState } from "../../lib/store-hooks.ts";
import { applyEdit, editItem, type ListCommand, type ListEdit } from "./list-edit.ts";
import { ListRows } from "./list-rows.tsx";
import styles from "./monitor.module.css";
import type { ReadoutProps } from "./readouts.tsx";
import { NO_DRAG_CLASS } from "./use-monitor-drag.ts";
import { type ListItem, showItems } from "./values.ts";

const START_SIZE = { width: 100, height: 200 };
const LEAST_SIZE = { width: 100, height: 60 };
/** Header and footer together. */
const FRAME_HEIGHT = 42;

interface Props extends ReadoutProps {
  /**
   * Governs editing, adding and resizing too, not just moving the monitor.
   */
  draggable: boolean;
  /**
   * Pointer pixels for one unit of monitor size. `ResizeHandle` divides by it, so it must not be
   * 0.
   */
  dragScale: number;
  onResize: (size: { width: number; height: number }) => void;
}

/** The items of a list, which can be changed in place. */
export function ListMonitor({ categoryColor, draggable, dragScale, label, monitor, onResize }: Props) {
  const vm = useEditorState((state) => state.zorbelGui.vm);
  const [edit, setEdit] = useState<ListEdit | null>(null);
  // Taken from the monitor on mount only; later changes of its width or height do not reach this
  // state. Zero or a missing value falls back to the start size.
  const [size, setSize] = useState({
    width: monitor.width || START_SIZE.width,
    height: monitor.height || START_SIZE.height,
  });
  const items = showItems(monitor.value);

  // An item that is gone is edited no more, even when the list grows again.
  const isGone = edit !== null && edit.index >= items.length;
  useEffect(() => {
    // The render that finds the item gone already passes null to the rows; this clears the state
    // so that the edit cannot come back.
    if (isGone) setEdit(null);
  }, [isGone]);

  /** The list as it is now; the one on show may be a frame old. */
  const readItems = () => showItems(vm.getVariable(monitor.targetId, monitor.id)?.value);
  // Commands and the add button both write through here, so that `emitProjectChanged` follows each
  // write.
  const writeItems = (written: readonly ListItem[]) => {
    vm.setVariableValue(monitor.targetId, monitor.id, written);
    vm.runtime.emitProjectChanged();
  };
  const handleCommand = (command: ListCommand) => {
    const before = readItems();
    const after = applyEdit(before, edit, command);
    // Compared by identity: when `applyEdit` hands back the very list it was given, nothing is
    // written and the project does not count as changed. The edit is updated either way.
    if (after.items !== before) writeItems(after.items);
    setEdit(after.edit);
  };
  const handleAdd = () => {
    const longer = [...readItems(), ""];
    writeItems(longer);
    // Uses the list just written, so the new item is sure to be in it: with 3 items before, index
    // 3 is opened for editing.
    setEdit(editItem(longer, longer.length - 1));
  };

  return (
    <div className={styles.listMonitor} style={size}>
      <div className={styles.listHeader}>{label}</div>
      <div className={styles.listBody}>
        <ListRows
          categoryColor={categoryColor}
          edit={isGone ? null : edit}
          height={size.height - FRAME_HEIGHT}
          items={items}
          onActivate={draggable ? (index) => setEdit(editItem(readItems(), index)) : undefined}
          onCommand={handleCommand}
          onInput={(value) => setEdit((current) => current && { ...current, value, isTyped: true })}
        />
      </div>
      <div className={styles.listFooter}>
        {draggable ? (
          <button className={`${styles.footerButton} ${NO_DRAG_CLASS}`} type="button" onClick={handleAdd}>
            +
          </button>
        ) : (
          <span />
        )}
        <span className={styles.listLength}>
          <FormattedMessage
            defaultMessage="length {length}"
            description="How many items a list has"
            id="gui.monitor.listMonitor.listLength"
            values={{ length: items.length }}
          />
        </span>
        {draggable ? <ResizeHandle scale={dragScale} size={size} onResize={setSize} onResized={onResize} /> : <span />}
      </div>
    </div>
  );
}

type Size = typeof START_SIZE;

interface HandleProps {
  onResize: (size: Size) => void;
  onResized: (size: Size) => void;
  scale: number;
  size: Size;
}

function ResizeHandle({ onResize, onResized, scale, size }: HandleProps) {
  const { height: stageHeight, width: stageWidth } = useEditorState((state) => state.zorbelGui.customStageSize);
  const end = useRef<() => void>(undefined);
  // Ends a drag still running when the handle is unmounted. The ref is read at that moment, not on
  // mount, when it is still empty.
  useEffect(() => () => end.current?.(), []);

  const handlePointerDown = ({ clientX, clientY, pointerId }: PointerEvent) => {
    // Measured from the size and pointer position at the press, so moves do not add up errors. At
    // scale 2, a width of 100 dragged 60 pixels right becomes 130; dragged left it would be 70 and
    // is raised to 100. The least size is applied last and wins even over a smaller stage.
    const sizeAt = (event: globalThis.PointerEvent): Size => ({
      width: Math.max(LEAST_SIZE.width, Math.min(size.width + (event.clientX - clientX) / scale, stageWidth)),
      height: Math.max(LEAST_SIZE.height, Math.min(size.height + (event.clientY - clientY) / scale, stageHeight)),
    });
    // A new press removes the listeners of a drag still running, so one pointer at a time sets the
    // size.
    end.current?.();
    const listening = new AbortController();
    const { signal } = listening;
    end.current = () => listening.abort();
    // Listens on the window, as the pointer soon leaves the small handle, and ignores other
    // pointers. The shared signal removes all three listeners together.
    const on = (
      type: "pointermove" | "pointerup" | "pointercancel",
      handle: (event: globalThis.PointerEvent) => void,
    ) => window.addEventListener(type, (event) => event.pointerId === pointerId && handle(event), { signal });
    on("pointermove", (event) => onResize(sizeAt(event)));
    const handleEnd = (event: globalThis.PointerEvent) => {
      listening.abort();
      onResize(sizeAt(event));
      // Reported once for each finished drag, whereas `onResize` follows each move.
      onResized(sizeAt(event));
    };
    on("pointerup", handleEnd);
    on("pointercancel", handleEnd);
  };

  return (
    <div className={`${styles.resizeHandle} ${NO_DRAG_CLASS}`} onPointerDown={handlePointerDown}>
      =
    </div>
  );
}
