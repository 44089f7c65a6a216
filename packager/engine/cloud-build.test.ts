/*
 * Runs the cloud build against a small local HTTP server that plays the code host. The server
 * answers from a table that is filled anew before each test, and a test replaces single answers in
 * it to make one step fail. The texts told, the result, the errors and the recorded requests are
 * what is checked. The wait before the first poll is cut to nothing, so a whole build takes little
 * time.
 */
import http from "node:http";
import type { AddressInfo } from "node:net";
import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { cloudBuildApk, FIRST_WAIT } from "./cloud-build.ts";

/** What the code host answers, by the end of the request's line. */
let answers: Record<string, [status: number, body?: unknown]>;
let requests: string[];
let server: http.Server;
let restBaseUrl: string;

beforeAll(async () => {
  server = http.createServer((request, response) => {
    // The repository's name is random, so it becomes REPO, which the keys of `answers` can name.
    const line = `${request.method} ${request.url}`.replace(/packager-temp-[a-z0-9]{6}/, "REPO");
    requests.push(`${line} ${request.headers.authorization}`);
    // The body is read and dropped; without that, "end" would not come.
    request.resume().on("end", () => {
      // The first key that the line contains wins, in the order of the table; a line without one
      // gets 404.
      const [, [status, body]] = Object.entries(answers).find(([part]) => line.includes(part)) ?? [
        "",
        [404, "nothing"],
      ];
      response.writeHead(status).end(typeof body === "string" ? body : JSON.stringify(body ?? {}));
    });
  });
  // Port 0 lets the system choose a free one, which is read back for the address.
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  restBaseUrl = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  // Nothing has to show up here.
  const start = setTimeout;
  vi.stubGlobal("setTimeout", (act: () => void, time: number) => start(act, time === FIRST_WAIT ? 0 : time));
});

afterAll(() => {
  server.close();
  vi.unstubAllGlobals();
});

beforeEach(() => {
  requests = [];
  // Run 1 comes first and has failed, so a build succeeds only if it picks run 2 by the commit of
  // its upload.
  answers = {
    "GET /users/": [200, { type: "Organization" }],
    "/generate": [201, { html_url: "https://host/ada/repo" }],
    ".github/workflows/main.yml": [201],
    "PUT /repos/ada/REPO/contents/my%20game%231.zip": [201, { commit: { sha: "upload" } }],
    "/dispatches": [204, ""],
    "/actions/runs?": [
      200,
      {
        workflow_runs: [
          { id: 1, head_sha: "workflow" },
          { id: 2, head_sha: "upload" },
        ],
      },
    ],
    "/actions/runs/1": [200, { status: "completed", conclusion: "failure" }],
    "/actions/runs/2": [200, { status: "completed", conclusion: "success" }],
    "/releases/latest": [
      200,
      { html_url: "https://host/release", assets: [{ name: "app.apk", browser_download_url: "https://host/app.apk" }] },
    ],
    "DELETE /repos/ada/REPO": [204, ""],
  };
});

/**
 * Builds with short polls; `more` replaces single options. The random part of the name becomes X,
 * so that the texts can be compared.
 */
async function build(more: object = {}) {
  const told: string[] = [];
  const options = {
    blob: new Uint8Array([1]),
    name: "my game#1.zip",
    githubUser: "ada",
    githubToken: "secret",
    restBaseUrl,
    pollIntervalMs: 1,
    pollMaxAttempts: 2,
    autoDelete: true,
  };
  const result = await cloudBuildApk({ ...options, ...more }, (text) =>
    told.push(text.replace(/temp-\w{6}/, "temp-X")),
  );
  return { result, told };
}

test("the build follows its own upload and tells of each step", async () => {
  const { result, told } = await build();
  expect(told).toEqual([
    "正在检查用户类型...",
    "正在从模板仓库生成新仓库 (组织)...",
    "仓库已从模板生成: https://host/ada/repo",
    "正在添加构建工作流...",
    "构建工作流已添加",
    "开始上传打包文件 my game#1.zip 到仓库 ada/packager-temp-X ...",
    "打包文件上传完成",
    "已触发 GitHub Actions workflow，开始轮询执行状态...",
    "工作流状态: completed 结论: success",
    "工作流执行成功，尝试获取 Release 及其资产...",
    "找到 release 资产: app.apk",
    "临时仓库已自动删除",
  ]);
  expect(result).toEqual({
    createdRepoUrl: "https://host/ada/repo",
    releaseUrl: "https://host/release",
    assetName: "app.apk",
    assetDownloadUrl: "https://host/app.apk",
  });
  expect(requests.every((line) => line.endsWith(" token secret"))).toBe(true);
});

// "neutral" is neither success nor one of the failures that throw, so both polls pass and the
// attempts run out.
test.each<[string, [number, unknown?], string]>([
  ["GET /users/", [403], "无法获取用户信息: 403"],
  ["/generate", [422, "taken"], "无法从模板生成仓库 (status: 422). 错误: taken"],
  ["PUT /repos/ada/REPO/contents/my%20game%231.zip", [413, "large"], "上传文件失败: 413 large"],
  ["/dispatches", [422, "no trigger"], "触发 workflow 失败: 422 no trigger"],
  ["/actions/runs/2", [200, { conclusion: "timed_out" }], "Workflow finished with conclusion: timed_out"],
  ["/actions/runs/2", [200, { conclusion: "neutral" }], "Workflow did not complete successfully in time"],
  ["/releases/latest", [500, "sorry"], "获取 release 失败: 500 sorry"],
  ["/releases/latest", [200, { assets: [] }], "未找到 release 资产"],
])("%s answers %j", async (request, answer, message) => {
  // The key exists already and keeps its place in the table, so the same request finds it.
  answers[request] = answer;
  await expect(build()).rejects.toThrow(message);
});

test("without an account nothing is asked; what cannot be deleted is left to the user", async () => {
  // The blob is missing too, but the account is checked first.
  await expect(build({ githubToken: "", blob: null })).rejects.toThrow("Missing GitHub credentials");
  expect(requests).toEqual([]);
  answers["DELETE /repos/ada/REPO"] = [403, { message: "no" }];
  expect((await build()).told.at(-1)).toBe("警告: 无法自动删除临时仓库，请手动删除: https://host/ada/repo");
});
