import { placeFiles } from "#runtime/serialise/pack.ts";
import { closeAlertWithId, showAlertWithTimeout, showStandardAlert } from "../../reducers/alerts.ts";
import { type ProjectFileHandle, setFileHandle } from "../../reducers/pq.ts";
import { setProjectUnchanged } from "../../reducers/project-changed.ts";
import { getIsShowingProject } from "../../reducers/project-state.ts";
import { setProjectTitle } from "../../reducers/project-title.ts";
import type { AppStore } from "../../reducers/store.ts";
import { type DownloadOutcome, deliverBlob } from "../download-blob.ts";
import type { EditorProps } from "../editor-props.ts";
import { guiLog } from "../log.ts";
import { KeptFileError } from "./kept-file-error.ts";
import { packOpenProject } from "./pack-open-project.ts";
import { getProjectFilename } from "./project-filename.ts";
import { getProjectTitleFromFilename } from "./project-upload.ts";

/** Windows in which the save dialog is open: a double click must not bring up a second one. */
const askingStores = new WeakSet<AppStore>();

/**
 * Projects, by their stages, that are being written to a file which will be their own; gives whether it has become that.
 * Whoever saves again meanwhile means the new file.
 */
const moves = new WeakMap<object, Promise<boolean>>();

/** Saves the open project to the user's computer. What happens shows in the alerts; no operation rejects. */
export class ProjectFileSaver {
  constructor(
    private readonly store: AppStore,
    /** Without it the project can only be downloaded. */
    private readonly showSaveFilePicker?: EditorProps["showSaveFilePicker"],
  ) {}

  /** Into the project's file, else into a new one. */
  smartSave(): Promise<void> {
    return this.showSaveFilePicker ? this.saveToLastFileOrNew() : this.downloadProject();
  }

  saveToLastFileOrNew(): Promise<void> {
    return this.gui.pq.fileHandle || moves.has(this.openStage) ? this.saveToLastFile() : this.saveAsNew();
  }

  async saveToLastFile(): Promise<void> {
    if (!this.canSaveProject) return;
    const isStillOpen = this.gui.vm.rememberProject();
    // When the move fails, the user hears of it, and the former file stays as it is.
    if ((await moves.get(this.openStage)) === false) return;
    const { fileHandle } = this.gui.pq;
    try {
      if (!isStillOpen()) throw replaced();
      if (fileHandle) await this.saveToHandle(fileHandle);
    } catch (error) {
      if (!(error instanceof KeptFileError)) return this.handleSaveError(error);
      this.store.dispatch(closeAlertWithId("saving"));
      if (error.wish === "elsewhere") await this.saveAsNew();
    }
  }

  /** Asks for a file, which is the project's own from then on. */
  async saveAsNew(): Promise<void> {
    if (!this.canSaveProject || !this.showSaveFilePicker) return;
    // The title may still be being typed, and the file is to bear it.
    this.gui.vm.runtime.flushWorkspace();
    const { openStage } = this;
    const isStillOpen = this.gui.vm.rememberProject();
    let handle: ProjectFileHandle | null;
    try {
      handle = await this.askForFile(this.showSaveFilePicker);
    } catch (error) {
      return this.handleSaveError(error);
    }
    if (!handle) return;
    const earlier = moves.get(openStage) ?? Promise.resolve(true);
    const move = earlier.then(() => this.moveTo(handle, isStillOpen));
    moves.set(openStage, move);
    await move;
    if (moves.get(openStage) === move) moves.delete(openStage);
  }

  private async moveTo(handle: ProjectFileHandle, isStillOpen: () => boolean): Promise<boolean> {
    try {
      if (!isStillOpen()) throw replaced();
      await this.saveToHandle(handle);
      // Another project may have been opened while this one was being written.
      if (!isStillOpen()) return true;
      this.store.dispatch(setFileHandle(handle));
      const title = getProjectTitleFromFilename(handle.name);
      if (title) this.store.dispatch(setProjectTitle(title));
      return true;
    } catch (error) {
      this.handleSaveError(error);
      return false;
    }
  }

  /** A copy beside the project's own file. It counts as saved once the file is in its place. */
  async downloadProject(): Promise<void> {
    if (!this.canSaveProject) return;
    try {
      await this.save((archive) =>
        deliverBlob(this.projectFilename, new Blob(archive, { type: "application/octet-stream" })),
      );
    } catch (error) {
      this.handleSaveError(error);
    }
  }

  private get gui() {
    return this.store.getState().zorbelGui;
  }

  private get openStage(): object {
    return this.gui.vm.runtime.getTargetForStage()!;
  }

  private get canSaveProject(): boolean {
    return getIsShowingProject(this.gui.projectState.loadingState);
  }

  private get projectFilename(): string {
    return getProjectFilename(this.gui.projectTitle, "Project");
  }

  /** Null when the user chose none. */
  private async askForFile(
    showSaveFilePicker: NonNullable<EditorProps["showSaveFilePicker"]>,
  ): Promise<ProjectFileHandle | null> {
    if (askingStores.has(this.store)) return null;
    askingStores.add(this.store);
    try {
      return await showSaveFilePicker({
        suggestedName: this.projectFilename,
        types: [{ description: "Zorbel 3 Project", accept: { "application/octet-stream": ".zb3" } }],
        excludeAcceptAllOption: true,
      });
    } catch (error) {
      // Only here does the name mean a cancel: a write may fail under it as well.
      if ((error as Error | null)?.name === "AbortError") return null;
      throw error;
    } finally {
      askingStores.delete(this.store);
    }
  }

  private async saveToHandle(handle: ProjectFileHandle): Promise<void> {
    const writable = await handle.createWritable();
    try {
      await this.save(async (archive) => {
        await writable.write(archive);
        await writable.close();
        return "saved";
      }, handle.name);
    } catch (error) {
      await writable.abort();
      throw error;
    }
  }

  /** Packs the project and hands it to `deliver`. Only what has arrived and is still up to date counts as saved. */
  private async save(
    deliver: (archive: Uint8Array<ArrayBuffer>[]) => Promise<DownloadOutcome>,
    fileName?: string,
  ): Promise<void> {
    const { dispatch } = this.store;
    const { vm } = this.gui;
    // In a moment: until the browser has drawn what changes at a key or click, it lets the page wait for all answers.
    const showing = setTimeout(() => dispatch(showStandardAlert("saving")));
    const isStillOpen = this.gui.vm.rememberProject();
    let isOutdated = false;
    const handleChange = () => {
      isOutdated = true;
    };
    try {
      // What is still under way belongs to this save, so that it must not count as a new change.
      await vm.settleEdits();
      if (!isStillOpen()) throw replaced();
      // Asking for the archive first hands over what the code area has kept back, which is no new change either.
      const packing = packOpenProject(vm);
      vm.on("PROJECT_CHANGED", handleChange);
      const outcome = await deliver(placeFiles(await packing));
      if (outcome === "cancelled") {
        dispatch(closeAlertWithId("saving"));
        return;
      }
      if (!isOutdated && isStillOpen()) dispatch(setProjectUnchanged());
      showAlertWithTimeout(dispatch, "pqSaveToDiskSuccess", fileName);
    } finally {
      clearTimeout(showing);
      vm.off("PROJECT_CHANGED", handleChange);
    }
  }

  private handleSaveError(error: unknown): void {
    guiLog.error("The project was not saved", error);
    // A failure may come without an error.
    const { name, message } = (error ?? {}) as Partial<Error>;
    this.store.dispatch(showStandardAlert("savingError", name === "WriteError" ? message : undefined));
  }
}

const replaced = () => new Error("Another project was opened before this one could be saved");
