import { isArchive, openArchive } from "#runtime/serialise/archive.ts";
import { joinPieces, packArchive } from "#runtime/serialise/pack.ts";

interface ProjectWithRepository {
  meta?: { platform?: { git?: unknown; yqGit?: unknown; [key: string]: unknown }; [key: string]: unknown };
}

/** The open project's history, as project files carry it. It belongs to the page, not to a component. */
let repository: unknown = null;

/**
 * Takes over the history that a project file carries; a file without one leaves the page without one.
 * Gives true when there was a history, and never fails.
 */
export async function importGitFromProject(data: ArrayBuffer | Uint8Array | string | null): Promise<boolean> {
  // Whatever is neither an archive nor a project's text has no history.
  repository = await readRepository(data).catch(() => null);
  return repository !== null;
}

async function readRepository(data: ArrayBuffer | Uint8Array | string | null): Promise<unknown> {
  const text = await readProjectText(data);
  // A project's text can be very long, and most projects have no history.
  if (!text || !/"(git|yqGit)"/.test(text)) return null;
  const platform = (JSON.parse(text) as ProjectWithRepository).meta?.platform;
  return platform?.git ?? platform?.yqGit ?? null;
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
  return repository === null ? null : JSON.stringify(repository);
}

/** Puts the open project's history into the text of its project.json. A failure leaves the text as it was. */
export async function addRepositoryToProject(projectText: string): Promise<string> {
  try {
    const history = await exportRepositoryJson();
    if (history === null) return projectText;
    const project = JSON.parse(projectText) as ProjectWithRepository;
    const { yqGit: _older, ...platform } = project.meta?.platform ?? {};
    project.meta = { ...project.meta, platform: { ...platform, git: JSON.parse(history) } };
    return JSON.stringify(project);
  } catch {
    return projectText;
  }
}

/** Puts the open project's history into its archive. An archive of a project without one stays as it is. */
export async function embedGitInProject(data: ArrayBuffer): Promise<ArrayBuffer> {
  if ((await exportRepositoryJson()) === null) return data;
  const archive = await openArchive(new Uint8Array(data));
  const files = archive.names.map(async (name) => {
    const content = (await archive.read(name)) ?? new Uint8Array();
    if (name !== "project.json") return [name, content] as const;
    const text = await addRepositoryToProject(new TextDecoder().decode(content));
    return [name, new TextEncoder().encode(text)] as const;
  });
  return joinPieces(await packArchive(await Promise.all(files))).buffer;
}
