/*
 * Holds one row for each control of the git window, and the window runs every row the same way.
 * `check` looks at the state first and stops the action with a text. `run` then does the work
 * through the functions in `operations`, and `after` changes the fields once that has succeeded.
 * The rows keep nothing between calls: what they need comes from the context or as the argument.
 * Unless a row says that it changes nothing, the window reads the repository anew at the end.
 */
import type { VirtualMachine } from "#runtime/vm.ts";
import { downloadBlob } from "../../lib/download-blob.ts";
import type { Author } from "../authors.ts";
import { splitRemoteUrl } from "../credentials.ts";
import type { OnProgress } from "../messages.ts";
import {
  beginBranch,
  checkoutBranchAndRestore,
  checkoutCommitAndRestore,
  deleteBranch,
} from "../operations/branches.ts";
import { commitProject, initRepository } from "../operations/commit.ts";
import type { Connection } from "../operations/connection.ts";
import { readProjectSnapshotAtCommit } from "../operations/history.ts";
import { pullRepository } from "../operations/pull.ts";
import { pushRepository } from "../operations/push.ts";
import { addRepositoryRemote, cleanRemoteName, removeRepositoryRemote } from "../operations/remotes.ts";
import { undoCommit } from "../operations/undo.ts";
import { deleteRepository } from "../volume.ts";
import type { GitWindowState } from "./state.ts";

export interface ActionContext {
  vm: VirtualMachine;
  /**
   * The state as it was when the control was pressed. What changes in the window during the work,
   * even through `connect`, does not show up here.
   */
  state: GitWindowState;
  author: Author;
  onProgress: OnProgress;
  /** Gives the name and token for an address, and keeps those that are shown. */
  connect(url: string): Promise<Connection>;
}

/** What a control of the git window does. Its texts find the user's language in `git-texts.ts`. */
export interface GitAction<Argument = void> {
  busyMessage: string;
  /** It tells how far it is from the start. */
  hasProgress?: boolean;
  /** Before the reason when it fails. */
  failure?: string;
  /** Another version takes the place of the open project. Guests in a room have none of their own. */
  replacesProject?: boolean;
  /** Others can use the repository while it waits. It asks for its turns by itself. */
  waitsForServer?: boolean;
  /** The window need not be read again. */
  changesNothing?: boolean;
  /** Why it cannot begin. */
  check?(state: GitWindowState): string | undefined | false;
  /**
   * A failure has to reject: the window then shows the reason or the conflicts, skips `after`, and
   * does not read the repository again.
   */
  run(context: ActionContext, argument: Argument): Promise<unknown>;
  /** What changes in the window once it is done. */
  after?(state: GitWindowState, argument: Argument): Partial<GitWindowState>;
}

/**
 * Gives the row back as it is. The call is there for the types: each row gets its own argument
 * type, and the parameters of its functions need no annotations.
 */
const action = <Argument = void>(row: GitAction<Argument>) => row;

