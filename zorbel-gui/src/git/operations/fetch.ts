import * as git from "isomorphic-git";
import { ObjectStore } from "../objects/object-store.ts";
import { makeTrees, readCommitFiles, type StoredFiles } from "../objects/trees.ts";
import { GIT_FOLDER, getGitFileSystem, Volume } from "../volume.ts";
import { type Connection, connectionOptions } from "./connection.ts";
import { describeFiles } from "./describe-files.ts";
import { objects, repository, SNAPSHOT } from "./history.ts";
import type { Remote } from "./remotes.ts";

const PACKS = `${GIT_FOLDER}/objects/pack`;
/** A long history is kept as the server packed it, which is well enough. */
const MOST_REPACKED = 20;

/** Brings a branch of a remote into the repository. Gives its last commit. */
export async function fetchBranch(remote: Remote, branch: string, connection: Connection): Promise<string> {
  const volume = getGitFileSystem();
  const known = new Set(Array.from(volume.files(PACKS), ([path]) => path));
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
  const packs = [...volume.files(PACKS)].filter(([path]) => !known.has(path));
  await objects.verify();
  if (packs.length > 0) await takeOver(packs, fetchHead);
  return fetchHead;
}

/** The commits up to this one that came with a pack, older ones first. */
async function incomingCommits(incoming: ObjectStore, last: string): Promise<string[]> {
  const commits = new Set<string>();
  const waiting = [last];
  while (waiting.length > 0) {
    const oid = waiting.pop()!;
    if (!incoming.has(oid)) continue;
    // Again when it was met before: it must come before all that follow on it.
    commits.delete(oid);
    commits.add(oid);
    const { commit } = await git.readCommit({ ...repository, oid });
    waiting.push(...commit.parent);
  }
  return [...commits].reverse();
}

/**
 * Servers send every project in full at least once in each pack. Here its changes are told by what is known already, so
 * that the history does not grow by a whole project each time.
 */
async function takeOver(packs: [path: string, content: Uint8Array][], last: string): Promise<void> {
  const volume = getGitFileSystem();
  const pack = new Volume();
  for (const [path, content] of packs) pack.adopt(path, content);
  const incoming = new ObjectStore(pack);
  const commits = await incomingCommits(incoming, last);
  for (const oid of commits) {
    // Commits lie beside the packs: the list of them is read often.
    await git.writeObject({
      ...repository,
      type: "commit",
      format: "content",
      object: (await incoming.read(oid)).content,
    });
  }
  if (commits.length > MOST_REPACKED) return;
  await volume
    .attempt(async () => {
      for (const [path] of packs) await volume.unlink(path);
      for (const oid of commits) await takeOverCommit(oid, incoming);
    })
    // The pack stays then.
    .catch(() => {});
}

async function takeOverCommit(oid: string, incoming: ObjectStore): Promise<void> {
  const everywhere = { read: (name: string) => (incoming.has(name) ? incoming : objects).read(name) };
  const { commit } = await git.readCommit({ ...repository, oid });
  const files = await readCommitFiles(everywhere, oid);
  const before: StoredFiles = commit.parent[0] ? await readCommitFiles(everywhere, commit.parent[0]) : new Map();
  const contents = new Map<string, Uint8Array>();
  for (const [path, file] of files) {
    if (path === SNAPSHOT || !objects.has(file.oid)) contents.set(path, (await everywhere.read(file.oid)).content);
  }
  const trees = await makeTrees(files);
  if (trees.at(-1)!.oid !== commit.tree) throw new Error("These folders were written in another way");
  await objects.write([...(await describeFiles(contents, before)).values(), ...trees]);
}
