import { toText } from "./bytes.ts";
import { DeltaWriter, writeDifference } from "./delta.ts";

/** A file with its header, as it lies in an archive; what follows the last one has no name. */
interface Region {
  name: string;
  start: number;
  end: number;
  /** Check sum and sizes. */
  facts: string;
  /** Only of what is compared letter by letter. */
  text?: Uint8Array;
}

/** What has to be known of an archive to tell what changed since. */
export interface Outline {
  length: number;
  regions: Region[];
}

/** Costumes and sounds are named by their content. */
const isAsset = (name: string): boolean => /^[0-9a-f]{32}\./.test(name);

/** The parts of an archive whose sizes stand before its files, which is how this program writes them. */
export function readOutline(archive: Uint8Array): Outline {
  const view = new DataView(archive.buffer, archive.byteOffset, archive.length);
  const regions: Region[] = [];
  const add = (name: string, start: number, end: number, facts = "") => {
    regions.push({ name, start, end, facts, text: isAsset(name) ? undefined : archive.slice(start, end) });
  };
  let start = 0;
  while (start + 30 <= archive.length && view.getUint32(start, true) === 0x04034b50) {
    const hasSizes = (view.getUint16(start + 6, true) & 8) === 0;
    const nameEnd = start + 30 + view.getUint16(start + 26, true);
    const end = nameEnd + view.getUint16(start + 28, true) + view.getUint32(start + 18, true);
    if (!hasSizes || end > archive.length) break;
    const facts = [14, 18, 22].map((field) => view.getUint32(start + field, true)).join();
    add(toText(archive.subarray(start + 30, nameEnd)), start, end, facts);
    start = end;
  }
  add("", start, archive.length);
  return { length: archive.length, regions };
}

/**
 * What changed between two project archives. Costumes and sounds are recognised by name and check sum, so that only the
 * project's text is compared letter by letter.
 */
export function makeArchiveDelta(base: Outline, target: Uint8Array): Uint8Array<ArrayBuffer> {
  const writer = new DeltaWriter(base.length, target);
  const known = new Map(base.regions.map((region) => [region.name, region]));
  for (const { name, start, end, facts } of readOutline(target).regions) {
    const old = known.get(name);
    if (old?.text) writeDifference(writer, old.text, old.start, target, [start, end]);
    else if (old && facts === old.facts && end - start === old.end - old.start) writer.copy(old.start, old.end);
    else writer.insert(start, end);
  }
  return writer.finish();
}
