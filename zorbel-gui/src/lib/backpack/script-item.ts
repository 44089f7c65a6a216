import type { StandaloneBlocks } from "#runtime/machine/scripts.ts";
import { toBase64 } from "#runtime/util/base64.ts";
import { drawScript } from "./script-picture.ts";
import { makeBackpackThumbnail } from "./thumbnail.ts";

interface DraggedScript {
  blockObjects: StandaloneBlocks;
  topBlockId: string;
  /** For a script that is gone by the time it is stored. */
  picture?: Promise<string>;
}

/** Makes a backpack item of a script of the code area. */
export async function serializeScriptForBackpack({ blockObjects, topBlockId, picture }: DraggedScript) {
  return {
    type: "script",
    name: "code",
    mime: "application/json",
    body: toBase64(new TextEncoder().encode(JSON.stringify(blockObjects))),
    thumbnail: await makeBackpackThumbnail(await (picture ?? drawScript(topBlockId))),
  };
}
