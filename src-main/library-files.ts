import fs from "node:fs/promises";
import path from "node:path";
import { promisify } from "node:util";
import { brotliDecompress } from "node:zlib";
import { addresses, LIBRARY_SERVER } from "#distribution/product.ts";
import { logger } from "./logger.ts";
import { libraryFolder } from "./paths.ts";
import type { RequestRule } from "./shell/types.ts";

const ENDING = ".br";
let names: Promise<Set<string>> | null = null;

async function listFolder(): Promise<Set<string>> {
  try {
    const files = await fs.readdir(libraryFolder);
    return new Set(files.map((name) => (name.endsWith(ENDING) ? name.slice(0, -ENDING.length) : name)));
  } catch (error) {
    logger.warn("LIBRARY", "The library files cannot be listed", String(error));
    return new Set();
  }
}

/** Whether the library holds the asset of this name. */
export async function hasLibraryFile(md5ext: string): Promise<boolean> {
  names ??= listFolder();
  return (await names).has(md5ext);
}

/** The asset's bytes. Ask `hasLibraryFile` first: only listed names are safe to read. */
export async function readLibraryFile(md5ext: string): Promise<Uint8Array> {
  return promisify(brotliDecompress)(await fs.readFile(path.join(libraryFolder, md5ext + ENDING)));
}

/** Answers from the library what a page asks of a server for costumes and sounds, as far as it is there. */
export async function ruleForAsset(url: string): Promise<RequestRule> {
  const server = [LIBRARY_SERVER, ...addresses.assetServers].find((each) => url.startsWith(`${each}/`));
  if (!server) return {};
  const md5ext = /[0-9a-f]{32}\.[a-z0-9]{3}/i.exec(url)?.[0].toLowerCase();
  return md5ext && (await hasLibraryFile(md5ext))
    ? { redirect: `pq-library://./${md5ext}` }
    : { cancel: server === LIBRARY_SERVER };
}
