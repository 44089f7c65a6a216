import { randomBytes } from "node:crypto";
import { existsSync } from "node:fs";
import fs from "node:fs/promises";
import path from "node:path";
import { fileURLToPath } from "node:url";
import { crc32 } from "node:zlib";
import type { FileContent, FileId } from "#bridge/types.ts";
import { ByteSource } from "#bridge/wire.ts";
import { addresses } from "#distribution/product.ts";
import { type FileVersion, versionOf } from "./atomic-write.ts";
import { extensionFolder } from "./paths.ts";

interface Common {
  id: FileId;
  /** File name with extension, or the title of a platform project once it was read. */
  name: string;
}

/** What a page may open. It knows only the id. */
export type OpenedFile =
  | (Common & { type: "file" | "sample"; path: string })
  | (Common & { type: "url"; url: string })
  | (Common & { type: "platform"; projectId: string });

export function fileOfPath(file: string): OpenedFile {
  return { id: randomBytes(16).toString("hex"), type: "file", name: path.basename(file), path: file };
}

/** Understands a path, an address or a project page. Throws for addresses of other schemes. */
export function parseOpenedFile(text: string, cwd: string): OpenedFile {
  // A single letter before the colon is a drive.
  const scheme = /^([a-z][a-z0-9+.-]+):/i.exec(text)?.[1].toLowerCase();
  if (!scheme) return fileOfPath(path.resolve(cwd, text));
  if (scheme === "file") return fileOfPath(fileURLToPath(text));
  if (scheme !== "http" && scheme !== "https") throw new Error(`Cannot open addresses that begin with ${scheme}:`);

  const { href, pathname } = new URL(text);
  const id = randomBytes(16).toString("hex");
  const projectId = projectIdOf(href);
  if (projectId) return { id, type: "platform", name: projectId, projectId };
  const name = decode(pathname.split("/").filter(Boolean).at(-1) ?? "") || new URL(text).hostname;
  const sample = shippedGalleryFile(href);
  if (sample?.startsWith("samples/")) return { id, type: "sample", name, path: path.join(extensionFolder, sample) };
  return { id, type: "url", name, url: href };
}

/** The number in the address of a project's page on the platform. */
function projectIdOf(url: string): string | undefined {
  const start = addresses.projectPages.find((pages) => url.startsWith(pages));
  return start && /^(\d+)\/?(?:[?#]|$)/.exec(url.slice(start.length))?.[1];
}

function decode(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}

/** Path below `extensionFolder` of the shipped copy of a gallery page or file; null when there is none. */
export function shippedGalleryFile(url: string): string | null {
  if (!addresses.extensionGallery || !url.startsWith(addresses.extensionGallery)) return null;
  const name = decode(new URL(url).pathname.slice(1));
  const file = path.extname(name) ? name : `${name}.html`;
  const isBelow = !file.split(/[\\/]/).includes("..");
  return isBelow && !file.includes("\0") && existsSync(path.join(extensionFolder, file)) ? file : null;
}

type SentContent = Omit<FileContent, "data"> & { data: ArrayBuffer | ByteSource };

/** `onRead` hears the version of a file that can be written to, once all of it has been read. */
export async function readOpenedFile(file: OpenedFile, onRead: (version: FileVersion) => void): Promise<SentContent> {
  if (file.type === "url") return { name: file.name, type: file.type, data: await download(file.url) };
  if (file.type === "platform") return readPlatformProject(file.projectId);
  const size = await checkFile(file.path).catch((error: NodeJS.ErrnoException) => {
    throw new ReadError(READ_PROBLEMS[error.code ?? ""] ?? error.message, file.path, isDenied(error));
  });
  return { name: file.name, type: file.type, data: new ByteSource(size, () => readParts(file.path, size, onRead)) };
}

/** Gives its size. Rejects when it cannot be read. */
async function checkFile(file: string): Promise<number> {
  const handle = await fs.open(file);
  try {
    await handle.read(Buffer.alloc(1), 0, 1, 0);
    return (await handle.stat()).size;
  } finally {
    await handle.close();
  }
}

/** So many bytes are read at a time. */
const PART = 1 << 20;

async function* readParts(file: string, size: number, onRead: (version: FileVersion) => void) {
  const handle = await fs.open(file);
  try {
    // Asked first, so that a change while it is read counts as one.
    const stat = await handle.stat();
    let sum = 0;
    for (let at = 0; at < size; ) {
      const { buffer, bytesRead } = await handle.read(Buffer.allocUnsafeSlow(Math.min(PART, size - at)), 0, null, at);
      if (bytesRead === 0) throw new Error("The file has become shorter");
      const part = buffer.subarray(0, bytesRead);
      at += bytesRead;
      sum = crc32(part, sum);
      // The page may ask for it as soon as it has everything.
      if (at === size) onRead(versionOf(stat, sum));
      yield part;
    }
  } finally {
    await handle.close();
  }
}

const READ_PROBLEMS: Record<string, string> = {
  ENOENT: "The file does not exist",
  EISDIR: "This is a folder, not a project",
  EACCES: "The system denies access to the file",
  EPERM: "The system denies access to the file",
};

function isDenied({ code }: NodeJS.ErrnoException): boolean {
  return code === "EACCES" || code === "EPERM";
}

/** The message names no path, since pages see it. */
export class ReadError extends Error {
  constructor(
    message: string,
    readonly path: string,
    readonly isDenied: boolean,
  ) {
    super(message);
  }
}

async function readPlatformProject(projectId: string): Promise<FileContent> {
  const metadata = await readMetadata(projectId);
  const token = typeof metadata.project_token === "string" ? metadata.project_token : "";
  const url = `${addresses.projectServer}/${projectId}?token=${encodeURIComponent(token)}`;
  const name = typeof metadata.title === "string" && metadata.title ? metadata.title : projectId;
  return { name, type: "platform", data: await download(url) };
}

async function readMetadata(projectId: string): Promise<Record<string, unknown>> {
  let failure: unknown;
  for (const descriptions of addresses.projectDescriptions) {
    try {
      return JSON.parse(new TextDecoder().decode(await download(descriptions + projectId)));
    } catch (error) {
      failure = error;
    }
  }
  throw failure;
}

async function download(url: string): Promise<ArrayBuffer> {
  const { host } = new URL(url);
  const response = await fetch(url).catch((error) => {
    throw new Error(`Cannot reach ${host}: ${error.cause?.message ?? error.message}`);
  });
  if (!response.ok) throw new Error(`${host} answered ${response.status} ${response.statusText}`);
  return response.arrayBuffer();
}
