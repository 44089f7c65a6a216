/*
 * Holds the wording of the git window as react-intl descriptors, in two tables: one for labels,
 * questions and notes, the other for the phrases that name a conflict. Components hand over a
 * descriptor or format it with intl, and the id selects the translation, with defaultMessage as
 * the fallback. Changing an id therefore cuts a text off from its translations, while changing a
 * key here affects only code.
 */
import type { MessageDescriptor } from "react-intl";
import type { Conflict } from "../merge/conflicts.ts";

/**
 * Context for translators where the wording explains itself. Entries take it through the shorthand
 * property, so the constant has to keep this name.
 */
const description = "Git window";

/**
 * Checked with satisfies and not given a type annotation, so that the exact keys stay known and a
 * misspelled messages.name fails to compile. Some entries share their English wording but not
 * their id, such as commit for the section title and commitButton for the button, which lets a
 * language use two different words. Placeholders have to match the values passed in:
 * confirmDeleteBranch is formatted with ref, so for "test" it begins with: Delete branch "test"?
 * In moreConflicts, # stands for count, so 5 gives "5 more".
 */
export const messages = {
  title: { id: "pq.gitModal.title", defaultMessage: "Git", description: "Title of the git window" },
  branch: { id: "pq.gitModal.branch", defaultMessage: "Branch", description },
  detached: {
    id: "pq.gitModal.detached",
    defaultMessage: "(detached)",
    description: "In place of a branch: an older commit",
  },
  refresh: { id: "pq.gitModal.refresh", defaultMessage: "Refresh", description },
  deleteRepo: { id: "pq.gitModal.deleteRepo", defaultMessage: "Delete repo", description },
  confirmDeleteRepo: {
    id: "pq.gitModal.deleteRepo.confirmMessage",
    defaultMessage: "Delete this Git repository?\n\nThis removes the repo from this browser session/storage.",
    description,
  },
  newBranch: { id: "pq.gitModal.newBranchPlaceholder", defaultMessage: "new-branch", description },
  createBranch: { id: "pq.gitModal.createBranch", defaultMessage: "Create branch", description },
  deleteBranch: { id: "pq.gitModal.deleteBranch", defaultMessage: "Delete branch", description },
  confirmDeleteBranch: {
    id: "pq.gitModal.deleteBranch.confirmMessage",
    defaultMessage: 'Delete branch "{ref}"?\n\nThis action cannot be undone.',
    description,
  },
  author: { id: "pq.gitModal.author", defaultMessage: "Author", description },
  authorName: { id: "pq.gitModal.authorNamePlaceholder", defaultMessage: "Name", description },
  authorEmail: { id: "pq.gitModal.authorEmailPlaceholder", defaultMessage: "you@example.com", description },
  commit: { id: "pq.gitModal.commit", defaultMessage: "Commit", description },
  commitMessage: { id: "pq.gitModal.commitMessagePlaceholder", defaultMessage: "Commit message", description },
  commitButton: { id: "pq.gitModal.commitButton", defaultMessage: "Commit", description },
  undoCommit: { id: "pq.gitModal.undoCommit", defaultMessage: "Undo commit", description },
  recent: { id: "pq.gitModal.recent", defaultMessage: "Recent commits", description },
  restoreCommit: { id: "pq.gitModal.restoreCommit", defaultMessage: "Restore", description },
  downloadCommit: { id: "pq.gitModal.downloadCommit", defaultMessage: "Download", description },
  remotes: { id: "pq.gitModal.remotes", defaultMessage: "Remotes", description },
  remoteName: { id: "pq.gitModal.remoteNamePlaceholder", defaultMessage: "Remote name (e.g., origin)", description },
  remoteUrl: {
    id: "pq.gitModal.remoteUrlPlaceholder",
    defaultMessage: "https://github.com/you/project.git",
    description,
  },
  addRemote: { id: "pq.gitModal.addRemote", defaultMessage: "Add", description },
  deleteRemote: { id: "pq.gitModal.deleteRemote", defaultMessage: "Delete", description },
  push: { id: "pq.gitModal.push", defaultMessage: "Pull / Push", description },
  authHelp: {
    id: "pq.gitModal.authHelp",
    defaultMessage: "Note: GitHub requires a Personal Access Token.",
    description,
  },
  username: { id: "pq.gitModal.usernamePlaceholder", defaultMessage: "Username", description },
  token: { id: "pq.gitModal.tokenPlaceholder", defaultMessage: "Personal Access Token / Password", description },
  disableCorsProxy: { id: "pq.gitModal.disableCorsProxy", defaultMessage: "Disable CORS proxy", description },
  selectRemote: { id: "pq.gitModal.selectRemotePlaceholder", defaultMessage: "Select remote", description },
  selectBranch: { id: "pq.gitModal.selectBranchPlaceholder", defaultMessage: "Select branch", description },
  pullButton: { id: "pq.gitModal.pullButton", defaultMessage: "Pull", description },
  pushButton: { id: "pq.gitModal.pushButton", defaultMessage: "Push", description },
  repo: { id: "pq.gitModal.repo", defaultMessage: "Repository", description },
  notInitialized: { id: "pq.gitModal.repo.notInitialized", defaultMessage: "Not initialized", description },
  init: { id: "pq.gitModal.init", defaultMessage: "Initialize", description },
  confirmDelete: { id: "pq.gitModal.confirmDelete", defaultMessage: "Delete", description },
  cancel: { id: "gui.prompt.cancel", defaultMessage: "Cancel", description: "Closes a question" },
  conflicts: {
    id: "pq.gitModal.conflicts",
    defaultMessage: "You and somebody else have changed the same things:",
    description: "Before a list of scripts, costumes and the like",
  },
  moreConflicts: {
    id: "pq.gitModal.moreConflicts",
    // Where a language lacks it, its own plurals choose: "one" is 21 in some.
    defaultMessage: "{count, plural, one {# more} other {# more}}",
    description: "Ends a long list",
  },
  wayOn: {
    id: "pq.gitModal.wayOn",
    defaultMessage:
      "Nothing has changed here yet. Keep both versions, and then delete the one that you do not need. " +
      "Where there can be only one, such as a name, yours stays.",
    description: "After that list",
  },
  keepBoth: { id: "pq.gitModal.keepBoth", defaultMessage: "Keep both", description: "Both versions of these things" },
  stage: { id: "pq.gui.stageTargetName", defaultMessage: "Stage", description: "Title of the stage's window" },
} satisfies Record<string, MessageDescriptor>;

