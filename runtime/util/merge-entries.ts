interface Versions<Thing> {
  /** As both sides last had it. */
  base: Thing;
  ours: Thing;
  theirs: Thing;
}

/** These entries of the older list have become others. Where both ends are the same, something came in between. */
interface Change {
  start: number;
  end: number;
  entries: readonly unknown[];
}

/** Longer lists are not searched for what stayed the same in the middle of what changed. */
const MOST_COMPARED = 4e6;

function changesBetween(old: readonly unknown[], now: readonly unknown[]): Change[] {
  let start = 0;
  let [oldEnd, end] = [old.length, now.length];
  while (start < oldEnd && start < end && old[start] === now[start]) start++;
  while (oldEnd > start && end > start && old[oldEnd - 1] === now[end - 1]) {
    oldEnd--;
    end--;
  }
  const [height, width] = [oldEnd - start, end - start];
  if (height === 0 && width === 0) return [];
  if (height * width > MOST_COMPARED) return [{ start, end: oldEnd, entries: now.slice(start, end) }];
  // How many entries the rests of both have in common, from each place on.
  const common = Array.from({ length: height + 1 }, () => new Uint32Array(width + 1));
  for (let i = height - 1; i >= 0; i--) {
    for (let j = width - 1; j >= 0; j--) {
      const isCommon = old[start + i] === now[start + j];
      common[i]![j] = isCommon ? common[i + 1]![j + 1]! + 1 : Math.max(common[i + 1]![j]!, common[i]![j + 1]!);
    }
  }
  const changes: Change[] = [];
  for (let i = 0, j = 0; i < height || j < width; ) {
    const [fromOld, from] = [i, j];
    const isCommon = () => i < height && j < width && old[start + i] === now[start + j];
    while ((i < height || j < width) && !isCommon()) {
      if (j === width || (i < height && common[i + 1]![j]! >= common[i]![j + 1]!)) i++;
      else j++;
    }
    if (i > fromOld || j > from)
      changes.push({ start: start + fromOld, end: start + i, entries: now.slice(start + from, start + j) });
    while (isCommon()) {
      i++;
      j++;
    }
  }
  return changes;
}

/** What a range of the older list has become. */
function applyChanges(old: readonly unknown[], start: number, end: number, changes: readonly Change[]): unknown[] {
  let at = start;
  const parts = changes.map((change) => {
    const unchanged = old.slice(at, change.start);
    at = change.end;
    return [unchanged, change.entries];
  });
  return [...parts.flat(2), ...old.slice(at, end)];
}

const isAddition = ({ start, end }: Pick<Change, "start" | "end">): boolean => start === end;

/**
 * Joins lists entry by entry. What both sides have added at one place is there from both, ours first. `isTorn`: both changed
 * the same entries, each in its own way; then both versions of these are there. `settle` is for people who see at once what
 * comes of it: it tells what stands there then, and equal additions are two.
 */
export function mergeEntries<Entry>(
  versions: Versions<readonly Entry[]>,
  settle?: (part: Versions<readonly Entry[]>) => readonly Entry[],
): {
  entries: Entry[];
  isTorn: boolean;
} {
  const { base, ours, theirs } = versions;
  const changes = [
    ...changesBetween(base, ours).map((change) => ({ ...change, isOurs: true })),
    ...changesBetween(base, theirs).map((change) => ({ ...change, isOurs: false })),
  ].sort((a, b) => a.start - b.start || a.end - b.end);
  const merged: (readonly unknown[])[] = [];
  let isTorn = false;
  let at = 0;
  while (changes.length > 0) {
    const group = [changes.shift()!];
    const { start } = group[0]!;
    let { end } = group[0]!;
    const touches = (next: Change) => next.start < end || (isAddition({ start, end }) && next.end === end);
    while (changes[0] && touches(changes[0])) {
      end = Math.max(end, changes[0].end);
      group.push(changes.shift()!);
    }
    const [mine, others] = [true, false].map((isOurs) => group.filter((change) => change.isOurs === isOurs));
    merged.push(base.slice(at, start));
    at = end;
    const [ourPart, theirPart] = [mine!, others!].map((each) => applyChanges(base, start, end, each));
    const isEqual = ourPart!.length === theirPart!.length && ourPart!.every((entry, i) => entry === theirPart![i]);
    const areAdditions = group.every(isAddition);
    const isConflict = mine!.length > 0 && others!.length > 0 && !isEqual && !areAdditions;
    isTorn ||= isConflict;
    if (isConflict && settle) {
      const [ours, theirs] = [ourPart, theirPart] as Entry[][];
      merged.push(settle({ base: base.slice(start, end), ours: ours!, theirs: theirs! }));
      continue;
    }
    const isOnce = isEqual && !(settle && areAdditions);
    if (mine!.length > 0) merged.push(ourPart!);
    if (others!.length > 0 && !(mine!.length > 0 && isOnce)) merged.push(theirPart!);
  }
  return { entries: [...merged, base.slice(at)].flat() as Entry[], isTorn };
}

/** After each line, after each word, and between letters. */
const splits = [/(?<=\n)/, /(?<=\s)/, /(?:)/u];

/**
 * Joins what two people have made of one text at the same moment. Only what both have changed is looked at in smaller parts:
 * equal letters are everywhere.
 */
export function mergeTexts({ base, ours, theirs }: Versions<string>, level = 0): string {
  const split = splits[level];
  if (!split || ours === base || ours === theirs) return theirs;
  if (theirs === base) return ours;
  const versions = { base: base.split(split), ours: ours.split(split), theirs: theirs.split(split) };
  const { entries } = mergeEntries(versions, (part) => [
    mergeTexts({ base: part.base.join(""), ours: part.ours.join(""), theirs: part.theirs.join("") }, level + 1),
  ]);
  return entries.join("");
}
