import { get, writable } from "svelte/store";
import type { PackagingOptions } from "#packager/engine/options.ts";
import { downloadURL } from "./download.ts";
import { makeBuildLog, reasonOf } from "./log.ts";
import type { OptionsState } from "./options.ts";
import { PreviewWindow } from "./preview-window.ts";
import { type OfferedResult, runPackager } from "./run-packager.ts";
import { deepCopyKeepingBlobs } from "./settings-file.ts";
import { progressStore } from "./stores.ts";
import { abortCurrentTask, PackagerTask } from "./task.ts";

/** Packages one project with its settings, and keeps the last result. Any change of the settings makes it void. */
export class Packaging {
  readonly result = writable<OfferedResult | null>(null);
  readonly log = makeBuildLog();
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

  private async run(changes: Partial<PackagingOptions> = {}): Promise<OfferedResult> {
    const options = { ...deepCopyKeepingBlobs(get(this.state.options)), ...changes };
    const { custom } = options.cloudVariables;
    // Those that the project lacks could let the page connect to a server for nothing.
    for (const name of Object.keys(custom)) if (!this.state.cloudVariableNames.includes(name)) delete custom[name];
    const task = new PackagerTask();
    const result = await task.do(runPackager(task, this.state.selection.project, options));
    task.done();
    return result;
  }

  /** Without offering it: for the build in the cloud. */
  packageQuietly(): Promise<OfferedResult> {
    this.resetResult();
    return this.run();
  }

  async packageAndDownload(): Promise<void> {
    this.resetResult();
    this.log.append("info", "开始本地打包...");
    try {
      const result = await this.run();
      this.result.set(result);
      this.log.append("info", `打包完成: ${result.filename}`);
      downloadURL(result.filename, result.url);
    } catch (error) {
      this.log.append("error", `打包出错: ${reasonOf(error)}`);
    }
  }

  async previewProject(): Promise<void> {
    this.resetResult();
    // Before any waiting, while the browser still knows that the user has asked for it.
    const preview = new PreviewWindow();
    this.preview = preview;
    this.log.append("info", "开始生成预览");
    try {
      const result = await this.run({ target: "html" });
      this.result.set(result);
      this.log.append("info", `预览生成完成: ${result.filename}`);
      preview.setContent(result.blob);
    } catch (error) {
      this.log.append("error", `预览生成失败: ${reasonOf(error)}`);
      preview.close();
    }
  }
}