export const gitActions = {
  init: action({
    busyMessage: "Initializing repository…",
    hasProgress: true,
    run: ({ vm, onProgress }) => initRepository({ vm, onProgress }),
  }),
  deleteRepo: action({ busyMessage: "Deleting repository…", run: deleteRepository }),
  commit: action({
    busyMessage: "Committing…",
    hasProgress: true,
    // Spaces alone count as empty: "  " gives the text, "Fix" gives false and the commit goes on.
    // The message itself is handed over untrimmed.
    check: ({ commitMessage }) => !commitMessage.trim() && "Commit message is required",
    run: ({ vm, state, author, onProgress }) => commitProject({ vm, message: state.commitMessage, author, onProgress }),
    // Runs after success alone, so a message whose commit failed is still in its field.
    after: () => ({ commitMessage: "" }),
  }),
  undoCommit: action({
    busyMessage: "Undoing commit…",
    replacesProject: true,
    check({ currentBranch, commits }) {
      if (!currentBranch) return "Cannot undo commit while detached. Check out a branch first.";
      // The first commit has nothing before it: one commit gives the text, two give false.
      return commits.length < 2 && "No previous commit to undo to.";
    },
    run: ({ vm, author, onProgress }) => undoCommit({ vm, author, onProgress }),
  }),
  restoreCommit: action<string>({
    busyMessage: "Restoring commit…",
    replacesProject: true,
    run: ({ vm }, oid) => checkoutCommitAndRestore({ vm, oid }),
  }),
  downloadCommit: action<string>({
    busyMessage: "Preparing download…",
    changesNothing: true,
    async run(_, oid) {
      // The cast is for `Blob`, whose types want bytes in a plain `ArrayBuffer`. It changes
      // nothing when the code runs.
      const snapshot = (await readProjectSnapshotAtCommit(oid)) as Uint8Array<ArrayBuffer>;
      // Without this, the user would get an empty file instead of a reason.
      if (snapshot.length === 0) throw new Error("No project data found at this commit");
      // Seven characters of the id go into the name: "0123456789…" becomes "commit-0123456.zb3".
      downloadBlob(`commit-${oid.slice(0, 7)}.zb3`, new Blob([snapshot], { type: "application/x.zorbel.zb3" }));
    },
  }),
  checkoutBranch: action<string>({
    busyMessage: "Checking out branch…",
    replacesProject: true,
    run: ({ vm }, ref) => checkoutBranchAndRestore({ vm, ref }),
  }),
  createBranch: action({
    busyMessage: "Creating branch…",
    check: ({ newBranchName }) => !newBranchName.trim() && "Branch name is required",
    run: ({ state }) => beginBranch(state.newBranchName.trim()),
    after: () => ({ newBranchName: "" }),
  }),
  deleteBranch: action<string>({ busyMessage: "Deleting branch…", run: (_, ref) => deleteBranch(ref) }),
  addRemote: action({
    busyMessage: "Adding remote…",
    check({ remoteName, remoteUrl, remotes }) {
      // The cleaned name is compared, since two different spellings may end up as the same remote.
      const name = cleanRemoteName(remoteName);
      if (!name || !remoteUrl.trim()) return "Remote name and URL are required";
      const isTaken = remotes.some((remote) => remote.name === name);
      return isTaken && `Remote "${name}" already exists. Delete it first or choose another name.`;
    },
    run: ({ vm, state }) => addRepositoryRemote({ vm, name: state.remoteName, url: state.remoteUrl.trim() }),
    // Chooses the remote just added, under its cleaned name, because the refresh that follows
    // keeps the choice only if that name is in the list.
    after: ({ remoteName }) => ({ remoteUrl: "", pushRemote: cleanRemoteName(remoteName) }),
  }),
  removeRemote: action<string>({
    busyMessage: "Removing remote…",
    run: ({ vm }, name) => removeRepositoryRemote({ vm, name }),
    // Removing the chosen remote clears the choice, and the refresh then takes "origin" or the
    // first one left. Removing another leaves the choice alone.
    after: ({ pushRemote }, name) => ({ pushRemote: pushRemote === name ? "" : pushRemote }),
  }),
  pull: action<{ keepsBoth: boolean }>({
    busyMessage: "Pulling…",
    waitsForServer: true,
    replacesProject: true,
    failure: "Pull failed: ",
    // A typed address is enough here, without any remote, so a project can be pulled before it has
    // a repository.
    check: ({ pushRemote, remoteUrl, pushBranch }) =>
      !((pushRemote.trim() || remoteUrl.trim()) && pushBranch.trim()) && "Remote URL/name and branch are required",
    async run({ vm, state, author, connect }, { keepsBoth }) {
      const typed = state.remoteUrl.trim();
      // The chosen remote comes first. Without one, an existing repository uses the typed name, or
      // "origin" when that is empty; with no repository the name stays empty, and the typed
      // address stands in for it below.
      const name = state.pushRemote || (state.initialized ? cleanRemoteName(state.remoteName) || "origin" : "");
      const known = state.remotes.find((remote) => remote.name === name);
      const connection = await connect(known?.url ?? splitRemoteUrl(typed).url);
      const branch = state.pushBranch.trim();
      await pullRepository({ vm, remote: name || typed, address: typed, branch, author, keepsBoth, ...connection });
    },
  }),
  push: action({
    busyMessage: "Pushing…",
    waitsForServer: true,
    failure: "Push failed: ",
    // Unlike pull, this needs a chosen remote: a typed address will not do.
    check: ({ pushRemote, pushBranch }) => !(pushRemote && pushBranch.trim()) && "Remote and branch are required",
    async run({ vm, state, connect }) {
      const { pushRemote: remote, remotes } = state;
      const connection = await connect(remotes.find(({ name }) => name === remote)?.url ?? "");
      await pushRepository({ vm, remote, branch: state.pushBranch.trim(), ...connection });
    },
  }),
};
