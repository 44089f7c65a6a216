import { type PackedFile, packedFilesOf, packFile, unpackFile } from "#runtime/serialise/index.ts";

/** What goes into a package, by path: texts, bytes, or files as they lie in another archive. */
export type PackageFile = string | Uint8Array | PackedFile;
export type PackageFiles = Map<string, PackageFile>;

export async function readText(files: PackageFiles, path: string): Promise<string> {
  const file = files.get(path);
  if (file === undefined) throw new Error(`The runtime archive has no ${path}`);
  if (typeof file === "string") return file;
  return new TextDecoder().decode(file instanceof Uint8Array ? file : await unpackFile(file));
}

/** The files of an archive under new paths, with the modes and links that they have. */
export async function openRuntime(
  archive: Uint8Array,
  rename: (path: string, first: string) => string,
): Promise<PackageFiles> {
  const files = await packedFilesOf(archive);
  const [first = ""] = files.keys();
  return new Map([...files].map(([path, file]) => [rename(path, first), file]));
}

/** A name may hold marks that `replace` would read as its own. */
export const replaceFirst = (text: string, search: string, by: string): string => text.replace(search, () => by);
export const replaceEnd = (text: string, end: string, by: string): string =>
  text.endsWith(end) ? text.slice(0, -end.length) + by : text;

export function addFolder(files: PackageFiles, folder: string, content: PackageFiles): void {
  for (const [path, file] of content) files.set(folder + path, file);
}

const isPlain = (word: string): boolean => /^[\w.-]+$/.test(word);
const quote = (word: string): string => (isPlain(word) ? word : `'${word.replaceAll("'", "'\\''")}'`);

/** Starts the program that lies beside the script, from wherever it is called. */
export async function startScript(program: string): Promise<PackedFile> {
  const text = `#!/bin/bash\ncd "$(dirname "$0")"\n./${quote(program)}`;
  return { ...(await packFile("start.sh", new TextEncoder().encode(text))), mode: 0o100755 };
}
