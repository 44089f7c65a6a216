/*
 * Merges the versions of one sprite, or of the stage, and decides whether a sprite that one side
 * deleted stays. Names and ids must be agreed on beforehand, since assets are paired by name and
 * variables by id. A member-by-member merge gives the first result, in which scripts, comments,
 * variables, lists and assets are then replaced by finer merges. Scripts come before comments,
 * which need the merged blocks.
 */
import type { StoredCostume, StoredSound, StoredTarget } from "#runtime/serialise/stored.ts";
import { mergeEntries } from "#runtime/util/merge-entries.ts";
import { uniqueName } from "#runtime/util/unique-name.ts";
import { mergeComments } from "./comments.ts";
import type { Conflict, Report } from "./conflicts.ts";
import { isRenamed } from "./names.ts";
import { nameOfTarget, type TargetVersion } from "./project-version.ts";
import { mergeScripts, workOfScripts } from "./scripts.ts";
import { mergeState, mergeThings, outlives } from "./things.ts";
import { listVariables, type OwnVariable, storeVariables } from "./variables.ts";
import { holder, latest, mapVersions, mergeMembers, mergeOrder, pairUp, type Versions } from "./versions.ts";

type Asset = StoredCostume | StoredSound;

/** All but how it stands on the stage and what its variables hold: running the project changes these. */
function workOf(target: TargetVersion) {
  const { costumes, sounds, comments = {} } = target.stored;
  // Renamed assets bear the agreed name in all versions by now, so comparing them alone would miss
  // that work. The flag beside each one keeps it visible.
  return {
    scripts: workOfScripts(target.blocks),
    assets: [...costumes, ...sounds].map((asset) => [asset, isRenamed(asset)]),
    comments: Object.values(comments).map(({ text }) => text),
    lists: listVariables(target, "lists"),
    variables: listVariables(target, "variables").map(({ name }) => name),
  };
}

/** Whether a sprite that one side deleted stays. */
export const targetStays = (versions: Versions<TargetVersion>, report: Report): boolean =>
  outlives(mapVersions(versions, ({ stored }) => stored) as Versions<object>, {
    // `outlives` gets the stored records because `isRenamed` knows sprites by these very objects.
    // Their blocks are needed too, so the target is looked up by identity, and a copied record
    // would not be found.
    workOf: (stored) => workOf(Object.values(versions).find((target) => target.stored === stored)!),
    onConflict: (stored) => report({ kind: "sprite", sprite: (stored as StoredTarget).name, name: "" }),
  });

/** A sprite, or the stage, that both sides have. `secondNote` marks the other side's version of a script. */
export function mergeTarget(versions: Versions<TargetVersion>, report: Report, secondNote: string): TargetVersion {
  const ours = versions.ours!;
  const sprite = nameOfTarget(ours);
  const tell = (kind: Conflict["kind"]) => (name: string) => report({ kind, sprite, name });
  // Only the outer object is new. Its members still belong to the versions that they were taken
  // from.
  const stored = mergeMembers(mapVersions(versions, (target) => target.stored));
  const { blocks, seconds } = mergeScripts(
    mapVersions(versions, (target) => target.blocks),
    (script) => report({ kind: "script", sprite, ...script }),
  );
  stored.comments = mergeComments(versions, blocks, tell("comment"));
  // Has to follow `mergeComments`, whose result replaces the whole record. A script placed at x 50
  // has its second version at 450, and the note lies at 650. Note and block refer to each other by
  // the same key.
  for (const [i, id] of seconds.entries()) {
    const { x = 0, y = 0 } = blocks.getBlock(id)!;
    const box = { x: x + 200, y, width: 200, height: 100, minimized: false };
    stored.comments[`${id} ${i}`] = { blockId: id, ...box, text: secondNote };
    blocks.update(id, { comment: `${id} ${i}` });
  }
  // Nothing is reported here: with 1 in the base, 5 in ours and 7 in theirs, 5 stays.
  for (const kind of ["variables", "broadcasts"] as const) {
    const lists = mapVersions(versions, (target) => listVariables(target, kind));
    storeVariables(
      stored,
      kind,
      mergeState(lists, ({ id }) => id),
    );
  }
  storeVariables(stored, "lists", mergeLists(versions, tell("list")));
  const costumes = mergeAssets(versions, "costumes", report) as StoredCostume[];
  // Each side may have deleted what the other one has left, and every sprite wears something.
  stored.costumes = costumes.length > 0 ? costumes : ours.stored.costumes;
  stored.sounds = mergeAssets(versions, "sounds", report) as StoredSound[];
  // Compared by name, because positions shift when lists are merged. If all wear `b` and theirs
  // put `c` before `a` and `b`, ours has it at 1, but the merged list has it at 2.
  const worn = mapVersions(versions, ({ stored }) => stored.costumes[stored.currentCostume ?? 0]?.name);
  // The other side may have deleted it.
  const places = [latest(worn), worn.ours, worn.theirs].map((name) =>
    stored.costumes.findIndex((costume) => costume.name === name),
  );
  stored.currentCostume = places.find((place) => place >= 0) ?? 0;
  return { stored, blocks };
}

function mergeAssets(versions: Versions<TargetVersion>, kind: "costumes" | "sounds", report: Report): Asset[] {
  const lists = mapVersions(versions, ({ stored }) => stored[kind] as Asset[]);
  const sprite = nameOfTarget(versions.ours!);
  const what = kind === "sounds" ? "sound" : sprite === null ? "backdrop" : "costume";
  // Holds the names of all versions and grows with each one given out below, so that no two second
  // versions get the same name.
  const taken = new Set(Object.values(lists).flatMap((list) => list.map(({ name }: Asset) => name)));
  const { things, isTorn } = mergeThings(lists, ({ name }) => name, {
    workOf: (asset) => asset,
    onConflict: ({ name }) => report({ kind: what, sprite, name }),
    join(ours, theirs) {
      const name = uniqueName(theirs.name, taken);
      taken.add(name);
      return [ours, { ...theirs, name }];
    },
  });
  if (isTorn) report({ kind: `${what}s`, sprite, name: "" });
  return things;
}

function mergeLists(versions: Versions<TargetVersion>, onConflict: (name: string) => void): OwnVariable[] {
  const lists = mapVersions(versions, (target) => listVariables(target, "lists"));
  const report = ({ name }: OwnVariable) => onConflict(name);
  // `outlives` reports as it decides. `mergeOrder` asks just once about a list that one side
  // lacks, so no conflict is told twice.
  const stays = (each: Versions<OwnVariable>) =>
    Boolean(each.ours && each.theirs) || outlives(each, { workOf: entriesOf, onConflict: report });
  const pairs = pairUp(lists, [({ id }) => id], [({ id }) => id]);
  return mergeOrder(pairs, lists, stays).order.map((each) => {
    const { base, ours, theirs } = each;
    if (!ours || !theirs) return (ours ?? theirs)!;
    const side = holder(mapVersions(each, entriesOf));
    // Entries are merged one by one only if both sides changed them differently. Otherwise one
    // side's list is taken whole.
    if (side) return each[side]!;
    const merged = mergeEntries({
      base: base ? entriesOf(base) : [],
      ours: entriesOf(ours),
      theirs: entriesOf(theirs),
    });
    if (merged.isTorn) report(ours);
    return { ...ours, record: [ours.name, merged.entries] };
  });
}

function entriesOf({ record }: OwnVariable): readonly unknown[] {
  const entries = Array.isArray(record) ? record[1] : [];
  return Array.isArray(entries) ? entries : [];
}
