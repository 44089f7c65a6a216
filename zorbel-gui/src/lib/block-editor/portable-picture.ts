import type { BlockSvg } from "blockly/core";
import { copyBlockPicture } from "./block-picture.ts";

const SVG = "http://www.w3.org/2000/svg";
const XLINK = "http://www.w3.org/1999/xlink";
const XML = "http://www.w3.org/XML/1998/namespace";

/** What elements take over from those around them. */
const inherited = [
  "fill",
  "fill-opacity",
  "stroke",
  "stroke-opacity",
  "stroke-width",
  "stroke-linecap",
  "stroke-linejoin",
  "font-family",
  "font-size",
  "font-style",
  "font-weight",
  "letter-spacing",
  "text-anchor",
  "direction",
];
/** Of no use outside the editor. A filter would be missing there. */
const left = /^(?:class|id|style|filter|role|tabindex|data-.+|aria-.+)$/;

type Look = Record<string, string>;

function lookOf(element: Element): Look {
  const style = getComputedStyle(element);
  const look = Object.fromEntries(
    [...inherited, "opacity", "display"].map((name) => [name, style.getPropertyValue(name)]),
  );
  // Older programs know no colours with transparency.
  for (const name of ["fill", "stroke"]) {
    const [, channels, alpha] = /^rgba\((.+), ([\d.]+)\)$/.exec(look[name]!) ?? [];
    if (channels) Object.assign(look, { [name]: `rgb(${channels})`, [`${name}-opacity`]: alpha });
  }
  return look;
}

/**
 * Puts the groups of all blocks beside each other. In the code area each lies in the one before it, and programs refuse
 * what lies a few hundred deep.
 */
function flatten(drawing: SVGElement): void {
  const places = new Map<Element | null, DOMMatrix>();
  for (const block of drawing.querySelectorAll<SVGGElement>(".blocklyDraggable")) {
    const own = DOMMatrix.fromMatrix(block.transform.baseVal.consolidate()?.matrix);
    places.set(block, places.get(block.parentElement)?.multiply(own) ?? own);
  }
  const blocks = [...places] as [SVGGElement, DOMMatrix][];
  // The innermost first: to move a block costs as much as lies in it.
  for (const [block] of blocks.toReversed()) block.remove();
  for (const [block, { e, f }] of blocks) {
    block.setAttribute("transform", `translate(${e}, ${f})`);
    drawing.append(block);
  }
}

/** Writes what the page's sheets say of each element into its attributes, and takes out what is not to be seen. */
function keepLook(picture: SVGSVGElement): void {
  // Read first: after a change the browser would have to style everything anew.
  const looks = new Map<Element | null, Look>();
  for (const element of [picture, ...picture.querySelectorAll("*")]) looks.set(element, lookOf(element));
  for (const [element, look] of looks as Map<Element, Look>) {
    const around = looks.get(element.parentElement);
    for (const name of element.getAttributeNames()) if (left.test(name)) element.removeAttribute(name);
    for (const name of inherited) {
      if (look[name] === around?.[name]) element.removeAttribute(name);
      else element.setAttribute(name, look[name]!);
    }
    if (look.opacity !== "1") element.setAttribute("opacity", look.opacity!);
    if (look.display === "none") element.remove();
  }
}

/** Many programs show no drawings in a drawing, so icons become pixels. This many times as large they are still sharp. */
const SHARPNESS = 4;

/** The address of an icon that needs no other file. */
async function drawIcon(address: string, width: number, height: number): Promise<string> {
  if (/^data:image\/(?!svg)/.test(address)) return address;
  const icon = new Image();
  icon.crossOrigin = "anonymous";
  icon.src = address;
  await icon.decode();
  const scale = (SHARPNESS * Math.max(width, height)) / Math.max(icon.naturalWidth, icon.naturalHeight);
  const canvas = document.createElement("canvas");
  canvas.width = icon.naturalWidth * scale;
  canvas.height = icon.naturalHeight * scale;
  canvas.getContext("2d")!.drawImage(icon, 0, 0, canvas.width, canvas.height);
  return canvas.toDataURL();
}

/** Puts the icons of the blocks into the drawing. One that cannot be had keeps its address. */
async function embedIcons(picture: SVGSVGElement): Promise<void> {
  const known = new Map<string, Promise<string>>();
  const embed = async (image: SVGImageElement) => {
    const address = image.href.baseVal;
    const [width, height] = [image.width.baseVal.value, image.height.baseVal.value];
    const key = `${width} ${height} ${address}`;
    if (!known.has(key))
      known.set(
        key,
        drawIcon(address, width, height).catch(() => address),
      );
    const data = await known.get(key)!;
    image.removeAttribute("href");
    image.setAttributeNS(XLINK, "xlink:href", data);
  };
  await Promise.all([...picture.querySelectorAll("image")].map(embed));
}

/** Draws blocks of the code area so that the picture needs nothing of the page and looks the same in every program. */
export async function drawPortablePicture(blocks: readonly BlockSvg[], margin: number): Promise<SVGSVGElement> {
  const { drawing, width, height } = copyBlockPicture(blocks, margin);
  const picture = document.createElementNS(SVG, "svg");
  for (const [name, value] of Object.entries({ version: "1.1", width, height }))
    picture.setAttribute(name, String(value));
  picture.setAttributeNS(XML, "xml:space", "preserve");
  flatten(drawing);
  picture.append(drawing);
  for (const selected of picture.querySelectorAll(".blocklySelected")) selected.classList.remove("blocklySelected");
  for (const text of picture.querySelectorAll("text")) text.textContent = text.textContent!.replaceAll("\u00a0", " ");

  // Only in its old surroundings does the copy look like the blocks.
  blocks[0]!.workspace.getCanvas().append(picture);
  try {
    keepLook(picture);
  } finally {
    picture.remove();
  }
  await embedIcons(picture);
  return picture;
}
