import type { Field } from "blockly/core";
import type { BlockSvg } from "#block-kit/blocks/block-svg.ts";
import { isDark } from "#block-kit/colours.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { alphaBlend, legibleOn, parseHex, removeAlpha } from "../../shared/color-utils.ts";
import { refreshAllBlocks } from "../../shared/refresh-all-blocks.ts";
import style from "./coder-style.css?inline";
import { linesOf } from "./lines.ts";

/** What the text of a block is written in. */
const INK = "--za-coder-ink";

async function userscript({ addon: { tab } }: AddonPublicAPI): Promise<void> {
  const { BlockSvg, Colours, FieldImage, FieldLabel } = await tab.traps.getBlockly();
  const lines = new WeakMap<BlockSvg, SVGPathElement>();
  /** The first of these colours that can be seen on all of these grounds. */
  const seenOn = (grounds: string[], ...colours: string[]) =>
    colours.find((colour) => grounds.every((ground) => legibleOn(ground, colour) === colour)) ??
    legibleOn(grounds[0]!, colours[0]!);

  tab.wrap(FieldLabel.prototype, "applyColour", function (this: Field, next) {
    next();
    const text = this.getSvgRoot()?.querySelector("text");
    const { colour_, colourTertiary_, outputConnection } = this.getSourceBlock() as BlockSvg;
    // White and black bodies are there for coloured texts, which keep their colours.
    const { r, g, b } = parseHex(colour_);
    const isGround = r === g && g === b;
    // Blocks have nearly no body, so that the code area is their ground. But reporters stand in one another, and that adds up.
    const body = `${removeAlpha(colour_)}${isGround && !outputConnection ? "14" : "66"}`;
    const grounds = [alphaBlend(Colours.workspace, body), Colours.workspace];
    // Others have colours for it that fit a body.
    text?.style.setProperty(INK, seenOn(grounds, colourTertiary_, colour_));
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
    line.setAttribute(
      "d",
      linesOf(this.outputConnection ? this.outputShape_ : null, this.hatStyle(), this.width, this.height),
    );
    line.setAttribute("stroke", seenOn([Colours.workspace], colour_, colourTertiary_));
    if (this.RTL) line.setAttribute("transform", "scale(-1 1)");
    this.svgPath_.before(line);
  });
  tab.whileEnabled(() => {
    refreshAllBlocks();
    return refreshAllBlocks;
  });
}

export const resources: AddonResources = { "userscript.js": userscript, "coder-style.css": style };
