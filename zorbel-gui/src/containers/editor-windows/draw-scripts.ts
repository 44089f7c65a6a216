import type { Kit } from "#block-kit/kit.ts";
import type { CodeWorkspace } from "#block-kit/workspace/code-workspace.ts";
import type { Size } from "#widgets/geometry.ts";
import { inHiddenWorkspace } from "../../lib/block-editor/hidden-workspace.ts";
import { type PaintedView, paintScripts } from "./paint-scripts.ts";

/** Draws scripts as a code area of that size would show them. */
export function drawScripts(kit: Kit, xml: string, { x, y, scale }: PaintedView, size: Size) {
  return inHiddenWorkspace(kit, size, { comments: true, zoom: { startScale: scale } }, (hidden) => {
    const workspace = hidden as CodeWorkspace;
    kit.Xml.clearWorkspaceAndLoadFromXml(kit.Xml.scriptsToDom(xml), workspace);
    Object.assign(workspace, { scrollX: x, scrollY: y });
    workspace.translate(x, y);
    workspace.renderVisibleTopBlocks();
    return {
      scripts: paintScripts(workspace.getCanvas(), size),
      comments: [...workspace.getBubbleCanvas().children].map((comment) => comment.cloneNode(true) as Element),
    };
  });
}
