/*
 * Loads a project by its number, from a file or from a web address, and pairs it with the key
 * under which its settings are kept. loadProject makes one task and hands it down, so that texts,
 * progress and aborting go through the same object in each step. The ways differ in how they get
 * bytes, title and key, but all of them end in prepare, which has the engine unpack the bytes.
 */
import { addresses } from "#distribution/product.ts";
import { fetchFromUrls } from "#packager/engine/assets/download.ts";
import { CannotAccessProjectError, HTTPError } from "#packager/engine/errors.ts";
import type { LoadedProject } from "#packager/engine/project/index.ts";
import { readAsArrayBuffer } from "#packager/engine/read-file.ts";
import { fillIn } from "#packager/locales/index.ts";
import { findSettings, judgedCodeOf } from "./import-project.ts";
import { translate } from "./stores.ts";
import { PackagerTask } from "./task.ts";

/** A mistake of the user's, told in the user's language. */
export class UserError extends Error {
  override name = "UserError";
}

/** A loaded project, and how its settings are found again. */
export interface ProjectSelection {
  /**
   * Null for files and addresses; the default settings then derive an id from uniqueId.
   */
  projectId: string | null;
  /**
   * Its beginning keeps the sources apart: "#" for a number, "$" for an address, "@" or "unsaved-"
   * for a file. Changing one would lose the settings already kept under it.
   */
  uniqueId: string;
  title: string;
  project: LoadedProject;
}

export type SelectionMode = "id" | "file" | "url";

/** Without one there is no platform whose projects have numbers. */
export const PROJECT_PAGE_BASE_URL: string | undefined = addresses.projectPages[0];

/** Out of an id or a whole address. */
export const extractProjectId = (text: string): string => /\d+/.exec(text)?.[0] ?? "";

/**
 * Fits .zb, .zb2 and .zb3, in capitals too.
 */
export const isProjectFile = (name: string): boolean => /\.zb[23]?$/i.test(name);

async function fetchProjectMetadata(id: string): Promise<{ title?: string; token?: string }> {
  try {
    const url = addresses.projectDescriptions.map((address) => address + id);
    const data = (await fetchFromUrls({ url, type: "json" })) as { title?: string; project_token?: string };
    return { title: data.title, token: data.project_token };
  } catch (error) {
    // Only a 404 is told as a project that cannot be accessed; other failures, such as a lost
    // connection, go on unchanged.
    const isGone = error instanceof HTTPError && error.status === 404;
    throw isGone ? new CannotAccessProjectError(`Cannot access project ${id}`) : error;
  }
}

async function prepare(task: PackagerTask, data: Uint8Array): Promise<LoadedProject> {
  const controller = new AbortController();
  task.whenAbort(() => controller.abort());
  // Loaded with the first project.
  const { downloadProject } = await import("#packager/engine/project/index.ts");
  return downloadProject(
    data,
    (kind, complete, total) => {
      // Other kinds leave both text and progress as they are.
      if (kind === "assets") task.setProgressText(fillIn(translate("progress.loadingAssets"), { complete, total }));
      else if (kind === "compress") task.setProgressText(translate("progress.compressingProject"));
      else return;
      // A share, not a percentage: 30 of 120 assets give 0.25.
      task.setProgress(complete / total);
    },
    controller.signal,
  );
}

async function download(task: PackagerTask, url: string): Promise<LoadedProject> {
  task.setProgressText(translate("progress.loadingProjectData"));
  const progressCallback = (progress: number) => task.setProgress(progress);
  // The progress runs twice: first for the bytes of the project, then anew for its assets in
  // prepare.
  return prepare(task, await fetchFromUrls({ url, type: "arraybuffer", progressCallback, abortTarget: task }));
}

async function loadById(task: PackagerTask, id: string): Promise<ProjectSelection> {
  // extractProjectId gives an empty string for text without digits, which ends here before
  // anything is fetched.
  if (!id) throw new UserError(translate("select.invalidId"));
  task.setProgressText(translate("progress.loadingProjectMetadata"));
  const { title = "", token } = await fetchProjectMetadata(id);
  // Without a token the query is left out altogether.
  const project = await download(task, `${addresses.projectServer}/${id}${token ? `?token=${token}` : ""}`);
  return { projectId: id, uniqueId: `#${id}`, title, project };
}

async function loadFile(task: PackagerTask, file: File | undefined): Promise<ProjectSelection> {
  if (!file) throw new UserError(translate("select.noFileSelected"));
  task.setProgressText(translate("progress.compressingProject"));
  const project = await prepare(task, await readAsArrayBuffer(file));
  // An empty list unless the file came from an editor that handed over such judgements.
  project.judgedCode = judgedCodeOf(file);
  // Finding the settings may also move them, so it comes after loading: a file that cannot be read
  // moves nothing.
  return { projectId: null, uniqueId: await findSettings(file), title: file.name, project };
}

async function loadUrl(task: PackagerTask, url: string): Promise<ProjectSelection> {
  // Parsed only after canParse has agreed, as the constructor throws on malformed text.
  const isWeb = URL.canParse(url) && /^https?:$/.test(new URL(url).protocol);
  if (!isWeb) throw new UserError(translate("select.invalidUrl"));
  // An address that ends in "/Game.zb3" gives "Game"; one with a query after the ending gives an
  // empty title.
  const title = /\/([^/]+)\.zb[23]?$/.exec(url)?.[1] ?? "";
  return { projectId: null, uniqueId: `$${url}`, title, project: await download(task, url) };
}

export interface Source {
  mode: SelectionMode;
  id: string;
  file: File | undefined;
  url: string;
}

async function load(task: PackagerTask, { file, id, mode, url }: Source): Promise<ProjectSelection> {
  if (mode === "id") return loadById(task, id);
  if (mode === "file") return loadFile(task, file);
  if (mode === "url") return loadUrl(task, url);
  // The page keeps the mode, and another version may know more of them.
  throw new Error("Unknown type");
}

/** Null when the user went on to something else, or an error is shown. */
export async function loadProject(source: Source): Promise<ProjectSelection | null> {
  const task = new PackagerTask();
  try {
    const selection = await task.do(load(task, source));
    task.done();
    return selection;
  } catch {
    // Failures of every kind end here, so a caller cannot tell an abort from an error.
    return null;
  }
}
