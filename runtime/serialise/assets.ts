import type { RuntimeHost } from "../model/host.ts";
import type { AssetLike, Costume, Sound } from "../model/records.ts";
import { Asset, type AssetKind, AssetType, detectFormat } from "../storage/asset.ts";
import { settledWithin } from "../util/settled-within.ts";
import { pause } from "../util/steps.ts";
import type { Archive } from "./archive.ts";

/** Parts a name such as "0123abcd.svg". */
export function splitFileName(name: string): { id: string; format: string } {
  const dot = name.lastIndexOf(".");
  return dot < 0 ? { id: name, format: "" } : { id: name.slice(0, dot), format: name.slice(dot + 1).toLowerCase() };
}

/** Records from outside name their file in one of three ways. */
export const fileNameOf = ({ md5ext, md5, assetId, dataFormat }: Costume | Sound): string =>
  md5ext || md5 || `${assetId}.${dataFormat}`;

/** The name of the file that a record goes on with. One that was damaged has another name than the record says. */
export function currentFileName(md5ext: string, asset: AssetLike | null | undefined): string {
  const isOther = asset && asset.assetId !== splitFileName(md5ext).id;
  return isOther ? `${asset.assetId}.${asset.dataFormat}` : md5ext;
}

/** Gives a costume or sound another file, whose names it bears from then on. */
export function takeAsset(record: Costume | Sound, asset: AssetLike): void {
  const { assetId, dataFormat } = asset;
  const md5ext = `${assetId}.${dataFormat}`;
  Object.assign(record, { asset, assetId, dataFormat, md5: md5ext, md5ext });
}

const fontFormats = new Set(["ttf", "otf", "woff", "woff2"]);

export const isFontData = (asset: { data: Uint8Array }): boolean => fontFormats.has(detectFormat(asset.data) ?? "");

/**
 * An asset that a record brings along. After a way through JSON text only its bytes are left, or not even these;
 * then it is null and the storage is asked.
 */
export function toAsset(given: unknown, assetType: AssetKind, md5ext: string): AssetLike | null {
  if (typeof given !== "object" || given === null) return null;
  if (given instanceof Asset) return given;
  const { data } = given as { data?: unknown };
  const { id, format } = splitFileName(md5ext);
  if (typeof data !== "object" || data === null) return null;
  const bytes = data instanceof Uint8Array ? data : Uint8Array.from(Object.values(data));
  return bytes.length > 0 ? new Asset(assetType, format, bytes, id) : null;
}

/** Finds the asset of a costume, sound or font; null leaves it to the storage. */
export type AssetFinder = (assetType: AssetKind, md5ext: string, fileName?: string) => Promise<AssetLike | null>;

const soundFormats = new Set(["wav", "mp3", "ogg", "flac", "m4a"]);

export function assetTypeOf(format: string): AssetKind {
  if (format === "svg") return AssetType.ImageVector;
  if (soundFormats.has(format)) return AssetType.Sound;
  return fontFormats.has(format) ? AssetType.Font : AssetType.ImageBitmap;
}

/** Nobody waits longer for a server that may have the file, in milliseconds. */
const LONGEST_SEARCH = 3000;

/** What a damaged file holds may have come with the application, or have been open before. */
async function findElsewhere(search: Promise<AssetLike | null>): Promise<AssetLike | null> {
  const found = search.catch(() => null);
  return (await settledWithin(LONGEST_SEARCH, found)) ? found : null;
}

/** Assets out of an archive. They join the storage, so that the project's text alone can be loaded again. */
export function assetsOf(archive: Archive | null, runtime: RuntimeHost): AssetFinder {
  const found = new Map<string, Promise<AssetLike | null>>();
  return async (assetType, md5ext, fileName = md5ext) => {
    if (!archive) return null;
    const read = async () => {
      await pause();
      const { storage } = runtime;
      const { id, format } = splitFileName(md5ext);
      // What cannot be read counts as missing, so that the rest of the project opens.
      const data = await archive.read(fileName).catch(() => null);
      const isDamaged = archive.damaged.has(fileName);
      const whole = isDamaged && storage ? await findElsewhere(storage.load(assetType, id, format)) : null;
      if (whole) {
        archive.damaged.delete(fileName);
        return whole;
      }
      if (!data) return null;
      // Damaged bytes get a name of their own: that of the others may still lead to them elsewhere.
      const ownId = isDamaged ? undefined : id;
      return storage?.createAsset(assetType, format, data, ownId) ?? new Asset(assetType, format, data, ownId);
    };
    const known = found.get(md5ext) ?? read();
    found.set(md5ext, known);
    return known;
  };
}
