/*
 * Queues a timed restore point whenever the open project changes, and connects the stored points
 * to their dialog. The vm's change event starts the timer, whose callback creates a point, clears
 * out surplus ones and, if the dialog is open, reads the list again. Deleting goes through one
 * helper that marks the list as loading, runs the operation and then reads anew. The timer and its
 * listeners work whether or not the dialog is visible; the list is filled only while it is.
 */
import { type ChangeEvent, useCallback, useEffect, useRef, useState } from "react";
import { useIntl } from "react-intl";
import { LoadedDialog } from "#widgets/on-demand/loaded-dialog.tsx";
import { downloadBlob } from "../../../lib/download-blob.ts";
import { guiLog } from "../../../lib/log.ts";
import { getProjectFilename } from "../../../lib/project/project-filename.ts";
import { type ListedRestorePoint, RestorePointStore } from "../../../lib/restore-points/store.ts";
import { useEditorState, useEditorStore } from "../../../lib/store-hooks.ts";
import { showAlertWithTimeout, showStandardAlert } from "../../../reducers/alerts.ts";
import { closeRestorePointModal } from "../../../reducers/modals.ts";
import { getIsShowingProject } from "../../../reducers/project-state.ts";
import type { AppStore } from "../../../reducers/store.ts";
import { loadRestorePoint } from "./load-restore-point.ts";
import { messages } from "./messages.ts";
import { RestorePointTimer } from "./restore-point-timer.ts";

/**
 * The import runs when this function is called, not when the module loads.
 */
const restorePointModal = async () =>
  (await import("../../../components/project/restore-point-modal/restore-point-modal.tsx")).RestorePointModal;

const wait = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

/** Never fails: what goes wrong is logged and shown as an alert. */
async function createRestorePoint(store: AppStore): Promise<void> {
  const create = async () => {
    // The alert must be on the page first: writing a large project holds up everything.
    await wait(250);
    const { vm } = store.getState().zorbelGui;
    // The title may just be being typed as well.
    await vm.settleEdits();
    // The state is taken anew, because one read before settleEdits would still hold the old title.
    const { projectTitle } = store.getState().zorbelGui;
    await RestorePointStore.createRestorePoint(vm, projectTitle, RestorePointStore.TYPE_AUTOMATIC);
    // Comes after the creation, so that a failed creation removes no older point.
    await RestorePointStore.removeExtraneousRestorePoints();
  };
  store.dispatch(showStandardAlert("pqCreatingRestorePoint"));
  // Success is announced after the longer of the two: a creation of 400 ms still takes 1000 ms,
  // one of 3000 ms takes 3000 ms. A failure rejects at once and skips the rest of the wait.
  try {
    // Long enough to be read.
    await Promise.all([create(), wait(1000)]);
    showAlertWithTimeout(store.dispatch, "pqRestorePointSuccess");
  } catch (error) {
    guiLog.error(error);
    showAlertWithTimeout(store.dispatch, "pqRestorePointError");
  }
}

interface RestorePointList {
  error: string | null;
  isLoading: boolean;
  restorePoints: ListedRestorePoint[];
  totalSize: number;
}
/**
 * Base of each fresh list: spreading it first clears the points and the error of an earlier
 * reading.
 */
const unread: RestorePointList = { error: null, isLoading: true, restorePoints: [], totalSize: 0 };

