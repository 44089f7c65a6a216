/*
 * Draws one monitor on the stage, lets the user move it and passes changes on to the runtime.
 * Mode, slider range and position are not altered here: they go out as an update and come back in
 * a new monitor record. What is seen is the sum of two points, the place where the monitor rests
 * and the drag offset, which is applied as a transform. The store's layout holds the rectangle of
 * the monitor from its appearance until it goes, and must follow moves and changes of size.
 */
import { memo, useEffect, useLayoutEffect, useRef, useState } from "react";
import type { Monitor as MonitorRecord, MonitorUpdate } from "#runtime/engine/monitors.ts";
import type { SliderRange } from "#runtime/stage/monitors/slider-range.ts";
import { isByPointer } from "#widgets/buttons/first-click.ts";
import { classNames } from "#widgets/class-names.ts";
import { ContextMenuTrigger, isContextMenuOpen } from "#widgets/context-menu/index.ts";
import type { Point } from "#widgets/geometry.ts";
import { editorHooks } from "../../../lib/editor-hooks/index.ts";
import { useEditorState, useEditorStore } from "../../../lib/store-hooks.ts";
import {
  addMonitorRect,
  getInitialPosition,
  moveMonitorRect,
  removeMonitorRect,
  resizeMonitorRect,
} from "../../../reducers/monitor-layout.ts";
import { useMonitorLabel } from "./labels.ts";
import { ListMonitorContainer } from "./list-monitor.tsx";
import { nextMode } from "./modes.ts";
import styles from "./monitor.module.css";
import { MonitorMenu } from "./monitor-menu.tsx";
import { DefaultReadout, LargeReadout, SliderReadout } from "./readouts.tsx";
import { SliderPrompt } from "./slider-prompt.tsx";
import { NO_DRAG_CLASS, useMonitorDrag } from "./use-monitor-drag.ts";

interface Props {
  /** In the editor: monitors can be moved and changed. */
  draggable: boolean;
  /** Screen pixels per stage pixel. */
  dragScale: number;
  monitor: MonitorRecord;
}

/**
 * Lists have no entry, since they are drawn by their own component. A mode that is missing here
 * falls back to the default readout.
 */
const readouts = { default: DefaultReadout, large: LargeReadout, slider: SliderReadout };

/** Values change in every frame. Only those who show them follow: `useMonitorValue`. */
const isSameButForValue = (before: Props, after: Props): boolean =>
  before.draggable === after.draggable &&
  before.dragScale === after.dragScale &&
  before.monitor.equals(after.monitor.set("value", before.monitor.value));

