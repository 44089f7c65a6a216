import type { FileId } from "#bridge/types.ts";
import { packedHistory } from "#gui/git/repository.ts";
import type { AssetLike } from "#runtime/model/records.ts";
import { takeOrigins } from "#runtime/serialise/origins.ts";
import { host } from "../host.ts";

/** The file that a project was opened from holds most of it. What it really holds, the first save does not send. */
export function findAssets(id: FileId, assets: readonly AssetLike[]): void {
  const origins = takeOrigins([...assets.map(({ data }) => data), ...packedHistory()]);
  if (origins.length === 0) return;
  host.findPieces(id, origins).catch((error) => console.warn("The first save sends everything:", error));
}
