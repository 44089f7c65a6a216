import type { CodeWorkspace } from "#block-kit/workspace/code-workspace.ts";
import { wrapMethod } from "../../lib/wrapped-methods.ts";
import { isCodeCovered } from "../drag/block-drop-target.ts";

/**
 * Dragged blocks are drawn on an element of their own. While it carries some it lies in the page's body, since the
 * code area cuts off what reaches beyond its edges.
 */
function installBlockDragPortal(workspace: CodeWorkspace, area: HTMLElement): void {
  const surface = workspace.getBlockDragSurface();
  const { SVG_: svg } = surface;
  const home = svg.parentElement!;
  const sibling = svg.nextSibling;

  wrapMethod(surface, "setBlocksAndShow", (next, blocks) => {
    next(blocks);
    const { left, top, width, height } = area.getBoundingClientRect();
    // The texts on the blocks take their font from these classes of the code area.
    for (const name of workspace.getInjectionDiv().classList) svg.classList.add(name);
    svg.classList.remove("injectionDiv");
    document.body.append(svg);
    Object.assign(svg.style, {
      position: "fixed",
      left: `${left}px`,
      top: `${top}px`,
      width: `${width}px`,
      height: `${height}px`,
      zIndex: "1000",
    });
  });
  wrapMethod(surface, "clearAndHide", (next, newSurface) => {
    next(newSurface);
    for (const name of workspace.getInjectionDiv().classList) svg.classList.remove(name);
    svg.removeAttribute("style");
    home.insertBefore(svg, sibling?.parentNode === home ? sibling : null);
  });
}

/** Blocks over a tile or another window have left the code area and its palette, even where those lie below. */
function installBlockDropTargetOutsideCheck(workspace: CodeWorkspace): void {
  const isCovered = ({ clientX: x, clientY: y }: { clientX: number; clientY: number }) => isCodeCovered({ x, y });
  wrapMethod(workspace, "isInsideBlocksArea", (next, point) => next(point) && !isCovered(point));
  wrapMethod(workspace, "isDeleteArea", (next, point) => {
    const area = next(point);
    return area !== null && isCovered(point) ? null : area;
  });
}

/** Lets blocks be dragged from the code area over the other parts of the editor. */
export function installBlockDrags(workspace: CodeWorkspace, area: HTMLElement): void {
  installBlockDragPortal(workspace, area);
  installBlockDropTargetOutsideCheck(workspace);
}
