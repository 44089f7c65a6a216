import * as git from "isomorphic-git";
import type { VirtualMachine } from "#runtime/vm.ts";
import { AddonHooks } from "../../lib/addon-hooks.ts";
import { getIsShowingProject } from "../../reducers/project-state.ts";
import { formatGitMessage, gitMessages, type OnProgress } from "../messages.ts";
import { ObjectStore } from "../objects/object-store.ts";
import { readCommitFiles, type StoredFiles } from "../objects/trees.ts";
import { getGitFileSystem, getSettledFiles, isRepositoryInitialized, REPOSITORY } from "../volume.ts";

/** What the git library is told in every call. */
export const repository = { fs: getGitFileSystem(), dir: REPOSITORY };
export const objects = new ObjectStore(getGitFileSystem());

/** The project as a whole, which alone is ever loaded again. */
export const SNAPSHOT = "project.zb3";

/** Without the advice that the git library has for programmers. */
export const reasonOf = (error: unknown): string =>
  ((error instanceof Error && error.message) || String(error)).replace(/ \(Hint: use 'force: true'.*\)$/, "");

export function checkRepository(): void {
  if (!isRepositoryInitialized()) throw new Error("Repository not initialized");
}

/** The commit that the open project, or another reference, stands on; null before the first one. */
export const resolveCommit = (ref = "HEAD"): Promise<string | null> =>
  git.resolveRef({ ...repository, ref }).catch(() => null);

/** The last commit of a branch. By its name alone, a tag or a file of git's own would be found first. */
export const resolveBranch = (name: string): Promise<string | null> => resolveCommit(`refs/heads/${name}`);

export async function filesAt(commit: string | null): Promise<StoredFiles> {
  return commit ? readCommitFiles(objects, commit) : new Map();
}

async function readSnapshot(oid: string, failure: string): Promise<Uint8Array> {
  try {
    const file = (await filesAt(oid)).get(SNAPSHOT);
    if (!file) throw new Error("Project snapshot not found");
    return (await objects.read(file.oid)).content;
  } catch (error) {
    throw new Error(`${failure}: ${reasonOf(error)}`);
  }
}

export const readProjectSnapshotAtCommit = (oid: string): Promise<Uint8Array> =>
  readSnapshot(oid, `Failed to read snapshot at commit ${oid}`);

/** The same for a version that is to take the place of the open project. A remote may hold something else than projects. */
export const readProjectToRestore = (oid: string): Promise<Uint8Array> =>
  readSnapshot(oid, "Failed to restore project");

type Stage = ReturnType<VirtualMachine["runtime"]["getTargetForStage"]>;

/** Every project has a stage of its own, by which it is known. */
let openStage: Stage | null = null;

/** Says which project the operations that follow are for. */
export function watchProject(vm: VirtualMachine): void {
  openStage = vm.runtime.getTargetForStage();
}

/**
 * Does something to the history of the open project. It lies in the project's file, which no longer holds all when it has
 * changed, be it only half of what was asked for.
 */
export async function withHistory<Result>(vm: VirtualMachine, work: () => Promise<Result>): Promise<Result> {
  watchProject(vm);
  const { revision } = getSettledFiles();
  try {
    return await work();
  } finally {
    // Whoever has opened another project meanwhile has a file that lacks nothing.
    const isStillOpen = vm.runtime.getTargetForStage() === openStage;
    if (isStillOpen && getSettledFiles().revision !== revision) vm.runtime.emitProjectChanged("history");
  }
}

/** Puts another version in place of the open project. One that cannot be loaded leaves everything as it was. */
export async function restoreProject(vm: VirtualMachine, snapshot: Uint8Array): Promise<void> {
  const loadingState = AddonHooks.appStateStore?.getState().zorbelGui.projectState.loadingState;
  const isShown = loadingState === undefined || getIsShowingProject(loadingState);
  if (!isShown || vm.runtime.getTargetForStage() !== openStage) throw new Error("Another project was opened meanwhile");
  vm.quit();
  try {
    await vm.loadProject(snapshot);
  } catch (error) {
    throw new Error(`Failed to restore project: ${reasonOf(error)}`);
  } finally {
    vm.start();
  }
  watchProject(vm);
  // It is not what the project's file holds.
  vm.runtime.emitProjectChanged();
}

export function report(
  onProgress: OnProgress | undefined,
  phase: string,
  message: keyof typeof gitMessages,
  completed = 0,
  total = 1,
): void {
  onProgress?.({ phase, message: formatGitMessage(gitMessages[message]), completed, total });
}
