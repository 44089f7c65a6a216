/*
 * Answers requests for the application's own `pq-` addresses; each scheme has a content security
 * policy and, except for the library, a folder. The address is cut and decoded first, then looked
 * up among the library's assets or below the folder once links are resolved. Both decoding and the
 * file search report failure as null, which becomes a 404 instead of an exception. The table of
 * schemes is read at each request.
 */
import { createReadStream } from "node:fs";
import fs from "node:fs/promises";
import path from "node:path";
import { hasLibraryFile, readLibraryFile } from "./library-files.ts";
import { extensionFolder, pagesFolder } from "./paths.ts";
import type { SchemeRequest, SchemeResponse } from "./shell/types.ts";

/**
 * In a policy `*` does not cover schemes such as data: and blob:, so they are listed one by one.
 * `object-src` needs its own entry, as it would otherwise fall back to the wide default.
 */
const ANYTHING =
  "default-src * 'self' 'unsafe-inline' 'unsafe-eval' data: blob: filesystem: ws: wss: http: https:; object-src 'none'";
/**
 * Scripts come from the page's own scheme only; inline ones do not run, inline styles do.
 */
const SMALL_PAGE = "default-src 'self'; style-src 'self' 'unsafe-inline'";

interface Scheme {
  /** Folder that the scheme serves; the library answers by itself. */
  folder?: string;
  /**
   * Sent with answers of status 200 and 304, unless `pagePolicies` has an entry for the file.
   */
  policy: string;
  /** Some pages have a policy of their own, by file name. */
  pagePolicies?: Record<string, string>;
  /** Pages of other origins may read the files. */
  isPublic?: boolean;
}

/**
 * The folder below `pagesFolder` has the same name as the scheme, so renaming one means renaming
 * the other.
 */
const page = (name: string, policy = SMALL_PAGE): Scheme => ({ folder: path.join(pagesFolder, name), policy });

export const schemes: Record<string, Scheme> = {
  "pq-editor": {
    ...page("pq-editor", ANYTHING),
    pagePolicies: { "addons.html": "default-src 'self' 'unsafe-inline'" },
  },
  "pq-packager": page("pq-packager", ANYTHING),
  "pq-preview": page("pq-preview", ANYTHING),
  "pq-desktop-settings": page("pq-desktop-settings"),
  "pq-privacy": page("pq-privacy"),
  "pq-about": page("pq-about"),
  "pq-update": page("pq-update"),
  "pq-security-prompt": page("pq-security-prompt"),
  "pq-file-access": page("pq-file-access"),
  // The frame inside has the same policy: a data: address may hold pictures, sounds and styles, but no script.
  "pq-data-preview": page(
    "pq-data-preview",
    "default-src 'self'; frame-src data:; img-src data:; media-src data:; font-src data:; style-src 'self' 'unsafe-inline'",
  ),
  "pq-library": { policy: "default-src 'none';", isPublic: true },
  "pq-extensions": {
    folder: extensionFolder,
    policy: "default-src 'self'; style-src 'self' 'unsafe-inline'; img-src 'self' data:",
    isPublic: true,
  },
};

/**
 * Keys are lower case and without the dot, the form in which `typeOf` looks them up.
 */
const TYPES: Record<string, string> = {
  css: "text/css; charset=utf-8",
  gif: "image/gif",
  hex: "text/plain; charset=utf-8",
  html: "text/html; charset=utf-8",
  ico: "image/x-icon",
  jpg: "image/jpeg",
  js: "text/javascript; charset=utf-8",
  json: "application/json; charset=utf-8",
  map: "application/json; charset=utf-8",
  md: "text/markdown; charset=utf-8",
  mjs: "text/javascript; charset=utf-8",
  mp3: "audio/mpeg",
  mp4: "video/mp4",
  otf: "font/otf",
  png: "image/png",
  svg: "image/svg+xml",
  ttf: "font/ttf",
  txt: "text/plain; charset=utf-8",
  wasm: "application/wasm",
  wav: "audio/wav",
  webp: "image/webp",
  woff: "font/woff",
  woff2: "font/woff2",
  zb3: "application/zip",
};

