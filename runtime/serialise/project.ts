import { APP_NAME, addresses } from "#distribution/product.ts";
import { isSpriteReporter, monitorIdFor } from "../blocks/catalog.ts";
import type { MonitorFields } from "../engine/monitors.ts";
import type { AssetLike } from "../model/records.ts";
import type { Target } from "../model/target.ts";
import { AssetType } from "../storage/asset.ts";
import { vmLog } from "../util/logger.ts";
import { pause } from "../util/steps.ts";
import { uniqueName } from "../util/unique-name.ts";
import type { Archive } from "./archive.ts";
import { assetsOf, isFontData, splitFileName } from "./assets.ts";
import { storedFile } from "./costumes.ts";
import { type DamagedPart, findDamage } from "./damage.ts";
import {
  extensionsOf,
  loadExtensions,
  type ProjectExtensions,
  setExtensions,
  writeExtensions,
  writeExtensionURLs,
} from "./extensions.ts";
import type { ProjectRuntime } from "./host.ts";
import { keepMembers, keptMembers } from "./kept.ts";
import { openFile } from "./open.ts";
import { type PackedFiles, packArchive, packFiles } from "./pack.ts";
import { SoundsReady } from "./sounds.ts";
import type { More, StoredFont, StoredMonitor, StoredProject, StoredTarget } from "./stored.ts";
import { checkPictures, discardTarget, isStorable, readTarget, type TargetSource, writeTarget } from "./targets.ts";

/** Names the program in the files that it writes. */
export const platform = { name: APP_NAME, ...(addresses.website && { url: `${addresses.website}/` }) };

/** A project that is ready to take the place of the open one. */
export interface LoadedProject {
  /** The stage first, the others as the sprite pane shows them. */
  targets: Target[];
  extensions: ProjectExtensions;
  /** Sprites from back to front. */
  layers: Target[];
  monitors: StoredMonitor[];
  fonts: { name: string; fallback: string; asset: AssetLike | null }[];
  extensionStorage: Record<string, unknown>;
  stored: StoredProject;
  damage: DamagedPart[];
}

export interface LoadedSprites {
  targets: Target[];
  extensions: ProjectExtensions;
  damage: DamagedPart[];
}

const projectMembers = new Set(
  "targets monitors extensions extensionURLs extensionStorage customFonts meta".split(" "),
);

// Reading

/**
 * Does all of a load that can fail or take time, while the open project stays as it is. `data` is an archive,
 * JSON as text or bytes, or the parsed object.
 */
export async function readProject(data: unknown, runtime: ProjectRuntime): Promise<LoadedProject> {
  const { json, archive, version } = await openFile(data, "project");
  const stored = json as StoredProject;
  runtime.renderer?.expectPicture(countShownCostumes(stored.targets));
  await pause();
  await confirmPlatform(stored, runtime);
  const extensions = extensionsOf(stored.targets, stored);
  await loadExtensions(extensions, runtime, true);
  const targets = await readTargets(stored.targets, archive, version, runtime);
  const places = new Map(targets.map((target, i) => [target, Number(stored.targets[i]!.layerOrder ?? i)]));
  const layers = targets.filter((target) => !target.isStage).sort((a, b) => places.get(a)! - places.get(b)!);
  const fonts = await readFonts(stored.customFonts ?? [], archive, runtime);
  return {
    targets,
    extensions,
    layers,
    monitors: stored.monitors ?? [],
    fonts,
    extensionStorage: structuredClone(stored.extensionStorage ?? {}),
    stored,
    damage: findDamage(archive, stored.targets, stored.customFonts),
  };
}

/** Sprites that look alike share a picture. */
const countShownCostumes = (targets: readonly StoredTarget[]): number =>
  new Set(
    targets
      .filter(({ isStage, visible }) => isStage || visible !== false)
      .map(({ costumes, currentCostume = 0 }) => costumes[currentCostume]?.assetId),
  ).size;

/** A sprite file, or the record of a sprite; its extensions are loaded too. */
export async function readSprite(data: unknown, runtime: ProjectRuntime): Promise<LoadedSprites> {
  const { json, archive, version } = await openFile(data, "sprite");
  const { id: _id, ...record } = json as StoredTarget;
  // A project has its own stage already.
  const stored = { ...record, isStage: false };
  readOldPlace(stored);
  const extensions = extensionsOf([stored as StoredTarget], stored);
  await loadExtensions(extensions, runtime);
  // A sprite may be added twice, so it gets an id of its own.
  const targets = await readTargets([stored as StoredTarget], archive, version, runtime);
  return { targets, extensions, damage: findDamage(archive, [stored as StoredTarget]) };
}

/**
 * A sprite that another window with the same project has made. It keeps its id, and waits for no extension, since those
 * come by themselves.
 */
export async function readTwin(data: unknown, runtime: ProjectRuntime): Promise<LoadedSprites> {
  const stored = (await openFile(data, "sprite")).json as StoredTarget;
  const extensions = extensionsOf([stored], {});
  for (const id of extensions.ids) if (!runtime.extensionManager.isExtensionLoaded(id)) extensions.missing.add(id);
  return { targets: await readTargets([stored], null, 3, runtime), extensions, damage: [] };
}

