/*
 * Reads and writes the variables, lists and broadcasts of a target, and gives them the same ids
 * and names in all versions of a project. For each target the versions are paired, an id and a
 * name are chosen, and the old ones are noted before the records are written back. Only when all
 * targets are done do blocks and monitors follow, as a sprite's blocks may use what the stage has.
 */
import type { StoredMonitor, StoredTarget } from "#runtime/serialise/stored.ts";
import { pause } from "#runtime/util/steps.ts";
import { uniqueName } from "#runtime/util/unique-name.ts";
import { agreeOnNames, renameAll } from "./agree-on-names.ts";
import type { Report } from "./conflicts.ts";
import { nameOfTarget, type ProjectVersion, type TargetVersion } from "./project-version.ts";
import { agreedId, mapVersions, pairUp, type Versions, versionNames } from "./versions.ts";

const kinds = ["variables", "lists", "broadcasts"] as const;
export type VariableKind = (typeof kinds)[number];

export interface OwnVariable {
  id: string;
  /**
   * Holds over the name inside `record`, which is brought up to date on writing.
   */
  name: string;
  /** As it stands in the file. */
  record: unknown;
}

/**
 * A record is either an array that begins with the name or the bare name. Each call makes new
 * objects, so changes to them reach the project only through `storeVariables`.
 */
export const listVariables = ({ stored }: TargetVersion, kind: VariableKind): OwnVariable[] =>
  Object.entries(stored[kind] ?? {}).map(([id, record]) => ({
    id,
    name: String(Array.isArray(record) ? record[0] : record),
    record,
  }));

export function storeVariables(stored: StoredTarget, kind: VariableKind, variables: readonly OwnVariable[]): void {
  // What follows the name is kept: `["score", 5]` renamed to `points` becomes `["points", 5]`.
  const written = variables.map(({ id, name, record }) => [
    id,
    Array.isArray(record) ? [name, ...record.slice(1)] : name,
  ]);
  stored[kind] = Object.fromEntries(written);
}

/** What became of the variables of a target in one version, by their old ids. */
type Changes = Map<string, { id: string; name: string; old: string; kind: VariableKind }>;

/**
 * Variables, lists and messages that both sides have made under one name are one from now on, and blocks and monitors follow
 * those that were renamed.
 */
export async function agreeOnVariables(
  projects: Versions<ProjectVersion>,
  targets: readonly Versions<TargetVersion>[],
  report: Report,
): Promise<void> {
  // Each version of a target has its own map, since the same variable may have had another id or
  // name there.
  const changes = new Map<TargetVersion, Changes>();
  /** What the stage has, by its names. No sprite has one of its own with such a name. */
  const shared: Record<VariableKind, Map<string, Versions<OwnVariable>>> = {
    variables: new Map(),
    lists: new Map(),
    broadcasts: new Map(),
  };
  for (const versions of targets) {
    mapVersions(versions, (target) => changes.set(target, new Map()));
    const sprite = nameOfTarget((versions.ours ?? versions.theirs ?? versions.base)!);
    for (const kind of kinds) {
      // Messages are found whatever case their names are in.
      const marks = [
        ({ id }: OwnVariable) => id,
        ({ name }: OwnVariable) => (kind === "broadcasts" ? name.toLowerCase() : name),
      ];
      const lists = mapVersions(versions, (target) => listVariables(target, kind));
      const variables = pairUp(lists, marks, marks);
      const names = agreeOnNames(variables, ({ name }) => name, {
        freeName: (name, taken) => uniqueName(name, [...shared[kind].keys(), ...taken]),
        // A name of the stage is free for a variable that has been beside the stage's one in some
        // version. If ours made `score` on the stage and theirs made it in a sprite, no version
        // has both, and it is taken.
        isTaken(name, own) {
          const other = shared[kind].get(name);
          return other !== undefined && !versionNames.some((side) => own[side] && other[side]);
        },
        onTwoNames: (name, other) => report({ kind: "name", sprite, name, details: [other] }),
      });
      for (const each of variables) {
        const id = agreedId(mapVersions(each, (variable) => variable.id));
        const name = names.get(each)!;
        const isDeleted = each.base && !(each.ours && each.theirs);
        // Set only for the stage, so just the targets that come after it keep clear of these
        // names.
        if (sprite === null && !isDeleted) shared[kind].set(name, each);
        mapVersions(each, (variable, side) => {
          // Must come before the assignment below, which overwrites the old id and name.
          changes.get(versions[side]!)!.set(variable.id, { id, name, old: variable.name, kind });
          Object.assign(variable, { id, name });
        });
      }
      // Writes the very objects changed above. The base is written too, so that later merges can
      // pair by id.
      mapVersions(versions, ({ stored }, side) => storeVariables(stored, kind, lists[side]!));
    }
  }
  for (const project of Object.values(projects)) await follow(project, changes);
}

async function follow({ stored, targets }: ProjectVersion, changes: ReadonlyMap<TargetVersion, Changes>) {
  const stage = targets.find((target) => target.stored.isStage)!;
  for (const target of targets) {
    await pause();
    const { blocks } = target;
    for (const { id, fields } of Object.values(blocks._blocks)) {
      for (const field of Object.values(fields)) {
        // The target's own variables go before those of the stage. Fields without an id are left
        // alone.
        const now = field.id && (changes.get(target)!.get(field.id) ?? changes.get(stage)!.get(field.id));
        if (now && (now.id !== field.id || now.name !== field.value)) {
          blocks.setField(id, { ...field, id: now.id, value: now.name });
        }
      }
    }
    const scalars = [...changes.get(target)!.values()].filter(({ kind }) => kind === "variables");
    renameAll(
      scalars.map(({ old, name }) => [old, name]),
      (old, name) => {
        // Blocks of any target may read this property, and they name its owner. Sprites therefore
        // must not have their new names yet; the same goes for finding the owners of monitors
        // below.
        for (const user of targets) user.blocks.renameProperty(nameOfTarget(target) ?? "_stage_", old, name);
      },
    );
  }
  for (const monitor of stored.monitors ?? []) {
    const owner = targets.find((target) => nameOfTarget(target) === (monitor.spriteName ?? null));
    const now = owner && changes.get(owner)!.get(monitor.id);
    if (!now || !isOfVariable(monitor)) continue;
    monitor.id = now.id;
    monitor.params = { ...monitor.params, [monitor.opcode === "data_variable" ? "VARIABLE" : "LIST"]: now.name };
  }
}

export const isOfVariable = ({ opcode }: StoredMonitor): boolean =>
  opcode === "data_variable" || opcode === "data_listcontents";
