/*
 * Turns two or three packed versions of a project into one packed result. Names are agreed on
 * first; then targets are merged pair by pair, put in order and given layers, and the rest of the
 * project is built around them. The pairs serve as keys throughout, so `merged`, the order and the
 * layers speak of the same targets. Variables and extensions that are still in use are put back
 * before the project is written out.
 */
import { writeBlocks } from "#runtime/serialise/blocks.ts";
import { extensionsOf } from "#runtime/serialise/extensions.ts";
import { joinPieces, packArchive } from "#runtime/serialise/pack.ts";
import type { StoredMonitor, StoredProject } from "#runtime/serialise/stored.ts";
import { pause } from "#runtime/util/steps.ts";
import { toBytes } from "../objects/bytes.ts";
import type { Report } from "./conflicts.ts";
import { layApart } from "./monitor-places.ts";
import { agreeOnAllNames } from "./names.ts";
import { nameOfTarget, type ProjectVersion, readVersion, type TargetVersion } from "./project-version.ts";
import { mergeTarget, targetStays } from "./targets.ts";
import { mergeState } from "./things.ts";
import { isOfVariable, listVariables, storeVariables } from "./variables.ts";
import { mapVersions, mergeMembers, mergeOrder, type Versions } from "./versions.ts";

/**
 * Joins what two sides made of one project, by the rules in the readme. `onConflict` hears what both sides changed, each in its
 * own way; the result has both versions of it. `base` is null for projects that began apart.
 */
export async function mergeProjects(
  data: { base: Uint8Array | null; ours: Uint8Array; theirs: Uint8Array },
  onConflict: Report,
  secondNote: string,
): Promise<Uint8Array> {
  const projects: Versions<ProjectVersion> = {
    ours: await readVersion(data.ours),
    theirs: await readVersion(data.theirs),
  };
  if (data.base) projects.base = await readVersion(data.base);
  const pairs = await agreeOnAllNames(projects, onConflict);
  const lists = mapVersions(projects, ({ targets }) => targets);
  // A pair without an entry here is left out of the result, in the order as well as in the layers.
  const merged = new Map<Versions<TargetVersion>, TargetVersion>();
  for (const versions of pairs) {
    await pause();
    const { ours, theirs } = versions;
    if (ours && theirs) merged.set(versions, mergeTarget(versions, onConflict, secondNote));
    else if (targetStays(versions, onConflict)) merged.set(versions, (ours ?? theirs)!);
  }
  const isIn = (versions: Versions<TargetVersion>) => merged.has(versions);
  const { order } = mergeOrder(pairs, lists, isIn);
  const targets = order.map((versions) => merged.get(versions)!);
  // Has to come before the monitors are merged, since those whose variable is missing are dropped
  // there.
  keepUsedVariables(order, targets);

  const fromBackToFront = mapVersions(lists, (all) =>
    all.toSorted((a, b) => (a.stored.layerOrder ?? 0) - (b.stored.layerOrder ?? 0)),
  );
  const layers = mergeOrder(pairs, fromBackToFront, isIn).order;
  // Numbers the layers afresh without gaps: targets from back to front get 0, 1, 2, whatever
  // numbers the sides had.
  for (const [i, versions] of layers.entries()) merged.get(versions)!.stored.layerOrder = i;

  const project = {
    ...mergeRest(projects),
    targets: targets.map(({ stored, blocks }) => ({ ...stored, blocks: writeBlocks(blocks._blocks) })),
    monitors: mergeMonitors(projects, targets),
  };
  // Needs the final targets and monitors to see what is used, and must be done before gatherFiles
  // writes the project as JSON.
  keepUsedExtensions(projects, project);
  return joinPieces(await packArchive(await gatherFiles(projects, project), false));
}

const variableKinds = ["variables", "lists", "broadcasts"] as const;

