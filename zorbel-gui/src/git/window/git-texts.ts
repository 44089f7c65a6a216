/*
 * Builds the function that turns English text from actions and operations into the window's
 * language. Code below the window throws or reports plain English strings; GitModal passes them
 * through inLanguage just before showing them. The defaultMessage of an entry therefore does two
 * jobs: it is the English wording, and it is what a told text is recognized by. Whoever rewords a
 * message must change it here and where it is told, or it appears untranslated. The neighbouring
 * test checks this for errors with literal texts, but not for progress texts, which it does not
 * collect.
 */
import { toldTexts } from "../../lib/format-text.ts";
import { sharedMessages } from "../../lib/shared-messages.ts";
import { gitMessages } from "../messages.ts";

/**
 * Context for translators, shared by the progress texts, which end in the single character "…" and
 * not in three dots. The fallback "Working…" in the busy box of git-modal.tsx is one of them and
 * has to be spelled exactly like its entry. As the test looks only for new Error calls, a progress
 * text that is reworded in one place alone goes unnoticed there.
 */
const busy = "The git window shows it while it works";
/**
 * Context for translators, shared by most of the error texts; an entry whose meaning is harder to
 * see from its words has a description of its own. Names in braces stand for the parts that vary,
 * so "Pull failed: {reason}" covers a failed pull whatever its reason. Quoted names stand in
 * double quotes, because in ICU message syntax an apostrophe directly before a brace starts
 * literal text, and the placeholder would not be filled. Each id has to stay unique, as
 * translations are looked up by it.
 */
const problem = "Why something did not work in the git window";

