/*
 * Runs the history operations on a real project and its stored record: committing, going to an
 * older version and back, naming branches, and how much room versions take. Before each test the
 * old repository is deleted, a project opened and a first commit made, so a test begins on `main`
 * with nothing left to commit. The tests then change `sprite()` or its sound, commit or check out,
 * and look at the sprite and at `readRepositoryState`. Two of them also set the shared
 * `AddonHooks.appStateStore` and put it back to null, because other tests count on running without
 * a store.
 */
import { execFileSync } from "node:child_process";
import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import { beforeEach, expect, it } from "vitest";
import { AssetType } from "#runtime/storage/index.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { AddonHooks } from "../../lib/addon-hooks.ts";
import { closeGitModal, openGitModal } from "../../reducers/modals.ts";
import { createTestStore } from "../../testing/store.ts";
import { hasGit } from "../testing/git-server.ts";
import { openProject } from "../testing/open-project.ts";
import { storedHistory } from "../testing/stored-history.ts";
import { deleteRepository } from "../volume.ts";
import {
  beginBranch,
  checkoutBranchAndRestore,
  checkoutCommitAndRestore,
  createBranch,
  deleteBranch,
} from "./branches.ts";
import { commitProject, initRepository } from "./commit.ts";
import { readProjectSnapshotAtCommit } from "./history.ts";
import { readRepositoryState } from "./read-state.ts";

let vm: VirtualMachine;
/**
 * Looked up anew at each use: `vm` is another one in every test, and a checkout loads a whole
 * project, after which a sprite kept in a variable might belong to the version that was left.
 */
const sprite = () => vm.runtime.targets[1]!;
const commit = (message: string) => commitProject({ vm, message });

beforeEach(async () => {
  await deleteRepository();
  vm = await openProject();
  await initRepository({ vm });
});

/** What git itself says of the repository in the project's file. */
async function git(...args: string[]): Promise<string> {
  const folder = fs.mkdtempSync(path.join(os.tmpdir(), "kelvra-git-"));
  try {
    // Each entry holds a path and its content in base64. Written out under a temporary folder,
    // they are a repository that the git program can open.
    for (const entry of JSON.parse((await storedHistory())!).entries) {
      const file = path.join(folder, entry.path);
      fs.mkdirSync(path.dirname(file), { recursive: true });
      fs.writeFileSync(file, Buffer.from(entry.data, "base64"));
    }
    // Gives only what git prints to standard output. A non-zero exit throws, so a failing command
    // fails the test even if it printed nothing there.
    return execFileSync("git", ["-C", folder, ...args], { encoding: "utf8", stdio: "pipe" });
  } finally {
    fs.rmSync(folder, { recursive: true });
  }
}

it("goes back to a version and forward again, and finds no change after either", async () => {
  const [first] = (await readRepositoryState()).commits;
  await expect(commit("again")).rejects.toThrow("Failed to commit: No changes to commit");
  sprite().x = 50;
  await commit("  Move\n\nto the right ");
  // Spaces around the message are gone, the empty line within it stays, and one line break ends
  // it.
  expect((await readRepositoryState()).commits[0]!.message).toBe("Move\n\nto the right\n");
  await checkoutCommitAndRestore({ vm, oid: first!.oid });
  expect(sprite().x).toBe(0);
  // On a commit rather than a branch there is no current branch, yet `main` keeps the newer
  // commit, which is how the way forward is found below.
  expect(await readRepositoryState()).toMatchObject({ currentBranch: null, branches: ["main"] });
  await expect(commit("again")).rejects.toThrow("No changes to commit");
  await checkoutBranchAndRestore({ vm, ref: "main" });
  expect(sprite().x).toBe(50);
  await expect(commit("again")).rejects.toThrow("No changes to commit");
});

it("leaves work that no commit holds in the editor when a branch begins, and when it could be kept nowhere", async () => {
  sprite().x = 50;
  await beginBranch("idea");
  expect(sprite().x).toBe(50);
  expect(await readRepositoryState()).toMatchObject({ currentBranch: "idea", branches: ["idea", "main"] });
  // Here is no database for restore points.
  AddonHooks.appStateStore = createTestStore({ vm });
  // With a store set, `keepWork` no longer returns at once. The sprite at 50 is in no commit, so a
  // restore point is tried, and its failure has to stop the checkout before the project is
  // replaced.
  const leaving = checkoutBranchAndRestore({ vm, ref: "main" });
  await expect(leaving).rejects.toThrow("Could not create restore point");
  AddonHooks.appStateStore = null;
  expect(sprite().x).toBe(50);
  expect((await readRepositoryState()).currentBranch).toBe("idea");
});

