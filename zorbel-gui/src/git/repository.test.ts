/*
 * Drives the import and the save of a project's git history from end to end, on packed archives as
 * well as plain project text. One commit is made up front and kept in memory as a record; the
 * tests put that record, whole or altered, into a project, import it, and look at the repository
 * or at what the next save writes. The volume and the open project's history are shared between
 * tests, so the import near a test's start also clears away what the test before left.
 */
import { randomFillSync } from "node:crypto";
import { Uint8ArrayReader, Uint8ArrayWriter, ZipReader } from "@zip.js/zip.js";
import { beforeAll, expect, it, onTestFinished } from "vitest";
import { openArchive } from "#runtime/serialise/archive.ts";
import { type Aside, asideField } from "#runtime/serialise/aside.ts";
import { joinPieces, packFiles, placeFiles } from "#runtime/serialise/pack.ts";
import { readDirectory } from "#runtime/serialise/read-directory.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { exclusively } from "./exclusive.ts";
import { writePack } from "./objects/pack-file.ts";
import { createBranch, moveHead } from "./operations/branches.ts";
import { initRepository } from "./operations/commit.ts";
import { readRepositoryState } from "./operations/read-state.ts";
import { embedGitInProject, hasHistory, importGitFromProject } from "./repository.ts";
import { openProject } from "./testing/open-project.ts";
import { storedHistory } from "./testing/stored-history.ts";
import { deleteRepository, getGitFileSystem, isRepositoryInitialized } from "./volume.ts";

/**
 * `meta` comes last here, the order in which a save can split the text without parsing the whole
 * project.
 */
const project = (platform: object) => JSON.stringify({ targets: [], meta: { semver: "3.0.0", platform } });
const platformOf = (text: string) => JSON.parse(text).meta.platform;
const packed = (text: string) => packFiles([["project.json", new TextEncoder().encode(text)]]);
const storedRecord = async () => JSON.parse((await storedHistory())!);

/** The record of a project with one commit. */
let record: { version: number; repoDir: string; entries: { path: string; encoding: string; data: string }[] };
beforeAll(async () => {
  await initRepository({ vm: await openProject() });
  record = await storedRecord();
  // With the volume emptied again, a repository that a test finds comes from its own import and
  // not from this setup.
  await deleteRepository();
});

it("carries a project's history from its archive into the next save", async () => {
  // The history stands under `yqGit`, which is read when there is no `git`. The save has to write
  // it under `git` and drop the old key, so `platform` keeps nothing but its name.
  const text = new TextEncoder().encode(project({ name: "P", yqGit: record }));
  const picture = ["a.png", new Uint8Array([1, 2, 3])] as const;
  const files = await packFiles([["project.json", text], picture]);
  expect(await importGitFromProject(joinPieces(placeFiles(files)))).toBe(true);
  expect(await readRepositoryState()).toMatchObject({
    currentBranch: "main",
    commits: [{ message: "Initial commit\n" }],
  });

  const saved = await openArchive(joinPieces(placeFiles(await embedGitInProject(files))));
  const { git, ...platform } = platformOf(new TextDecoder().decode((await saved.read("project.json"))!));
  expect(platform).toEqual({ name: "P" });
  expect(git).toEqual(record);
  expect(await saved.read("a.png")).toEqual(picture[1]);
});

const meta = { semver: "3.0.0", platform: { name: "P" } };
// The first case has a real `meta` at its end, and the quotes in its comment are escaped, so the
// search for the last `,"meta":` passes over them. In the second and fourth nothing matches, and
// in the third the match lies inside `more`, where the remainder is no valid JSON. These three
// fall back to parsing the whole project.
it.each([
  { targets: [{ comment: ',"meta":{}}' }], meta },
  { meta, targets: [] },
  { targets: [], meta, more: [{ a: 1, meta: { platform: {} } }] },
  { targets: [] },
])("saves a project with its history and all that it holds: %j", async (whole) => {
  await importGitFromProject(project({ git: record }));
  const saved = await openArchive(joinPieces(placeFiles(await embedGitInProject(packed(JSON.stringify(whole))))));
  // The defaults serve the case without `meta`, which is still expected to gain a `platform` that
  // holds the history.
  const { meta: { platform = {}, ...rest } = {} } = whole as { meta?: Partial<typeof meta> };
  const expected = { ...whole, meta: { ...rest, platform: { ...platform, git: record } } };
  expect(JSON.parse(new TextDecoder().decode((await saved.read("project.json"))!))).toEqual(expected);
});

/** The archive of a project with one commit, and where its history lies in it. */
async function saveWithHistory(vm: VirtualMachine) {
  await importGitFromProject(project({ git: record }));
  const pieces = placeFiles(await embedGitInProject(vm.saveProjectZb3("files")));
  const archive = joinPieces(pieces);
  // `packedAt` counts from the end of the first piece, so that piece's length is added to get a
  // position in the whole archive.
  return { archive, start: pieces[0]!.length + readDirectory(archive)[0]!.aside!.packedAt };
}

