import { copyBlockPicture } from "../block-editor/block-picture.ts";
import { blockEditorLoader } from "../block-editor/loader.ts";
import { readAsDataURL } from "../read-data-url.ts";

const SVG = "http://www.w3.org/2000/svg";
/** Free space around the script. */
const MARGIN = 10;
const copied = ["fill", "font-family", "font-size", "font-weight"];

/** The address of a picture of a script in the code area, which needs nothing of the page. */
export async function drawScript(topBlockId: string): Promise<string> {
  const workspace = blockEditorLoader.get().getCodeWorkspace();
  const block = workspace?.getBlockById(topBlockId);
  if (!workspace || !block) throw new Error("This script is not in the code area.");
  const { drawing, height, width } = copyBlockPicture(block, MARGIN);
  const picture = document.createElementNS(SVG, "svg");
  picture.setAttribute("width", String(width));
  picture.setAttribute("height", String(height));
  picture.append(drawing);

  // Only in its old surroundings does the copy look like the script.
  workspace.getCanvas().append(picture);
  try {
    for (const element of picture.querySelectorAll<SVGElement>("*")) {
      const style = getComputedStyle(element);
      for (const property of copied) element.style.setProperty(property, style.getPropertyValue(property));
    }
  } finally {
    picture.remove();
  }
  await Promise.all(
    [...picture.querySelectorAll("image")].map(async (image) => {
      const address = image.href.baseVal;
      image.removeAttributeNS("http://www.w3.org/1999/xlink", "href");
      image.setAttribute("href", await readAsDataURL(await (await fetch(address)).blob()));
    }),
  );
  return `data:image/svg+xml;utf-8,${encodeURIComponent(new XMLSerializer().serializeToString(picture))}`;
}