/** One monitor on the stage. */
export const MonitorContainer = memo(function MonitorContainer({ draggable, dragScale, monitor }: Props) {
  const { id, mode, opcode } = monitor;
  const { dispatch } = useEditorStore();
  const vm = useEditorState((state) => state.zorbelGui.vm);
  const { theme } = useEditorState((state) => state.zorbelGui.theme);
  const element = useRef<HTMLDivElement>(null);
  const [place, setPlace] = useMonitorPlace(monitor, element);
  const [sliderPrompt, setSliderPrompt] = useState(false);

  /** The runtime sends the changed monitor back. */
  const change = (update: MonitorUpdate) => {
    vm.runtime.requestUpdateMonitor({ id, ...update });
    vm.runtime.emitProjectChanged();
  };
  const handleDragEnd = (offset: Point) => {
    // The offset counts from the place and not from the start of this drag, so the place must not
    // be set here, or the way would count twice. With the place at 10, a drag by 30 ends at 40,
    // and a further one by 5 has the offset 35 and ends at 45.
    const x = place.x + offset.x;
    const y = place.y + offset.y;
    dispatch(moveMonitorRect(id, x, y));
    change({ x, y });
  };
  const drag = useMonitorDrag({ disabled: !draggable, element, scale: dragScale, onStop: handleDragEnd });
  const { x, y } = monitor;
  const hasAppeared = useRef(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: only a move that did not begin here, as by others in a room
  useLayoutEffect(() => {
    // The first run is left to useMonitorPlace, which finds the place when the monitor appears.
    // Later runs wait while a drag is going on, so that an update does not pull the monitor from
    // under the pointer.
    const isNew = !hasAppeared.current;
    hasAppeared.current = true;
    if (isNew || x === null || y === null || drag.isDragging) return;
    // An earlier drag's offset stays in the transform, so it is taken off the new position. After
    // a drag from 10 by 30, the runtime sends back 40: 40 - 30 is the old place, and nothing
    // happens. If someone else moves the monitor to 100, the place becomes 70, and 70 + 30 shows
    // it at 100.
    const own = { x: x - drag.offset.x, y: y - drag.offset.y };
    if (own.x === place.x && own.y === place.y) return;
    setPlace(own);
    dispatch(moveMonitorRect(id, x, y));
  }, [x, y]);

  const handleNextMode = () => change({ mode: nextMode(opcode, mode) });
  const handleSliderPromptOpen = () => setSliderPrompt(true);
  const handleSliderPromptClose = () => setSliderPrompt(false);
  const handleSliderPromptOk = ({ min, max, isDiscrete }: SliderRange) => {
    change({ sliderMin: min, sliderMax: max, isDiscrete });
    handleSliderPromptClose();
  };

  const { colour, label } = useMonitorLabel(monitor);
  const colours = theme.getStageBlockColors();
  const categoryColor = { background: colours[colour].primary, text: colours.text };
  const isList = mode === "list";
  const Readout = readouts[mode as keyof typeof readouts] ?? DefaultReadout;
  // The trigger, its data attribute, the menu and the check for an open menu must use the same id.
  const menuId = `monitor-${id}`;

  return (
    <>
      <ContextMenuTrigger
        className={classNames(
          styles.monitorContainer,
          !isList && styles.fitting,
          draggable && styles.draggable,
          drag.isDragging && styles.dragging,
        )}
        data-id={id}
        data-opcode={opcode}
        data-za-context-menu-id={menuId}
        disable={!draggable && !isList}
        holdToDisplay={mode === "slider" ? -1 : 1000}
        menuId={menuId}
        ref={element}
        style={{ left: place.x, top: place.y, transform: `translate(${drag.offset.x}px, ${drag.offset.y}px)` }}
        onClickCapture={(event) => {
          // This runs in the capture phase, so a click that is stopped here does not reach what
          // lies inside the monitor, such as the items of a list.
          drag.handleClickCapture(event);
          // Any other press would have closed the menu: this is the end of the one that was held until it opened.
          if (isByPointer(event) && isContextMenuOpen(menuId)) event.stopPropagation();
        }}
        onDoubleClick={(event) => {
          // The stage would take it for a double click on a sprite.
          event.stopPropagation();
          // The slider carries this class to keep drags away. Here it also keeps two quick presses
          // on the slider from switching the readout.
          const isOnSlider = (event.target as HTMLElement).classList.contains(NO_DRAG_CLASS);
          if (draggable && !isList && !isOnSlider) handleNextMode();
        }}
        onPointerDown={drag.handlePointerDown}
      >
        {isList ? (
          <ListMonitorContainer
            categoryColor={categoryColor}
            draggable={draggable}
            dragScale={dragScale}
            label={label}
            monitor={monitor}
            onResize={change}
          />
        ) : (
          <Readout categoryColor={categoryColor} label={label} monitor={monitor} />
        )}
      </ContextMenuTrigger>
      <MonitorMenu
        draggable={draggable}
        id={menuId}
        monitor={monitor}
        onChange={change}
        onSliderPromptOpen={handleSliderPromptOpen}
        onOpening={(menu, trigger) => {
          // The mode is part of the type, as in "monitor_slider". For a list nothing is sent from
          // here.
          const type = `monitor_${mode}`;
          if (!isList) editorHooks.menus.contextMenuOpening.send({ menu, trigger, type, id, name: label, index: -1 });
        }}
      />
      {sliderPrompt && (
        <SliderPrompt
          isDiscrete={monitor.isDiscrete}
          maxValue={Number(monitor.sliderMax)}
          minValue={Number(monitor.sliderMin)}
          onCancel={handleSliderPromptClose}
          onOk={handleSliderPromptOk}
        />
      )}
    </>
  );
}, isSameButForValue);

/**
 * Finds the monitor's place when it appears, and keeps the layout informed of the room that it takes. The place stays:
 * drags move the element from there. The layout is only read, since it changes with every other monitor.
 */
function useMonitorPlace({ id, x, y }: MonitorRecord, element: React.RefObject<HTMLElement | null>) {
  const { dispatch, getState } = useEditorStore();
  const vm = useEditorState((state) => state.zorbelGui.vm);
  const [place, setPlace] = useState<Point>({ x: 0, y: 0 });
  // Looks at the state at the moment of the call, because the cleanup and the observer run long
  // after the render that made them. By then the rectangle may already be gone.
  const hasRect = () => Object.hasOwn(getState().zorbelGui.monitorLayout.monitors, id);

  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when the monitor appears
  useLayoutEffect(() => {
    // Offset sizes ignore transforms, so they are in stage pixels however large the stage is
    // shown. They can be read here because layout effects run once the element is in the page, and
    // the place is set before the browser paints.
    const { offsetWidth: width, offsetHeight: height } = element.current!;
    const { customStageSize, monitorLayout: layout } = getState().zorbelGui;
    // The record's own position counts if it is complete and the layout has no saved one under
    // this id. At 20, 30 with a size of 100 x 24, the rectangle reaches to 120, 54. Otherwise the
    // layout is asked for a place.
    if (x !== null && y !== null && !Object.hasOwn(layout.savedMonitorPositions, id)) {
      dispatch(addMonitorRect(id, { x, y }, { x: x + width, y: y + height }, true));
      setPlace({ x, y });
    } else {
      const { upperStart, lowerEnd } = getInitialPosition(layout, id, width, height, customStageSize);
      dispatch(addMonitorRect(id, upperStart, lowerEnd, false));
      // The runtime learns the place that was found, but without emitProjectChanged, unlike after
      // a change by the user. When it comes back as x and y, it equals the place and moves
      // nothing.
      vm.runtime.requestUpdateMonitor({ id, ...upperStart });
      setPlace(upperStart);
    }
    return () => {
      if (hasRect()) dispatch(removeMonitorRect(id));
    };
  }, []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: as above
  useEffect(() => {
    const observer = new ResizeObserver(() => {
      // An element that is not displayed measures 0 x 0. Its rectangle then keeps the last real
      // size.
      const { offsetWidth: width, offsetHeight: height } = element.current!;
      if (hasRect() && width > 0 && height > 0) dispatch(resizeMonitorRect(id, width, height));
    });
    observer.observe(element.current!);
    return () => observer.disconnect();
  }, []);

  return [place, setPlace] as const;
}
