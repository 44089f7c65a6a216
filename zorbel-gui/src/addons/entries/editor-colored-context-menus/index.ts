/*
 * Gives the context menu of a block that block's own colours. After a right click, the colours are
 * read from the block's drawn path and set as CSS variables on Blockly's widget layer, where the
 * stylesheet picks them up under a marker class. The layer is shared with other widgets, so hiding
 * it, or disabling the addon, takes class and variables off again.
 */
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { legibleOn, removeAlpha } from "../../shared/color-utils.ts";
import style from "./userscript.css?inline";

const COLOURED = "za-contextmenu-colored";

async function userscript({ addon: { tab } }: AddonPublicAPI): Promise<void> {
  const { Colours, Gesture, WidgetDiv } = await tab.traps.getBlockly();
  tab.wrap(Gesture.prototype, "handleRightClick", function (next, event) {
    // It is forgotten when the menu is there.
    const block = this.targetBlock_;
    next(event);
    const layer = WidgetDiv.DIV;
    // A right click on the empty code area has no block, so its menu keeps the plain look.
    if (!block || !layer) return;
    const ground = removeAlpha(block.svgPath_.getAttribute("fill")!);
    const colours = { bg: ground, border: block.svgPath_.getAttribute("stroke") ?? "#0003", text: Colours.text };
    // The usual text colour is handed over together with the ground, so that the result can be
    // read on it.
    colours.text = legibleOn(ground, colours.text);
    layer.classList.add(COLOURED);
    for (const [name, colour] of Object.entries(colours)) layer.style.setProperty(`--za-contextmenu-${name}`, colour);
  });
  // Removing what is not there does no harm, so this may run without a coloured menu or a layer.
  const clear = () => {
    WidgetDiv.DIV?.classList.remove(COLOURED);
    for (const name of ["bg", "border", "text"]) WidgetDiv.DIV?.style.removeProperty(`--za-contextmenu-${name}`);
  };
  // Cleared on every hide, or the next menu on the code area would still wear the colours of the
  // last block.
  tab.wrap(WidgetDiv, "hide", (next, now) => {
    clear();
    next(now);
  });
  tab.whileEnabled(() => clear);
}

export const resources: AddonResources = { "userscript.js": userscript, "userscript.css": style };
