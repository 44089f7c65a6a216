import { toText } from "./bytes.ts";
import { DeltaWriter, writeDifference } from "./delta.ts";

/** A file with its header, as it lies in an archive; what follows the last one has no name. */
interface Region {
  name: string;
  start: number;
  end: number;
  /** Check sum and sizes. */
  facts: string;
}

/** The parts of an archive whose sizes stand before its files, which is how this program writes them. */
export function readRegions(archive: Uint8Array): Region[] {
  const view = new DataView(archive.buffer, archive.byteOffset, archive.length);
  const regions: Region[] = [];
  let start = 0;
  while (start + 30 <= archive.length && view.getUint32(start, true) === 0x04034b50) {
    const hasSizes = (view.getUint16(start + 6, true) & 8) === 0;
    const nameEnd = start + 30 + view.getUint16(start + 26, true);
    const end = nameEnd + view.getUint16(start + 28, true) + view.getUint32(start + 18, true);
    if (!hasSizes || end > archive.length) break;
    const name = toText(archive.subarray(start + 30, nameEnd));
    const facts = [14, 18, 22].map((field) => view.getUint32(start + field, true)).join();
    regions.push({ name, start, end, facts });
    start = end;
  }
  regions.push({ name: "", start, end: archive.length, facts: "" });
  return regions;
}

/** Costumes and sounds are named by their content. */
const isAsset = (name: string): boolean => /^[0-9a-f]{32}\./.test(name);

/**
 * What changed between two project archives. Costumes and sounds are recognised by name and check sum, so that only the
 * project's text is compared letter by letter.
 */
export function makeArchiveDelta(base: Uint8Array, target: Uint8Array): Uint8Array<ArrayBuffer> {
  const writer = new DeltaWriter(base.length, target);
  const known = new Map(readRegions(base).map((region) => [region.name, region]));
  for (const { name, start, end, facts } of readRegions(target)) {
    const old = known.get(name);
    if (!old) writer.insert(start, end);
    else if (isAsset(name) && facts === old.facts && end - start === old.end - old.start)
      writer.copy(old.start, old.end);
    else writeDifference(writer, base, [old.start, old.end], target, [start, end]);
  }
  return writer.finish();
}
