/** One thing of a project: as it was when both sides last had the same, and as it is on each side. */
export interface Versions<Thing> {
  base?: Thing;
  ours?: Thing;
  theirs?: Thing;
}
export const versionNames = ["base", "ours", "theirs"] as const;
export type VersionName = (typeof versionNames)[number];

/** The order of members tells nothing: it depends on what was changed last. */
export function isSame(one: unknown, other: unknown): boolean {
  if (Object.is(one, other)) return true;
  if (typeof one !== "object" || typeof other !== "object" || !one || !other) return false;
  if (Array.isArray(one) !== Array.isArray(other)) return false;
  const names = Object.keys(one).filter((name) => one[name as never] !== undefined);
  const count = Object.keys(other).filter((name) => other[name as never] !== undefined).length;
  return (
    names.length === count &&
    names.every((name) => Object.hasOwn(other, name) && isSame(one[name as never], other[name as never]))
  );
}

/** The side whose version holds; null when both changed it, each in its own way. */
export function holder({ base, ours, theirs }: Versions<unknown>): "ours" | "theirs" | null {
  if (isSame(ours, theirs) || isSame(theirs, base)) return "ours";
  return isSame(ours, base) ? "theirs" : null;
}

/** For values that projects set by themselves, or that can only be one. */
export const latest = <Value>(versions: Versions<Value>): Value | undefined => versions[holder(versions) ?? "ours"];

/** A thing has one id in the end. */
export const agreedId = <Id>(ids: Versions<Id>): Id => (latest(ids) ?? ids.ours ?? ids.theirs ?? ids.base) as Id;

/** Member by member, for records of such values. */
export function mergeMembers<Thing extends object>(versions: Versions<Thing>): Thing {
  const names = new Set([...Object.keys(versions.ours ?? {}), ...Object.keys(versions.theirs ?? {})]);
  const members = [...names].map((name) => [name, latest(mapVersions(versions, (thing) => thing[name as never]))]);
  return Object.fromEntries(members.filter(([, value]) => value !== undefined)) as Thing;
}

export const mapVersions = <Thing, Result>(
  versions: Versions<Thing>,
  map: (thing: Thing, name: VersionName) => Result,
): Versions<Result> =>
  Object.fromEntries(
    versionNames.flatMap((name) => (versions[name] === undefined ? [] : [[name, map(versions[name], name)]])),
  );

/** Tells a thing from others in its list, if it can. */
export type Mark<Thing> = (thing: Thing) => unknown;

/**
 * Finds out which things of the three lists are the same one. The first mark that two have in common counts; `newMarks` are
 * for things that both sides have added.
 */
export function pairUp<Thing>(
  { base = [], ours = [], theirs = [] }: Versions<readonly Thing[]>,
  marks: readonly Mark<Thing>[],
  newMarks: readonly Mark<Thing>[],
): Versions<Thing>[] {
  const found: Versions<Thing>[] = base.map((thing) => ({ base: thing }));
  const add = (side: "ours" | "theirs", list: readonly Thing[], from: "base" | "ours", by: readonly Mark<Thing>[]) => {
    const left = new Set(list);
    for (const mark of by) {
      const waiting = new Map<unknown, Versions<Thing>[]>();
      for (const versions of found) {
        if (versions[from] === undefined || versions[side] !== undefined || (from === "ours" && versions.base))
          continue;
        const value = mark(versions[from]);
        const others = waiting.get(value);
        if (others) others.push(versions);
        else if (value !== undefined) waiting.set(value, [versions]);
      }
      for (const thing of left) {
        const value = mark(thing);
        const versions = value === undefined ? undefined : waiting.get(value)?.shift();
        if (!versions) continue;
        versions[side] = thing;
        left.delete(thing);
      }
    }
    return [...left];
  };
  found.push(...add("ours", ours, "base", marks).map((thing) => ({ ours: thing })));
  const added = add("theirs", theirs, "base", marks);
  found.push(...add("theirs", added, "ours", newMarks).map((thing) => ({ theirs: thing })));
  return found;
}

/**
 * The things that stay, in the order of the side that changed it. What only the other side has comes behind the one that it
 * follows there. `isTorn`: both sides brought them into another order.
 */
export function mergeOrder<Thing>(
  things: readonly Versions<Thing>[],
  lists: Versions<readonly Thing[]>,
  stays: (versions: Versions<Thing>) => boolean = () => true,
): { order: Versions<Thing>[]; isTorn: boolean } {
  const owners = new Map(things.flatMap((versions) => versionNames.map((name) => [versions[name], versions] as const)));
  const { base = [], ours = [], theirs = [] } = mapVersions(lists, (list) => list.map((thing) => owners.get(thing)!));
  const isShared = (versions: Versions<Thing>) => Boolean(versions.base && versions.ours && versions.theirs);
  const number = new Map(things.map((versions, i) => [versions, i]));
  const shared = mapVersions({ base, ours, theirs }, (list) => list.filter(isShared).map((each) => number.get(each)));
  const side = holder(shared);
  const [first, second] = side === "theirs" ? [theirs, ours] : [ours, theirs];
  const order = first.filter(stays);
  const others = new Set(second);
  const placed = new Set(order);
  let place = 0;
  for (const versions of second) {
    if (!placed.has(versions)) {
      if (!stays(versions)) continue;
      // Behind what the first side has added there.
      while (place < order.length && !others.has(order[place]!)) place++;
      order.splice(place, 0, versions);
      placed.add(versions);
    } else place = order.indexOf(versions);
    place++;
  }
  return { order, isTorn: side === null };
}
