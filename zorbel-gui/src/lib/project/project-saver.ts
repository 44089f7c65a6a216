/*
 * Saves the open project on a project server and carries the loading state on to its next step.
 * saveToServer reads the id and title from the store, and storeProject uploads the changed assets
 * before it sends the project text. The VM and the store are shared with an editor that stays in
 * use meanwhile, so changes are watched for during the save. The thumbnail and the telemetry
 * follow a successful save, and their failures are only logged.
 */
import type { AssetKind } from "#runtime/storage/index.ts";
import { showAlertWithTimeout, showStandardAlert } from "../../reducers/alerts.ts";
import { setProjectUnchanged } from "../../reducers/project-changed.ts";
import {
  doneCreatingProject,
  doneUpdatingProject,
  type ProjectId,
  projectStateError,
} from "../../reducers/project-state.ts";
import type { AppStore } from "../../reducers/store.ts";
import { setAutoSaveTimeoutId } from "../../reducers/timeout.ts";
import type { EditorProps, ProjectServerParameters } from "../editor-props.ts";
import { guiLog } from "../log.ts";
import { guiStorage } from "../storage/gui-storage.ts";
import { readOpenProject } from "./pack-open-project.ts";
import { collectProjectMetadata, saveProjectToServer } from "./project-server.ts";

/** What a save on a project server is for: its alerts, and what the server is told. */
interface SaveKind {
  /**
   * Without this and doneAlert a save is silent unless it fails, as "create" is.
   */
  startAlert?: string;
  doneAlert?: string;
  errorAlert: string;
  /**
   * Replaces the project whose id is in the store; without it the server is asked for a new one.
   */
  isUpdate?: true;
  flag?: { isCopy: 1 } | { isRemix: 1 };
}

export const SAVE_KINDS = {
  update: { startAlert: "saving", doneAlert: "saveSuccess", errorAlert: "savingError", isUpdate: true },
  create: { errorAlert: "creatingError" },
  copy: {
    startAlert: "creatingCopy",
    doneAlert: "createCopySuccess",
    errorAlert: "creatingError",
    flag: { isCopy: 1 },
  },
  remix: {
    startAlert: "creatingRemix",
    doneAlert: "createRemixSuccess",
    errorAlert: "creatingError",
    flag: { isRemix: 1 },
  },
} satisfies Record<string, SaveKind>;

type SaveProps = Pick<EditorProps, "onProjectTelemetryEvent" | "onUpdateProjectData" | "onUpdateProjectThumbnail">;

/** Runs one of the server operations that the loading state asks for, from its first alert to its last. */
export async function saveToServer(store: AppStore, props: SaveProps, kind: SaveKind): Promise<void> {
  const { projectState, projectTitle } = store.getState().zorbelGui;
  // A copy of project 42 called "Game" gives originalId 42, isCopy 1 and title "Game". A kind
  // without a flag sends no parameters.
  const parameters = kind.flag && { originalId: projectState.projectId, ...kind.flag, title: projectTitle };
  if (kind.startAlert) showAlertWithTimeout(store.dispatch, kind.startAlert);
  try {
    const answer = await storeProject(store, props, kind.isUpdate ? projectState.projectId : null, parameters);
    // Read again, because the loading state may have changed while the server was answering.
    const { loadingState } = store.getState().zorbelGui.projectState;
    const done = kind.isUpdate
      ? doneUpdatingProject(loadingState)
      : doneCreatingProject(String(answer.id), loadingState);
    if (done) store.dispatch(done);
    if (kind.doneAlert) showAlertWithTimeout(store.dispatch, kind.doneAlert);
  } catch (error) {
    guiLog.error(error);
    store.dispatch(showStandardAlert(kind.errorAlert));
    // The error may be a bare status number or storage code, since the steps below throw those as
    // they are.
    store.dispatch(projectStateError(error));
  }
}

