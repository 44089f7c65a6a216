import { type PointerEvent, useEffect, useReducer, useRef, useState } from "react";
import { FormattedMessage } from "react-intl";
import { applyEdit, editItem, followItem, type ListCommand, type ListEdit } from "#runtime/stage/monitors/list-edit.ts";
import { type ListItem, listItems } from "#runtime/stage/monitors/values.ts";
import { useOpenField } from "#widgets/fields/index.ts";
import { clamp } from "#widgets/geometry.ts";
import { Fitting } from "#widgets/layout/fitting.tsx";
import { usePointerFollower } from "#widgets/use-pointer-follower.ts";
import { useEditorState, useEditorStore } from "../../../lib/store-hooks.ts";
import { ListMonitorScroller } from "./list-rows.tsx";
import styles from "./monitor.module.css";
import { type ReadoutProps, useMonitorValue } from "./readouts.tsx";
import { NO_DRAG_CLASS } from "./use-monitor-drag.ts";

const START_SIZE = { width: 100, height: 200 };
const LEAST_SIZE = { width: 100, height: 60 };
/** Header and footer together. */
const FRAME_HEIGHT = 42;

interface Props extends ReadoutProps {
  draggable: boolean;
  dragScale: number;
  onResize: (size: { width: number; height: number }) => void;
}

/** The items of a list, which can be changed in place. */
export function ListMonitorContainer({ categoryColor, draggable, dragScale, label, monitor, onResize }: Props) {
  const vm = useEditorState((state) => state.zorbelGui.vm);
  const { getState } = useEditorStore();
  const items = listItems(useMonitorValue(monitor));
  // Commands may follow one another before the next drawing.
  const current = useRef<ListEdit | null>(null);
  /** The list in which the edited item has its place, and how far that has moved by itself. */
  const known = useRef({ items, shift: 0 });
  const follow = (changed: readonly ListItem[]) => {
    const before = current.current;
    const after = followItem(before, known.current.items, changed);
    current.current = after;
    known.current = { items: changed, shift: known.current.shift + (before && after ? after.index - before.index : 0) };
  };
  follow(items);
  const edit = current.current;
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  const setEdit = (changed: ListEdit | null) => {
    current.current = changed;
    known.current.items = listItems(getState().zorbelGui.monitors.get(monitor.id)?.value);
    redraw();
  };
  const [size, setSize] = useState({
    width: monitor.width || START_SIZE.width,
    height: monitor.height || START_SIZE.height,
  });
  // Somebody else in a room may have pulled at it.
  const { width, height } = monitor;
  useEffect(() => {
    if (width && height) setSize({ width, height });
  }, [width, height]);

  /** The list as it is now; the one on show may be a frame old. */
  const readItems = () => (vm.getVariable(monitor.targetId, monitor.id)?.value ?? []) as readonly ListItem[];
  const writeItems = (written: readonly ListItem[]) => vm.setVariableValue(monitor.targetId, monitor.id, written);
  const handleCommand = (command: ListCommand) => {
    const before = readItems();
    follow(before);
    const after = applyEdit(before, current.current, command);
    if (after.items !== before) writeItems(after.items);
    setEdit(after.edit);
  };
  useOpenField(() => current.current?.isTyped && handleCommand("write"));

  // A field that goes from the page tells of no blur, as when a script hides the list or it is shown to players.
  const leave = useRef(() => {});
  leave.current = () => handleCommand("leave");
  useEffect(() => {
    if (!draggable) leave.current();
  }, [draggable]);
  useEffect(() => {
    const variable = vm.getVariable(monitor.targetId, monitor.id);
    return () => {
      // Another project may have a list with the same id.
      if (vm.getVariable(monitor.targetId, monitor.id) === variable) leave.current();
    };
  }, [vm, monitor.targetId, monitor.id]);

  const handleActivate = (index: number) => setEdit(editItem(readItems(), index));
  const handleInput = (value: string) => {
    if (current.current) current.current = { ...current.current, value, isTyped: true };
    redraw();
  };
  const handleAdd = () => {
    const longer = [...readItems(), ""];
    writeItems(longer);
    setEdit(editItem(longer, longer.length - 1));
  };

  return (
    <div className={styles.listMonitor} style={size}>
      <div className={styles.listHeader}>{label}</div>
      <div className={styles.listBody}>
        <ListMonitorScroller
          categoryColor={categoryColor}
          edit={edit}
          height={size.height - FRAME_HEIGHT}
          items={items}
          shift={known.current.shift}
          onActivate={draggable ? handleActivate : undefined}
          onCommand={handleCommand}
          onInput={handleInput}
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
        <Fitting className={styles.listLength} instead={items.length}>
          <FormattedMessage
            defaultMessage="length {length}"
            description="How many items a list has"
            id="gui.monitor.listMonitor.listLength"
            values={{ length: items.length }}
          />
        </Fitting>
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
  const followPointer = usePointerFollower();

  const handleResizeMouseDown = ({ button, clientX, clientY, pointerId }: PointerEvent) => {
    if (button !== 0) return;
    const resize = (event: globalThis.PointerEvent): Size => {
      const resized = {
        width: clamp(size.width + (event.clientX - clientX) / scale, LEAST_SIZE.width, stageWidth),
        height: clamp(size.height + (event.clientY - clientY) / scale, LEAST_SIZE.height, stageHeight),
      };
      onResize(resized);
      return resized;
    };
    followPointer(
      pointerId,
      resize,
      (event) => onResized(resize(event)),
      () => onResize(size),
    );
  };

  return (
    <div className={`${styles.resizeHandle} ${NO_DRAG_CLASS}`} onPointerDown={handleResizeMouseDown}>
      =
    </div>
  );
}
