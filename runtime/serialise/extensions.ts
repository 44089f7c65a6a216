import { builtinIds, projectOpcode } from "../blocks/catalog.ts";
import type { Asker } from "../extensions/security-manager.ts";
import { type BlockRecord, idMap } from "../model/records.ts";
import { vmLog } from "../util/logger.ts";
import { settledWithin } from "../util/settled-within.ts";
import type { ProjectRuntime } from "./host.ts";
import type { More, StoredBlock, StoredMonitor, StoredTarget } from "./stored.ts";

/** The extensions that a project names or uses. */
export interface ProjectExtensions {
  ids: Set<string>;
  /** Addresses of those that are not built in. */
  urls: Map<string, string>;
  /** Those that were wanted and are not there; files keep naming them. */
  missing: Set<string>;
}

/** Beginnings of the opcodes that belong to no extension. */
const corePrefixes = new Set(
  [...builtinIds].filter(
    (id) => !/^(pen|music|videoSensing|text2speech|translate|makeymakey|pq|microbit|boost|ev3|wedo2|gdxfor)$/.test(id),
  ),
);

/** An id may hold "_" itself, so those that the project names come first. */
function extensionIdOf(opcode: string, named: Iterable<string>): string | null {
  const stored = projectOpcode(opcode);
  for (const id of named) if (stored.startsWith(`${id}_`)) return id;
  const end = stored.indexOf("_");
  const prefix = stored.slice(0, end);
  return end <= 0 || corePrefixes.has(prefix) ? null : prefix;
}

interface Named extends More {
  monitors?: readonly StoredMonitor[];
}

/** Adds the extensions that the blocks and monitors use to `ids`; `known` are ids that may be meant. */
function addUsed(ids: Set<string>, targets: readonly StoredTarget[], named: Named, known: ReadonlySet<string>): void {
  const opcodes = new Set<string>();
  for (const { blocks = {} } of targets) {
    for (const block of Object.values(blocks)) if (!Array.isArray(block)) opcodes.add(block.opcode);
  }
  for (const { opcode } of named.monitors ?? []) opcodes.add(opcode);
  for (const opcode of opcodes) {
    const id = extensionIdOf(opcode, known);
    if (id !== null) ids.add(id);
  }
}

/** What the record names, then what its blocks and monitors use. */
export function extensionsOf(targets: readonly StoredTarget[], named: Named): ProjectExtensions {
  const ids = new Set<string>(Array.isArray(named.extensions) ? named.extensions : []);
  const urls = new Map(
    Object.entries((named.extensionURLs ?? {}) as Record<string, unknown>).flatMap(([id, url]) =>
      typeof url === "string" ? [[id, url] as const] : [],
    ),
  );
  addUsed(ids, targets, named, new Set([...ids, ...urls.keys()]));
  return { ids, urls, missing: new Set() };
}

/** A script alone counts as a sprite that has nothing else. */
export const asTarget = (blocks: readonly BlockRecord[]) => ({
  isStage: false,
  name: "",
  costumes: [],
  sounds: [],
  blocks: Object.fromEntries(blocks.map((block) => [block.id, block as unknown as StoredBlock])),
});

/** How long a project waits for the scripts of its extensions before it shows without them, in milliseconds. */
const longestWait = 5000;

/**
 * Loads what is not there yet. Foreign code is only loaded from addresses that the security manager allows; blocks
 * of an extension that stays out are kept as unknown ones. One that takes long joins later. A whole project gets its own
 * version of an extension; what comes into the open one goes on with the version that is there.
 */
export async function loadExtensions(
  extensions: ProjectExtensions,
  runtime: ProjectRuntime,
  isWholeProject = false,
): Promise<void> {
  const { extensionManager: manager } = runtime;
  const { ids, missing } = extensions;
  /** Ids by the address that they come from: one script may hold several extensions. */
  const wanted = new Map<string, string[]>();
  for (const id of ids) {
    // Those that are there before the first project were chosen for it.
    const named = isWholeProject && inUse.has(runtime) ? extensions.urls.get(id) : undefined;
    const isOther = named !== undefined && !manager.isBuiltinExtension(id) && manager.getExtensionURLs()[id] !== named;
    if (manager.isExtensionLoaded(id) && !isOther) continue;
    if (manager.isBuiltinExtension(id)) {
      manager.loadExtensionIdSync(id);
      continue;
    }
    missing.add(id);
    const url = extensions.urls.get(id) ?? manager.extensionURLsById[id];
    if (url) wanted.set(url, [...(wanted.get(url) ?? []), id]);
  }
  const asker: Asker = { refused: { count: 0 } };
  const load = async (url: string, its: readonly string[]) => {
    await manager.loadExtensionURL(url, asker);
    for (const id of its) {
      missing.delete(id);
      inUse.get(runtime)?.missing.delete(id);
    }
  };
  const fail = (error: unknown) => vmLog.error("an extension of the project could not be loaded", error);
  const loads: Promise<void>[] = [];
  const ask = async ([url, its]: [string, string[]]) => {
    if ((await manager.securityManager.canLoadExtensionFromProject(url, asker)) !== true) return;
    loads.push(load(url, its).catch(fail));
  };
  // About all at once, so that the user can answer together.
  await Promise.all([...wanted].map(ask));
  if (loads.length === 0) return;
  await settledWithin(longestWait, Promise.all(loads));
  manager.arrangeExtensions([...ids]);
}

