import { namesExtension } from "#runtime/serialise/extensions.ts";
import type { StreamStart } from "../messages.ts";
import type { Collaboration } from "../room/room.ts";

/**
 * Loads what the host has beyond the extensions that the project uses, and puts all into the host's order. Foreign ones
 * are asked about like those of any project.
 */
export async function restoreExtensions(
  { edits, vm }: Collaboration,
  { loadedExtensions, extensionURLs }: Pick<StreamStart, "loadedExtensions" | "extensionURLs">,
): Promise<void> {
  const { runtime, extensionManager: manager } = vm;
  const asker = { refused: { count: 0 } };
  const load = async (id: string) => {
    if (manager.isBuiltinExtension(id)) edits.quietly(() => manager.loadExtensionIdSync(id));
    // The project's own have been asked about while it was loaded.
    if (!Object.hasOwn(extensionURLs, id) || namesExtension(runtime, id)) return;
    const url = extensionURLs[id]!;
    if ((await manager.securityManager.canLoadExtensionFromProject(url, asker)) !== true) return;
    await manager.loadExtensionURL(url, asker);
  };
  await Promise.all(
    loadedExtensions
      .filter((id) => !manager.isExtensionLoaded(id))
      .map((id) =>
        load(id).catch((error) => console.warn(`The extension ${id} of the room could not be loaded:`, error)),
      ),
  );
  const there = loadedExtensions.filter((id) => runtime._blockInfo.some((record) => record.id === id));
  for (const [place, id] of there.entries()) {
    const former = runtime._blockInfo.findIndex((record) => record.id === id);
    edits.quietly(() => manager.reorderExtension(former, place));
  }
}