/**
 * Tells translators that the phrase follows a sprite's name and does not stand alone, which can
 * affect its grammar and capital letters. The file entry has another description, because a file
 * belongs to no sprite.
 */
const inSprite = "What two people have changed; the name of its sprite stands before it";

/**
 * One phrase for each kind of conflict, with the kind itself as the key. Because of the Record
 * over Conflict["kind"], a new kind without a phrase, or a phrase for a kind that no longer
 * exists, fails to compile. The values needed differ: most entries for a single thing take name,
 * the entry for two new names takes name and other, and those about an order or a deleted sprite
 * take none. Costumes and backdrops have separate entries although their phrases are built alike,
 * so each can be translated as a whole sentence part.
 */
export const conflictMessages = {
  script: {
    id: "pq.gitModal.conflict.script",
    defaultMessage: "the script “{name}”",
    description: inSprite,
  },
  costume: {
    id: "pq.gitModal.conflict.costume",
    defaultMessage: "the costume “{name}”",
    description: inSprite,
  },
  backdrop: {
    id: "pq.gitModal.conflict.backdrop",
    defaultMessage: "the backdrop “{name}”",
    description: inSprite,
  },
  sound: { id: "pq.gitModal.conflict.sound", defaultMessage: "the sound “{name}”", description: inSprite },
  list: { id: "pq.gitModal.conflict.list", defaultMessage: "the list “{name}”", description: inSprite },
  comment: {
    id: "pq.gitModal.conflict.comment",
    defaultMessage: "the comment “{name}”",
    description: inSprite,
  },
  sprite: {
    id: "pq.gitModal.conflict.sprite",
    defaultMessage: "one of you has changed this sprite, the other has deleted it",
    description: inSprite,
  },
  name: {
    id: "pq.gitModal.conflict.name",
    defaultMessage: "two new names for the same thing, “{name}” and “{other}”",
    description: inSprite,
  },
  costumes: {
    id: "pq.gitModal.conflict.costumes",
    defaultMessage: "the order of the costumes",
    description: inSprite,
  },
  backdrops: {
    id: "pq.gitModal.conflict.backdrops",
    defaultMessage: "the order of the backdrops",
    description: inSprite,
  },
  sounds: {
    id: "pq.gitModal.conflict.sounds",
    defaultMessage: "the order of the sounds",
    description: inSprite,
  },
  file: {
    id: "pq.gitModal.conflict.file",
    defaultMessage: "the file “{name}”",
    description: "A file that lies beside the project",
  },
} satisfies Record<Conflict["kind"], MessageDescriptor>;
