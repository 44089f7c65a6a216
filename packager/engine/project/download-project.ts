import { addresses, LIBRARY_SERVER } from "#distribution/product.ts";
import {
  isArchive,
  isFirstGeneration,
  joinPieces,
  mendParts,
  type PackedFile,
  packedFilesOf,
  packFile,
  packStored,
  parseJson,
  placeFiles,
  unpackFile,
} from "#runtime/serialise/index.ts";
import { isRecord, type More, type StoredProject } from "#runtime/serialise/stored.ts";
import { readBody } from "../assets/download.ts";
import { AbortError, CannotAccessProjectError, HTTPError, withoutToken } from "../errors.ts";
import { type Missing, missingAssets, numberMissingAssets } from "./assets.ts";
import { checkAborted, checkAnswer, fetchInTurn } from "./request-queue.ts";

export type ProjectKind = "zb" | "zb2" | "zb3";
export type OnProgress = (kind: "metadata" | "project" | "assets" | "compress", loaded: number, total: number) => void;

export interface DownloadOptions {
  /** "$id" stands for the name of the file. */
  assetHost: string;
  signal?: AbortSignal;
  onProgress: OnProgress;
  /** May answer with another project. */
  processJSON?(kind: "zb2" | "zb3", json: More): More | undefined | Promise<More | undefined>;
  /** Of all files of an archive that is written anew; one that is given asks for that. */
  date?: Date;
  /** False only puts the files together. */
  compress: boolean;
}

export interface DownloadedProject {
  title: string;
  type: ProjectKind;
  arrayBuffer: Uint8Array;
}

const withDefaults = (options: Partial<DownloadOptions>): DownloadOptions => ({
  assetHost: `${addresses.assetServers[0] ?? LIBRARY_SERVER}/internalapi/asset/$id/get/`,
  onProgress: () => {},
  compress: true,
  ...options,
});

/** Always the same, so that one project always gives the same bytes. */
const DEFAULT_DATE = new Date("Fri, 31 Dec 2021 00:00:00 GMT");

const toArchiveDate = (date: Date): number => {
  const day = ((date.getUTCFullYear() - 1980) << 9) | ((date.getUTCMonth() + 1) << 5) | date.getUTCDate();
  const time = (date.getUTCHours() << 11) | (date.getUTCMinutes() << 5) | (date.getUTCSeconds() >> 1);
  return ((day << 16) | time) >>> 0;
};

const encode = (json: unknown): Uint8Array => new TextEncoder().encode(JSON.stringify(json));

function kindOf(json: unknown): "zb2" | "zb3" {
  if (isRecord(json) && Object.hasOwn(json, "targets")) return "zb3";
  if (isRecord(json) && Object.hasOwn(json, "objName")) return "zb2";
  throw new Error("Unknown project type: null");
}

type Files = Map<string, PackedFile>;

/** Files of unusual archives were packed anew to be read at all. Packaged pages open only the usual kind. */
const areOf = (files: Files, archive: Uint8Array): boolean =>
  [...files.values()].every(({ pieces }) => pieces.every(({ buffer }) => buffer === archive.buffer));

/** Some programs pack a folder: all files go to the root. Tells whether anything has moved. */
function repairLayout(files: Files): boolean {
  const nested = [...files].filter(([path]) => path.includes("/"));
  for (const [path, file] of nested) {
    const name = path.slice(path.lastIndexOf("/") + 1);
    files.delete(path);
    if (files.has(name)) throw new Error(`Path conflict ${path}`);
    files.set(name, file);
  }
  return nested.length > 0;
}

async function fetchAssets(missing: Missing, files: Files, options: DownloadOptions): Promise<void> {
  const { assetHost, onProgress, signal } = options;
  if (missing.size === 0) return;
  // The application answers for the library at once. What it lacks nobody has, and the project shows stand-ins for it.
  const isLibrary = assetHost.startsWith(LIBRARY_SERVER);
  let fetched = 0;
  onProgress("assets", 0, missing.size);
  const found = await Promise.all(
    [...missing].map(async ([name, md5ext]) => {
      const url = assetHost.replace("$id", () => md5ext);
      const data = await (isLibrary ? fetchInTurn(url, signal, 1).catch(() => null) : fetchInTurn(url, signal));
      checkAborted(signal);
      onProgress("assets", ++fetched, missing.size);
      return [name, data && (await packFile(name, data, options.compress))] as const;
    }),
  );
  // In the order in which the project names them, whichever came first.
  for (const [name, file] of found) if (file) files.set(name, file);
}

/** The files in one archive. Those that are packed already go over as they are. */
async function repack(files: Files, { compress, date, onProgress, signal }: DownloadOptions): Promise<Uint8Array> {
  const archiveDate = toArchiveDate(date ?? DEFAULT_DATE);
  const packed: [string, PackedFile][] = [];
  onProgress("compress", 0, 1);
  for (const [name, file] of files) {
    const mustUnpack = !compress && file.isPacked;
    const { mode: _, ...kept } = mustUnpack
      ? await packFile(name, await unpackFile(file), false)
      : compress
        ? await packStored(name, file)
        : file;
    checkAborted(signal);
    packed.push([name, { ...kept, date: archiveDate }]);
    onProgress("compress", packed.length / files.size, 1);
  }
  return joinPieces(placeFiles(packed));
}