/** Takes restore points while people work, and runs the dialog in which they manage them. */
export function RestorePointManager() {
  const store = useEditorStore();
  const intl = useIntl();
  const isVisible = useEditorState((state) => state.zorbelGui.modals.restorePointModal);
  const [list, setList] = useState(unread);
  // Within this component setInterval is the state's setter and hides the browser's timer function
  // of that name.
  const [interval, setInterval] = useState(() => RestorePointStore.readInterval());
  const [exportingRestorePoints, setExportingRestorePoints] = useState<number[]>([]);
  // Lets the change listener below see the latest interval without being registered again, which
  // would also cancel a wait under way through that effect's cleanup.
  const currentInterval = useRef(interval);

  const handleModalError = useCallback((error: unknown) => {
    guiLog.error("Restore point error", error);
    setList({ ...unread, error: String(error), isLoading: false });
  }, []);
  // Leaves the old list on display until the new one arrives, and handles its own errors, so
  // awaiting it does not throw.
  const readList = useCallback(async () => {
    try {
      setList({ ...unread, ...(await RestorePointStore.getAllRestorePoints()), isLoading: false });
    } catch (error) {
      handleModalError(error);
    }
  }, [handleModalError]);
  const refreshState = useCallback(() => {
    setList(unread);
    return readList();
  }, [readList]);

  // The initializer runs for the first render only, so one timer serves the component throughout.
  // The refreshState it captures stays valid, since none of the callbacks behind it has a changing
  // dependency.
  const [timer] = useState(
    () =>
      new RestorePointTimer(async () => {
        const isOpen = () => store.getState().zorbelGui.modals.restorePointModal;
        if (isOpen()) setList((before) => ({ ...before, isLoading: true }));
        await createRestorePoint(store);
        // Asked again, since the dialog may have been opened or closed during the creation.
        if (isOpen()) refreshState();
      }),
  );

  // A wait under way starts over: a change to 10 minutes after 3 of 5 means 10 more from now. A
  // negative choice ends the wait.
  const followInterval = useCallback(
    (chosen: number) => {
      currentInterval.current = chosen;
      setInterval(chosen);
      timer.changeInterval(chosen);
    },
    [timer],
  );
  useEffect(
    () => RestorePointStore.onOtherIntervalChosen(() => followInterval(RestorePointStore.readInterval())),
    [followInterval],
  );

  useEffect(() => {
    const { vm, projectChanged } = store.getState().zorbelGui;
    const handleProjectChanged = () => {
      const { mode, projectState } = store.getState().zorbelGui;
      // A project that loads reports changes as well, but nobody has worked on it yet.
      if (!getIsShowingProject(projectState.loadingState)) return;
      if (mode.hasEverEnteredEditor) timer.queue(currentInterval.current);
    };
    // A change made before this effect ran sends no further event, so it is caught up with here.
    if (projectChanged) handleProjectChanged();
    RestorePointStore.deleteLegacyRestorePoint();
    vm.on("PROJECT_CHANGED", handleProjectChanged);
    return () => {
      vm.off("PROJECT_CHANGED", handleProjectChanged);
      timer.cancel();
    };
  }, [store, timer]);

  useEffect(() => {
    if (!isVisible) return setList(unread);
    refreshState();
    return RestorePointStore.onChangedElsewhere(readList);
  }, [isVisible, readList, refreshState]);

  // Stands after the hooks, which React needs to run in the same order at every render.
  if (!isVisible) return null;

  const handleChangeInterval = (event: ChangeEvent<HTMLSelectElement>) => {
    const chosen = Number(event.target.value);
    RestorePointStore.setInterval(chosen);
    followInterval(chosen);
  };

  // When the operation fails, the list is emptied and shows the error instead of being read again.
  const change = async (operation: () => Promise<void>) => {
    setList((before) => ({ ...before, isLoading: true }));
    try {
      await operation();
      await refreshState();
    } catch (error) {
      handleModalError(error);
    }
  };
  // The id has to be in the current list; the exclamation mark only satisfies the compiler.
  const findPoint = (id: number) => list.restorePoints.find((point) => point.id === id)!;
  const handleClickLoad = (id: number) => loadRestorePoint(store, intl, findPoint(id));
  const handleClickDelete = (id: number) => {
    const projectTitle = findPoint(id).title;
    if (!confirm(intl.formatMessage(messages.confirmDelete, { projectTitle }))) return;
    change(() => RestorePointStore.deleteRestorePoint(id));
  };
  const handleClickDeleteAll = () => {
    if (confirm(intl.formatMessage(messages.confirmDeleteAll)))
      change(() => RestorePointStore.deleteAllRestorePoints());
  };

  const isExportingRestorePoint = (id: number) => exportingRestorePoints.includes(id);
  const handleClickExport = async (id: number) => {
    if (isExportingRestorePoint(id)) return;
    setExportingRestorePoints((before) => [...before, id]);
    try {
      const { title, blob, missingAssets } = await RestorePointStore.exportRestorePoint(id);
      downloadBlob(getProjectFilename(title, "Project"), blob);
      if (missingAssets > 0) alert(intl.formatMessage(messages.missingAssets, { n: missingAssets }));
    } catch (error) {
      guiLog.error(error);
      alert(intl.formatMessage(messages.exportError, { error: String(error) }));
    }
    // Several exports may overlap, so the id is taken out of the latest array: [3, 7] becomes [7]
    // when 3 ends.
    setExportingRestorePoints((before) => before.filter((other) => other !== id));
  };

  return (
    <LoadedDialog
      id="restorePointModal"
      load={restorePointModal}
      {...list}
      interval={interval}
      isExporting={isExportingRestorePoint}
      onChangeInterval={handleChangeInterval}
      onClickDelete={handleClickDelete}
      onClickDeleteAll={handleClickDeleteAll}
      onClickExport={handleClickExport}
      onClickLoad={handleClickLoad}
      onRequestClose={() => store.dispatch(closeRestorePointModal())}
    />
  );
}
