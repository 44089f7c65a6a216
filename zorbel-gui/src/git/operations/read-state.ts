/*
 * Gathers the current branch, branch names, newest commits and remotes into one object, or a fixed
 * empty answer when there is no repository.
 */
import * as git from "isomorphic-git";
import { isRepositoryInitialized } from "../volume.ts";
import { currentBranch } from "./branches.ts";
import { repository, resolveCommit } from "./history.ts";
import { listRemotes } from "./remotes.ts";

const MOST_LISTED = 20;

/** What there is to show of the repository. */
export async function readRepositoryState() {
  if (!isRepositoryInitialized()) {
    return { initialized: false, currentBranch: null, branches: [], commits: [], remotes: [] };
  }
  // Without a commit the log stays empty and `initialized` is false, but branches and remotes are
  // still read.
  const log = (await resolveCommit()) ? await git.log({ ...repository, depth: MOST_LISTED }) : [];
  return {
    initialized: log.length > 0,
    currentBranch: await currentBranch(),
    branches: await git.listBranches(repository),
    commits: log.map(({ oid, commit }) => ({ oid, message: commit.message })),
    remotes: await listRemotes(),
  };
}
