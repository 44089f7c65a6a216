import { pause } from "../util/steps.ts";
import type { Aside } from "./aside.ts";
import { checkArchive } from "./bounds.ts";
import { crc32, joinSums } from "./crc32.ts";
import { setOrigin } from "./origins.ts";
import {
  type FileAttributes,
  findCheckSum,
  type PackedFile,
  type PackedValue,
  packFile,
  unpackAround,
  unpackFile,
} from "./pack.ts";
import { type Entry, packedBytes, readDirectory } from "./read-directory.ts";

export interface Archive {
  readonly names: readonly string[];
  /** By full name, else by the name behind the last slash, since some programs pack a folder; null when absent. */
  read(name: string): Promise<Uint8Array | null>;
  /** The same for a file of JSON, but null may stand in place of a value that `takeAside` then gives. */
  readAround(name: string): Promise<Uint8Array | null>;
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
  /** Where it holds a value that was set aside. */
  aside?: Aside;
}

// Some programs for Windows put backslashes into an archive.
const isMainFile = (name: string): boolean => /(^|[\\/])(project|sprite)\.json$/.test(name);

/** The file that describes the project or sprite. */
export const mainFileOf = ({ names }: Archive): string | undefined => names.find(isMainFile);

const baseName = (name: string): string => name.slice(Math.max(name.lastIndexOf("/"), name.lastIndexOf("\\")) + 1);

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
  const { aside, crc, date, method, mode, name, size } = entry;
  const attributes = { date, ...(mode !== undefined && { mode }) };
  const piece = packedBytes(archive, entry);
  const packed = { isPacked: method === 8, crc, size, pieces: [piece], ...attributes };
  const unpack = async () => {
    const data = await unpackFile(packed);
    if (!packed.isPacked) setOrigin(data, piece.byteOffset - archive.byteOffset, crc);
    return data;
  };
  return { name, size, crc, attributes, packed, unpack, aside };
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
  const find = (name: string) => byName.get(name) ?? byBaseName.get(baseName(name));
  const read = async (name: string) => {
    const file = find(name);
    if (!file) return null;
    damaged.add(name);
    const content = await file.unpack();
    if (file.crc === 0 || file.crc === (await findCheckSum(content))) damaged.delete(name);
    return content;
  };
  const readAround = async (name: string) => {
    const { aside, packed } = find(name) ?? {};
    const text = aside && packed?.isPacked && (await unpackAround(packed, aside));
    if (!text) return read(name);
    if (await keepAside(data, packed, aside, text.slice(0, aside.at))) return text;
    // Only the value is damaged, and then the rest of the file may be out of reach behind it.
    return read(name).catch(() => text);
  };
  return { names: files.map(({ name }) => name), read, readAround, damaged };
}

type KeptValue = PackedValue & { before: Uint8Array };

/** By the memory of the archives. */
const keptValues = new WeakMap<ArrayBufferLike, KeptValue>();

/** The value that was passed over when this archive was opened last, and what stands before it. It is told once. */
export function takeAside(archive: ArrayBufferLike): KeptValue | undefined {
  const value = keptValues.get(archive);
  keptValues.delete(archive);
  return value;
}

/** So many bytes are copied and summed up at a time: a few milliseconds' work. */
const STEP = 1 << 22;

/** Keeps the value for `takeAside`. False when it is not what was once packed. */
async function keepAside(archive: Uint8Array, file: PackedFile, aside: Aside, before: Uint8Array): Promise<boolean> {
  const { crc, packedAt, packedSize, size } = aside;
  const [packed] = file.pieces as [Uint8Array];
  const value: KeptValue = { isPacked: true, crc, size, sum: 0, pieces: [], before };
  for (let at = packedAt, end = packedAt + packedSize; at < end; at += STEP) {
    await pause();
    // Copied, or the whole archive would stay in memory.
    const piece = packed.slice(at, Math.min(at + STEP, end));
    const sum = crc32(piece);
    setOrigin(piece, packed.byteOffset - archive.byteOffset + at, sum);
    value.sum = joinSums(value.sum, sum, piece.length);
    value.pieces.push(piece);
  }
  if (value.sum !== aside.sum) return false;
  keptValues.set(archive.buffer, value);
  return true;
}
