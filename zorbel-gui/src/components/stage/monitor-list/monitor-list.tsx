import { useCallback, useEffect, useLayoutEffect, useState } from "react";
import { useIntl } from "react-intl";
import type { Target } from "#runtime/model/target.ts";
import { type MonitorRect, rectAt } from "#runtime/stage/monitors/placing.ts";
import { classNames } from "#widgets/class-names.ts";
import type { Size } from "#widgets/geometry.ts";
import { Box } from "#widgets/layout/box.tsx";
import { editorHooks } from "../../../lib/editor-hooks/index.ts";
import { useEditorState, useEditorStore } from "../../../lib/store-hooks.ts";
import { closeAlertWithId, showStandardAlert } from "../../../reducers/alerts.ts";
import { placesOnStage, resetMonitorLayout } from "../../../reducers/monitor-layout.ts";
import { type MonitorsState, updateMonitors } from "../../../reducers/monitors.ts";
import { ErrorBoundaryHOC } from "../../gui/error-boundary/error-boundary-hoc.tsx";
import { importList } from "../monitor/list-file.ts";
import { MonitorContainer } from "../monitor/monitor.tsx";
import { OVERLAY_CLASS } from "../monitor/use-monitor-drag.ts";
import { type StageDimensions, stageScaleStyle } from "../stage-dimensions.ts";
import { drawnMonitors } from "./drawn-monitors.ts";
import styles from "./monitor-list.module.css";

const TOO_MANY = "pqTooManyMonitors";

/** For which size the monitors of a project are placed, by its stage. Their window may have been away since. */
const placedFor = new WeakMap<Target, Size>();

interface Props {
  /** In the editor: monitors can be moved and changed. */
  draggable: boolean;
  stageSize: StageDimensions;
}

/** The monitors, laid out in stage pixels and scaled with the stage. */
export const MonitorList = ErrorBoundaryHOC("Monitors")(function MonitorList({ draggable, stageSize }: Props) {
  const { dispatch } = useEditorStore();
  const monitors = useEditorState((state) => state.zorbelGui.monitors);
  const customStageSize = useEditorState((state) => state.zorbelGui.customStageSize);
  const stage = useEditorState((state) => state.zorbelGui.vm).runtime.getTargetForStage();
  // On a stage that got smaller, all stay until they are placed anew: only of drawn ones is it known how large they are.
  const { drawn, isCut } = drawnMonitors(monitors, (stage && placedFor.get(stage)) ?? customStageSize);
  const generation = useGeneration();
  useImportHook();
  useEffect(() => {
    dispatch(isCut ? showStandardAlert(TOO_MANY) : closeAlertWithId(TOO_MANY));
  }, [isCut, dispatch]);
  const { width, height, scale, widthDefault } = stageSize;
  return (
    <Box className={classNames(styles.monitorList, OVERLAY_CLASS)} style={{ width, height }}>
      <Box
        className={styles.monitorListScaler}
        key={generation}
        style={{ width: widthDefault, ...stageScaleStyle(stageSize) }}
      >
        {drawn.map((monitor) => (
          <MonitorContainer draggable={draggable} dragScale={scale || 1} key={monitor.id} monitor={monitor} />
        ))}
      </Box>
    </Box>
  );
});

/** In pixels; what one that shows a value measures at least. */
const VALUE = { width: 100, height: 26 };

/** Where monitors stand, also those that are not drawn: a block may show them again. */
const keptPlaces = (monitors: MonitorsState): Record<string, MonitorRect> =>
  Object.fromEntries(
    monitors
      .valueSeq()
      .filter(({ x, y }) => x !== null && y !== null)
      .map(({ id, x, y, width, height }) => [id, rectAt(x!, y!, width || VALUE.width, height || VALUE.height)]),
  );

/** Grows whenever all monitors are to be placed anew: for another stage size, and for another project. */
function useGeneration(): number {
  const { dispatch, getState } = useEditorStore();
  const vm = useEditorState((state) => state.zorbelGui.vm);
  const customStageSize = useEditorState((state) => state.zorbelGui.customStageSize);
  const [generation, setGeneration] = useState(0);

  const placeAnew = useCallback(() => {
    // Remembered places must not meet the monitors of another project, whose ids may be the same.
    dispatch(resetMonitorLayout());
    dispatch(updateMonitors(vm.runtime.getMonitorState()));
    setGeneration((current) => current + 1);
  }, [dispatch, vm]);

  useLayoutEffect(() => {
    const stage = vm.runtime.getTargetForStage();
    if (!stage) return;
    const before = placedFor.get(stage) ?? customStageSize;
    placedFor.set(stage, customStageSize);
    if (before === customStageSize) return;
    const { monitorLayout } = getState().zorbelGui;
    const monitors = { ...keptPlaces(vm.runtime.getMonitorState()), ...monitorLayout.monitors };
    for (const place of placesOnStage({ monitors }, before, customStageSize)) vm.runtime.requestUpdateMonitor(place);
    placeAnew();
  }, [customStageSize, getState, placeAnew, vm]);

  // The next project may come while nobody is here to hear of it.
  useLayoutEffect(() => () => void dispatch(resetMonitorLayout()), [dispatch]);

  useEffect(() => {
    const handleLoaded = () => {
      // The project's monitors were placed for the size that it brought.
      const stage = vm.runtime.getTargetForStage();
      if (stage) placedFor.set(stage, getState().zorbelGui.customStageSize);
      placeAnew();
    };
    vm.runtime.on("PROJECT_LOADED", handleLoaded);
    return () => {
      vm.runtime.off("PROJECT_LOADED", handleLoaded);
    };
  }, [vm, getState, placeAnew]);
  return generation;
}

/** Lets add-ons fill a list from a file. */
function useImportHook(): void {
  const intl = useIntl();
  const store = useEditorStore();
  const vm = useEditorState((state) => state.zorbelGui.vm);
  useEffect(
    () =>
      editorHooks.stage.provide({
        async importList(monitorId, file) {
          const monitor = vm.runtime.getMonitorState().get(monitorId);
          if (monitor?.mode !== "list") throw new Error("This monitor shows no list.");
          await importList(store, monitor, file, intl);
        },
      }),
    [store, vm, intl],
  );
}
