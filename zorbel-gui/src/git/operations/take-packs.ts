import * as git from "isomorphic-git";
import { ObjectStore } from "../objects/object-store.ts";
import { type PackedObjects, readPack } from "../objects/pack-file.ts";
import { getGitFileSystem, PACKS, Volume } from "../volume.ts";
import { repository } from "./history.ts";

export interface TakenObjects {
  packed: PackedObjects;
  commits: ReadonlySet<string>;
}

/** Takes the packs out of the repository's files and gives their objects. Throws when one is damaged. */
export async function takePacks(): Promise<TakenObjects> {
  const volume = getGitFileSystem();
  const files = new Map(volume.files(PACKS));
  const packed: PackedObjects = new Map();
  for (const [path, index] of files) {
    const pack = path.endsWith(".idx") && files.get(path.replace(/idx$/, "pack"));
    if (pack) for (const [oid, object] of await readPack(pack, index)) packed.set(oid, object);
  }
  for (const path of files.keys()) await volume.unlink(path);
  return keepCommits(packed);
}

/**
 * Gives commits files of their own: the git library reads them often, and would have to read a whole pack each time. The
 * other objects are left.
 */
export async function keepCommits(packed: PackedObjects): Promise<TakenObjects> {
  const store = new ObjectStore(new Volume(new Map(), packed));
  const commits = new Set<string>();
  for (const [oid, { type }] of packed) {
    if (type !== "commit" && type !== "tag") continue;
    await git.writeObject({ ...repository, type, format: "content", object: (await store.read(oid)).content });
    commits.add(oid);
  }
  for (const oid of commits) packed.delete(oid);
  return { packed, commits };
}