// What the open project names, also where it is not loaded.

const inUse = new WeakMap<object, ProjectExtensions>();

export const noExtensions = (): ProjectExtensions => ({ ids: new Set(), urls: new Map(), missing: new Set() });

/** Another project is open. What the last one has left under the name of an extension that stays out goes. */
export function setExtensions(runtime: ProjectRuntime, extensions: ProjectExtensions): void {
  inUse.set(runtime, extensions);
  for (const id of extensions.missing) runtime.extensionManager.removeExtension(id);
}

/** Whether the open project asks for this extension, be it loaded or not. */
export const namesExtension = (runtime: ProjectRuntime, id: string): boolean =>
  inUse.get(runtime)?.ids.has(id) ?? false;

/** Sprites and scripts have brought theirs. */
export function addExtensions(runtime: ProjectRuntime, { ids, urls, missing }: ProjectExtensions): void {
  const all = inUse.get(runtime) ?? noExtensions();
  inUse.set(runtime, all);
  for (const id of ids) all.ids.add(id);
  for (const [id, url] of urls) all.urls.set(id, url);
  for (const id of missing) all.missing.add(id);
}

/** Those that files name whether blocks use them or not, in their order. */
export function namedExtensions(runtime: ProjectRuntime): { ids: string[]; urls: Record<string, string> } {
  const { ids, missing } = inUse.get(runtime) ?? noExtensions();
  const wanted = [...ids].filter((id) => missing.has(id) || runtime.extensionManager.isExtensionLoaded(id));
  return { ids: wanted, urls: urlsOf(wanted, runtime).extensionURLs ?? {} };
}

/**
 * The user takes it out of the palette. Files go on knowing its address, since blocks that use it may come back: by undo,
 * with their sprite or out of the clipboard.
 */
export function dropExtension(runtime: ProjectRuntime, id: string): void {
  const { extensionManager: manager } = runtime;
  const url = manager.getExtensionURLs()[id];
  if (url !== undefined) addExtensions(runtime, { ...noExtensions(), urls: new Map([[id, url]]) });
  inUse.get(runtime)?.missing.delete(id);
  manager.removeExtension(id);
}

/** Loads the built-in extensions to which these blocks belong, where they were taken out before the blocks came back. */
export function bringBuiltinsBack(runtime: ProjectRuntime, opcodes: Iterable<string>): void {
  const { extensionManager: manager } = runtime;
  for (const opcode of opcodes) {
    const id = opcode.slice(0, opcode.indexOf("_"));
    if (manager.isBuiltinExtension(id)) manager.loadExtensionIdSync(id);
  }
}

/** Ids of those that blocks and monitors of the open project use. */
function usedIds(targets: readonly StoredTarget[], named: Named, runtime: ProjectRuntime): Set<string> {
  const ids = new Set<string>();
  const { _loadedExtensions } = runtime.extensionManager;
  addUsed(ids, targets, named, new Set([..._loadedExtensions.keys(), ...(inUse.get(runtime)?.ids ?? [])]));
  return ids;
}

/** The addresses of those that are not built in, be they loaded or not. */
function urlsOf(ids: Iterable<string>, runtime: ProjectRuntime): { extensionURLs?: Record<string, string> } {
  const loaded = runtime.extensionManager.getExtensionURLs();
  const named = inUse.get(runtime)?.urls;
  const extensionURLs = idMap<string>();
  for (const id of ids) {
    const url = loaded[id] ?? named?.get(id);
    if (url !== undefined) extensionURLs[id] = url;
  }
  return Object.keys(extensionURLs).length > 0 ? { extensionURLs } : {};
}

/** The member of a sprite file or of scripts that leads to their extensions, where they need one. */
export const writeExtensionURLs = (target: StoredTarget, runtime: ProjectRuntime) =>
  urlsOf(usedIds([target], {}, runtime), runtime);

/** What scripts need that were in the project before. The user is not asked again about what he has refused. */
export function extensionsOfReturning(blocks: readonly BlockRecord[], runtime: ProjectRuntime): ProjectExtensions {
  const scripts = asTarget(blocks);
  const extensions = extensionsOf([scripts], writeExtensionURLs(scripts, runtime));
  for (const id of inUse.get(runtime)?.missing ?? []) extensions.ids.delete(id);
  return extensions;
}

/**
 * The members of a project file that name its extensions: those that the opened file had, so far as they are still
 * wanted, and those that blocks have come to use.
 */
export function writeExtensions(
  targets: readonly StoredTarget[],
  monitors: readonly StoredMonitor[],
  runtime: ProjectRuntime,
): { extensions: string[]; extensionURLs?: Record<string, string> } {
  const used = usedIds(targets, { monitors }, runtime);
  const named = inUse.get(runtime) ?? noExtensions();
  const isWanted = (id: string) =>
    used.has(id) || named.missing.has(id) || runtime.extensionManager.isExtensionLoaded(id);
  const extensions = [...new Set([...named.ids, ...used])].filter(isWanted);
  return { extensions, ...urlsOf(extensions, runtime) };
}
