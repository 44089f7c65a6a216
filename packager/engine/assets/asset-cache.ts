/*
 * Keeps large downloads in a local database between visits, so that they needn't be fetched again.
 * Reading, writing and deleting all find a record through keyOf, and cleanCache drops the rest.
 */
import { BUILD_ID } from "./build-id.ts";
import { type LargeAsset, largeAssets } from "./large-assets.ts";
import { LocalDatabase } from "./local-database.ts";

const database = new LocalDatabase("q5-large-assets", 1, "assets");

/**
 * With a hash, the record outlives a new build as long as the content is the same. Without one,
 * the build is part of the key, so another build won't find it.
 */
const keyOf = ({ sha256, src }: LargeAsset): string => sha256 || `${BUILD_ID}-${JSON.stringify(src)}`;

export async function getCachedAsset(asset: LargeAsset): Promise<Uint8Array | string | null> {
  const record = await database.run("readonly", (store) => store.get(keyOf(asset)));
  return record?.data ?? null;
}

export async function cacheAsset(asset: LargeAsset, data: Uint8Array | string): Promise<void> {
  await database.run("readwrite", (store) => store.put!({ id: keyOf(asset), data }));
}

export async function forgetAsset(asset: LargeAsset): Promise<void> {
  await database.run("readwrite", (store) => store.delete!(keyOf(asset)));
}

/** Deletes what belongs to no asset of this version. */
export async function cleanCache(): Promise<void> {
  const known = new Set(Object.values(largeAssets).map(keyOf));
  await database.run("readwrite", async (store) => {
    for (const key of await store.getAllKeys()) if (!known.has(String(key))) await store.delete!(key);
  });
}
