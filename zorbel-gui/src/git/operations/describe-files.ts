import { checkSumOf } from "#runtime/serialise/pack.ts";
import { pause } from "#runtime/util/steps.ts";
import { makeArchiveDelta, type Outline, readOutline } from "../objects/archive-delta.ts";
import { DeltaWriter, makeDelta } from "../objects/delta.ts";
import { type Base, hashBlob, type NewObject } from "../objects/object-store.ts";
import type { StoredFiles } from "../objects/trees.ts";
import type { ProjectFiles } from "../project-files/project-files.ts";
import { SNAPSHOT } from "./history.ts";

/** Changes to smaller files are not worth being told as such. */
const LEAST_COMPARED = 512;

/** Of the last snapshot. The next one mostly follows on it, and it takes long to read a whole project again. */
let latest: { oid: string; outline: Outline } | null = null;

/** Whether the bytes stand at this place of the others. */
function standsAt(content: Uint8Array, place: number, whole: Uint8Array): boolean {
  for (let i = 0; i < content.length; i++) if (content[i] !== whole[place + i]) return false;
  return true;
}

/** Tells a costume or sound as the part of the snapshot that ends here. */
const partEndingAt = (end: number, snapshot: Uint8Array, content: Uint8Array) => async () => {
  const start = end - content.length;
  const writer = new DeltaWriter(snapshot.length, content);
  // Two files may have the same check sum.
  if (standsAt(content, start, snapshot)) writer.copy(start, end);
  else writer.insert(0, content.length);
  return writer.finish();
};

/**
 * The objects of a version's files by their paths, the snapshot first. It is told as what changed since the version
 * before, and costumes and sounds as parts of it, so that a version takes about as much room as what is new in it.
 */
export async function describeFiles(contents: ProjectFiles, before: StoredFiles): Promise<Map<string, NewObject>> {
  const snapshot = contents.get(SNAPSHOT);
  const outline = snapshot && readOutline(snapshot);
  const snapshotOid = snapshot && (await hashBlob(snapshot));
  const known = latest;
  if (outline) latest = { oid: snapshotOid!, outline };
  const places = new Map(outline?.regions.map(({ facts, end }) => [facts, end]));

  const describeSnapshot = (content: Uint8Array) => async (base: Base) => {
    const old = known?.oid === base.oid ? known.outline : readOutline(await base.read());
    return makeArchiveDelta(old, content);
  };
  const baseOf = (path: string, content: Uint8Array): NewObject["base"] => {
    const older = before.get(path)?.oid;
    if (path === SNAPSHOT) return older ? { oid: older, makeDelta: describeSnapshot(content) } : undefined;
    if (content.length < LEAST_COMPARED) return undefined;
    const end = places.get([checkSumOf(content), content.length, content.length].join());
    if (end) return { oid: snapshotOid!, makeDelta: partEndingAt(end, snapshot!, content) };
    return older ? { oid: older, makeDelta: async (base) => makeDelta(await base.read(), content) } : undefined;
  };
  const paths = [...contents.keys()].sort((a, b) => Number(b === SNAPSHOT) - Number(a === SNAPSHOT));
  const described = new Map<string, NewObject>();
  for (const path of paths) {
    const content = contents.get(path)!;
    described.set(path, { oid: await hashBlob(content), type: "blob", content, base: baseOf(path, content) });
    await pause();
  }
  return described;
}