/** Completes the files of a project and lets the caller change its record. */
async function complete(json: More, files: Files, options: DownloadOptions) {
  const type = kindOf(json);
  // As the editor does when it opens the file.
  if (type === "zb3") mendParts(json);
  const has = (name: string) => files.has(name);
  const missing =
    type === "zb3" ? missingAssets(json as unknown as StoredProject, has) : numberMissingAssets(json, has);
  await fetchAssets(missing, files, options);
  const replaced = await options.processJSON?.(type, json);
  // Old records name the fetched files by numbers that they have only got now.
  const isRewritten = replaced !== undefined || !files.has("project.json") || (type === "zb2" && missing.size > 0);
  if (isRewritten)
    files.set("project.json", await packFile("project.json", encode(replaced ?? json), options.compress));
  checkAborted(options.signal);
  return { type, isChanged: isRewritten || missing.size > 0 };
}

export async function downloadProjectFromJSON(
  json: unknown,
  options: Partial<DownloadOptions> = {},
): Promise<DownloadedProject> {
  const full = withDefaults(options);
  checkAborted(full.signal);
  const files: Files = new Map();
  const { type } = await complete((typeof json === "string" ? parseJson(json) : json) as More, files, full);
  return { title: "", type, arrayBuffer: await repack(files, full) };
}

export async function downloadProjectFromBuffer(
  data: Uint8Array | ArrayBuffer,
  options: Partial<DownloadOptions> = {},
): Promise<DownloadedProject> {
  const full = withDefaults(options);
  checkAborted(full.signal);
  const bytes = data instanceof Uint8Array ? data : new Uint8Array(data);
  if (bytes[0] === 0x7b) return downloadProjectFromJSON(new TextDecoder().decode(bytes), options);
  if (isFirstGeneration(bytes)) return { title: "", type: "zb", arrayBuffer: bytes };
  const files = isArchive(bytes) ? await packedFilesOf(bytes).catch(() => null) : null;
  if (!files) throw new Error("Cannot parse project: not a zip or zb");
  const mustRepack = repairLayout(files) || full.date !== undefined || !areOf(files, bytes);
  const main = files.get("project.json");
  if (!main) throw new Error("project.json is missing");
  checkAborted(full.signal);
  const json = parseJson(new TextDecoder().decode(await unpackFile(main))) as More;
  const { isChanged, type } = await complete(json, files, full);
  const arrayBuffer = isChanged || mustRepack ? await repack(files, full) : bytes;
  checkAborted(full.signal);
  return { title: "", type, arrayBuffer };
}

/** The last part of an address that ends like a project file, without its ending. */
const titleOf = (url: string): string => /([^/]+)\.zb[23]?$/.exec(url)?.[1] ?? "";

export async function downloadProjectFromURL(
  url: string,
  options: Partial<DownloadOptions> = {},
): Promise<DownloadedProject> {
  const { onProgress, signal } = withDefaults(options);
  onProgress("project", 0, 1);
  let bytes: Uint8Array;
  try {
    const response = await fetch(url, { signal });
    checkAnswer(response, url);
    bytes = await readBody(response, (progress) => onProgress("project", progress, 1));
  } catch (error) {
    const shown = withoutToken(url);
    if (signal?.aborted) throw new AbortError(`Failed to fetch ${shown}: aborted`);
    if (!(error instanceof HTTPError)) throw new Error(`Failed to fetch ${shown}: xhr error`);
    throw error.status === 404 ? new CannotAccessProjectError(error.message) : error;
  }
  onProgress("project", 1, 1);
  return { ...(await downloadProjectFromBuffer(bytes, options)), title: titleOf(url) };
}

export async function getProjectMetadata(
  id: string,
  { signal }: Partial<DownloadOptions> = {},
): Promise<{ project_token?: string; title?: string }> {
  let failure: unknown = new Error("No server that knows projects is set");
  for (const address of addresses.projectDescriptions) {
    const url = address + id;
    try {
      const response = await fetch(url, { signal });
      if (response.status === 404) throw new CannotAccessProjectError(`${id} is unshared or does not exist`);
      checkAnswer(response, url);
      return await response.json();
    } catch (error) {
      checkAborted(signal);
      if (error instanceof CannotAccessProjectError) throw error;
      failure = error;
    }
  }
  throw failure;
}

export async function downloadProjectFromID(
  id: string,
  options: Partial<DownloadOptions> = {},
): Promise<DownloadedProject> {
  const { onProgress, signal } = withDefaults(options);
  onProgress("metadata", 0, 1);
  const { project_token: token, title } = await getProjectMetadata(id, options);
  onProgress("metadata", 1, 1);
  checkAborted(signal);
  const project = await downloadProjectFromURL(
    `${addresses.projectServer}/${id}${token ? `?token=${token}` : ""}`,
    options,
  );
  return title ? { ...project, title } : project;
}
