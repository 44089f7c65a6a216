import type { FileId } from "#bridge/types.ts";
import type { AssetLike } from "#runtime/model/records.ts";
import { takeOrigins } from "#runtime/serialise/origins.ts";
import { expectCheckSums } from "#runtime/serialise/pack.ts";
import { host } from "../host.ts";

/**
 * The file that a project was opened from holds most of it. What it really holds, the first save neither sums up nor
 * sends.
 */
export function findAssets(id: FileId, assets: readonly AssetLike[]): void {
  const origins = takeOrigins(assets.map(({ data }) => data));
  if (origins.length === 0) return;
  expectCheckSums(host.findPieces(id, origins).then((isFound) => origins.filter((_, i) => isFound[i])));
}