it("keeps the history of an opened project packed until it is needed, and saves it again as it is", async () => {
  const vm = await openProject();
  const { archive } = await saveWithHistory(vm);
  await vm.loadProject(archive);
  expect(await importGitFromProject(archive)).toBe(true);
  const save = async () => joinPieces(placeFiles(await embedGitInProject(vm.saveProjectZb3("files"))));
  // No repository exists yet, but the kept record has the volume's present revision, and that is
  // enough for `hasHistory`.
  expect([isRepositoryInitialized(), hasHistory()]).toEqual([false, true]);
  // Equal bytes are possible because the save puts the packed record back as it is instead of
  // writing it from the repository.
  expect(Buffer.compare(await save(), archive)).toBe(0);
  expect((await exclusively(readRepositoryState)).commits).toHaveLength(1);
  // Unpacking has filled the volume by now. The record is still used again, since its revision was
  // set to the new one once the unpacking was done.
  expect(Buffer.compare(await save(), archive)).toBe(0);
  expect(await importGitFromProject(project({}))).toBe(false);
  expect(hasHistory()).toBe(false);
});

it("opens a project whose history is damaged in its file, and says so", async () => {
  const vm = await openProject();
  const { archive, start } = await saveWithHistory(vm);
  const damage: string[] = [];
  // The listener has to be there before `loadProject`, which is where the damage is found.
  vm.runtime.on("FILE_DAMAGED", (parts) => damage.push(...parts.map(({ name }) => name)));
  // In the pack.
  archive.fill(255, start + 2000, start + 2020);
  await vm.loadProject(archive);
  expect(vm.runtime.targets).toHaveLength(2);
  expect(damage).toEqual(["project.json"]);
  expect(await importGitFromProject(archive)).toBe(false);
});

it("reads a history where the directory of its file is out of date", async () => {
  const vm = await openProject();
  const { archive } = await saveWithHistory(vm);
  // The position is found in a view of the whole buffer but used on `archive`, so the two must
  // begin at the same byte. The last match is taken, as the directory of an archive lies at its
  // end.
  const field = Buffer.from(archive.buffer).lastIndexOf(asideField({} as Aside).subarray(0, 4));
  archive[field + 16]! += 1;
  // An outdated directory must not be taken for damage to the project itself.
  vm.runtime.on("FILE_DAMAGED", () => expect.unreachable());
  await vm.loadProject(archive);
  expect(await importGitFromProject(archive)).toBe(true);
  expect((await exclusively(readRepositoryState)).commits).toHaveLength(1);
});

// The last bytes begin like an archive but break off, so opening them fails, and the import turns
// that into "no history". The plain texts do not mention a history and are not even parsed.
it.each([project({}), "no project", new Uint8Array([0x50, 0x4b, 3, 4, 9]), null])(
  "leaves no history of the project before when %s is loaded, and adds none to it",
  async (data) => {
    await importGitFromProject(project({ git: record }));
    expect(await importGitFromProject(data)).toBe(false);
    // Awaited first, so that the next line can compare identity: without a history the save hands
    // back the very same object.
    const files = await packed(project({}));
    expect(await embedGitInProject(files)).toBe(files);
  },
);

it("saves a project with its own history, whatever is opened before the save has finished", async () => {
  await importGitFromProject(project({ git: record }));
  // Not awaited on purpose. Before its first pause the save has taken hold of the open project's
  // history and listed the files in the volume, so the import that follows cannot change what is
  // written.
  const saving = embedGitInProject(packed(project({})));
  await importGitFromProject(project({}));
  const saved = await openArchive(joinPieces(placeFiles(await saving)));
  expect(platformOf(new TextDecoder().decode((await saved.read("project.json"))!)).git).toEqual(record);
  expect(await storedHistory()).toBeNull();
});

/** A record in which one file is another one. */
const changed = (path: RegExp, data: string) => () => ({
  ...record,
  entries: record.entries.map((entry) => (path.test(entry.path) ? { ...entry, data } : entry)),
});

/**
 * A function, like what `changed` returns, because the table of cases below is built before
 * `beforeAll` has filled `record`.
 */
const withoutBranches = () => record.entries.filter(({ path }) => !path.includes("/refs/"));

