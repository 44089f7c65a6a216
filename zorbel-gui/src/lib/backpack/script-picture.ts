import { writeXml } from "#runtime/util/xml.ts";
import { blockEditorLoader } from "../block-editor/loader.ts";
import { drawPortablePicture } from "../block-editor/portable-picture.ts";

/** Free space around the script. */
const MARGIN = 10;

/** The address of a picture of a script in the code area, which needs nothing of the page. */
export async function drawScript(topBlockId: string): Promise<string> {
  const block = blockEditorLoader.get().getCodeWorkspace()?.getBlockById(topBlockId);
  if (!block) throw new Error("This script is not in the code area.");
  const picture = await drawPortablePicture([block], MARGIN);
  return `data:image/svg+xml;utf-8,${encodeURIComponent(writeXml(picture))}`;
}
