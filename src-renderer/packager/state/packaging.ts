import { get, writable } from "svelte/store";
import { downloadURL } from "./download.ts";
import { buildLog, reasonOf } from "./log.ts";
import type { OptionsState } from "./options.ts";
import { PreviewWindow } from "./preview-window.ts";
import { type OfferedResult, runPackager } from "./run-packager.ts";
import { deepCopyKeepingBlobs } from "./settings-file.ts";
import { progressStore } from "./stores.ts";
import { abortCurrentTask, PackagerTask } from "./task.ts";

/** Packages one project with its settings, and keeps the last result. Any change of the settings makes it void. */
export class Packaging {
  readonly result = writable<OfferedResult | null>(null);
  private preview: PreviewWindow | null = null;
  private readonly unsubscribers: (() => void)[];

  constructor(private readonly state: OptionsState) {
    this.unsubscribers = [
      progressStore.subscribe(({ progress, text }) => this.preview?.setProgress(progress, text)),
      state.options.subscribe(() => {
        this.resetResult();
        abortCurrentTask();
      }),
    ];
  }

  destroy(): void {
    for (const unsubscribe of this.unsubscribers) unsubscribe();
    this.resetResult();
  }

  resetResult(): void {
    this.preview = null;
    const result = get(this.result);
    if (result) URL.revokeObjectURL(result.url);
    this.result.set(null);
  }

  private copyOptions() {
    return deepCopyKeepingBlobs(get(this.state.options));
  }

  /** Without offering it: for the build in the cloud. */
  async packageQuietly(): Promise<OfferedResult> {
    this.resetResult();
    const task = new PackagerTask();
    const result = await task.do(runPackager(task, this.state.selection.project, this.copyOptions()));
    task.done();
    return result;
  }

  async packageAndDownload(): Promise<void> {
    this.resetResult();
    const task = new PackagerTask();
    buildLog.append("info", "开始本地打包...");
    try {
      const result = await task.do(runPackager(task, this.state.selection.project, this.copyOptions()));
      this.result.set(result);
      task.done();
      buildLog.append("info", `打包完成: ${result.filename}`);
      downloadURL(result.filename, result.url);
    } catch (error) {
      buildLog.append("error", `打包出错: ${reasonOf(error)}`);
    }
  }

  async previewProject(): Promise<void> {
    this.resetResult();
    // Before any waiting, while the browser still knows that the user has asked for it.
    const preview = new PreviewWindow();
    this.preview = preview;
    const task = new PackagerTask();
    buildLog.append("info", "开始生成预览");
    try {
      const options = { ...this.copyOptions(), target: "html" as const };
      const result = await task.do(runPackager(task, this.state.selection.project, options));
      this.result.set(result);
      task.done();
      buildLog.append("info", `预览生成完成: ${result.filename}`);
      preview.setContent(result.blob);
    } catch (error) {
      buildLog.append("error", `预览生成失败: ${reasonOf(error)}`);
      preview.close();
    }
  }
}
