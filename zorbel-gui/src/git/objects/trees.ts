import { ByteWriter, damagedHistory, fromHex, toBytes, toHex, toText } from "./bytes.ts";
import { hashObject, type NewObject, type ObjectStore } from "./object-store.ts";

/** A file of a commit. The mode also tells of links and of files that can be run, which others may have put there. */
export interface StoredFile {
  oid: string;
  mode: string;
}
export type StoredFiles = Map<string, StoredFile>;

export const PLAIN_FILE = "100644";
const FOLDER = "40000";

function readTree(content: Uint8Array): (StoredFile & { name: string })[] {
  const entries = [];
  for (let at = 0; at < content.length; ) {
    const nameEnd = content.indexOf(0, at);
    if (nameEnd < 0) throw damagedHistory("A folder cannot be read");
    const [mode = "", ...name] = toText(content.subarray(at, nameEnd)).split(" ");
    at = nameEnd + 21;
    entries.push({ mode, name: name.join(" "), oid: toHex(content.subarray(nameEnd + 1, at)) });
  }
  return entries;
}

type Reader = Pick<ObjectStore, "read">;

/** Large projects have some ten thousand. Folders that hold others many times over come to more in a few bytes. */
const MOST_FILES = 200_000;

/** All files of a tree with their paths. `onTree` hears of each tree in it. */
async function filesOfTree(store: Reader, root: string, onTree?: (oid: string) => void): Promise<StoredFiles> {
  const files: StoredFiles = new Map();
  const trees = new Map<string, ReturnType<typeof readTree>>();
  let count = 0;
  const waiting = [{ oid: root, path: "" }];
  for (let folder = waiting.pop(); folder; folder = waiting.pop()) {
    onTree?.(folder.oid);
    const entries = trees.get(folder.oid) ?? readTree((await store.read(folder.oid)).content);
    trees.set(folder.oid, entries);
    for (const { name, ...file } of entries) {
      if (++count > MOST_FILES) throw damagedHistory("A version has too many files");
      const path = folder.path + name;
      if (Number(file.mode) === Number(FOLDER)) waiting.push({ oid: file.oid, path: `${path}/` });
      else files.set(path, file);
    }
  }
  return files;
}

export async function readCommitFiles(
  store: Reader,
  commit: string,
  onTree?: (oid: string) => void,
): Promise<StoredFiles> {
  const { type, content } = await store.read(commit);
  const tree = /^tree ([0-9a-f]{40})\n/.exec(toText(content.subarray(0, 46)))?.[1];
  if (type !== "commit" || !tree) throw damagedHistory(`${commit} is not a commit`);
  return filesOfTree(store, tree, onTree);
}

type Folder = Map<string, Folder | StoredFile>;

function sortIntoFolders(files: StoredFiles): Folder {
  const root: Folder = new Map();
  for (const [path, file] of files) {
    const parts = path.split("/");
    const name = parts.pop()!;
    let folder = root;
    for (const part of parts) {
      const next = folder.get(part);
      if (next instanceof Map) folder = next;
      else folder.set(part, (folder = new Map()));
    }
    folder.set(name, file);
  }
  return root;
}

/** Folders stand among files as if their names ended in a slash. */
const sortKey = ([name, entry]: [string, Folder | StoredFile]): string =>
  toHex(toBytes(entry instanceof Map ? `${name}/` : name));

async function makeTree(folder: Folder, objects: NewObject[]): Promise<string> {
  const writer = new ByteWriter();
  const keyed = [...folder].map((entry) => [sortKey(entry), entry] as const);
  for (const [, [name, entry]] of keyed.sort(([a], [b]) => (a < b ? -1 : 1))) {
    const { mode, oid } = entry instanceof Map ? { mode: FOLDER, oid: await makeTree(entry, objects) } : entry;
    writer.append(toBytes(`${mode} ${name}\0`));
    writer.append(fromHex(oid));
  }
  const content = writer.finish();
  const oid = await hashObject("tree", content);
  objects.push({ oid, type: "tree", content });
  return oid;
}

/** The tree objects for these files, the root's last. */
export async function makeTrees(files: StoredFiles): Promise<NewObject[]> {
  const objects: NewObject[] = [];
  await makeTree(sortIntoFolders(files), objects);
  return objects;
}
