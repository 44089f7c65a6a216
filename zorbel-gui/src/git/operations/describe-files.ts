import { checkSumOf } from "#runtime/serialise/pack.ts";
import { makeArchiveDelta, readRegions } from "../objects/archive-delta.ts";
import { DeltaWriter, makeDelta } from "../objects/delta.ts";
import { hashBlob, type NewObject } from "../objects/object-store.ts";
import type { StoredFiles } from "../objects/trees.ts";
import type { ProjectFiles } from "../project-files/project-files.ts";
import { SNAPSHOT } from "./history.ts";

/** Changes to smaller files are not worth being told as such. */
const LEAST_COMPARED = 512;

/** Where the content of each file of an archive ends, by check sum and size. */
function readContents(archive: Uint8Array): Map<string, number> {
  return new Map(readRegions(archive).map(({ facts, end }) => [facts, end]));
}

/** Tells a costume or sound as the part of the snapshot that ends here. */
const partEndingAt = (end: number) => (snapshot: Uint8Array, content: Uint8Array) => {
  const start = end - content.length;
  const writer = new DeltaWriter(snapshot.length, content);
  // Two files may have the same check sum.
  if (content.every((byte, i) => byte === snapshot[start + i])) writer.copy(start, end);
  else writer.insert(0, content.length);
  return writer.finish();
};

/**
 * The objects of a version's files, the snapshot first. It is told as what changed since the version before, and costumes
 * and sounds as parts of it, so that a version takes about as much room as what is new in it.
 */
export async function describeFiles(contents: ProjectFiles, before: StoredFiles): Promise<Map<string, NewObject>> {
  const snapshot = contents.get(SNAPSHOT);
  const snapshotOid = snapshot && (await hashBlob(snapshot));
  const places = snapshot ? readContents(snapshot) : new Map<string, number>();
  const describe = async (path: string, content: Uint8Array): Promise<NewObject> => {
    const object = { oid: await hashBlob(content), type: "blob" as const, content };
    const older = before.get(path)?.oid;
    if (path === SNAPSHOT) return { ...object, base: older ? { oid: older, makeDelta: makeArchiveDelta } : undefined };
    if (content.length < LEAST_COMPARED) return object;
    const end = places.get([checkSumOf(content) >>> 0, content.length, content.length].join());
    if (snapshotOid && end) return { ...object, base: { oid: snapshotOid, makeDelta: partEndingAt(end) } };
    return { ...object, base: older ? { oid: older, makeDelta } : undefined };
  };
  const paths = [...contents.keys()].sort((a, b) => Number(b === SNAPSHOT) - Number(a === SNAPSHOT));
  return new Map(
    await Promise.all(paths.map(async (path) => [path, await describe(path, contents.get(path)!)] as const)),
  );
}
