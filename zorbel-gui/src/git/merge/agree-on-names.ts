import { uniqueName } from "#runtime/util/unique-name.ts";
import { holder, latest, mapVersions, type Versions, versionNames } from "./versions.ts";

interface Rules {
  /** Both sides gave a new one. */
  onTwoNames?: (ours: string, theirs: string) => void;
  freeName?: (name: string, taken: Iterable<string>) => string;
  /** Something else has the name, in whose place it cannot be. */
  isTaken?: (name: string, versions: Versions<unknown>) => boolean;
}

/**
 * The name that each thing has in the end. Two that come from different sides must not have the same one; a file in which two
 * had it already stays as it is.
 */
export function agreeOnNames<Thing>(
  things: readonly Versions<Thing>[],
  nameOf: (thing: Thing) => string,
  { onTwoNames, freeName = uniqueName, isTaken }: Rules = {},
): Map<Versions<Thing>, string> {
  const names = new Map<Versions<Thing>, string>();
  const users = new Map<string, Versions<Thing>[]>();
  // What may not stay leaves the name to the others.
  const doubt = ({ base, ours, theirs }: Versions<Thing>) => (ours && theirs ? 0 : base ? 2 : 1);
  for (const versions of [...things].sort((a, b) => doubt(a) - doubt(b))) {
    const own = mapVersions(versions, nameOf);
    const hasBoth = own.ours !== undefined && own.theirs !== undefined;
    if (hasBoth && holder(own) === null) onTwoNames?.(own.ours!, own.theirs!);
    const wanted = (hasBoth ? latest(own) : (own.ours ?? own.theirs ?? own.base))!;
    const isTogether = (other: Versions<Thing>) =>
      versionNames.some((side) => {
        const [one, two] = [versions[side], other[side]];
        return one !== undefined && two !== undefined && nameOf(one) === nameOf(two);
      });
    const isFree = !isTaken?.(wanted, versions) && (users.get(wanted) ?? []).every(isTogether);
    const name = isFree ? wanted : freeName(wanted, users.keys());
    users.set(name, [...(users.get(name) ?? []), versions]);
    names.set(versions, name);
  }
  return names;
}

/** Carries out renames one by one as if they came at once, so that two things can swap their names. */
export function renameAll(
  names: Iterable<readonly [old: string, now: string]>,
  rename: (old: string, now: string) => void,
): void {
  const changed = [...names].filter(([old, now]) => old !== now);
  const nobody = (i: number) => `\0${i}`;
  for (const [i, [old]] of changed.entries()) rename(old, nobody(i));
  for (const [i, [, now]] of changed.entries()) rename(nobody(i), now);
}