/** One side deleted a variable that the other one has come to use. */
function keepUsedVariables(order: readonly Versions<TargetVersion>[], targets: readonly TargetVersion[]): void {
  // `order` and `targets` run in step: the same index means the same target in both.
  const stage = targets.findIndex(({ stored }) => stored.isStage);
  for (const [i, { blocks }] of targets.entries()) {
    const fields = Object.values(blocks._blocks).flatMap((block) => Object.values(block.fields));
    const missing = new Set(fields.map(({ id }) => id));
    // A sprite can use its own variables and those of the stage. For the stage itself both indexes
    // are the same, and the set leaves one.
    const places = [...new Set([i, stage])];
    for (const at of places) for (const id of variableIds(targets[at]!)) missing.delete(id);
    for (const at of places) {
      const { base, ours, theirs } = order[at]!;
      for (const kind of variableKinds) {
        const kept = listVariables(targets[at]!, kind);
        for (const version of [ours, theirs, base]) {
          for (const variable of version ? listVariables(version, kind) : []) {
            // `delete` is true just once for an id, so the first version that has the variable
            // provides it, in the order ours, theirs, base, and it is not added twice. Ids found
            // in no version are passed over.
            if (missing.delete(variable.id)) kept.push(variable);
          }
        }
        storeVariables(targets[at]!.stored, kind, kept);
      }
    }
  }
}

const variableIds = (target: TargetVersion): string[] =>
  variableKinds.flatMap((kind) => listVariables(target, kind).map(({ id }) => id));

function mergeMonitors(projects: Versions<ProjectVersion>, targets: readonly TargetVersion[]): StoredMonitor[] {
  const lists = mapVersions(projects, ({ stored }) => stored.monitors ?? []);
  const markOf = (monitor: StoredMonitor) => {
    const { id, opcode, params, spriteName = null } = monitor;
    // Monitors of variables are known by the variable. Others need their opcode, sprite and
    // parameters together, as one opcode can be shown for several sprites or parameters.
    return isOfVariable(monitor) ? id : JSON.stringify([opcode, spriteName, params]);
  };
  const merged = mergeState(lists, markOf, mergeMembers).filter((monitor) => {
    const owner = targets.find((target) => nameOfTarget(target) === (monitor.spriteName ?? null));
    // A monitor goes when its sprite is gone or its variable is not there any more.
    return owner && (!isOfVariable(monitor) || variableIds(owner).includes(monitor.id));
  });
  // What both sides have is a new record by now.
  layApart(merged, lists);
  return merged;
}

function mergeRest(projects: Versions<ProjectVersion>): StoredProject {
  const versions = mapVersions(projects, ({ stored }) => stored);
  const merged = mergeMembers(versions);
  // mergeMembers takes a member as a whole. Lists and records whose entries come from different
  // sides are therefore merged again, entry by entry, and replace its choice.
  merged.extensions = mergeState(
    mapVersions(versions, ({ extensions = [] }) => extensions),
    (id) => id,
  );
  merged.customFonts = mergeState(
    mapVersions(versions, ({ customFonts = [] }) => customFonts),
    ({ family }) => family,
  );
  for (const name of ["extensionURLs", "extensionStorage"] as const) {
    merged[name] = mergeMembers(mapVersions(versions, (project) => project[name] ?? {})) as never;
  }
  return merged;
}

/** One side deleted an extension that the other one has come to use. */
function keepUsedExtensions({ base, ours, theirs }: Versions<ProjectVersion>, project: StoredProject): void {
  // Later ones win in Object.assign, so ours goes before theirs, and theirs before the base.
  const olderFirst = [base, theirs, ours].map((version) => version?.stored);
  const extensionURLs = Object.assign({}, ...olderFirst.map((stored) => stored?.extensionURLs));
  const extensionStorage = Object.assign({}, ...olderFirst.map((stored) => stored?.extensionStorage));
  const used = extensionsOf(project.targets, { monitors: project.monitors, extensionURLs }).ids;
  for (const id of used) {
    if (project.extensions!.includes(id)) continue;
    project.extensions!.push(id);
    // Keeps an address that the merge has already settled. hasOwn makes sure that an id such as
    // "constructor" does not pick up something inherited.
    if (Object.hasOwn(extensionURLs, id)) project.extensionURLs![id] ??= extensionURLs[id];
    if (Object.hasOwn(extensionStorage, id)) project.extensionStorage![id] ??= extensionStorage[id];
  }
}

/** Costumes, sounds and fonts are named by their content. */
async function gatherFiles({ ours, theirs }: Versions<ProjectVersion>, project: StoredProject) {
  // The merged project.json is entered first, so the ones in the two archives are skipped below
  // like any other name that is already there.
  const files = new Map([["project.json", toBytes(JSON.stringify(project))]]);
  for (const archive of [ours?.archive, theirs?.archive]) {
    for (const name of archive?.names ?? []) {
      if (!files.has(name)) files.set(name, (await archive!.read(name)) as Uint8Array<ArrayBuffer>);
    }
  }
  return files;
}
