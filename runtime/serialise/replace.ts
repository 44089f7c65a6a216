import { packedBytes, readDirectory } from "./directory.ts";
import { directoryEnd, inflate, joinPieces, lengthOf, type PackedFile, placeFile } from "./pack.ts";

/**
 * Gives a file of an archive another content, which `change` makes of the old one, and null when there is no such file.
 * All others stay as they lie. The new content comes last, so that they only move towards the start and their places
 * still fit into their fields.
 */
export async function replaceFile(
  archive: Uint8Array,
  name: string,
  change: (content: Uint8Array) => Promise<PackedFile>,
): Promise<Uint8Array<ArrayBuffer>[] | null> {
  const { bytes, offset, entries, comment } = readDirectory(archive);
  const old = entries.findLast((entry) => entry.name === name);
  if (!old) return null;
  const packed = packedBytes(archive, old);
  const file = await change(old.method === 0 ? packed : await inflate(packed, old.size));
  const oldOffset = old.offset.value;
  const later = entries.filter((entry) => entry.offset.value > oldOffset);
  // Up to the next file, since more may follow than the content, as a check sum that was not known before.
  const next = later.reduce((nearest, entry) => Math.min(nearest, entry.offset.value), offset);
  const gap = next - oldOffset;
  for (const entry of later) entry.offset.value -= gap;
  const place = offset - gap;
  const { pieces, record } = placeFile(name, file, place);
  const directory = joinPieces([bytes.subarray(0, old.start), record, bytes.subarray(old.end)]);
  const end = directoryEnd(entries.length, directory.length, place + lengthOf(pieces));
  return [
    archive.subarray(0, oldOffset),
    archive.subarray(next, offset),
    ...pieces,
    joinPieces([directory, end.subarray(0, -2), comment]),
  ] as Uint8Array<ArrayBuffer>[];
}
