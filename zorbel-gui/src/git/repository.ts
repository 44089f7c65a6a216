import { isArchive, openArchive } from "#runtime/serialise/archive.ts";
import { type PackedFile, packRest, packStart } from "#runtime/serialise/pack.ts";
import { replaceFile } from "#runtime/serialise/replace.ts";

type More = Record<string, unknown>;
interface ProjectWithRepository extends More {
  meta?: More & { platform?: More };
}

/** The open project's history as JSON text. It belongs to the page, not to a component. */
let repository: string | null = null;
/** How the last saved project.json began. Histories are large, and most saves find the same one. */
let packed: { history: string; start: PackedFile } | null = null;

/**
 * Takes over the history that a project file carries; a file without one leaves the page without one.
 * Gives true when there was a history, and never fails.
 */
export async function importGitFromProject(data: ArrayBuffer | Uint8Array | string | null): Promise<boolean> {
  // Whatever is neither an archive nor a project's text has no history.
  repository = await readRepository(data).catch(() => null);
  packed = null;
  return repository !== null;
}

async function readRepository(data: ArrayBuffer | Uint8Array | string | null): Promise<string | null> {
  const text = await readProjectText(data);
  // A project's text can be very long, and most projects have no history.
  if (!text || !/"(git|yqGit)"/.test(text)) return null;
  const platform = (JSON.parse(text) as ProjectWithRepository).meta?.platform;
  const found = platform?.git ?? platform?.yqGit ?? null;
  return found && JSON.stringify(found);
}

async function readProjectText(data: ArrayBuffer | Uint8Array | string | null): Promise<string | null> {
  if (data === null || typeof data === "string") return data;
  // The page shows the project that was just loaded first.
  await new Promise((resolve) => setTimeout(resolve));
  const bytes = data instanceof Uint8Array ? data : new Uint8Array(data);
  if (!isArchive(bytes)) return new TextDecoder().decode(bytes);
  const project = await (await openArchive(bytes)).read("project.json");
  return project && new TextDecoder().decode(project);
}

/** The open project's history as JSON text, or null when it has none. */
export async function exportRepositoryJson(): Promise<string | null> {
  return repository;
}

/** The members of a record as they follow others in its text, up to its end. */
function furtherMembers(record: object): string {
  const text = JSON.stringify(record);
  return text === "{}" ? "}" : `,${text.slice(1)}`;
}

/** The text of a project with a history, which comes first so that this part can be packed once for many saves. */
function splitText(projectText: string, history: string): [start: string, rest: string] {
  const { meta: { platform = {}, ...meta } = {}, ...project } = JSON.parse(projectText) as ProjectWithRepository;
  const { git: _old, yqGit: _older, ...more } = platform;
  return [`{"meta":{"platform":{"git":${history}`, [more, meta, project].map(furtherMembers).join("")];
}

/** Puts the open project's history into the text of its project.json. A failure leaves the text as it was. */
export async function addRepositoryToProject(projectText: string): Promise<string> {
  try {
    const history = await exportRepositoryJson();
    return history === null ? projectText : splitText(projectText, history).join("");
  } catch {
    return projectText;
  }
}

/** Several times faster than `encode` for texts of many megabytes, as long as they hold only plain letters. */
function toBytes(text: string): Uint8Array {
  const encoder = new TextEncoder();
  const bytes = new Uint8Array(text.length);
  return encoder.encodeInto(text, bytes).read === text.length ? bytes : encoder.encode(text);
}

/**
 * Puts the open project's history into its archive, which comes back in pieces that belong together one after another.
 * An archive of a project without a history stays as it is.
 */
export async function embedGitInProject(data: ArrayBuffer): Promise<Uint8Array<ArrayBuffer>[]> {
  const archive = new Uint8Array(data);
  const history = await exportRepositoryJson();
  const project = history === null ? null : await (await openArchive(archive)).read("project.json");
  if (history === null || !project) return [archive];
  const [start, rest] = splitText(new TextDecoder().decode(project), history);
  if (packed?.history !== history) packed = { history, start: packStart(toBytes(start)) };
  const file = await packRest(packed.start, new TextEncoder().encode(rest));
  return replaceFile(archive, "project.json", file) ?? [archive];
}
