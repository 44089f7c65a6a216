import type { Field } from "blockly/core";
import type { BlockSvg } from "#block-kit/blocks/block-svg.ts";
import { isDark } from "#block-kit/colours.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { legibleOn } from "../../shared/color-utils.ts";
import { refreshAllBlocks } from "../../shared/refresh-all-blocks.ts";
import style from "./coder-style.css?inline";
import { linesOf } from "./lines.ts";

async function userscript({ addon: { tab } }: AddonPublicAPI): Promise<void> {
  const { BlockSvg, Colours, FieldImage, FieldLabel } = await tab.traps.getBlockly();
  const lines = new WeakMap<BlockSvg, SVGPathElement>();
  /** Blocks have nearly no body, so that the code area is their ground. Gives the first colour that can be seen there. */
  const seen = (...colours: string[]) =>
    colours.find((colour) => legibleOn(Colours.workspace, colour) === colour) ??
    legibleOn(Colours.workspace, colours[0]!);

  tab.wrap(FieldLabel.prototype, "applyColour", function (this: Field, next) {
    next();
    const text = this.getSvgRoot()?.querySelector("text");
    text?.style.setProperty("fill", seen((this.getSourceBlock() as BlockSvg).colourTertiary_), "important");
  });
  tab.wrap(FieldImage.prototype, "setValue", (next, source, ...rest) => {
    const folder = isDark() ? "default" : "high-contrast";
    next(String(source).replace(/[^/]+(\/(repeat|rotate-left|rotate-right)\.svg)$/, `${folder}$1`), ...rest);
  });
  tab.wrap(BlockSvg.prototype, "render", function (next, bubble) {
    next(bubble);
    if (this.isInsertionMarker()) return;
    let line = lines.get(this);
    if (!line) {
      line = document.createElementNS("http://www.w3.org/2000/svg", "path");
      line.classList.add("za-coder-lines");
      lines.set(this, line);
    }
    // What is typed into a block has no colour of its own.
    const { colour_, colourTertiary_ } = ((this.isShadow() && this.getParent()) || this) as BlockSvg;
    line.setAttribute("d", linesOf(this.outputConnection ? this.outputShape_ : null, this.width, this.height));
    line.setAttribute("stroke", seen(colour_, colourTertiary_));
    if (this.RTL) line.setAttribute("transform", "scale(-1 1)");
    this.svgPath_.before(line);
  });
  tab.whileEnabled(() => {
    refreshAllBlocks();
    return refreshAllBlocks;
  });
}

export const resources: AddonResources = { "userscript.js": userscript, "coder-style.css": style };
