import type { Author } from "../authors.ts";
import type { Conflict } from "../merge/conflicts.ts";
import type { Remote } from "../operations/remotes.ts";
import { hasHistory } from "../repository.ts";

export interface ListedCommit {
  oid: string;
  message: string;
}

/** What the git window shows. It begins anew each time that the window is opened. */
export interface GitWindowState {
  /** An action runs: nothing can be pressed meanwhile. */
  busy: boolean;
  busyMessage: string | null;
  /** From 0 to 1, or null when nobody knows. */
  busyProgress: number | null;
  error: string | null;
  /** What a pull found changed on both sides, until the user has said how to go on. */
  conflicts: readonly Conflict[] | null;
  /** There is a repository with at least one commit. */
  initialized: boolean;
  /** Null while an older version is open. */
  currentBranch: string | null;
  branches: string[];
  /** The newest first. */
  commits: ListedCommit[];
  commitMessage: string;
  authorName: string;
  authorEmail: string;
  newBranchName: string;
  remotes: Remote[];
  /** For a new remote; without a repository, the address is the one to pull from. */
  remoteName: string;
  remoteUrl: string;
  /** The remote and the branch for pull and push. */
  pushRemote: string;
  pushBranch: string;
  authUsername: string;
  authToken: string;
  /**
   * The address that name and token were entered or loaded for. No other server ever gets them. Empty until there is one.
   */
  authUrl: string;
  disableCorsProxy: boolean;
}

export const initialState = ({ name, email }: Author): GitWindowState => ({
  // Until the repository was read for the first time.
  busy: true,
  busyMessage: null,
  busyProgress: null,
  error: null,
  conflicts: null,
  initialized: hasHistory(),
  currentBranch: null,
  branches: [],
  commits: [],
  commitMessage: "",
  authorName: name,
  authorEmail: email,
  newBranchName: "",
  remotes: [],
  remoteName: "origin",
  remoteUrl: "",
  pushRemote: "",
  pushBranch: "main",
  authUsername: "",
  authToken: "",
  authUrl: "",
  disableCorsProxy: false,
});
