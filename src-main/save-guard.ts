import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import { relatedFolders } from "#distribution/product.ts";
import { dataFolder, installationFolder } from "./paths.ts";

/**
 * On Windows, updates and removals empty the folders of installed programs, and projects saved there would be lost.
 * Elsewhere those folders cannot be written to.
 */
export function isPathRefused(file: string): boolean {
  if (process.platform !== "win32") return false;
  const related = relatedFolders.map((folder) => path.join(os.homedir(), folder));
  return [installationFolder, dataFolder, ...related].some((folder) => isInside(realPath(file), realPath(folder)));
}

function isInside(file: string, folder: string): boolean {
  const relative = path.relative(folder.toLowerCase(), file.toLowerCase());
  return relative === "" || (!relative.startsWith("..") && !path.isAbsolute(relative));
}

/** Resolves links in the part of the path that exists. */
function realPath(file: string): string {
  try {
    return fs.realpathSync.native(file);
  } catch {
    const folder = path.dirname(file);
    return folder === file ? file : path.join(realPath(folder), path.basename(file));
  }
}
