import type { Kit } from "#block-kit/kit.ts";
import type { ToolboxBlockEntry } from "../../lib/toolbox-layout/toolbox-layout.ts";

/** A block as it looks in the palette. */
export interface BlockPicture {
  /** A copy of it goes into an SVG element of this size. */
  drawing: SVGElement;
  width: number;
  height: number;
}

export interface BlockPictures {
  /** Classes from which the texts take their font. */
  className: string;
  byKey: ReadonlyMap<string, BlockPicture>;
}

/** Room for the outline. */
const MARGIN = 1;

/** Draws all blocks in one workspace and keeps only their pictures, since a workspace for each takes seconds. */
export function drawBlockPictures(kit: Kit, blocks: readonly ToolboxBlockEntry[]): BlockPictures {
  const element = document.createElement("div");
  element.style.cssText = "position: fixed; visibility: hidden; width: 100px; height: 100px;";
  document.body.append(element);
  const main = kit.getCodeWorkspace();
  const workspace = kit.inject(element, {
    media: main?.options.pathToMedia,
    rtl: main?.RTL,
    colours: { ...kit.Colours },
    readOnly: true,
    scrollbars: false,
    toolbox: null,
  });
  try {
    const text = blocks.map(({ xmlText }) => xmlText).join("");
    const ids = kit.Xml.domToWorkspace(kit.Xml.textToDom(`<xml>${text}</xml>`), workspace);
    const pictures = ids.map((id): BlockPicture => {
      const block = workspace.getBlockById(id)!;
      const { left, top, right, bottom } = block.getBoundingRectangle();
      const { x, y } = block.getRelativeToSurfaceXY();
      const drawing = block.getSvgRoot().cloneNode(true) as SVGElement;
      drawing.setAttribute("transform", `translate(${x - left + MARGIN}, ${y - top + MARGIN})`);
      return { drawing, width: right - left + 2 * MARGIN, height: bottom - top + 2 * MARGIN };
    });
    return {
      className: [...workspace.getInjectionDiv().classList].filter((name) => name !== "injectionDiv").join(" "),
      byKey: new Map(blocks.map(({ key }, index) => [key, pictures[index]])),
    };
  } finally {
    workspace.dispose();
    element.remove();
  }
}
