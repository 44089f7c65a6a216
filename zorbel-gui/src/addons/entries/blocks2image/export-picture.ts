import type { BlockSvg } from "blockly/core";
import { loadSvgImage } from "#runtime/svg/index.ts";
import { writeXml } from "#runtime/util/xml.ts";
import { drawPortablePicture } from "../../../lib/block-editor/portable-picture.ts";
import { addonDownloadBlob } from "../../shared/download-blob.ts";

/** Room for the outline. */
const MARGIN = 1;
/** How much larger a PNG is than the blocks at their usual size. */
const SCALE = 2;
/** Browsers draw nothing on a larger canvas. */
const LONGEST_SIDE = 65_535;
const LARGEST_AREA = 2 ** 28;

/** What a file may be called on every system. */
const fileName = (date: Date, ending: string): string =>
  `block_${date.toLocaleDateString()}-${date.toLocaleTimeString()}${ending}`.replace(/[\\/:*?"<>|\s]+/g, "-");

/** Draws a picture on pixels, smaller where it would be too large for that. */
async function toPng(picture: SVGSVGElement): Promise<Blob> {
  const [width, height] = [picture.width.baseVal.value, picture.height.baseVal.value];
  const scale = Math.min(SCALE, LONGEST_SIDE / Math.max(width, height), Math.sqrt(LARGEST_AREA / (width * height)));
  // The image is as sharp as it is large.
  picture.setAttribute("viewBox", `0 0 ${width} ${height}`);
  picture.setAttribute("width", String(width * scale));
  picture.setAttribute("height", String(height * scale));
  const image = await loadSvgImage(writeXml(picture));
  const canvas = new OffscreenCanvas(Math.floor(width * scale), Math.floor(height * scale));
  canvas.getContext("2d")!.drawImage(image, 0, 0);
  return canvas.convertToBlob();
}

/** Offers a picture of the blocks, with all that is inside and below them, as a file. */
export async function exportPicture(blocks: readonly BlockSvg[], format: "SVG" | "PNG"): Promise<void> {
  const picture = await drawPortablePicture(blocks, MARGIN);
  const file = format === "PNG" ? await toPng(picture) : new Blob([writeXml(picture)], { type: "image/svg+xml" });
  addonDownloadBlob(fileName(new Date(), `.${format.toLowerCase()}`), file);
}