// These are refused at different points: the version before any entry is looked at, a record
// without branches because no path names one. The empty `packed-refs` gets past that check by its
// path, and is refused only when the repository is made.
it.each([
  ["a later version", () => ({ version: 2, entries: [] })],
  ["a pack that was cut off", changed(/\.pack$/, "UEFDSwAAAAIAAAAB")],
  ["bytes that are none", changed(/\.pack$/, "?")],
  ["a branch without its commit", changed(/heads.main$/, btoa(`${"1".repeat(40)}\n`))],
  ["no branch", () => ({ ...record, entries: withoutBranches() })],
  [
    "an empty list of branches",
    () => ({ ...record, entries: [...withoutBranches(), { path: ".git/packed-refs", encoding: "base64", data: "" }] }),
  ],
])("keeps a record with %s for the next save, until there is a new repository", async (_, make) => {
  const damaged = make();
  expect(await importGitFromProject(project({ git: damaged }))).toBe(false);
  expect(isRepositoryInitialized()).toBe(false);
  // Without a git folder there is nothing new to write, so the save falls back on the unread
  // record and writes it unchanged.
  expect(await storedRecord()).toEqual(damaged);
  await initRepository({ vm: await openProject() });
  expect((await storedRecord()).entries.length).toBeGreaterThan(3);
});

// An unreadable file outside of the objects and branches is logged and becomes empty, so `HEAD`
// has no content here, and the state must still name `main`.
it("takes over a history of which only a file is damaged that it can do without", async () => {
  expect(await importGitFromProject(project({ git: changed(/HEAD$/, "?")() }))).toBe(true);
  expect(await readRepositoryState()).toMatchObject({ currentBranch: "main", commits: [{}] });
});

it("takes over a history with a remote that has no address", async () => {
  const config = '[remote "origin"]\n\tfetch = +refs/heads/*:refs/remotes/origin/*\n';
  expect(await importGitFromProject(project({ git: changed(/config$/, btoa(config))() }))).toBe(true);
  expect((await readRepositoryState()).remotes).toEqual([{ name: "origin", url: "" }]);
});

it("opens a history on the branch that the project was saved on, where the next commit belongs", async () => {
  await importGitFromProject(project({ git: record }));
  await createBranch({ ref: "feature" });
  await moveHead({ branch: "feature" });
  // The argument is evaluated before the import begins, so the record is read while the volume
  // still has `feature` checked out.
  expect(await importGitFromProject(project({ git: await storedRecord() }))).toBe(true);
  expect(await readRepositoryState()).toMatchObject({ currentBranch: "feature", branches: ["feature", "main"] });
});

it("writes nothing outside the git folder", async () => {
  // The path does begin with `.git/`, so it is the check for a `..` segment that leaves it out.
  // The other entries are still taken over.
  const entry = { path: ".git/../project.zb3", encoding: "base64", data: "" };
  await importGitFromProject(project({ git: { ...record, entries: [...record.entries, entry] } }));
  expect(await storedRecord()).toEqual(record);
});

it("writes what a longer history has in common with the last save in the same pieces, and the rest anew", async () => {
  await importGitFromProject(project({ git: record }));
  const files = await packed(project({}));
  // As browsers have it; the stand-in for older ones would take half a minute here.
  const toBase64 = function (this: Uint8Array) {
    return Buffer.from(this.buffer, this.byteOffset, this.length).toString("base64");
  };
  // `configurable` is what allows the property to be deleted again when the test ends.
  Object.defineProperty(Uint8Array.prototype, "toBase64", { configurable: true, value: toBase64 });
  onTestFinished(() => void Reflect.deleteProperty(Uint8Array.prototype, "toBase64"));
  const volume = getGitFileSystem();
  const saves: Uint8Array[][] = [];
  // A part holds 3 MiB of the pack. The first save has parts from 0, 3 and 6 MiB. In the second,
  // the packs agree for a little over 7 MiB: the part from 3 to 6 MiB serves again, the one from 6
  // to 9 MiB reaches past the common start and is made anew.
  for (const [i, megabytes] of [7, 3].entries()) {
    const data = randomFillSync(new Uint8Array(megabytes << 20));
    volume.addPacked(String(i).repeat(40), { type: "blob", size: data.length, data });
    // The second round can use parts again because the first left its written pack in the open
    // project's history.
    const pieces = placeFiles(await embedGitInProject(files));
    saves.push(pieces);
    // Another library reads the archive, so that a mistake shared by this project's own packing
    // and unpacking would show.
    const [file] = await new ZipReader(new Uint8ArrayReader(joinPieces(pieces)), { strictness: "strict" }).getEntries();
    const text = file!.directory ? null : await file!.getData(new Uint8ArrayWriter(), { checkCrc32: true });
    const { entries } = platformOf(new TextDecoder().decode(text!)).git as typeof record;
    const pack = Buffer.from(entries.find(({ path }) => path.endsWith(".pack"))!.data, "base64");
    // The part used again must give the same bytes as a pack written afresh.
    expect(pack.equals(await writePack(volume.packed.values()))).toBe(true);
  }
  // Of the whole parts of three megabytes, the first one tells the number of objects.
  expect(saves[1]!.filter((piece) => saves[0]!.includes(piece))).toHaveLength(1);
});
