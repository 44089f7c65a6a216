import * as Blockly from "blockly/core";
import { kit } from "../kit.ts";
import type { VerticalFlyout } from "../toolbox/palette.ts";
import type { Toolbox } from "../toolbox/toolbox.ts";

interface Box {
  left: number;
  top: number;
  right?: number;
  width?: number;
  bottom: number;
}

const contains = (box: Box, { clientX, clientY }: Point): boolean => {
  const right = box.right ?? box.left + (box.width ?? 0);
  return clientX >= box.left && clientX < right && clientY >= box.top && clientY < box.bottom;
};

type Point = { clientX: number; clientY: number };

/** Where a drop deletes and where it counts as a drop in the code area, in client coordinates. */
interface Areas {
  blocks: Box;
  palette: Box | null;
}

const cached = new WeakMap<Blockly.WorkspaceSvg, Areas>();

export interface AreaWorkspace extends Blockly.WorkspaceSvg {
  recordCachedAreas(): void;
  isInsideBlocksArea(event: Point): boolean;
  isDeleteArea(event: Point): number | null;
}

const members = {
  /** Measures both areas again, for drags that are under way too. */
  recordCachedAreas(this: Blockly.WorkspaceSvg): void {
    const palette = this.getFlyout() as VerticalFlyout | null;
    const blocks = this.getInjectionDiv().getBoundingClientRect();
    const box = (palette?.getClientRect() as Box | null) ?? null;
    // Below the palette lie places that take scripts, such as the backpack.
    cached.set(this, { blocks, palette: box && { ...box, top: blocks.top, bottom: blocks.bottom } });
  },

  /** Whether a drop there lands in the code area. Callers may know elements above it that take the drop. */
  isInsideBlocksArea(this: AreaWorkspace, event: Point): boolean {
    return contains(areasOf(this).blocks, event);
  },

  isDeleteArea(this: AreaWorkspace, event: Point): number | null {
    const { palette } = areasOf(this);
    const column = (this.getToolbox() as Toolbox | null)?.HtmlDiv.getBoundingClientRect();
    const inside = (palette && contains(palette, event)) || (column && contains(column, event));
    return inside ? kit.DELETE_AREA_TOOLBOX : null;
  },
};

function areasOf(workspace: AreaWorkspace): Areas {
  if (!cached.has(workspace)) workspace.recordCachedAreas();
  return cached.get(workspace) as Areas;
}

export function installAreas(): void {
  Object.assign(Blockly.WorkspaceSvg.prototype, members);
  // The library measures its own list of targets after each "resize"; ours takes its place.
  Blockly.WorkspaceSvg.prototype.recordDragTargets = function () {
    if (!this.isFlyout && this.rendered) (this as AreaWorkspace).recordCachedAreas();
  };
}
