import * as git from "isomorphic-git";
import type { VirtualMachine } from "#runtime/vm.ts";
import { type Author, getStoredGitAuthor } from "../authors.ts";
import { takeRemoteUrl } from "../credentials.ts";
import { awaitServer, exclusively } from "../exclusive.ts";
import { type Conflict, ConflictError, type Report } from "../merge/conflicts.ts";
import { mergeProjects } from "../merge/merge-projects.ts";
import { formatGitMessage, gitMessages } from "../messages.ts";
import type { StoredFiles } from "../objects/trees.ts";
import { checkHistorySize } from "../record.ts";
import { getGitFileSystem, isRepositoryInitialized } from "../volume.ts";
import { moveHead } from "./branches.ts";
import { addCommit, hasLocalChanges, otherFiles, readOpenProject } from "./commit.ts";
import type { Connection } from "./connection.ts";
import { coverEditor, isEditorOpen } from "./cover-editor.ts";
import { receiveBranch, takeBranch } from "./fetch.ts";
import {
  filesAt,
  objects,
  readProjectToRestore,
  repository,
  resolveBranch,
  resolveCommit,
  restoreProject,
  SNAPSHOT,
} from "./history.ts";
import { keepWork } from "./keep-work.ts";
import { listRemotes, type Remote } from "./remotes.ts";

interface PullOptions extends Connection {
  vm: VirtualMachine;
  /** The name of a remote, or an address when there is no repository yet. */
  remote: string;
  /** Of a remote that is not there yet. It is added with what comes from it. */
  address?: string;
  branch: string;
  author?: Author;
  /** Where both sides changed the same thing, both versions of it stay. Otherwise that is a `ConflictError`. */
  keepsBoth?: boolean;
}

/**
 * Brings in what others have added to a branch, and goes on there; without a repository, makes one of it. Whatever fails
 * leaves project and repository as they were.
 */
export async function pullRepository(options: PullOptions): Promise<void> {
  const { vm, remote, branch } = options;
  const hasRepository = isRepositoryInitialized();
  const from = await exclusively(() => (hasRepository ? findRemote(options) : takeAddress(remote)));
  const received = await awaitServer(() => receiveBranch(from.url, branch, options));
  const take = async () => {
    if (isRepositoryInitialized() !== hasRepository) throw new Error("The history was changed meanwhile");
    if (!hasRepository) await git.init({ ...repository, defaultBranch: branch });
    const isKnown = (await listRemotes()).some(({ name }) => name === from.name);
    if (!isKnown) await git.addRemote({ ...repository, remote: from.name, url: from.url });
    await takeBranch(from.name, branch, received);
    checkHistorySize();
    // The server may take its time, and people go on working. Then nothing is to come between.
    if (hasRepository && isEditorOpen()) await checkClean(vm);
    await coverEditor(async () => {
      if (hasRepository) await checkClean(vm);
      else await keepWork(vm);
      const ours = hasRepository ? await resolveBranch(branch) : null;
      await join({ ...options, ours, theirs: received.last, from });
    });
  };
  await exclusively(() => getGitFileSystem().attempt(take));
}

async function findRemote({ vm, remote, address }: PullOptions): Promise<Remote> {
  const known = (await listRemotes()).find(({ name }) => name === remote);
  if (!known && !address) throw new Error(`There is no remote "${remote}"`);
  await checkClean(vm);
  return known ?? { name: remote, url: await takeRemoteUrl(address!) };
}

async function takeAddress(address: string): Promise<Remote> {
  if (!/^https?:\/\//i.test(address)) throw new Error("Remote URL is required to pull into a new project");
  return { name: "origin", url: await takeRemoteUrl(address) };
}

async function checkClean(vm: VirtualMachine): Promise<void> {
  if (await hasLocalChanges(vm)) throw new Error("Commit or discard local changes before pulling");
}

interface JoinOptions extends PullOptions {
  ours: string | null;
  theirs: string;
  from: Remote;
}

async function join(options: JoinOptions): Promise<void> {
  const { vm, branch, ours, theirs, from, author, keepsBoth, onProgress } = options;
  const bases = ours ? ((await git.findMergeBase({ ...repository, oids: [ours, theirs] })) as string[]) : [];
  const isBehind = !ours || bases.includes(ours);
  if (isBehind || bases.includes(theirs)) {
    const next = isBehind ? theirs : ours;
    if (next !== (await resolveCommit())) await restoreProject(vm, await readProjectToRestore(next));
    await git.writeRef({ ...repository, ref: `refs/heads/${branch}`, value: next, force: true });
    return moveHead({ branch });
  }
  const [old, mine, other] = await Promise.all([filesAt(bases[0] ?? null), filesAt(ours), filesAt(theirs)]);
  const conflicts: Conflict[] = [];
  const report: Report = (conflict) => conflicts.push(conflict);
  const others = mergeOthers(otherFiles(old), otherFiles(mine), otherFiles(other), report);
  const snapshots = [old, mine, other].map(async (files) => {
    const file = files.get(SNAPSHOT);
    return file ? (await objects.read(file.oid)).content : null;
  });
  const [oldProject, project, theirProject] = await Promise.all(snapshots);
  const merged =
    project && theirProject
      ? await mergeProjects(
          { base: oldProject!, ours: project, theirs: theirProject },
          report,
          formatGitMessage(gitMessages.secondVersion),
        )
      : theirProject;
  if (conflicts.length > 0 && !keepsBoth) throw new ConflictError(conflicts);
  if (merged) await restoreProject(vm, merged);
  try {
    await moveHead({ branch });
    const message = `Merge branch '${branch}' of ${from.url}`;
    await addCommit({
      contents: await readOpenProject(vm, onProgress),
      message,
      author: author ?? getStoredGitAuthor(),
      others,
      parent: [ours, theirs],
      onProgress,
    });
  } catch (error) {
    if (merged && project) await restoreProject(vm, project);
    throw error;
  }
}

/** An absent file and an empty one are the same here: each repository begins with an empty list of ignored files. */
const NOTHING = "e69de29bb2d1d6434b8b29ae775ad8c2e48c5391";

/** Files that lie beside the project are taken whole, from the side that changed them. */
function mergeOthers(base: StoredFiles, ours: StoredFiles, theirs: StoredFiles, report: Report): StoredFiles {
  const merged: StoredFiles = new Map();
  for (const path of new Set([...ours.keys(), ...theirs.keys()])) {
    const [old, mine, other] = [base, ours, theirs].map((files) => files.get(path)?.oid ?? NOTHING);
    const isOurs = mine === other || other === old;
    const file = (isOurs ? ours : theirs).get(path);
    if (isOurs || mine === old) {
      if (file) merged.set(path, file);
      continue;
    }
    report({ kind: "file", sprite: null, name: path });
    const isTaken = (name: string) => [ours, theirs, merged].some((files) => files.has(name));
    const [mineLeft, otherLeft] = [ours.get(path), theirs.get(path)];
    merged.set(path, (mineLeft ?? otherLeft)!);
    if (mineLeft && otherLeft) merged.set(secondPath(path, isTaken), otherLeft);
  }
  return merged;
}

/** The number stands before the ending, by which programs know what a file is. */
function secondPath(path: string, isTaken: (path: string) => boolean): string {
  const [, stem, ending] = /^(.+?)(\.[^./]*)?$/s.exec(path)!;
  for (let number = 2; ; number++) {
    const next = `${stem}-${number}${ending ?? ""}`;
    if (!isTaken(next)) return next;
  }
}
