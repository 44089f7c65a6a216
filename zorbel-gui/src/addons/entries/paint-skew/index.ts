import { paintHooks } from "#paint-editor/hooks.ts";
import type { ScaleTool } from "#paint-editor/tools/bounding-box/scale-tool.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";

interface Skew {
  horizontal: number;
  vertical: number;
  pivot: paper.Point;
}

/** Slants the selection. The cross in its middle stays upright. */
function shear({ itemGroup, selectionAnchor }: ScaleTool, { horizontal, vertical, pivot }: Skew): void {
  itemGroup!.shear(horizontal, vertical, pivot);
  selectionAnchor!.shear(-horizontal, -vertical);
}

/** Takes back how far the selection was scaled in this drag. */
function unscale(tool: ScaleTool): void {
  const { itemGroup, lastSx, lastSy, pivot, selectionAnchor } = tool;
  itemGroup!.scale(1 / lastSx, 1 / lastSy, pivot);
  selectionAnchor!.scale(lastSx, lastSy);
  tool.lastSx = tool.lastSy = 1;
  tool.pivot = tool.origPivot;
  tool.centered = false;
}

/** The dragged edge follows the pointer along itself. The one across stays, or with Alt goes the other way. */
function skewTo({ index, origCenter, origPivot, origSize }: ScaleTool, { point, modifiers }: paper.ToolEvent): Skew {
  const way = point.subtract(origPivot).multiply(modifiers.alt ? 2 : 1);
  const isUpright = index % 4 === 1;
  return {
    horizontal: isUpright ? 0 : way.x / origSize.y,
    vertical: isUpright ? way.y / origSize.x : 0,
    pivot: modifiers.alt ? origCenter : origPivot,
  };
}

function userscript({ addon: { tab } }: AddonPublicAPI): void {
  tab.whileEnabled(() => {
    /** What the drag that is under way has done last. */
    let last: Skew | null = null;
    const stop = paintHooks.toolDown.on("paint-skew", () => {
      last = null;
    });
    paintHooks.toolHooks.paintSkew = function (event, next) {
      if (last) shear(this, { ...last, horizontal: -last.horizontal, vertical: -last.vertical });
      last = null;
      const { control, meta } = event.modifiers;
      if (this.isCorner || !(control || meta)) {
        next(event);
        return;
      }
      unscale(this);
      // Where scaling goes on from when the key is let go.
      this.lastPoint ??= event.lastPoint;
      last = skewTo(this, event);
      shear(this, last);
    };
    return () => {
      stop();
      paintHooks.toolHooks.paintSkew = null;
    };
  });
}

export const resources: AddonResources = { "userscript.js": userscript };