/** Sprites of older libraries have the place in members that end in X and Y. */
function readOldPlace(sprite: More): void {
  for (const axis of ["x", "y"]) {
    const old = Object.keys(sprite).find((name) => /^[a-z]+[XY]$/.test(name) && name.endsWith(axis.toUpperCase()));
    if (old === undefined) continue;
    sprite[axis] ??= sprite[old];
    delete sprite[old];
  }
}

/** Asks about projects of another program; goes on at once when nobody listens. */
async function confirmPlatform({ meta }: StoredProject, runtime: ProjectRuntime): Promise<void> {
  const origin = meta?.platform as { name?: unknown } | undefined;
  if (typeof origin?.name !== "string" || origin.name === platform.name) return;
  await new Promise<void>((resolve) => {
    if (!runtime.emit("PLATFORM_MISMATCH", origin, resolve)) resolve();
  });
}

/** Whole numbers, which other programs may give, would come first and sorted wherever targets are kept by their ids. */
function textId({ id }: StoredTarget): string | undefined {
  if (!id) return undefined;
  return /^\d+$/.test(id) ? `#${id}` : String(id);
}

/** In a damaged file two targets may have one id, and two sprites one name, by which blocks and monitors know them. */
function tellApart(targets: readonly StoredTarget[]): StoredTarget[] {
  const ids = new Set<string>();
  const names = new Set<string>();
  return targets.map((target) => {
    const ownId = textId(target);
    const id = ownId && !ids.has(ownId) ? ownId : undefined;
    const name = target.isStage ? target.name : uniqueName(target.name, names);
    if (id) ids.add(id);
    if (!target.isStage) names.add(name);
    return { ...target, id, name };
  });
}

async function readTargets(
  stored: readonly StoredTarget[],
  archive: Archive | null,
  version: number,
  runtime: ProjectRuntime,
): Promise<Target[]> {
  const tellProgress = () => runtime.emit("ASSET_PROGRESS", runtime.finishedAssetRequests, runtime.totalAssetRequests);
  const source: TargetSource = {
    runtime,
    findAsset: assetsOf(archive, runtime),
    version,
    soundsReady: new SoundsReady(),
    onAsset() {
      runtime.finishedAssetRequests++;
      tellProgress();
    },
  };
  await checkPictures(stored, source);
  // All at once, or progress would go back with each target that begins.
  for (const { costumes, sounds } of stored) runtime.totalAssetRequests += costumes.length + sounds.length;
  tellProgress();
  const results = await Promise.allSettled(tellApart(stored).map((target) => readTarget(target, source)));
  const failed = results.find((result) => result.status === "rejected");
  const targets = results.flatMap((result) => (result.status === "fulfilled" ? [result.value] : []));
  if (!failed) return targets;
  for (const target of targets) discardTarget(target);
  throw failed.reason;
}

async function readFonts(stored: readonly StoredFont[], archive: Archive | null, runtime: ProjectRuntime) {
  const findAsset = assetsOf(archive, runtime);
  const fonts: LoadedProject["fonts"] = [];
  for (const { system, family, fallback, md5ext } of stored) {
    const font = { name: String(family), fallback: String(fallback ?? ""), asset: null as AssetLike | null };
    if (!system && typeof md5ext === "string") {
      const { id, format } = splitFileName(md5ext);
      font.asset =
        (await findAsset(AssetType.Font, md5ext)) ??
        (await runtime.storage?.load(AssetType.Font, id, format).catch(() => null)) ??
        null;
      if (!font.asset || !isFontData(font.asset)) {
        vmLog.warn("a font of the project cannot be read", family);
        continue;
      }
    }
    fonts.push(font);
  }
  return fonts;
}

/** Gives the runtime what belongs to the whole project, once its targets are in. Cannot fail. */
export function installProject(project: LoadedProject, runtime: ProjectRuntime): void {
  for (const target of project.layers) target.goToFront();
  for (const monitor of project.monitors) installMonitor(monitor, runtime);
  runtime.fontManager.replaceFonts(project.fonts);
  runtime.extensionStorage = project.extensionStorage;
  keepMembers(runtime, project.stored, projectMembers);
  setExtensions(runtime, project.extensions);
}

/** Variables of the stage and of sprites are found by id, else by name. */
export function installMonitor(monitor: StoredMonitor, runtime: ProjectRuntime): void {
  const { opcode, params = {}, spriteName = null } = monitor;
  const originals = runtime.targets.filter((target) => target.isOriginal);
  const target = originals.find((each) => !each.isStage && each.getName() === spriteName);
  if (spriteName !== null && !target) return;
  let id = monitor.id;
  if (opcode === "data_variable" || opcode === "data_listcontents") {
    const owner = target ?? runtime.getTargetForStage();
    const name = String(params.VARIABLE ?? params.LIST ?? "");
    const type = opcode === "data_variable" ? "" : "list";
    id = (owner?.variables[id] ?? owner?.lookupVariableByNameAndType(name, type))?.id ?? id;
  } else if (isSpriteReporter(opcode) || !id) {
    id = monitorIdFor(opcode, (target ?? runtime.getTargetForStage())?.id ?? null, params);
  }
  const mode = monitor.mode as MonitorFields["mode"];
  runtime.requestAddMonitor({ ...monitor, mode, params, spriteName, id, targetId: target?.id ?? null });
}