/** Serves a file of the scheme's folder. Query and fragment never choose the file. */
export async function handleScheme(name: string, request: SchemeRequest): Promise<SchemeResponse> {
  const scheme = schemes[name];
  const address = decodePath(request.url);
  // Methods other than GET and HEAD get the same 404 as an unknown scheme or an address that
  // cannot be decoded.
  if (!scheme || address === null || !["GET", "HEAD"].includes(request.method)) return { status: 404 };
  const headers: Record<string, string> = { "x-content-type-options": "nosniff" };
  // Set before the file is looked up, so that pages of other origins can also read the 404 of a
  // public scheme.
  if (scheme.isPublic) headers["access-control-allow-origin"] = "*";

  if (!scheme.folder) {
    const md5ext = address.slice(1);
    // Must come before the read: it limits names to those listed in the library folder, and
    // `readLibraryFile` joins whatever it is given into a path.
    if (!(await hasLibraryFile(md5ext))) return { status: 404, headers };
    headers["content-security-policy"] = scheme.policy;
    headers["content-type"] = typeOf(md5ext);
    headers["cache-control"] = "max-age=31536000, immutable";
    return { status: 200, headers, body: await readLibraryFile(md5ext) };
  }

  const file = await findFile(scheme.folder, address);
  if (!file) return { status: 404, headers };
  // Looked up by the file that was found, not by the address, so `/addons` and `/addons.html` both
  // get the policy of `addons.html`.
  headers["content-security-policy"] = scheme.pagePolicies?.[path.basename(file.path)] ?? scheme.policy;
  headers["content-type"] = typeOf(file.path);
  headers["content-length"] = String(file.size);
  // The build puts a part of their content into the names of these files.
  headers["cache-control"] = address.startsWith("/assets/") ? "max-age=31536000, immutable" : "no-cache";
  // Made of size and modification time, so the content need not be read. A change that keeps both
  // would go unnoticed.
  headers.etag = `"${file.size}-${file.time}"`;
  // Comes before the stream is created, so an unchanged file is not opened.
  if (request.headers["if-none-match"] === headers.etag) return { status: 304, headers };
  return { status: 200, headers, body: request.method === "HEAD" ? undefined : createReadStream(file.path) };
}

function typeOf(file: string): string {
  // With `nosniff` the browser does not guess a type, so a script or stylesheet whose extension is
  // not in the table would be refused as `application/octet-stream`.
  return TYPES[path.extname(file).slice(1).toLowerCase()] ?? "application/octet-stream";
}

function decodePath(url: string): string | null {
  const encoded = /^[^:]+:\/\/\.(\/[^?#]*)?/.exec(url)?.[1] ?? "/";
  try {
    const decoded = decodeURIComponent(encoded);
    // File functions throw on a null character, so such an address is turned away here.
    return decoded.includes("\0") ? null : decoded;
  } catch {
    return null;
  }
}

/** A file below the folder, links resolved; "/" is `index.html`, a name without extension the page of that name. */
async function findFile(folder: string, address: string): Promise<{ path: string; size: number; time: number } | null> {
  // `/editor` becomes `/editor.html`, while `/v1.2` counts as having the extension `.2` and stays
  // as it is.
  const name = address === "/" ? "/index.html" : path.extname(address) ? address : `${address}.html`;
  try {
    // The folder itself may lie behind a link. Unless it is resolved too, the comparison below
    // would fail for each file in it.
    const root = await fs.realpath(folder);
    const file = await fs.realpath(path.join(root, name));
    // The separator matters: without it, a neighbour such as `pages-old` would pass as being
    // inside `pages`.
    if (!file.startsWith(root + path.sep)) return null;
    const stat = await fs.stat(file);
    return stat.isFile() ? { path: file, size: stat.size, time: stat.mtimeMs } : null;
  } catch {
    // A missing file, a broken link and denied access all end here and look the same to the page.
    return null;
  }
}
