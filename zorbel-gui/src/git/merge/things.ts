import { isRenamed } from "./names.ts";
import { holder, isSame, latest, type Mark, mapVersions, mergeOrder, pairUp, type Versions } from "./versions.ts";

interface Rules<Thing extends object> {
  /** What somebody has worked on. Things that differ in nothing else count as unchanged. */
  workOf: (thing: Thing) => unknown;
  /** Both sides changed it, or one changed it and the other deleted it. */
  onConflict: (thing: Thing) => void;
  /** The version of both that holds, and what else there is of the other side's. */
  join: (ours: Thing, theirs: Thing) => readonly Thing[];
}

/** Whether a thing that one side deleted stays, because the other side has worked on it. */
export function outlives<Thing extends object>(
  { base, ours, theirs }: Versions<Thing>,
  { workOf, onConflict }: Pick<Rules<Thing>, "workOf" | "onConflict">,
): boolean {
  const left = ours ?? theirs;
  if (!left || !base) return Boolean(left);
  if (isSame(workOf(left), workOf(base)) && !isRenamed(left)) return false;
  onConflict(left);
  return true;
}

function mergeThing<Thing extends object>(versions: Versions<Thing>, rules: Rules<Thing>): readonly Thing[] {
  const { ours, theirs } = versions;
  if (!ours || !theirs) return outlives(versions, rules) ? [(ours ?? theirs)!] : [];
  const side = holder(mapVersions(versions, rules.workOf));
  if (side) return [versions[side]!];
  rules.onConflict(ours);
  return rules.join(ours, theirs);
}

/** Merges a list of things that are whole by themselves. */
export function mergeThings<Thing extends object>(
  lists: Versions<readonly Thing[]>,
  mark: Mark<Thing>,
  rules: Rules<Thing>,
): { things: Thing[]; isTorn: boolean } {
  const pairs = pairUp(lists, [mark], [mark]);
  const merged = new Map(pairs.map((versions) => [versions, mergeThing(versions, rules)]));
  const { order, isTorn } = mergeOrder(pairs, lists, (versions) => merged.get(versions)!.length > 0);
  return { things: order.flatMap((versions) => merged.get(versions)!), isTorn };
}

/** Merges a list of things that projects change by themselves: what one side deleted goes, and ours holds in doubt. */
export function mergeState<Thing>(
  lists: Versions<readonly Thing[]>,
  mark: Mark<Thing>,
  join: (versions: Versions<Thing>) => Thing = (versions) => latest(versions)!,
): Thing[] {
  const pairs = pairUp(lists, [mark], [mark]);
  const { order } = mergeOrder(pairs, lists, ({ base, ours, theirs }) => !base || Boolean(ours && theirs));
  return order.map((versions) =>
    versions.ours && versions.theirs ? join(versions) : (versions.ours ?? versions.theirs)!,
  );
}
