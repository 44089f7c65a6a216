/** A part of a drawing. */
export interface Frame {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** Where a document lies in a frame of other proportions: at its start, in the middle, or at its end. */
const shares = { Min: 0, Mid: 0.5, Max: 1 };

/**
 * Gives a document its size in pixels, and a `viewBox` in the same proportions. The library would stretch the drawing,
 * where browsers leave room around it.
 */
export function fitFrame(root: SVGSVGElement): void {
  const [x = 0, y = 0, boxWidth = 0, boxHeight = 0] = readViewBox(root);
  const [givenWidth, givenHeight] = [readLength(root, "width"), readLength(root, "height")];
  if (!(boxWidth > 0 && boxHeight > 0)) {
    // As browsers have it, and the stage.
    const size = [givenWidth ?? 300, givenHeight ?? 150] as const;
    root.setAttribute("width", String(size[0]));
    root.setAttribute("height", String(size[1]));
    if (size[0] > 0 && size[1] > 0) root.setAttribute("viewBox", ["0 0", ...size].join(" "));
    return;
  }
  // One side alone tells the other.
  const width = givenWidth ?? (givenHeight === null ? boxWidth : (givenHeight * boxWidth) / boxHeight);
  const height = givenHeight ?? (width * boxHeight) / boxWidth;
  root.setAttribute("width", String(width));
  root.setAttribute("height", String(height));

  const ratio = root.getAttribute("preserveAspectRatio") ?? "";
  const scales = [width / boxWidth, height / boxHeight] as const;
  if (!width || !height || ratio.includes("none") || Math.abs(scales[0] / scales[1] - 1) < 1e-3) return;
  const scale = ratio.includes("slice") ? Math.max(...scales) : Math.min(...scales);
  const shareOf = (axis: string) =>
    shares[(new RegExp(`${axis}(M[a-z]{2})`).exec(ratio)?.[1] ?? "Mid") as keyof typeof shares];
  const [seenWidth, seenHeight] = [width / scale, height / scale];
  const left = x - (seenWidth - boxWidth) * shareOf("x");
  const top = y - (seenHeight - boxHeight) * shareOf("Y");
  root.setAttribute("viewBox", [left, top, seenWidth, seenHeight].join(" "));
}

/** In pixels; null for a share of something unknown. */
function readLength(root: SVGSVGElement, name: "width" | "height"): number | null {
  const { baseVal } = root[name];
  if (baseVal.unitType === SVGLength.SVG_LENGTHTYPE_PERCENTAGE) return null;
  // The element itself has fewer digits.
  const plain = Number(root.getAttribute(name));
  return Number.isNaN(plain) ? baseVal.value : plain;
}

export const readViewBox = (root: SVGSVGElement): number[] =>
  (root.getAttribute("viewBox") ?? "")
    .split(/[\s,]+/)
    .filter(Boolean)
    .map(Number);
