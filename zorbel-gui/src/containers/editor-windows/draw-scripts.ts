import type { Kit } from "#block-kit/kit.ts";
import type { Size } from "#widgets/geometry.ts";
import type { CodeWorkspace } from "../code/workspace.ts";
import { type PaintedView, paintScripts } from "./paint-scripts.ts";

/** Draws scripts as a code area of that size would show them, in a workspace that nobody sees. */
export function drawScripts(kit: Kit, xml: string, { x, y, scale }: PaintedView, { width, height }: Size) {
  const element = document.createElement("div");
  element.style.cssText = `position: fixed; top: 0; left: 0; visibility: hidden; width: ${width}px; height: ${height}px;`;
  document.body.append(element);
  const main = kit.getCodeWorkspace();
  const workspace = kit.inject(element, {
    media: main?.options.pathToMedia,
    rtl: main?.RTL,
    colours: { ...kit.Colours },
    comments: true,
    readOnly: true,
    scrollbars: false,
    toolbox: null,
    zoom: { startScale: scale },
  }) as CodeWorkspace;
  try {
    kit.Xml.clearWorkspaceAndLoadFromXml(kit.Xml.scriptsToDom(xml), workspace);
    Object.assign(workspace, { scrollX: x, scrollY: y });
    workspace.translate(x, y);
    workspace.renderVisibleTopBlocks();
    return {
      scripts: paintScripts(workspace.getCanvas(), { width, height }),
      comments: [...workspace.getBubbleCanvas().children].map((comment) => comment.cloneNode(true) as Element),
    };
  } finally {
    workspace.dispose();
    element.remove();
  }
}
