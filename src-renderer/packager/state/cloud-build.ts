/*
 * Sends a finished package to a code host to be built for Android, and can delete the repository
 * made for it. `start` packages, uploads and waits, while the store carries progress and results
 * to the interface and the log gets each stage in words. The addresses from a build stay in the
 * store, where `deleteRepository` finds the one it needs.
 */
import { get, writable } from "svelte/store";
import { cloudBuild } from "#distribution/cloud-build.ts";
import { type CloudBuildResult, cloudBuildApk } from "#packager/engine/cloud-build.ts";
import { reasonOf } from "./log.ts";
import type { Packaging } from "./packaging.ts";

const nothing = { createdRepoUrl: "", releaseUrl: "", assetName: "", assetDownloadUrl: "" };

export interface CloudBuildState extends CloudBuildResult {
  busy: boolean;
  finished: boolean;
  error: string;
}

/** Builds the package for Android on the code host, and cleans up there. */
export class CloudBuild {
  readonly state = writable<CloudBuildState>({ ...nothing, busy: false, finished: false, error: "" });
  /**
   * Without a host page around it, the token is empty and `start` stops at its first check.
   */
  private readonly environment = globalThis.window?.pqHost?.environment ?? {
    githubUser: "",
    githubToken: "",
    githubApi: cloudBuild.restBaseUrl,
  };

  constructor(private readonly packaging: Packaging) {}

  get log(): Packaging["log"] {
    return this.packaging.log;
  }

  get hasToken(): boolean {
    return this.environment.githubToken !== "";
  }

  private set(changes: Partial<CloudBuildState>): void {
    this.state.update((state) => ({ ...state, ...changes }));
  }

  private fail(message: string): void {
    this.set({ error: message });
    this.log.append("error", message);
  }

  async start(): Promise<void> {
    // What the build before has made can be fetched until this one has made something.
    this.set({ createdRepoUrl: "", error: "" });
    this.log.append("info", "开始打包并上传流程");
    // Checked before `busy` is set, so this early return has nothing to undo.
    if (!this.hasToken) {
      this.fail("内置 TOKEN 不可用，请配置环境变量 PACKAGER_GITHUB_TOKEN 或 GH_TOKEN");
      return;
    }
    this.log.append("info", `使用内置 TOKEN 进行构建，用户: ${this.environment.githubUser}`);
    this.set({ busy: true });
    try {
      const { blob, filename, url } = await this.packaging.packageQuietly();
      // The upload uses the blob itself. Its object URL is not needed here and would hold the blob
      // in memory.
      URL.revokeObjectURL(url);
      this.log.append("info", `打包完成，文件名: ${filename}`);
      // Only the name of the API address differs; the rest carries over the user and the token.
      const { githubApi: restBaseUrl, ...account } = this.environment;
      const options = { blob, name: filename, restBaseUrl, ...account };
      const result = await cloudBuildApk(options, (text) => this.log.append("info", text));
      this.set({ ...result, finished: true });
      this.log.append("info", `上传并构建完成: ${result.assetName || result.assetDownloadUrl}`);
    } catch (error) {
      this.fail(reasonOf(error, "上传失败"));
    } finally {
      this.set({ busy: false });
    }
  }

  /**
   * Hides the result but keeps its addresses, so the repository can still be deleted.
   */
  closeResult(): void {
    this.set({ finished: false });
  }

  /** Rejects with the reason, which the log has as well. */
  async deleteRepository(): Promise<void> {
    const address = get(this.state).createdRepoUrl;
    this.log.append("warn", `用户请求删除仓库: ${address}`);
    // The last two parts of the path: "/someone/app/" gives "someone" and "app", as empty parts
    // are dropped.
    const [owner, name] = new URL(address).pathname.split("/").filter(Boolean).slice(-2);
    try {
      const response = await fetch(`${this.environment.githubApi}/repos/${owner}/${name}`, {
        method: "DELETE",
        headers: { Authorization: `token ${this.environment.githubToken}`, Accept: "application/vnd.github+json" },
      });
      // `fetch` does not reject on a status such as 404. An answer that is not JSON becomes null,
      // and the message then falls back to "HTTP 404: Not Found".
      if (!response.ok) {
        const { status, statusText } = response;
        const answer = await response.json().catch(() => null);
        throw new Error(answer?.message || `HTTP ${status}: ${statusText}`);
      }
    } catch (error) {
      this.fail(`删除仓库失败: ${reasonOf(error, "删除失败")}`);
      throw error;
    }
    this.log.append("info", `仓库已删除: ${address}`);
    // The links led to what has just been deleted, so they are all emptied.
    this.set({ ...nothing, finished: false, error: "" });
  }
}
