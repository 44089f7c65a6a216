import type { MenuSource } from "#runtime/blocks/catalog.ts";
import type { Blocks } from "#runtime/model/blocks.ts";
import type { StoredCostume, StoredSound } from "#runtime/serialise/stored.ts";
import { pause } from "#runtime/util/steps.ts";
import { agreeOnNames, renameAll } from "./agree-on-names.ts";
import type { Report } from "./conflicts.ts";
import { agreeOnCustomBlocks } from "./custom-blocks.ts";
import { nameOfTarget, type ProjectVersion, type TargetVersion } from "./project-version.ts";
import { agreeOnVariables } from "./variables.ts";
import { type Mark, mapVersions, pairUp, type VersionName, type Versions, versionNames } from "./versions.ts";

type Asset = StoredCostume | StoredSound;
type Named = { name: string };

/** Things to which one side gave another name than they had. */
const renamed = new WeakSet<object>();
export const isRenamed = (thing: object): boolean => renamed.has(thing);

const blocksOf = ({ targets }: ProjectVersion): Blocks[] => targets.map(({ blocks }) => blocks);

/** Gives things their names in all versions, and lets menus in blocks follow. The result has the new names by the old ones. */
async function rename<Thing extends Named>(
  things: readonly Versions<Thing>[],
  onTwoNames: (ours: string, theirs: string) => void,
  source: MenuSource,
  usersIn: (side: VersionName) => readonly Blocks[],
): Promise<Record<VersionName, ReadonlyMap<string, string>>> {
  const names = agreeOnNames(things, ({ name }) => name, { onTwoNames });
  const changes = { base: new Map(), ours: new Map(), theirs: new Map() };
  for (const versions of things) {
    const former = versions.base?.name;
    mapVersions(versions, (thing, side) => {
      if (former !== undefined && thing.name !== former) renamed.add(thing);
      changes[side].set(thing.name, names.get(versions)!);
      thing.name = names.get(versions)!;
    });
  }
  for (const side of versionNames) {
    for (const blocks of usersIn(side)) {
      await pause();
      renameAll(changes[side], (old, now) => void blocks.renameInMenus(source, old, now));
    }
  }
  return changes;
}

/**
 * Brings all versions of a project to the same names and ids, and gives the stage and the sprites of all of them. From then on
 * sprites and variables are the same one when they have the same id, and costumes and sounds when they have the same name.
 */
export async function agreeOnAllNames(
  projects: Versions<ProjectVersion>,
  report: Report,
): Promise<Versions<TargetVersion>[]> {
  const idOf = ({ stored }: TargetVersion) => stored.isStage || (stored.id ?? stored.name);
  const lists = mapVersions(projects, ({ targets }) => targets);
  const targets = pairUp(lists, [idOf], [idOf, markOfTwins(projects)]);
  const onTwoNames = (sprite: string | null) => (name: string, other: string) =>
    report({ kind: "name", sprite, name, details: [other] });

  await agreeOnVariables(projects, targets, report);
  for (const versions of targets) {
    agreeOnCustomBlocks(versions);
    const sprite = nameOfTarget((versions.ours ?? versions.theirs ?? versions.base)!);
    const own = (side: VersionName) => (versions[side] ? [versions[side].blocks] : []);
    const all = (side: VersionName) => (projects[side] ? blocksOf(projects[side]) : []);
    for (const kind of ["costumes", "sounds"] as const) {
      const isBackdrop = sprite === null && kind === "costumes";
      const assets = pairAssets(mapVersions(versions, ({ stored }) => stored[kind] as Asset[]));
      await rename(assets, onTwoNames(sprite), isBackdrop ? "backdrops" : kind, isBackdrop ? all : own);
    }
  }
  const sprites = targets
    .map((versions) => mapVersions(versions, ({ stored }) => stored))
    .filter(({ base, ours, theirs }) => !(ours ?? theirs ?? base)!.isStage);
  const changes = await rename(
    sprites,
    (name, other) => onTwoNames(name)(name, other),
    "sprites",
    (side) => (projects[side] ? blocksOf(projects[side]) : []),
  );
  mapVersions(projects, ({ stored }, side) => {
    for (const monitor of stored.monitors ?? []) {
      monitor.spriteName = changes[side].get(monitor.spriteName ?? "") ?? monitor.spriteName;
    }
  });
  return targets;
}

/**
 * Every new project begins with the same sprite, and so do those made of one template, but each gives it an id of its own.
 * Where projects began apart, sprites of one name with a costume in common are the same one.
 */
function markOfTwins({ base, ours, theirs }: Versions<ProjectVersion>): Mark<TargetVersion> {
  const looksOf = (project?: ProjectVersion) =>
    (project?.targets ?? []).flatMap(({ stored: { name, costumes } }) =>
      costumes.map(({ assetId }) => [`${assetId} ${name}`, name] as const),
    );
  const others = new Map(looksOf(theirs));
  const twins = new Map(base ? [] : looksOf(ours).filter(([look]) => others.has(look)));
  const names = new Set(twins.values());
  return ({ stored: { name } }) => (names.has(name) ? name : undefined);
}

function pairAssets(lists: Versions<readonly Asset[]>): Versions<Asset>[] {
  const both = ({ assetId, name }: Asset) => `${assetId} ${name}`;
  return pairUp(lists, [both, ({ name }) => name, ({ assetId }) => assetId], [both]);
}
