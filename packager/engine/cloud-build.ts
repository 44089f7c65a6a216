/*
 * Builds an Android package on the code host: it makes a temporary repository from a template,
 * puts the workflow and the project archive into it, starts the workflow, polls its run and reads
 * the first asset of the latest release. The order matters, since the commit of the upload is what
 * the right run is found by. A failed step ends the build with an error, but a refused workflow
 * file, a failed poll and a failed deletion do not. The listener is told of the progress in texts.
 */
import { cloudBuild } from "#distribution/cloud-build.ts";
import { toBase64 } from "#runtime/util/base64.ts";
import { workflow } from "./cloud-build-workflow.ts";

export interface CloudBuildOptions {
  /** The project folder for Android, as an archive. */
  blob: Blob | Uint8Array;
  /**
   * Becomes the file's name in the repository; it has to end with .zip, which is what the workflow
   * looks for.
   */
  name: string;
  templateOwner?: string;
  templateRepo?: string;
  /**
   * Names the workflow's file: it is written under this name and started by it.
   */
  workflowId?: string;
  /** Deletes the repository when the package is there. */
  autoDelete?: boolean;
  /** In milliseconds. */
  pollIntervalMs?: number;
  /**
   * With the defaults the waits add up to 2 s + 59 × 10 s = 592 s before the build gives up.
   */
  pollMaxAttempts?: number;
  githubUser: string;
  githubToken: string;
  /** Where the code host answers. */
  restBaseUrl?: string;
}

export interface CloudBuildResult {
  createdRepoUrl: string;
  releaseUrl: string;
  assetName: string;
  assetDownloadUrl: string;
}

interface Run {
  id: number;
  status: string;
  /**
   * Null while the run goes on.
   */
  conclusion: string | null;
  head_sha?: string;
}

/** Until a run shows up, in milliseconds. */
export const FIRST_WAIT = 2000;

const wait = (time: number) => new Promise((resolve) => setTimeout(resolve, time));
/**
 * Six digits in base 36 give about 2.2 billion names, which keeps repositories of one account
 * apart.
 */
const randomName = () => Array.from({ length: 6 }, () => Math.floor(Math.random() * 36).toString(36)).join("");

