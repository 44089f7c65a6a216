import * as git from "isomorphic-git";
import { ObjectStore } from "../objects/object-store.ts";
import type { PackedObjects } from "../objects/pack-file.ts";
import { makeTrees, readCommitFiles, type StoredFiles } from "../objects/trees.ts";
import { getGitFileSystem, Volume } from "../volume.ts";
import { type Connection, connectionOptions } from "./connection.ts";
import { describeFiles } from "./describe-files.ts";
import { filesAt, objects, repository, SNAPSHOT } from "./history.ts";
import type { Remote } from "./remotes.ts";
import { takePacks } from "./take-packs.ts";

/** A long history is kept as the server packed it, which is well enough. */
const MOST_REPACKED = 20;

/** Brings a branch of a remote into the repository. Gives its last commit. */
export async function fetchBranch(remote: Remote, branch: string, connection: Connection): Promise<string> {
  const { fetchHead } = await git.fetch({
    ...repository,
    ...connectionOptions(connection),
    // Given, so that no other address of the configuration is asked.
    url: remote.url,
    remote: remote.name,
    ref: branch,
    remoteRef: branch,
    singleBranch: true,
    tags: false,
  });
  if (!fetchHead) throw new Error("The remote repository is empty");
  const { packed, commits } = await takePacks();
  await takeOver(packed, commits, fetchHead);
  return fetchHead;
}

/** The new commits up to this one, older ones first. */
async function sortCommits(commits: ReadonlySet<string>, last: string): Promise<string[]> {
  const sorted = new Set<string>();
  const waiting = [last];
  while (waiting.length > 0) {
    const oid = waiting.pop()!;
    if (!commits.has(oid)) continue;
    // Again when it was met before: it must come before all that follow on it.
    sorted.delete(oid);
    sorted.add(oid);
    waiting.push(...(await git.readCommit({ ...repository, oid })).commit.parent);
  }
  return [...sorted].reverse();
}

/**
 * Servers send every project in full at least once in each pack. Here its changes are told by what is known already, so
 * that the history does not grow by a whole project each time.
 */
async function takeOver(packed: PackedObjects, commits: ReadonlySet<string>, last: string): Promise<void> {
  const volume = getGitFileSystem();
  const takeAll = () => {
    for (const [oid, object] of packed) if (!volume.packed.has(oid)) volume.addPacked(oid, object);
  };
  if (commits.size > MOST_REPACKED) return takeAll();
  const incoming = new ObjectStore(new Volume(new Map(), packed));
  const takeEach = async () => {
    for (const oid of await sortCommits(commits, last)) await takeOverCommit(oid, incoming);
  };
  await volume.attempt(takeEach).catch(takeAll);
}

async function takeOverCommit(oid: string, incoming: ObjectStore): Promise<void> {
  const everywhere = { read: (name: string) => (incoming.has(name) ? incoming : objects).read(name) };
  const { commit } = await git.readCommit({ ...repository, oid });
  const files = await readCommitFiles(everywhere, oid);
  const before: StoredFiles = commit.parent[0] ? await filesAt(commit.parent[0]) : new Map();
  const contents = new Map<string, Uint8Array>();
  for (const [path, file] of files) {
    if (path === SNAPSHOT || !objects.has(file.oid)) contents.set(path, (await everywhere.read(file.oid)).content);
  }
  const trees = await makeTrees(files);
  if (trees.at(-1)!.oid !== commit.tree) throw new Error("These folders were written in another way");
  await objects.write([...(await describeFiles(contents, before)).values(), ...trees]);
}