/** Actions and the operations below them tell in these words what they do, and what went wrong. */
export const inLanguage = toldTexts([
  gitMessages.initializing,
  sharedMessages.restorePointError,
  { id: "pq.git.told.refreshing", defaultMessage: "Refreshing…", description: busy },
  { id: "pq.git.told.deletingRepo", defaultMessage: "Deleting repository…", description: busy },
  { id: "pq.git.told.committing", defaultMessage: "Committing…", description: busy },
  { id: "pq.git.told.undoing", defaultMessage: "Undoing commit…", description: busy },
  { id: "pq.git.told.restoring", defaultMessage: "Restoring commit…", description: busy },
  { id: "pq.git.told.download", defaultMessage: "Preparing download…", description: busy },
  { id: "pq.git.told.checkingOut", defaultMessage: "Checking out branch…", description: busy },
  { id: "pq.git.told.creatingBranch", defaultMessage: "Creating branch…", description: busy },
  { id: "pq.git.told.deletingBranch", defaultMessage: "Deleting branch…", description: busy },
  { id: "pq.git.told.addingRemote", defaultMessage: "Adding remote…", description: busy },
  { id: "pq.git.told.removingRemote", defaultMessage: "Removing remote…", description: busy },
  { id: "pq.git.told.pulling", defaultMessage: "Pulling…", description: busy },
  { id: "pq.git.told.pushing", defaultMessage: "Pushing…", description: busy },
  { id: "pq.git.told.working", defaultMessage: "Working…", description: busy },
  {
    id: "pq.git.told.guest",
    defaultMessage:
      "Everybody in this room works on the host's project. Only the host can put another version in its place.",
    description: problem,
  },
  { id: "pq.git.told.pullFailed", defaultMessage: "Pull failed: {reason}", description: problem },
  { id: "pq.git.told.pushFailed", defaultMessage: "Push failed: {reason}", description: problem },
  { id: "pq.git.told.noMessage", defaultMessage: "Commit message is required", description: problem },
  {
    id: "pq.git.told.detached",
    defaultMessage: "Cannot undo commit while detached. Check out a branch first.",
    description: problem,
  },
  { id: "pq.git.told.noPrevious", defaultMessage: "No previous commit to undo to.", description: problem },
  { id: "pq.git.told.noBranchName", defaultMessage: "Branch name is required", description: problem },
  { id: "pq.git.told.noRemoteAddress", defaultMessage: "Remote name and URL are required", description: problem },
  {
    id: "pq.git.told.remoteTaken",
    defaultMessage: 'Remote "{name}" already exists. Delete it first or choose another name.',
    description: problem,
  },
  { id: "pq.git.told.noPullAddress", defaultMessage: "Remote URL/name and branch are required", description: problem },
  {
    id: "pq.git.told.noAddress",
    defaultMessage: "Remote URL is required to pull into a new project",
    description: problem,
  },
  { id: "pq.git.told.noPushAddress", defaultMessage: "Remote and branch are required", description: problem },
  { id: "pq.git.told.noChanges", defaultMessage: "No changes to commit", description: problem },
  { id: "pq.git.told.commitFailed", defaultMessage: "Failed to commit: {reason}", description: problem },
  { id: "pq.git.told.saveFailed", defaultMessage: "Failed to save project: {reason}", description: problem },
  { id: "pq.git.told.restoreFailed", defaultMessage: "Failed to restore project: {reason}", description: problem },
  {
    id: "pq.git.told.readFailed",
    defaultMessage: "Failed to read snapshot at commit {name}: {reason}",
    description: problem,
  },
  { id: "pq.git.told.noProject", defaultMessage: "Project snapshot not found", description: problem },
  { id: "pq.git.told.emptyVersion", defaultMessage: "No project data found at this commit", description: problem },
  {
    id: "pq.git.told.noStart",
    defaultMessage: "Cannot create branch: HEAD is missing. Initialize or check out a commit.",
    description: "There is no commit yet from which a branch could begin",
  },
  {
    id: "pq.git.told.noSsh",
    defaultMessage: "SSH addresses cannot be used here. Take the address of the repository that begins with https://.",
    description: problem,
  },
  sharedMessages.otherProject,
  { id: "pq.git.told.historyChanged", defaultMessage: "The history was changed meanwhile", description: problem },
  {
    id: "pq.git.told.historyTooLarge",
    defaultMessage: "The history has become too large for the project file",
    description: problem,
  },
  { id: "pq.git.told.historyDamaged", defaultMessage: "The history of this project is damaged", description: problem },
  { id: "pq.git.told.badBranchName", defaultMessage: "Invalid branch name format", description: problem },
  {
    id: "pq.git.told.badName",
    // In the git library's words.
    defaultMessage: '"{name}" would be an invalid git reference. (Hint: a valid alternative would be "{other}".)',
    description: "A branch or a remote cannot have this name, but another one like it",
  },
  { id: "pq.git.told.noSuchBranch", defaultMessage: "There is no such branch", description: problem },
  { id: "pq.git.told.branchTaken", defaultMessage: "This branch already exists.", description: problem },
  {
    id: "pq.git.told.checkoutFailed",
    defaultMessage: "Failed to checkout branch {name}: {reason}",
    description: problem,
  },
  {
    id: "pq.git.told.createBranchFailed",
    defaultMessage: "Failed to create branch {name}: {reason}",
    description: problem,
  },
  {
    id: "pq.git.told.deleteBranchFailed",
    defaultMessage: "Failed to delete branch {name}: {reason}",
    description: problem,
  },
  {
    id: "pq.git.told.currentBranch",
    defaultMessage: "Cannot delete the currently checked out branch",
    description: problem,
  },
  { id: "pq.git.told.noRemote", defaultMessage: 'There is no remote "{name}"', description: problem },
  { id: "pq.git.told.noBranch", defaultMessage: 'There is no branch "{name}"', description: problem },
  {
    id: "pq.git.told.commitFirst",
    defaultMessage: "Commit or discard local changes before pulling",
    description: problem,
  },
  { id: "pq.git.told.remoteEmpty", defaultMessage: "The remote repository is empty", description: problem },
  { id: "pq.git.told.noRemoteBranch", defaultMessage: 'The remote has no branch "{name}"', description: problem },
  {
    id: "pq.git.told.pullFirst",
    defaultMessage: "The remote has commits that are missing here. Pull first.",
    description: problem,
  },
  {
    id: "pq.git.told.remoteRefusedBranch",
    defaultMessage: "The remote refused the branch: {reason}",
    description: problem,
  },
  { id: "pq.git.told.remoteRefused", defaultMessage: "The remote refused: {reason}", description: problem },
  {
    id: "pq.git.told.remoteCannotTake",
    defaultMessage: "The remote could not take the commits: {reason}",
    description: problem,
  },
  { id: "pq.git.told.noConnection", defaultMessage: "The connection to {host} failed", description: problem },
  {
    id: "pq.git.told.moved",
    defaultMessage: "This repository has moved. Take its new address: {address}",
    description: problem,
  },
  {
    id: "pq.git.told.badPassword",
    defaultMessage: "Authentication failed. Check your username and personal access token.",
    description: problem,
  },
  { id: "pq.git.told.httpError", defaultMessage: "HTTP Error: {status}", description: problem },
  { id: "pq.git.told.answerDamaged", defaultMessage: "The server's answer is damaged", description: problem },
  { id: "pq.git.told.answerUnreadable", defaultMessage: "The server's answer cannot be read", description: problem },
]);
