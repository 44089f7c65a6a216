/** A name as a file or folder may have it on every system. */
export function sanitizeRepoName(name: unknown): string {
  if (typeof name !== "string") return "unnamed";
  const safe = name
    .replace(/\s+/g, " ")
    .trim()
    // Besides what files may not hold anywhere, control characters would break the list of files.
    .replace(/[\\/:*?"<>|\p{Cc}]/gu, "-")
    .replace(/\.+$/, "")
    .trim();
  return safe || "unnamed";
}

/** Names beside the folders of sprites, in any case: some systems do not tell them apart. */
const takenNames = new Set([".git", ".gitignore", "project.zb3"]);

export function folderNameOf(target: string): string {
  const name = sanitizeRepoName(target);
  return takenNames.has(name.toLowerCase()) ? `${name}-sprite` : name;
}

/** Ids that look alike as file names are told apart by a number made of all their letters. */
export function scriptFileName(scriptId: unknown): string {
  const id = String(scriptId ?? "");
  let hash = 0;
  for (let i = 0; i < id.length; i++) hash = (31 * hash + id.charCodeAt(i)) % 0xffffffff;
  return `${sanitizeRepoName(id)}-${hash.toString(16)}.xml`;
}

/** The file of a costume or sound. The first format that is known is its ending. */
export function assetFileName(name: unknown, md5ext: string | undefined, ...formats: (string | undefined)[]): string {
  const format = formats.find(Boolean) ?? /\.([^.]+)$/.exec(md5ext ?? "")?.[1];
  return sanitizeRepoName(name) + (format ? `.${format}` : "");
}
