import { toBytes } from "../objects/bytes.ts";

/** In bytes. File systems take 255, and endings come behind. */
const LONGEST = 200;

/** Tells names apart that look alike as file names. */
function hashOf(text: string): string {
  let hash = 0;
  for (let i = 0; i < text.length; i++) hash = (31 * hash + text.charCodeAt(i)) % 0xffffffff;
  return hash.toString(16);
}

function shorten(name: string): string {
  if (toBytes(name).length <= LONGEST) return name;
  const letters = [...name];
  let length = 0;
  const end = letters.findIndex((letter) => (length += toBytes(letter).length) > LONGEST);
  return `${letters.slice(0, end).join("")}-${hashOf(name)}`;
}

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
  return shorten(safe) || "unnamed";
}

/**
 * The project's own file, and what git keeps for itself: also in any case, with letters that nobody sees, and as the short
 * names that some systems make. Servers refuse a folder of such a name.
 */
const isTaken = (name: string): boolean => /^(project\.zb3$|\.git|gi[a-z\d]*~\d)/i.test(name.replace(/\p{Cf}/gu, ""));

export function folderNameOf(target: string): string {
  const name = sanitizeRepoName(target);
  return isTaken(name) ? `${name}-sprite` : name;
}

/** Ids that look alike as file names are told apart by a number made of all their letters. */
export function scriptFileName(scriptId: unknown): string {
  const id = String(scriptId ?? "");
  return `${sanitizeRepoName(id)}-${hashOf(id)}.xml`;
}

/** The file of a costume or sound. The first format that is known is its ending. */
export function assetFileName(name: unknown, md5ext: string | undefined, ...formats: (string | undefined)[]): string {
  const format = formats.find(Boolean) ?? /\.([^.]+)$/.exec(md5ext ?? "")?.[1];
  return sanitizeRepoName(name) + (format ? `.${format}` : "");
}
