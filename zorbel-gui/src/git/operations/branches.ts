import * as git from "isomorphic-git";
import type { VirtualMachine } from "#runtime/vm.ts";
import { GIT_FOLDER, getGitFileSystem } from "../volume.ts";
import { coverEditor } from "./cover-editor.ts";
import {
  checkRepository,
  readProjectToRestore,
  reasonOf,
  repository,
  resolveBranch,
  resolveCommit,
  restoreProject,
} from "./history.ts";
import { keepWork } from "./keep-work.ts";

export const currentBranch = async (): Promise<string | null> => (await git.currentBranch(repository)) || null;

/**
 * Commits that were made on an older version belong to no branch. They get one before the project leaves them, since
 * nothing else would lead back to them.
 */
async function keepLooseCommits(): Promise<void> {
  const head = await resolveCommit();
  if (!head || (await currentBranch())) return;
  for (const ref of await git.listBranches(repository)) {
    const oid = await resolveBranch(ref);
    if (oid === head || (oid && (await git.isDescendent({ ...repository, oid, ancestor: head, depth: -1 })))) return;
  }
  await git.branch({ ...repository, ref: `version-${head.slice(0, 7)}`, object: head });
}

/** Lets the next commit follow on a branch, or on a commit that need not be the last of any. */
export async function moveHead(to: { branch: string } | { oid: string }): Promise<void> {
  await keepLooseCommits();
  const isBranch = "branch" in to;
  const value = isBranch ? `refs/heads/${to.branch}` : to.oid;
  await git.writeRef({ ...repository, ref: "HEAD", value, symbolic: isBranch, force: true });
}

/** The project changes first: when it cannot be loaded, the repository stays where it is. */
async function goTo(vm: VirtualMachine, oid: string, head: { branch: string } | { oid: string }): Promise<void> {
  const snapshot = await readProjectToRestore(oid);
  await coverEditor(async () => {
    await keepWork(vm);
    await restoreProject(vm, snapshot);
  });
  await getGitFileSystem().attempt(() => moveHead(head));
}

export async function checkoutBranchAndRestore({ vm, ref }: { vm: VirtualMachine; ref: string }): Promise<void> {
  checkRepository();
  const oid = await resolveBranch(ref);
  if (!oid) throw new Error(`Failed to checkout branch ${ref}: There is no such branch`);
  await goTo(vm, oid, { branch: ref });
}

export async function checkoutCommitAndRestore({ vm, oid }: { vm: VirtualMachine; oid: string }): Promise<void> {
  checkRepository();
  await goTo(vm, oid, { oid });
}

const INVALID_NAME = "Invalid branch name format";

/** What the git library and the volume say for programmers. */
const refusals: Record<string, string> = {
  AlreadyExistsError: "This branch already exists.",
  // No branch has the name of another one's folder.
  EISDIR: INVALID_NAME,
  ENOTDIR: INVALID_NAME,
};

/** Makes a branch where the project stands, and stays on the current one. */
export async function createBranch({ ref }: { ref: string }): Promise<void> {
  const isValid = /^[\w./-]+$/.test(ref) && !/^\/|\/$|\/\//.test(ref);
  if (!isValid) throw new Error(INVALID_NAME);
  checkRepository();
  if (!(await resolveCommit())) {
    throw new Error("Cannot create branch: HEAD is missing. Initialize or check out a commit.");
  }
  try {
    await git.branch({ ...repository, ref });
  } catch (error) {
    const { code = "", data } = error as { code?: string; data?: { suggestion?: string } };
    // The git library may offer the same name again.
    const reason = data?.suggestion === ref ? INVALID_NAME : (refusals[code] ?? reasonOf(error));
    throw new Error(`Failed to create branch ${ref}: ${reason}`);
  }
}

/** The same, and goes on there. The project stays as it is in the editor, with all that no commit holds yet. */
export async function beginBranch(ref: string): Promise<void> {
  await createBranch({ ref });
  await getGitFileSystem().attempt(() => moveHead({ branch: ref }));
}

/** Else no branch could have the name of the folder in which this one lay. */
async function removeEmptyFolders(ref: string): Promise<void> {
  const volume = getGitFileSystem();
  for (let end = ref.lastIndexOf("/"); end > 0; end = ref.lastIndexOf("/", end - 1)) {
    const folder = `${GIT_FOLDER}/refs/heads/${ref.slice(0, end)}`;
    if (volume.has(folder) && (await volume.readdir(folder)).length === 0) await volume.rmdir(folder);
  }
}

export async function deleteBranch(ref: string): Promise<void> {
  try {
    if (ref === (await currentBranch())) throw new Error("Cannot delete the currently checked out branch");
    await git.deleteBranch({ ...repository, ref });
    await removeEmptyFolders(ref);
  } catch (error) {
    throw new Error(`Failed to delete branch ${ref}: ${reasonOf(error)}`);
  }
}