// Writing

const originalsOf = (runtime: ProjectRuntime): Target[] => runtime.targets.filter((target) => target.isOriginal);

function writeMonitor(monitor: Readonly<MonitorFields>, runtime: ProjectRuntime): StoredMonitor {
  const { id, opcode, params, mode, visible, width, height, x, y } = monitor;
  const target = runtime.targets.find(({ id }) => id === monitor.targetId);
  // In a room, it may have been made before its sprite had arrived.
  const spriteName = target && !target.isStage ? target.getName() : monitor.spriteName;
  const isList = opcode === "data_listcontents";
  const stored: StoredMonitor = {
    id: id ?? "",
    mode,
    opcode: opcode ?? "",
    params: params ?? {},
    spriteName: spriteName ?? null,
    // The value follows its block at once after a load, so a running timer does not change the file.
    value: isList ? [] : 0,
    width,
    height,
  };
  // One that was never placed gets its place when it is first shown.
  if (typeof x === "number" && typeof y === "number") Object.assign(stored, { x, y });
  stored.visible = visible;
  if (!isList) {
    const { sliderMin, sliderMax, isDiscrete } = monitor;
    Object.assign(stored, { sliderMin, sliderMax, isDiscrete });
  }
  return stored;
}

/** The whole project without its assets, as `project.json` holds it. `keepsIds`: see `writeBlocks`. */
export function writeProject(runtime: ProjectRuntime, keepsIds = false): StoredProject {
  const originals = originalsOf(runtime);
  const layers = originals.filter((target) => !target.isStage).sort((a, b) => a.getLayerOrder() - b.getLayerOrder());
  const targets = originals.map((target) => writeTarget(target, layers.indexOf(target) + 1, keepsIds));
  const monitors = Array.from(runtime.getMonitorState().values(), (monitor) => writeMonitor(monitor, runtime));
  const project: StoredProject = { targets, monitors };
  Object.assign(project, writeExtensions(targets, monitors, runtime));
  const extensionStorage = Object.entries(runtime.extensionStorage).filter(([, value]) => isStorable(value));
  if (extensionStorage.length > 0) project.extensionStorage = Object.fromEntries(extensionStorage);
  const fonts = runtime.fontManager.getStoredFonts();
  if (fonts.length > 0) {
    project.customFonts = fonts.map(({ system, name, fallback, asset }) => ({
      system,
      family: name,
      fallback,
      ...(asset ? { md5ext: `${asset.assetId}.${asset.dataFormat}` } : {}),
    }));
  }
  project.meta = { semver: "3.0.0", vm: "1.0.0", agent: "", platform };
  return Object.assign(project, keptMembers(runtime));
}

const toBytes = (record: unknown): Uint8Array => new TextEncoder().encode(JSON.stringify(record));

/** The files of the targets' costumes and sounds. A stand-in for a missing asset is not written. */
function assetFiles(targets: readonly Target[]): Map<string, Uint8Array> {
  const files = new Map<string, Uint8Array>();
  for (const target of targets) {
    for (const record of [...target.getCostumes(), ...target.getSounds()]) {
      const file = storedFile(record);
      if (file) files.set(record.md5ext, file.data);
    }
  }
  return files;
}

/** `project.json` first, then one file per asset, named by its content. */
export function projectFiles(runtime: ProjectRuntime, keepsIds = false): [name: string, data: Uint8Array][] {
  const files = assetFiles(originalsOf(runtime));
  for (const { asset } of runtime.fontManager.getStoredFonts()) {
    if (asset) files.set(`${asset.assetId}.${asset.dataFormat}`, asset.data);
  }
  return [["project.json", toBytes(writeProject(runtime, keepsIds))], ...files];
}

/** The files as the project's archive holds them. */
export async function packProject(
  runtime: ProjectRuntime,
  { isPacking = true, keepsIds = false }: { isPacking?: boolean | "assets"; keepsIds?: boolean } = {},
): Promise<PackedFiles> {
  const [project, ...assets] = projectFiles(runtime, keepsIds);
  return [...(await packFiles([project!], isPacking === true)), ...(await packFiles(assets, isPacking !== false))];
}

export function saveSprite(target: Target, runtime: ProjectRuntime): Promise<Uint8Array<ArrayBuffer>[]> {
  const { id: _id, ...stored } = writeTarget(target);
  const record = { ...stored, ...writeExtensionURLs(stored as StoredTarget, runtime) };
  return packArchive([["sprite.json", toBytes(record)], ...assetFiles([target])]);
}
