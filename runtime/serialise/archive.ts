import { checkArchive } from "./bounds.ts";
import { type Entry, packedBytes, readDirectory } from "./directory.ts";
import { setOrigin } from "./origins.ts";
import { type FileAttributes, findCheckSum, type PackedFile, packFile, unpackFile } from "./pack.ts";

export interface Archive {
  readonly names: readonly string[];
  /** By full name, else by the name behind the last slash, since some programs pack a folder; null when absent. */
  read(name: string): Promise<Uint8Array | null>;
  /** Names under which something was read, or could not be, that is not what was once packed. */
  readonly damaged: Set<string>;
}

/** One whose content has not been read yet. */
export interface ArchivedFile {
  name: string;
  size: number;
  /** The check sum of what was packed; 0 where the program that packed it did not work it out. */
  crc: number;
  attributes: FileAttributes;
  /** As it lies in the archive, whose bytes it shares; null when we do not pack files like this. */
  packed: PackedFile | null;
  unpack(): Promise<Uint8Array>;
}

const isMainFile = (name: string): boolean => /(^|\/)(project|sprite)\.json$/.test(name);

/** The file that describes the project or sprite. */
export const mainFileOf = ({ names }: Archive): string | undefined => names.find(isMainFile);

const baseName = (name: string): string => name.slice(name.lastIndexOf("/") + 1);

export function isArchive(data: Uint8Array): boolean {
  return data[0] === 0x50 && data[1] === 0x4b && (data[2] === 3 || data[2] === 5 || data[2] === 7);
}

/** The name is in UTF-8. */
const UTF_8 = 0x0800;
/** Besides: the check sum stands behind the content, and how hard it was packed. All else changes how a file is read. */
const HARMLESS = UTF_8 | 0x0008 | 0x0006;

const isPlain = ({ flags, method, name }: Entry): boolean =>
  (flags & ~HARMLESS) === 0 &&
  (method === 0 || method === 8) &&
  // All that old programs write alike.
  ((flags & UTF_8) !== 0 || /^[\0-\x7f]*$/.test(name));

function plainFile(archive: Uint8Array, entry: Entry): ArchivedFile {
  const { crc, date, method, mode, name, size } = entry;
  const attributes = { date, ...(mode !== undefined && { mode }) };
  const piece = packedBytes(archive, entry);
  const packed = { isPacked: method === 8, crc, size, pieces: [piece], ...attributes };
  const unpack = async () => {
    const data = await unpackFile(packed);
    if (!packed.isPacked) setOrigin(data, piece.byteOffset - archive.byteOffset, crc);
    return data;
  };
  return { name, size, crc, attributes, packed, unpack };
}

/** Null for an archive that takes more to read than those which we and most other programs write. */
function plainFiles(data: Uint8Array): ArchivedFile[] | null {
  try {
    const entries = readDirectory(data);
    if (!entries.every(isPlain)) return null;
    return entries.filter(({ name }) => !name.endsWith("/")).map((entry) => plainFile(data, entry));
  } catch {
    return null;
  }
}

const filesOf = async (data: Uint8Array): Promise<ArchivedFile[]> =>
  plainFiles(data) ?? (await import("./unusual-archive.ts")).unusualFiles(data);

/** The files as they lie in an archive, to be put into another one. They share its bytes. */
export async function packedFilesOf(data: Uint8Array): Promise<Map<string, PackedFile>> {
  const files = new Map<string, PackedFile>();
  for (const { attributes, name, packed, unpack } of await filesOf(data)) {
    files.set(name, packed ?? { ...(await packFile(name, await unpack())), ...attributes });
  }
  return files;
}

/** Opens a zip archive without unpacking it. Rejects when its directory cannot be read or promises too much. */
export async function openArchive(data: Uint8Array): Promise<Archive> {
  const files = await filesOf(data);
  const sizes = files.map(({ size }) => size);
  checkArchive(data.length, sizes, files.find(({ name }) => isMainFile(name))?.size ?? 0);
  const byName = new Map(files.map((file) => [file.name, file]));
  const byBaseName = new Map(files.map((file) => [baseName(file.name), file]));
  const damaged = new Set<string>();
  const read = async (name: string) => {
    const file = byName.get(name) ?? byBaseName.get(baseName(name));
    if (!file) return null;
    damaged.add(name);
    const content = await file.unpack();
    if (file.crc === 0 || file.crc === (await findCheckSum(content))) damaged.delete(name);
    return content;
  };
  return { names: files.map(({ name }) => name), read, damaged };
}
