import fs from "node:fs/promises";
import path from "node:path";
import type { FileType } from "../types.ts";

export interface Listing {
  path: string;
  parent: string | null;
  entries: { name: string; path: string; isFolder: boolean }[];
}

/** Replaces what no file name can hold, so that a proposed name never chooses a folder or hides the file. */
export function safeFileName(name: string): string {
  // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is taken out
  const safe = name.replace(/[\\/:*?"<>|\u0000-\u001f]/g, "_");
  const extension = /\.\w{1,9}$/.exec(safe)?.[0] ?? "";
  const stem = safe.slice(0, safe.length - extension.length).replace(/^[\s.]+$/, "_");
  return shorten(stem) + extension;
}

/** In bytes, on usual disks. */
const LONGEST_NAME = 255;

/** Leaves room for the extension. A letter that the end cuts through is left out. */
const shorten = (stem: string): string =>
  new TextDecoder().decode(Buffer.from(stem).subarray(0, LONGEST_NAME - 55), { stream: true });

/** Extensions that somebody may want instead of the usual one. */
const OTHERS = [
  "zb",
  "zb2",
  "zb3",
  "csv",
  "gif",
  "htm",
  "html",
  "jpeg",
  "jpg",
  "json",
  "mp3",
  "mp4",
  "png",
  "svg",
  "txt",
];

/**
 * Adds the extension when the name has none, as "race v1.2" and "dr.who": dialogs would not show such a file again.
 * Shortens what no disk takes.
 */
export function completeName(file: string, extension: string): string {
  const end = path.extname(file).slice(1).toLowerCase();
  const isComplete = extension === "" || end === extension.toLowerCase() || OTHERS.includes(end);
  const { dir, base, name, ext } = path.parse(isComplete ? file : `${file}.${extension}`);
  return path.join(dir, Buffer.byteLength(base) > LONGEST_NAME ? shorten(name) + ext : base);
}

/** Folders, then files of the type; hidden ones left out. A folder that is gone gives the nearest one above it. */
export async function listFolder(wanted: string, type: FileType | null): Promise<Listing> {
  let folder = path.resolve(wanted);
  while (!(await fs.stat(folder).catch(() => null))?.isDirectory() && path.dirname(folder) !== folder) {
    folder = path.dirname(folder);
  }
  const names = (await fs.readdir(folder)).filter((name) => !name.startsWith("."));
  const entries = await Promise.all(
    names.map(async (name) => {
      const file = path.join(folder, name);
      const stat = await fs.stat(file).catch(() => null);
      return { name, path: file, isFolder: stat?.isDirectory() ?? false };
    }),
  );
  const ending = type && `.${type.extension}`;
  const parent = path.dirname(folder);
  return {
    path: folder,
    parent: parent === folder ? null : parent,
    entries: entries
      .filter(({ name, isFolder }) => isFolder || !ending || name.toLowerCase().endsWith(ending))
      .sort((a, b) => Number(b.isFolder) - Number(a.isFolder) || a.name.localeCompare(b.name)),
  };
}