async function storeProject(
  store: AppStore,
  props: SaveProps,
  projectId: ProjectId,
  parameters: ProjectServerParameters = {},
): Promise<{ id: string | number }> {
  // A pending timer is stopped first, so that it does not go off during this save.
  clearAutoSave(store);
  const { vm } = store.getState().zorbelGui;
  // What is still under way belongs to this save, so that it must not count as a new change.
  await vm.settleEdits();
  // Reading starts before the listener is set, so a change reported while the archive is being
  // asked for does not count as new. Nothing is awaited between the two, so no later change slips
  // past.
  const reading = readOpenProject(vm);
  let isOutdated = false;
  const stopListening = vm.listen({
    PROJECT_CHANGED() {
      isOutdated = true;
    },
  });
  const send = async () => {
    const projectText = new TextDecoder().decode((await reading).get("project.json"));
    // All assets have to be stored before the text that refers to them goes out. If one upload
    // fails, the project text is not sent.
    await Promise.all(vm.assets.filter((asset) => !asset.clean).map(uploadAsset));
    return (props.onUpdateProjectData ?? saveProjectToServer)(projectId, projectText, parameters);
  };
  // The listener goes away whether the sending succeeds or fails, and a failed read ends up here
  // as well.
  const answer = await send().finally(stopListening);
  const id = String(answer.id ?? "");
  // Nothing could be saved to it again, so the work must not count as saved.
  if (!id && projectId === null) throw new Error("The project server gave the new project no id");
  // A change made during the save is not surely in what was sent, so the project then stays marked
  // as changed.
  if (!isOutdated) store.dispatch(setProjectUnchanged());
  if (id && props.onUpdateProjectThumbnail) storeProjectThumbnail(store, id, props.onUpdateProjectThumbnail);
  reportTelemetryEvent(store, props, "projectDidSave");
  return answer;
}

async function uploadAsset(asset: AppStoreAsset): Promise<void> {
  const { status, code } = await guiStorage.store(
    asset.assetType as AssetKind,
    asset.dataFormat,
    asset.data,
    asset.assetId,
  );
  if (status !== "ok") throw code;
  // Set only after the upload succeeded: a failed asset is sent again by the next save, a stored
  // one is skipped.
  asset.clean = true;
}
type AppStoreAsset = ReturnType<AppStore["getState"]>["zorbelGui"]["vm"]["assets"][number];

/** Hands over a picture of the stage as the address of its data. */
export function getProjectThumbnail(store: AppStore, callback: (image: string) => void): void {
  const { vm } = store.getState().zorbelGui;
  const { renderer } = vm.runtime;
  // Without a renderer the callback is never called.
  if (!renderer) return;
  vm.postIOData("video", { forceTransparentPreview: true });
  renderer.requestSnapshot((image: string) => {
    // The preview setting is taken back before the picture is handed on, so it does not outlast
    // the snapshot.
    vm.postIOData("video", { forceTransparentPreview: false });
    callback(image);
  });
  // The picture is taken when the stage is next drawn.
  renderer.draw();
}

function storeProjectThumbnail(
  store: AppStore,
  projectId: string,
  upload: (projectId: string, image: Blob) => void | Promise<void>,
): void {
  const report = (error: unknown) => guiLog.error("Project thumbnail save error", error);
  try {
    getProjectThumbnail(store, async (address) => {
      // Nobody awaits this callback, so a failed upload has to be caught here. The outer try only
      // catches what is thrown while the picture is being asked for.
      try {
        await upload(projectId, await (await fetch(address)).blob());
      } catch (error) {
        report(error);
      }
    });
  } catch (error) {
    report(error);
  }
}

export function reportTelemetryEvent(store: AppStore, { onProjectTelemetryEvent }: SaveProps, event: string): void {
  if (!onProjectTelemetryEvent) return;
  const { locales, zorbelGui } = store.getState();
  // An error in the host's callback must not turn a finished save into a failed one.
  try {
    onProjectTelemetryEvent(event, collectProjectMetadata(zorbelGui.vm, zorbelGui.projectTitle, locales.locale));
  } catch (error) {
    guiLog.error("Telemetry error", event, error);
  }
}

export function clearAutoSave(store: AppStore): void {
  const { autoSaveTimeoutId } = store.getState().zorbelGui.timeout;
  if (autoSaveTimeoutId === null) return;
  clearTimeout(autoSaveTimeoutId);
  store.dispatch(setAutoSaveTimeoutId(null));
}
