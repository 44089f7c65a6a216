import type { PackedObject, PackedObjects } from "./objects/pack-file.ts";

/** A small file system in memory, as the git library asks for one. Paths begin with "/". */

type Folder = Map<string, Folder | Uint8Array>;

const failure = (code: string, path: string): Error => Object.assign(new Error(`${code}: ${path}`), { code });

const partsOf = (path: string): string[] => path.split("/").filter((part) => part !== "" && part !== ".");

/** Contents are shared: they are replaced, never changed. */
const copyFolder = (folder: Folder): Folder =>
  new Map(Array.from(folder, ([name, entry]) => [name, entry instanceof Map ? copyFolder(entry) : entry]));

export class Volume {
  private before: Volume | null = null;
  /** Another number after each change. Writing what is there already changes nothing. */
  revision = 0;

  constructor(
    private root: Folder = new Map(),
    /** Objects of the repository that would lie in a pack. Only a saved project has them in one. */
    private objects: PackedObjects = new Map(),
  ) {}

  get packed(): ReadonlyMap<string, PackedObject> {
    return this.objects;
  }

  addPacked(oid: string, object: PackedObject): void {
    this.objects.set(oid, object);
    this.revision++;
  }

  async readFile(path: string, options?: { encoding?: string } | string): Promise<Uint8Array | string> {
    const file = this.find(path);
    if (file instanceof Map) throw failure("EISDIR", path);
    const encoding = typeof options === "string" ? options : options?.encoding;
    return encoding === "utf8" ? new TextDecoder().decode(file) : file;
  }

  async writeFile(path: string, content: Uint8Array | string): Promise<void> {
    const { folder, name } = this.place(path);
    const old = folder.get(name);
    if (old instanceof Map) throw failure("EISDIR", path);
    // The caller may go on using its memory.
    const bytes = typeof content === "string" ? new TextEncoder().encode(content) : new Uint8Array(content);
    if (old?.length === bytes.length && old.every((byte, i) => byte === bytes[i])) return;
    folder.set(name, bytes);
    this.revision++;
  }

  /** Keeps the bytes as they are, without a copy. */
  adopt(path: string, content: Uint8Array): void {
    const { folder, name } = this.place(path, true);
    folder.set(name, content);
    this.revision++;
  }

  async unlink(path: string): Promise<void> {
    if (this.find(path) instanceof Map) throw failure("EISDIR", path);
    this.remove(path);
  }

  async mkdir(path: string): Promise<void> {
    const { folder, name } = this.place(path);
    if (folder.has(name)) throw failure("EEXIST", path);
    folder.set(name, new Map());
    this.revision++;
  }

  async rmdir(path: string): Promise<void> {
    const folder = this.find(path);
    if (!(folder instanceof Map)) throw failure("ENOTDIR", path);
    if (folder.size > 0) throw failure("ENOTEMPTY", path);
    this.remove(path);
  }

  /** A file, or a folder with all that is in it. */
  async rm(path: string): Promise<void> {
    this.remove(path);
  }

  async readdir(path: string): Promise<string[]> {
    const folder = this.find(path);
    if (!(folder instanceof Map)) throw failure("ENOTDIR", path);
    return [...folder.keys()];
  }

  async stat(path: string) {
    const entry = this.find(path);
    const isFolder = entry instanceof Map;
    return {
      type: isFolder ? "dir" : "file",
      mode: isFolder ? 0o40755 : 0o100644,
      size: isFolder ? 0 : entry.length,
      // Files are told apart by the volume's revision alone.
      ...{ ino: 0, dev: 0, uid: 1, gid: 1, ctimeMs: this.revision, mtimeMs: this.revision },
      isFile: () => !isFolder,
      isDirectory: () => isFolder,
      isSymbolicLink: () => false,
    };
  }

  lstat(path: string) {
    return this.stat(path);
  }

  async readlink(path: string): Promise<never> {
    throw failure("EINVAL", path);
  }

  async symlink(_target: string, path: string): Promise<never> {
    throw failure("EPERM", path);
  }

  /**
   * Does some work, and undoes all of its changes when it fails. Until it is done, `settled` shows the files as they were
   * before.
   */
  async attempt<T>(work: () => Promise<T>): Promise<T> {
    const before = new Volume(copyFolder(this.root), new Map(this.objects));
    before.revision = this.revision;
    const isOutermost = this.before === null;
    if (isOutermost) this.before = before;
    try {
      return await work();
    } catch (error) {
      this.root = before.root;
      this.objects = before.objects;
      this.revision = before.revision;
      throw error;
    } finally {
      if (isOutermost) this.before = null;
    }
  }

  get settled(): Volume {
    return this.before ?? this;
  }

  clear(): void {
    this.root = new Map();
    this.objects = new Map();
    this.revision++;
  }

  has(path: string): boolean {
    return this.lookUp(path) !== undefined;
  }

  /** All files below a folder with their full paths, depth first. */
  *files(path: string): Generator<[path: string, content: Uint8Array]> {
    const folder = this.lookUp(path);
    if (!(folder instanceof Map)) return;
    for (const [name, entry] of folder) {
      if (entry instanceof Map) yield* this.files(`${path}/${name}`);
      else yield [`${path}/${name}`, entry];
    }
  }

  private lookUp(path: string): Folder | Uint8Array | undefined {
    let entry: Folder | Uint8Array | undefined = this.root;
    for (const part of partsOf(path)) entry = entry instanceof Map ? entry.get(part) : undefined;
    return entry;
  }

  private find(path: string): Folder | Uint8Array {
    const entry = this.lookUp(path);
    if (!entry) throw failure("ENOENT", path);
    return entry;
  }

  private place(path: string, isMakingFolders = false): { folder: Folder; name: string } {
    const parts = partsOf(path);
    const name = parts.pop();
    if (name === undefined) throw failure("EEXIST", path);
    let folder = this.root;
    for (const part of parts) {
      let next = folder.get(part);
      if (!next && isMakingFolders) folder.set(part, (next = new Map()));
      if (!(next instanceof Map)) throw failure(next ? "ENOTDIR" : "ENOENT", path);
      folder = next;
    }
    return { folder, name };
  }

  private remove(path: string): void {
    this.find(path);
    const { folder, name } = this.place(path);
    folder.delete(name);
    this.revision++;
  }
}

/** Where the repository lies in the volume: there is only this one. */
export const REPOSITORY = "/repo";
export const GIT_FOLDER = `${REPOSITORY}/.git`;
export const PACKS = `${GIT_FOLDER}/objects/pack`;

const volume = new Volume();

/** The volume of this window. No other window sees it, and it ends with the page. */
export const getGitFileSystem = (): Volume => volume;

/** Whether the open project has a repository. */
export const isRepositoryInitialized = (): boolean => volume.has(GIT_FOLDER);

/** The volume as a save finds it: never half-way through an operation. */
export const getSettledFiles = (): Volume => volume.settled;

export async function deleteRepository(): Promise<void> {
  volume.clear();
}