/** Lets the code host build a package for Android. `onProgress` gets a text for each step. */
export async function cloudBuildApk(
  options: CloudBuildOptions,
  onProgress: (text: string) => void = () => {},
): Promise<CloudBuildResult> {
  const { blob, githubToken: token, githubUser: user, name } = options;
  const { pollIntervalMs = 10_000, pollMaxAttempts = 60, workflowId = "main.yml" } = options;
  const { restBaseUrl = cloudBuild.restBaseUrl } = options;
  const { templateOwner = cloudBuild.templateOwner, templateRepo = cloudBuild.templateRepo } = options;
  if (!user || !token) {
    throw new Error(
      "Missing GitHub credentials from environment. Please set PACKAGER_GITHUB_USER and PACKAGER_GITHUB_TOKEN environment variables.",
    );
  }
  if (!blob || !name) throw new Error("Missing blob or filename");

  const tell = (text: string) => {
    try {
      onProgress(text);
    } catch {
      // The build goes on without its listener.
    }
  };
  const request = (method: string, path: string, body?: object) =>
    fetch(restBaseUrl + path, {
      // The code host lets answers be kept for a minute, in which a run may begin and end.
      cache: "no-store",
      method,
      headers: {
        Authorization: `token ${token}`,
        Accept: "application/vnd.github+json",
        ...(body && { "Content-Type": "application/json" }),
      },
      ...(body && { body: JSON.stringify(body) }),
    });

  tell("正在检查用户类型...");
  // Fails before anything is created if the account cannot be read; its type changes nothing but
  // the next text.
  const account = await request("GET", `/users/${user}`);
  if (!account.ok) throw new Error(`无法获取用户信息: ${account.status}`);
  const isOrganization = (await account.json()).type === "Organization";

  tell(`正在从模板仓库生成新仓库${isOrganization ? " (组织)" : ""}...`);
  const repo = `packager-temp-${randomName()}`;
  const created = await request("POST", `/repos/${templateOwner}/${templateRepo}/generate`, {
    owner: user,
    name: repo,
    description: "Temp repo created by packager from template",
    private: false,
  });
  if (!created.ok) throw new Error(`无法从模板生成仓库 (status: ${created.status}). 错误: ${await created.text()}`);
  const createdRepoUrl: string = (await created.json()).html_url || `${cloudBuild.webBaseUrl}/${user}/${repo}`;
  tell(`仓库已从模板生成: ${createdRepoUrl}`);

  const home = `/repos/${user}/${repo}`;
  // `path` goes into the address as it is, so what needs encoding is encoded before.
  const upload = (path: string, message: string, content: Uint8Array) =>
    request("PUT", `${home}/contents/${path}`, { message, content: toBase64(content) });

  tell("正在添加构建工作流...");
  const written = await upload(
    `.github/workflows/${workflowId}`,
    "Add Cordova build workflow",
    new TextEncoder().encode(workflow),
  );
  if (written.ok) tell("构建工作流已添加");
  else console.warn("添加工作流失败:", await written.text());

  tell(`开始上传打包文件 ${name} 到仓库 ${user}/${repo} ...`);
  const archive = blob instanceof Uint8Array ? blob : new Uint8Array(await blob.arrayBuffer());
  // A slash would put it into a folder, where the workflow does not look.
  const fileName = encodeURIComponent(name.replaceAll("/", "-"));
  // "my game#1.zip" arrives here as "my%20game%231.zip"; unencoded, the # would cut off the rest
  // of the address.
  const uploaded = await upload(fileName, `Upload ${name} via packager`, archive);
  if (!uploaded.ok) throw new Error(`上传文件失败: ${uploaded.status} ${await uploaded.text()}`);
  // An answer that cannot be read leaves this undefined, and `findRun` then takes the newest run.
  const commit: string | undefined = (await uploaded.json().catch(() => null))?.commit?.sha;
  tell("打包文件上传完成");

  const started = await request("POST", `${home}/actions/workflows/${workflowId}/dispatches`, { ref: "main" });
  if (![201, 202, 204].includes(started.status)) {
    throw new Error(`触发 workflow 失败: ${started.status} ${await started.text()}`);
  }
  tell("已触发 GitHub Actions workflow，开始轮询执行状态...");

  /** The run that builds the upload. An earlier one, of the workflow alone, had nothing to build and has failed. */
  const findRun = async (): Promise<Run | null> => {
    const answer = await request("GET", `${home}/actions/runs?per_page=${commit ? `10&head_sha=${commit}` : 1}`);
    const runs: Run[] = answer.ok ? ((await answer.json()).workflow_runs ?? []) : [];
    // The commit is compared here again, in case the answer holds other runs; a run that names no
    // commit is accepted.
    const newest = runs.find(({ head_sha: sha }) => !commit || !sha || sha === commit);
    if (!newest) return null;
    const details = await request("GET", `${home}/actions/runs/${newest.id}`);
    return details.ok ? details.json() : null;
  };
  // Does not throw: with the package already found, a repository left behind is no reason to fail.
  const deleteRepository = async (): Promise<boolean> => {
    try {
      const answer = await request("DELETE", home);
      if (answer.ok) return true;
      const reason = (await answer.json().catch(() => null))?.message;
      console.warn("删除临时仓库失败:", reason || `HTTP ${answer.status}`);
    } catch (error) {
      console.warn("删除临时仓库时发生错误:", error);
    }
    return false;
  };

  let conclusion: string | null = null;
  for (let attempt = 1; attempt <= pollMaxAttempts && conclusion !== "success"; attempt++) {
    await wait(attempt === 1 ? FIRST_WAIT : pollIntervalMs);
    // A failed request or a run that is not listed yet uses up an attempt and no more.
    const run = await findRun().catch(() => null);
    if (!run) continue;
    conclusion = run.conclusion;
    tell(`工作流状态: ${run.status} 结论: ${conclusion ?? "pending"}`);
    // Other conclusions, such as "neutral", do not throw here; polling goes on to the last
    // attempt.
    if (conclusion && ["failure", "cancelled", "timed_out"].includes(conclusion)) {
      throw new Error(`Workflow finished with conclusion: ${conclusion}`);
    }
  }
  if (conclusion !== "success") throw new Error("Workflow did not complete successfully in time");

  tell("工作流执行成功，尝试获取 Release 及其资产...");
  const release = await request("GET", `${home}/releases/latest`);
  if (!release.ok) throw new Error(`获取 release 失败: ${release.status} ${await release.text()}`);
  const { assets, html_url: releaseUrl } = await release.json();
  const asset = assets?.[0];
  if (!asset) throw new Error("未找到 release 资产");
  tell(`找到 release 资产: ${asset.name}`);

  // Reached only when an asset was found; a build that threw before leaves its repository in
  // place.
  if (options.autoDelete) {
    const isDeleted = await deleteRepository();
    tell(isDeleted ? "临时仓库已自动删除" : `警告: 无法自动删除临时仓库，请手动删除: ${createdRepoUrl}`);
  }
  // If the release tells no address, the page of the latest one is built from the repository's.
  return {
    createdRepoUrl,
    releaseUrl: releaseUrl ?? `${createdRepoUrl}/releases/latest`,
    assetName: asset.name,
    assetDownloadUrl: asset.browser_download_url,
  };
}
