import { SVG } from "./references.ts";

/** Pictures whose own size tells how they lie, which the library does not ask for. */
export const NEEDS_SIZE = "image:is(:not([width]), :not([height]), [preserveAspectRatio*=slice])";

const FRAME = ["x", "y", "width", "height", "preserveAspectRatio"];

/** Puts a picture that fills its frame and reaches beyond it into a document that cuts it. */
function cut(image: SVGImageElement, width: number, height: number): void {
  const group = document.createElementNS(SVG, "g");
  const frame = document.createElementNS(SVG, "svg");
  for (const { name, value } of [...image.attributes]) {
    if (/href$/.test(name)) continue;
    (FRAME.includes(name) ? frame : group).setAttribute(name, value);
    image.removeAttribute(name);
  }
  frame.setAttribute("viewBox", `0 0 ${width} ${height}`);
  image.replaceWith(group);
  group.append(frame);
  frame.append(image);
}

/** Gives each picture of a drawing the size in which browsers show it. */
export async function sizeImages(root: SVGSVGElement): Promise<void> {
  for (const image of root.querySelectorAll<SVGImageElement>(NEEDS_SIZE)) {
    const { naturalWidth: width, naturalHeight: height } = await load(image.href.baseVal);
    if (!width) continue;
    if (image.matches("[width][height]")) cut(image, width, height);
    const [givenWidth, givenHeight] = [image.width.baseVal.value, image.height.baseVal.value];
    image.setAttribute("width", String(givenWidth || (givenHeight ? (givenHeight * width) / height : width)));
    image.setAttribute("height", String(givenHeight || (givenWidth ? (givenWidth * height) / width : height)));
  }
}

async function load(address: string): Promise<HTMLImageElement> {
  const image = new Image();
  image.src = address;
  await image.decode().catch(() => {});
  return image;
}
