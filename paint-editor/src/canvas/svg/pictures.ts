import { findOpaqueBounds } from "../../bitmap/pixels.ts";

/** Pixels for a unit of the document: enough for a stage that is shown large. */
const RESOLUTION = 4;
const MAX_SIDE = 4096;

/** A mask is a shape for the editor when it only shows or hides. */
function isPlainMask(mask: Element | null): boolean {
  if (!mask) return true;
  return [...mask.querySelectorAll("path, rect, circle, ellipse, polygon, polyline, line, text, image, use")].every(
    (shape) => {
      const { fill, opacity, fillOpacity, stroke } = getComputedStyle(shape);
      return fill === "rgb(255, 255, 255)" && opacity === "1" && fillOpacity === "1" && stroke === "none";
    },
  );
}

/** Finds the elements that may need to become pictures. */
export const MAYBE_FOREIGN =
  "[mask], [filter], [marker-start], [marker-mid], [marker-end], [style*=mask], [style*=filter], [style*=marker]";

/** The elements that the vector library cannot draw as the stage does. */
function findPictures(root: SVGSVGElement): SVGGraphicsElement[] {
  const found = [...root.querySelectorAll<SVGGraphicsElement>(MAYBE_FOREIGN)];
  const isForeign = (element: Element) => {
    const { mask, filter, markerStart, markerMid, markerEnd } = getComputedStyle(element);
    const id = /url\(["']?#([^"')]+)/.exec(mask)?.[1];
    const hasMarkers = [markerStart, markerMid, markerEnd].some((marker) => marker !== "none");
    return hasMarkers || filter !== "none" || (!!id && !isPlainMask(root.querySelector(`[id="${CSS.escape(id)}"]`)));
  };
  return found.filter(
    (element) =>
      !element.closest("defs, mask, clipPath, symbol, marker, pattern") &&
      isForeign(element) &&
      // The outermost one holds the others.
      !found.some((other) => other !== element && other.contains(element) && isForeign(other)),
  );
}

/** The document with one element alone, as it is drawn without the effects of the groups around it. */
function isolate(root: SVGSVGElement, element: Element): SVGSVGElement {
  const path: number[] = [];
  for (let at = element; at !== root; at = at.parentElement!) path.unshift([...at.parentElement!.children].indexOf(at));
  const copy = root.cloneNode(true) as SVGSVGElement;
  let at: Element = copy;
  for (const index of path) {
    const next = at.children[index]!;
    for (const other of [...at.children]) {
      if (
        other !== next &&
        !other.matches("defs, style, mask, clipPath, filter, marker, pattern, linearGradient, radialGradient")
      ) {
        (other as SVGElement).style.display = "none";
      }
    }
    if (at !== copy) (at as SVGElement).style.cssText += ";opacity:1;mask:none;filter:none;clip-path:none";
    at = next;
  }
  return copy;
}

async function drawPicture(root: SVGSVGElement, element: SVGGraphicsElement): Promise<void> {
  const { x, y, width, height } = root.viewBox.baseVal.width
    ? root.viewBox.baseVal
    : { x: 0, y: 0, width: root.width.baseVal.value, height: root.height.baseVal.value };
  const scale = Math.min(RESOLUTION, MAX_SIDE / Math.max(width, height));
  const alone = isolate(root, element);
  alone.setAttribute("viewBox", `${x} ${y} ${width} ${height}`);
  alone.setAttribute("width", String(width * scale));
  alone.setAttribute("height", String(height * scale));
  const image = new Image();
  image.src = `data:image/svg+xml;utf8,${encodeURIComponent(new XMLSerializer().serializeToString(alone))}`;
  await image.decode();
  const canvas = document.createElement("canvas");
  canvas.width = Math.ceil(width * scale);
  canvas.height = Math.ceil(height * scale);
  const context = canvas.getContext("2d", { willReadFrequently: true })!;
  context.drawImage(image, 0, 0);
  const drawn = findOpaqueBounds(context.getImageData(0, 0, canvas.width, canvas.height));
  if (!drawn.width) return element.remove();
  const part = document.createElement("canvas");
  part.width = drawn.width;
  part.height = drawn.height;
  part.getContext("2d")!.drawImage(canvas, -drawn.x, -drawn.y);

  const picture = document.createElementNS("http://www.w3.org/2000/svg", "image");
  const place = {
    x: x + drawn.x / scale,
    y: y + drawn.y / scale,
    width: drawn.width / scale,
    height: drawn.height / scale,
  };
  for (const [name, value] of Object.entries(place)) picture.setAttribute(name, String(value));
  picture.setAttribute("href", part.toDataURL());
  // It shows the element in the document's own coordinates, and lies in a group that may have others.
  const parent = element.parentElement as unknown as SVGGraphicsElement;
  const toRoot =
    parent === (root as SVGGraphicsElement) ? null : root.getScreenCTM()!.inverse().multiply(parent.getScreenCTM()!);
  if (toRoot) {
    const { a, b, c, d, e, f } = toRoot.inverse();
    picture.setAttribute("transform", `matrix(${[a, b, c, d, e, f].join(" ")})`);
  }
  element.replaceWith(picture);
}

/** Puts a picture in the place of each element that has a soft mask or a filter. Null when there is none. */
export function replaceByPictures(root: SVGSVGElement): Promise<unknown> | null {
  const elements = findPictures(root);
  return elements.length > 0 ? Promise.all(elements.map((element) => drawPicture(root, element))) : null;
}
