import { type CustomFont, inlineSvgFonts } from "./fonts.ts";
import { fixLineWidths } from "./line-widths.ts";
import { cutLongLines } from "./long-lines.ts";
import { holdsPhotos } from "./photos.ts";
import { completeRoot } from "./root-tag.ts";
import { sanitizeSvg } from "./sanitize.ts";

/** An SVG text with all that it needs to show as an image; null when it is no SVG. */
export function completeDrawing(text: string, customFonts?: readonly CustomFont[]): string | null {
  // A canvas with embedded HTML on it could not be read back.
  const plain = /<(?:\w+:)?foreignObject/i.test(text) ? sanitizeSvg.sanitizeSvgText(text) : text;
  const complete = completeRoot(cutLongLines(fixLineWidths(plain)));
  return complete && inlineSvgFonts(complete, customFonts);
}

const load = (address: string): Promise<HTMLImageElement> =>
  new Promise((resolve, reject) => {
    const image = new Image();
    image.onload = () => resolve(image);
    image.onerror = () => reject(new Error("This SVG picture cannot be drawn."));
    image.src = address;
  });

/** Loads a complete drawing as an image, where no script runs and nothing is fetched. */
export async function loadSvgImage(drawing: string): Promise<HTMLImageElement> {
  // Half a character, as cutting a text can leave one, has no address.
  const whole = drawing.replace(/\p{Surrogate}/gu, "\ufffd");
  // For small pictures much faster than the address of a blob, which goes through other processes.
  if (!holdsPhotos(whole)) return load(`data:image/svg+xml;utf8,${encodeURIComponent(whole)}`);
  const address = URL.createObjectURL(new Blob([whole], { type: "image/svg+xml" }));
  return load(address).finally(() => URL.revokeObjectURL(address));
}
