import { blockCatalog, menuShadows, projectOpcode, valueShadowFields } from "../blocks/catalog.ts";
import type { ExtensionManager } from "../extensions/manager.ts";
import { vmLog } from "../util/logger.ts";
import type { More, StoredMonitor, StoredTarget } from "./stored.ts";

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
  [...Object.keys(blockCatalog), ...Object.keys(menuShadows), ...Object.keys(valueShadowFields)]
    .filter((opcode) => !/^(pen|music|videoSensing|text2speech|translate|makeymakey|pq)_/.test(opcode))
    .map((opcode) => opcode.split("_")[0]!),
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

/** What the record names, then what its blocks and monitors use. */
export function extensionsOf(targets: readonly StoredTarget[], named: Named): ProjectExtensions {
  const ids = new Set<string>(Array.isArray(named.extensions) ? named.extensions : []);
  const urls = new Map(
    Object.entries((named.extensionURLs ?? {}) as Record<string, unknown>).flatMap(([id, url]) =>
      typeof url === "string" ? [[id, url] as const] : [],
    ),
  );
  const known = new Set([...ids, ...urls.keys()]);
  const note = (opcode: string) => {
    const id = extensionIdOf(opcode, known);
    if (id !== null) ids.add(id);
  };
  const opcodes = new Set<string>();
  for (const { blocks = {} } of targets) {
    for (const block of Object.values(blocks)) if (!Array.isArray(block)) opcodes.add(block.opcode);
  }
  for (const { opcode } of named.monitors ?? []) opcodes.add(opcode);
  opcodes.forEach(note);
  return { ids, urls, missing: new Set() };
}

/**
 * Loads what is not there yet. Foreign code is only loaded from addresses that the security manager allows; blocks
 * of an extension that stays out are kept as unknown ones.
 */
export async function loadExtensions(
  extensions: ProjectExtensions,
  { extensionManager: manager }: { extensionManager: ExtensionManager },
): Promise<void> {
  for (const id of extensions.ids) {
    if (manager.isExtensionLoaded(id)) continue;
    if (manager.isBuiltinExtension(id)) {
      manager.loadExtensionIdSync(id);
      continue;
    }
    extensions.missing.add(id);
    const url = extensions.urls.get(id) ?? manager.extensionURLsById[id];
    if (!url) continue;
    try {
      if ((await manager.securityManager.canLoadExtensionFromProject(url)) !== true) continue;
      await manager.loadExtensionURL(url);
      extensions.missing.delete(id);
    } catch (error) {
      vmLog.error(`the extension ${id} of the project could not be loaded`, error);
    }
  }
}

/**
 * The members of a file that name its extensions: those that the opened file had, so far as they are still wanted,
 * and those that blocks have come to use.
 */
export function writeExtensions(
  used: ProjectExtensions,
  previous: ProjectExtensions | undefined,
  manager: ExtensionManager,
): { extensions: string[]; extensionURLs?: Record<string, string> } {
  const loadedUrls = manager.getExtensionURLs();
  const isWanted = (id: string) => used.ids.has(id) || manager.isExtensionLoaded(id) || previous?.missing.has(id);
  const extensions = [...new Set([...(previous?.ids ?? []), ...used.ids])].filter(isWanted);
  const extensionURLs: Record<string, string> = {};
  for (const id of extensions) {
    const url = loadedUrls[id] ?? previous?.urls.get(id);
    if (url) extensionURLs[id] = url;
  }
  return Object.keys(extensionURLs).length > 0 ? { extensions, extensionURLs } : { extensions };
}
