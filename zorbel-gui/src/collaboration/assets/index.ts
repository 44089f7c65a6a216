import type { Collaboration } from "../room/room.ts";
import { extensionAppliers } from "../stage/extensions.ts";
import { applyAssetEvent, assetAppliers } from "./appliers.ts";
import { contextOf } from "./context.ts";
import { assetParts } from "./parts.ts";

/** Sprites, costumes and sounds. */
export function installAssets(collaboration: Collaboration): void {
  const { edits, parts } = collaboration;
  const context = contextOf(collaboration);
  const appliers = { ...assetAppliers, ...extensionAppliers };
  edits.register("asset-event", async (event) => {
    // From here on, what happens is this user's unless it is wrapped in `change`.
    await null;
    await applyAssetEvent(appliers, event, context);
  });
  parts.push(...assetParts(context));
}
