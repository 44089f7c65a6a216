import { expect, it } from "vitest";
import { openArchive } from "#runtime/serialise/archive.ts";
import { joinPieces, packArchive } from "#runtime/serialise/pack.ts";
import { addRepositoryToProject, embedGitInProject, exportRepositoryJson, importGitFromProject } from "./repository.ts";

const repository = { version: 1, repoDir: "/repo", entries: [{ path: ".git/HEAD", encoding: "base64", data: "cmVm" }] };
const project = (platform: object) => JSON.stringify({ targets: [], meta: { semver: "3.0.0", platform } });

it("carries a project's history from its archive into the next save", async () => {
  const text = new TextEncoder().encode(project({ name: "P", yqGit: repository }));
  const archive = await new Blob(await packArchive([["project.json", text]])).arrayBuffer();
  expect(await importGitFromProject(archive)).toBe(true);
  expect(JSON.parse(await addRepositoryToProject(project({ name: "P", yqGit: "older" })))).toEqual(
    JSON.parse(project({ name: "P", git: repository })),
  );
  const saved = await embedGitInProject(archive);
  const stored = await (await openArchive(joinPieces(saved))).read("project.json");
  expect(JSON.parse(new TextDecoder().decode(stored!))).toEqual(JSON.parse(project({ name: "P", git: repository })));
});

it.each([project({}), "no project", new Uint8Array([0x50, 0x4b, 3, 4, 9]), null])(
  "leaves no history of the project before when %s is loaded",
  async (data) => {
    await importGitFromProject(project({ git: repository }));
    expect(await importGitFromProject(data)).toBe(false);
    expect(await exportRepositoryJson()).toBeNull();
    expect(await addRepositoryToProject(project({}))).toBe(project({}));
  },
);
