import { openArchive } from "#runtime/serialise/archive.ts";
import { joinPieces, packArchive } from "#runtime/serialise/pack.ts";
import { toBytes, toText } from "../objects/bytes.ts";

type Json = Record<string, any>;

const isSame = (a: unknown, b: unknown): boolean => a === b || JSON.stringify(a) === JSON.stringify(b);

/** A list as a record, so that its entries are compared one by one. */
const byName = (list: Json[] = [], name = "name"): Json =>
  Object.fromEntries(list.map((entry) => [entry[name], entry]));

/** The blocks of each script by the id of its first one. */
function byScript(blocks: Json = {}): Json {
  const scripts: Json = {};
  for (const [id, block] of Object.entries(blocks)) {
    let top = id;
    // A damaged file may hold a circle of parents.
    for (let steps = 0; blocks[top]?.parent && steps < 1e5; steps++) top = blocks[top].parent;
    scripts[top] ??= {};
    scripts[top][id] = block;
  }
  return scripts;
}

/** Takes each part of a project from the side that changed it since `base`. */
class Merge {
  /** What both sides changed, each in its own way. */
  readonly conflicts = new Set<string>();

  /** `conflict` names what must not have changed on both sides; without it, ours holds. */
  value<T>(base: T, ours: T, theirs: T, conflict?: string): T {
    if (isSame(ours, theirs) || isSame(theirs, base)) return ours;
    if (isSame(ours, base)) return theirs;
    if (conflict !== undefined) this.conflicts.add(conflict);
    return ours;
  }

  /** Entry by entry; those that only the other side has come last. */
  record(base: Json = {}, ours: Json = {}, theirs: Json = {}, merge = this.value.bind(this) as Merger): Json {
    const merged: Json = {};
    for (const name of new Set([...Object.keys(ours), ...Object.keys(theirs)])) {
      const value = merge(base[name], ours[name], theirs[name], name);
      if (value !== undefined) merged[name] = value;
    }
    return merged;
  }

  /** Where a sprite stands, and what its variables hold, changes whenever the project runs: there ours holds. */
  target = (
    base: Json | undefined,
    ours: Json | undefined,
    theirs: Json | undefined,
    name: string,
  ): Json | undefined => {
    if (!ours || !theirs) return this.value(base, ours, theirs, name);
    const named = (part: string) => (a: unknown, b: unknown, c: unknown, entry: string) =>
      this.value(a, b, c, `${name}: ${part || entry}`);
    const ourOwn: Merger = (a, b, c) => this.value(a, b, c);
    const merged = this.record(base, ours, theirs, ourOwn);
    for (const part of ["variables", "lists", "broadcasts", "comments"]) {
      merged[part] = this.record(base?.[part], ours[part], theirs[part], ourOwn);
    }
    const [old, mine, other] = [base?.blocks, ours.blocks, theirs.blocks].map(byScript);
    merged.blocks = Object.assign({}, ...Object.values(this.record(old, mine, other, named("a script"))));
    for (const part of ["costumes", "sounds"]) {
      const lists = [base?.[part], ours[part], theirs[part]].map((list) => byName(list));
      merged[part] = Object.values(this.record(lists[0], lists[1], lists[2], named("")));
    }
    return merged;
  };

  project(base: Json, ours: Json, theirs: Json): Json {
    const ourOwn: Merger = (a, b, c) => this.value(a, b, c);
    const merged = this.record(base, ours, theirs, ourOwn);
    const keyed = (project: Json) =>
      Object.fromEntries((project.targets ?? []).map(({ layerOrder: _, ...target }: Json) => [target.name, target]));
    const targets = Object.values(this.record(keyed(base), keyed(ours), keyed(theirs), this.target));
    const layers = new Map<string, number>(ours.targets.map(({ name, layerOrder }: Json) => [name, layerOrder]));
    merged.targets = targets.map((target) => ({ ...target, layerOrder: layers.get(target.name) ?? targets.length }));
    const monitors = [base, ours, theirs].map((project) => byName(project.monitors, "id"));
    merged.monitors = Object.values(this.record(monitors[0], monitors[1], monitors[2], ourOwn));
    merged.extensions = [...new Set([...(ours.extensions ?? []), ...(theirs.extensions ?? [])])];
    if (ours.extensionURLs || theirs.extensionURLs)
      merged.extensionURLs = { ...theirs.extensionURLs, ...ours.extensionURLs };
    return merged;
  }
}
type Merger = (base: any, ours: any, theirs: any, name: string) => any;

/**
 * Joins what two sides made of one project: a script, costume or sound comes from the side that changed it. Throws when
 * both changed the same one. `base` is null for projects that began apart.
 */
export async function mergeProjects(
  base: Uint8Array | null,
  ours: Uint8Array,
  theirs: Uint8Array,
): Promise<Uint8Array> {
  const archives = await Promise.all([base, ours, theirs].map((data) => data && openArchive(data)));
  const texts = await Promise.all(
    archives.map(async (archive) => (await archive?.read("project.json")) ?? toBytes("{}")),
  );
  const [old, mine, other] = texts.map((text) => JSON.parse(toText(text)) as Json) as [Json, Json, Json];
  const merge = new Merge();
  const project = merge.project(old, mine, other);
  if (merge.conflicts.size > 0) throw new Error(describeConflicts([...merge.conflicts]));

  const files = new Map([["project.json", toBytes(JSON.stringify(project))]]);
  for (const archive of [archives[1]!, archives[2]!]) {
    for (const name of archive.names)
      if (!files.has(name)) files.set(name, (await archive.read(name)) as Uint8Array<ArrayBuffer>);
  }
  return joinPieces(await packArchive(files, false));
}

const MOST_NAMED = 5;

export function describeConflicts(conflicts: readonly string[]): string {
  const more = conflicts.length - MOST_NAMED;
  const list = conflicts.slice(0, MOST_NAMED).join(", ") + (more > 0 ? ` and ${more} more` : "");
  return `Both sides changed the same part of the project (${list}). Nothing was changed here.`;
}
