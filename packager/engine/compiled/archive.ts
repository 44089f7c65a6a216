import type { CompiledProjectData } from "#runtime/engine/compiled-data.ts";
import { extensionsOf, joinPieces, packedFilesOf, packFile, placeFiles } from "#runtime/serialise/index.ts";
import type { StoredProject } from "#runtime/serialise/stored.ts";

/** The path of the project's record: at the root, or one folder deep. */
export function findProjectJson(names: Iterable<string>): string {
  const all = [...names];
  const path = all.find((name) => name === "project.json") ?? all.find((name) => /^[^/]+\/project\.json$/.test(name));
  if (path === undefined) throw new Error("project.json is not in zip");
  return path;
}

/** The project's file with the record that goes with its compiled scripts. */
export async function compiledArchive(
  archive: Uint8Array,
  project: StoredProject,
  { customFonts, extensionStorage, extensionURLs, meta, monitors, targets }: CompiledProjectData,
): Promise<Uint8Array> {
  const files = await packedFilesOf(archive);
  const path = findProjectJson(files.keys());
  const { customFonts: _fonts, extensionStorage: _storage, ...rest } = project;
  const json = {
    ...rest,
    targets: targets ?? [],
    monitors: monitors ?? [],
    meta: meta ?? project.meta ?? {},
    // Without blocks, nothing else tells which ones are used.
    extensions: [...extensionsOf(project.targets, project).ids],
    extensionURLs: extensionURLs ?? project.extensionURLs ?? {},
    ...(customFonts ? { customFonts } : {}),
    ...(extensionStorage ? { extensionStorage } : {}),
  };
  const { date } = files.get(path)!;
  files.set(path, { ...(await packFile(path, new TextEncoder().encode(JSON.stringify(json)))), date });
  return joinPieces(placeFiles(files));
}
