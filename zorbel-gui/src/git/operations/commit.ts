import * as git from "isomorphic-git";
import { placeFiles } from "#runtime/serialise/pack.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { type Author, cleanAuthor, getStoredGitAuthor, setStoredGitAuthor } from "../authors.ts";
import { formatGitMessage, gitMessages, type OnProgress } from "../messages.ts";
import { joinBlob } from "../objects/object-store.ts";
import { makeTrees, PLAIN_FILE, type StoredFiles } from "../objects/trees.ts";
import { type ProjectFiles, writeProjectFiles } from "../project-files/project-files.ts";
import { checkHistorySize } from "../record.ts";
import { deleteRepository, getGitFileSystem, isRepositoryInitialized } from "../volume.ts";
import { describeFiles } from "./describe-files.ts";
import { filesAt, objects, reasonOf, report, repository, resolveCommit, SNAPSHOT } from "./history.ts";

/** Files that others have put beside the project, such as a readme. */
export function otherFiles(files: StoredFiles): StoredFiles {
  const isOurs = (path: string) => path === SNAPSHOT || files.has(`${path.split("/")[0]}/index.json`);
  return new Map([...files].filter(([path]) => !isOurs(path)));
}

/** The open project as a commit would hold it. */
export async function readOpenProject(vm: VirtualMachine, onProgress?: OnProgress): Promise<ProjectFiles> {
  report(onProgress, "snapshot", "savingSnapshot");
  const snapshot = await joinBlob(placeFiles(await vm.saveProjectZb3("files", { isPacking: false })));
  return (await writeProjectFiles(vm, onProgress)).set(SNAPSHOT, snapshot);
}

const areSame = (a: StoredFiles, b: StoredFiles): boolean =>
  a.size === b.size && [...a].every(([path, { oid, mode }]) => b.get(path)?.oid === oid && b.get(path)?.mode === mode);

/** Whether the open project differs from the version that it stands on. */
export async function hasLocalChanges(vm: VirtualMachine): Promise<boolean> {
  const before = await filesAt(await resolveCommit());
  const files = await describeFiles(await readOpenProject(vm), before);
  return [...files].some(([path, { oid }]) => before.get(path)?.oid !== oid);
}

interface NewCommit {
  /** What `readOpenProject` gives. */
  contents: ProjectFiles;
  message: string;
  author: Author;
  /** What lies beside the project; by default what was there before. */
  others?: StoredFiles;
  /** By default the commit that the project stands on. */
  parent?: string[];
  onProgress?: OnProgress;
}

/** Adds a version to the history. Without a change there is nothing to add. */
export function addCommit({ contents, message, author, others, parent, onProgress }: NewCommit): Promise<string> {
  return getGitFileSystem().attempt(async () => {
    const head = await resolveCommit();
    const before = await filesAt(head);
    if (!head) contents.set(".gitignore", new Uint8Array());
    report(onProgress, "status", "computing");
    const described = await describeFiles(contents, before);
    const files: StoredFiles = new Map(Array.from(described, ([path, { oid }]) => [path, { oid, mode: PLAIN_FILE }]));
    const folders = new Set(Array.from(files.keys(), (path) => path.split("/")[0]));
    for (const [path, file] of others ?? otherFiles(before))
      if (!folders.has(path.split("/")[0])) files.set(path, file);
    if (!parent && areSame(files, before)) throw new Error("No changes to commit");

    const trees = await makeTrees(files);
    await objects.write([...described.values(), ...trees], (done, total) =>
      report(onProgress, "stage", "staging", done, total),
    );
    checkHistorySize();
    report(onProgress, "commit", "commit", 1);
    return git.commit({ ...repository, message, author: cleanAuthor(author), parent, tree: trees.at(-1)!.oid });
  });
}

interface InitOptions {
  vm: VirtualMachine;
  defaultBranch?: string;
  onProgress?: OnProgress;
}

/** Makes a repository with the open project as its first commit, when there is none yet. */
export async function initRepository({ vm, defaultBranch = "main", onProgress }: InitOptions): Promise<void> {
  if (isRepositoryInitialized()) return;
  report(onProgress, "init", "initializing");
  await getGitFileSystem().attempt(async () => {
    await deleteRepository();
    await git.init({ ...repository, defaultBranch });
    await addCommit({
      contents: await readOpenProject(vm, onProgress),
      message: formatGitMessage(gitMessages.initialCommit),
      author: getStoredGitAuthor(),
      onProgress,
    });
  });
}

export interface CommitOptions {
  vm: VirtualMachine;
  message: string;
  author?: Author;
  /** What lies beside the project; by default what was there before. */
  others?: StoredFiles;
  onProgress?: OnProgress;
}

/** Gives the new commit's id. */
export async function commitProject({ vm, message, author, others, onProgress }: CommitOptions): Promise<string> {
  if (!message.trim()) throw new Error("Commit message is required");
  await initRepository({ vm });
  const contents = await readOpenProject(vm, onProgress).catch((error) => {
    throw new Error(`Failed to save project: ${reasonOf(error)}`);
  });
  try {
    const by = author ?? getStoredGitAuthor();
    const oid = await addCommit({ contents, message: message.trim(), author: by, others, onProgress });
    if (author) setStoredGitAuthor(author);
    return oid;
  } catch (error) {
    throw new Error(`Failed to commit: ${reasonOf(error)}`);
  }
}
