/*
 * Scales the text of blocks to the chosen percentage and returns to 100 when the add-on goes off.
 * The stylesheets change how the text looks, while the script changes the height that the blocks
 * reckon with and then redraws them.
 */
import { defaultGeometry } from "#block-kit/render/geometry.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { refreshAllBlocks } from "../../shared/refresh-all-blocks.ts";
import { clearTextCache } from "../../shared/text-width-cache.ts";
import bold from "./bold.css?inline";
import shadow from "./shadow.css?inline";
import size from "./size.css?inline";

const PLAIN = 100;
/** Texts of the plain size keep the one that they have without the add-on. */
const RESIZED = "za-resized-block-text";

async function userscript({ addon: { settings, tab } }: AddonPublicAPI): Promise<void> {
  const { BlockSvg, Field } = await tab.traps.getBlockly();
  const draw = (percent: number) => {
    document.documentElement.classList.toggle(RESIZED, percent !== PLAIN);
    // Starts from the default and not from the present value, so repeated changes do not add up:
    // 200 always gives twice the default.
    BlockSvg.TEXT_HEIGHT = (defaultGeometry.TEXT_HEIGHT * percent) / PLAIN;
    // Widths measured at the former size would give blocks of the wrong width, so both caches are
    // emptied before the redraw.
    Field.cacheWidths_ = {};
    clearTextCache();
    refreshAllBlocks();
  };
  tab.whileEnabled((signal) => {
    const follow = () => draw(settings.get("size"));
    settings.addEventListener("change", follow, { signal });
    follow();
    return () => draw(PLAIN);
  });
}

export const resources: AddonResources = {
  "userscript.js": userscript,
  "size.css": size,
  "bold.css": bold,
  "shadow.css": shadow,
};
