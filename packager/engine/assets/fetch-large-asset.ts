import { getAdapter } from "../adapter.ts";
import { OutdatedPackagerError } from "../errors.ts";
import { BUILD_ID, verifyBuildId } from "./build-id.ts";
import { sha256Hex } from "./digest.ts";
import { fetchFromUrls } from "./download.ts";
import { type LargeAsset, type LargeAssetName, largeAssets } from "./large-assets.ts";

type Kinds = { arraybuffer: Uint8Array; text: string };
type Data = Uint8Array | string;

declare global {
  /** Assets that the page carries itself, by their `src`. */
  var __ASSETS__: Record<string, Data> | undefined;
}

async function check(name: string, { sha256, useBuildId }: LargeAsset, data: Data): Promise<void> {
  if (useBuildId && !verifyBuildId(BUILD_ID, String(data))) {
    throw new OutdatedPackagerError("Build ID does not match.");
  }
  if (sha256 === undefined) return;
  const found = await sha256Hex(typeof data === "string" ? new TextEncoder().encode(data) : data);
  if (found !== sha256) throw new Error(`Hash mismatch for ${name}, found ${found} but expected ${sha256}`);
}

/** What the cache holds, if it is sound. The cache is a help only: whatever fails in it is a miss. */
async function readCache(name: string, asset: LargeAsset): Promise<Data | null> {
  const adapter = getAdapter();
  try {
    const data = await adapter.getCachedAsset(asset);
    if (data === null) return null;
    try {
      await check(name, asset, data);
      return data;
    } catch (error) {
      console.warn("A kept file is damaged and is downloaded again", error);
      await adapter.forgetAsset(asset);
    }
  } catch (error) {
    console.warn(error);
  }
  return null;
}

/** A large asset out of the page, the cache or the net. `report` hears of the way from 0 to 1. */
export async function fetchLargeAsset<Kind extends keyof Kinds>(
  name: LargeAssetName,
  type: Kind,
  { abortTarget, report }: { abortTarget: EventTarget; report(progress: number): void },
): Promise<Kinds[Kind]> {
  const asset: LargeAsset | undefined = Object.hasOwn(largeAssets, name) ? largeAssets[name] : undefined;
  if (!asset) throw new Error(`Invalid asset: ${name}`);
  const embedded = globalThis.__ASSETS__?.[String(asset.src)];
  if (embedded !== undefined) return embedded as Kinds[Kind];
  // Code that nobody can vouch for never becomes part of somebody's application.
  if (asset.sha256 === "")
    throw new Error(`This version of the packager cannot make this: it has no digest of ${name}.`);
  report(0);
  const kept = await readCache(name, asset);
  if (kept !== null) {
    report(0.5);
    report(1);
    return kept as Kinds[Kind];
  }
  const data: Data = await fetchFromUrls({
    url: asset.useBuildId ? `${asset.src}?${BUILD_ID}` : asset.src,
    type,
    estimatedSize: asset.estimatedSize,
    progressCallback: report,
    abortTarget,
  });
  await check(name, asset, data);
  await getAdapter()
    .cacheAsset(asset, data)
    .catch((error) => console.warn(error));
  report(1);
  return data as Kinds[Kind];
}