it("lets nobody go on with a project that another version is about to replace", async () => {
  // `restoreProject` refuses to work unless the loading state counts as showing a project.
  const store = createTestStore({ vm, projectState: { loadingState: "SHOWING_WITHOUT_ID" } });
  AddonHooks.appStateStore = store;
  store.dispatch(openGitModal());
  const isCovered = () => store.getState().zorbelGui.modals.loadingProject;
  const seen: boolean[] = [];
  vm.runtime.once("PROJECT_LOADING", () => {
    seen.push(isCovered());
    store.dispatch(closeGitModal());
    seen.push(isCovered());
  });
  await checkoutBranchAndRestore({ vm, ref: "main" });
  AddonHooks.appStateStore = null;
  // While loading with the git window open, nothing else covers the editor (false). Once that
  // window is closed the loading cover must take over (true), and after the checkout it is gone
  // (false).
  expect([...seen, isCovered()]).toEqual([false, true, false]);
});

it("keeps what was committed on an older version when the project leaves it", async () => {
  const [first] = (await readRepositoryState()).commits;
  // It must not be taken for git's own reference of this name.
  await createBranch({ ref: "HEAD" });
  sprite().x = 50;
  await commit("Right");
  await checkoutCommitAndRestore({ vm, oid: first!.oid });
  sprite().x = -50;
  // This commit is made while no branch is current, so no branch would lead to it after leaving.
  const left = await commit("Left");
  await checkoutBranchAndRestore({ vm, ref: "main" });
  const { branches } = await readRepositoryState();
  // Leaving gave it a branch named after the first seven characters of its id.
  expect(branches).toEqual(["HEAD", "main", `version-${left.slice(0, 7)}`]);
  await checkoutBranchAndRestore({ vm, ref: branches[2]! });
  expect(sprite().x).toBe(-50);
});

// Null means that the branch is made. `main/x` is well formed, as `feature/x` shows, but `main` is
// a branch already and cannot be a folder of branches too.
it.each([
  ["feature/x", null],
  ["release-1.2_rc", null],
  ["/x", "Invalid branch name format"],
  ["a//b", "Invalid branch name format"],
  ["ä", "Invalid branch name format"],
  ["main", /^Failed to create branch main: .* already exists\.$/],
  ["a.lock", 'Failed to create branch a.lock: "a.lock" would be an invalid git reference'],
  [".a", "Failed to create branch .a: Invalid branch name format"],
  ["main/x", "Failed to create branch main/x: Invalid branch name format"],
])("makes the branch %j, or says why not: %s", async (ref, problem) => {
  if (problem) return expect(createBranch({ ref })).rejects.toThrow(problem);
  await createBranch({ ref });
  expect(await readRepositoryState()).toMatchObject({ currentBranch: "main", branches: [ref, "main"].sort() });
  await expect(deleteBranch("main")).rejects.toThrow("Cannot delete the currently checked out branch");
  await deleteBranch(ref);
  expect((await readRepositoryState()).branches).toEqual(["main"]);
});

it("gives the name of a folder to a branch once no other one lies in it", async () => {
  // From the deepest name upwards: a folder left behind by deleting `a/b/c` would stand in the way
  // of the branch `a/b`.
  for (const ref of ["a/b/c", "a/b", "a"]) {
    await createBranch({ ref });
    await deleteBranch(ref);
  }
});

it.runIf(hasGit)(
  "takes about as much room for a version as is new in it, however many there are",
  async () => {
    const { runtime } = vm;
    // Bytes that hardly compress, so that a second stored copy of the sound would show in the
    // size. The same seed gives the same bytes.
    const noise = (seed: number) =>
      Uint8Array.from({ length: 50_000 }, (_, i) => Math.imul(i + seed, 0x9e3779b1) >>> 13);
    const addSound = (seed: number) => {
      const asset = runtime.storage!.createAsset(AssetType.Sound, "mp3", noise(seed), null, true);
      const md5ext = `${asset.assetId}.mp3`;
      sprite().sprite.sounds[0] = { name: "noise", asset, assetId: asset.assetId, dataFormat: "mp3", md5ext } as never;
    };
    // Four characters of base64 carry three bytes, so this is the approximate size of what is
    // stored.
    const sizeOf = async () => ((await storedHistory())!.length * 3) / 4;
    addSound(1);
    const first = await commit("A sound");
    const before = await sizeOf();
    for (let x = 1; x <= 40; x++) {
      sprite().x = x;
      await commit(`Step ${x}`);
    }
    // Forty steps may take 1,500 bytes each on average. Storing the 50,000 bytes of the sound
    // again with every step would come to 2,000,000.
    expect((await sizeOf()) - before).toBeLessThan(60_000);
    const archive = await readProjectSnapshotAtCommit(first);
    addSound(2);
    await commit("Another sound");
    // Still measured from the first sound: the 60,000 allowed above, and as much again for one new
    // sound.
    expect((await sizeOf()) - before).toBeLessThan(120_000);
    expect(await readProjectSnapshotAtCommit(first)).toEqual(archive);
    expect(await git("fsck", "--full", "--strict")).toBe("");
    expect(await git("show", "--name-only", "--format=%s")).toBe(
      "Another sound\n\nPip/index.json\nPip/sounds/noise.mp3\nproject.zb3\n",
    );
  },
  60_000,
);
