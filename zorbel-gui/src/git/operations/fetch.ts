import * as git from "isomorphic-git";
import { indexPack } from "../objects/index-pack.ts";
import { ObjectStore } from "../objects/object-store.ts";
import type { PackedObjects } from "../objects/pack-file.ts";
import { makeTrees, readCommitFiles, type StoredFiles } from "../objects/trees.ts";
import { GIT_FOLDER, getGitFileSystem, Volume } from "../volume.ts";
import type { Connection } from "./connection.ts";
import { describeFiles } from "./describe-files.ts";
import { filesAt, objects, report, repository, resolveBranch, SNAPSHOT } from "./history.ts";
import { LAST_LINE, packetLine, RemoteServer, splitBands } from "./remote-server.ts";
import { keepCommits, type TakenObjects } from "./take-packs.ts";
import { walkHistory } from "./walk.ts";

/** A long history is kept as the server packed it, which is well enough. */
const MOST_REPACKED = 20;

/** Servers look for what both sides have among so many commits. */
const MOST_NAMED = 200;

/** What a remote has of a branch: its last commit, and the objects that were missing here. */
export interface ReceivedBranch {
  last: string;
  objects: PackedObjects;
}

/** Other programs may have left out what came before these commits. Servers would take it for known. */
async function readCuts(): Promise<string[]> {
  const file = `${GIT_FOLDER}/shallow`;
  const volume = getGitFileSystem();
  return volume.has(file) ? (String(await volume.readFile(file, "utf8")).match(/\b[0-9a-f]{40}\b/g) ?? []) : [];
}

/** Only reads the repository. */
export async function receiveBranch(url: string, branch: string, connection: Connection): Promise<ReceivedBranch> {
  const server = await RemoteServer.open(url, "git-upload-pack", connection);
  if (server.heads.size === 0) throw new Error("The remote repository is empty");
  const last = server.heads.get(`refs/heads/${branch}`);
  if (!last) throw new Error(`The remote has no branch "${branch}"`);
  if (objects.has(last)) return { last, objects: new Map() };
  const ours = await Promise.all((await git.listBranches(repository)).map(resolveBranch));
  const known = [...(await walkHistory(ours.filter((oid) => oid !== null)))].slice(0, MOST_NAMED);
  const cuts = (await readCuts()).map((oid) => packetLine(`shallow ${oid}\n`)).join("");
  const wants = packetLine(`want ${last} side-band-64k ofs-delta\n`) + cuts + LAST_LINE;
  const haves = known.map((oid) => packetLine(`have ${oid}\n`)).join("");
  const { data } = splitBands(await server.send(`${wants}${haves}${packetLine("done\n")}`));
  const onProgress = (done: number, total: number) => report(connection.onProgress, "status", "computing", done, total);
  return { last, objects: await indexPack(data, onProgress) };
}

/** Puts it into the repository. */
export async function takeBranch(remote: string, branch: string, { last, objects }: ReceivedBranch): Promise<void> {
  if (objects.size > 0) await takeOver(await keepCommits(objects), last);
  await git.writeRef({ ...repository, ref: `refs/remotes/${remote}/${branch}`, value: last, force: true });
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
async function takeOver({ packed, commits }: TakenObjects, last: string): Promise<void> {
  const volume = getGitFileSystem();
  const takeAll = () => {
    for (const [oid, object] of packed) if (!volume.packed.has(oid)) volume.addPacked(oid, object);
  };
  if (commits.size > MOST_REPACKED) return takeAll();
  const takeEach = async () => {
    for (const oid of await sortCommits(commits, last)) await takeOverCommit(oid, packed);
  };
  await volume.attempt(takeEach).catch(takeAll);
}

async function takeOverCommit(oid: string, packed: PackedObjects): Promise<void> {
  const incoming = new ObjectStore(new Volume(new Map(), packed));
  const everywhere = { read: (name: string) => (incoming.has(name) ? incoming : objects).read(name) };
  const { commit } = await git.readCommit({ ...repository, oid });
  const files = await readCommitFiles(everywhere, oid);
  const before: StoredFiles = commit.parent[0] ? await filesAt(commit.parent[0]) : new Map();
  const snapshot = files.get(SNAPSHOT)?.oid;
  const contents = new Map<string, Uint8Array>();
  for (const [path, file] of files) {
    const known = packed.get(file.oid);
    if (path !== SNAPSHOT && (objects.has(file.oid) || !known)) continue;
    // Told as a part of the snapshot already.
    if (path !== SNAPSHOT && known?.base === snapshot) getGitFileSystem().addPacked(file.oid, known!);
    else {
      contents.set(path, (await everywhere.read(file.oid)).content);
    }
  }
  const trees = await makeTrees(files);
  if (trees.at(-1)!.oid !== commit.tree) throw new Error("These folders were written in another way");
  const blobs = Array.from((await describeFiles(contents, before)).values(), (blob) => ({
    ...blob,
    packed: packed.get(blob.oid),
  }));
  await objects.write([...blobs, ...trees]);
}
