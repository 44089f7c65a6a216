/*
 * Gives blocks the chosen shape while the add-on is on, and the plain one again when it goes off.
 * Both cases pass through one function, which redraws the blocks only if setBlockShape reports a
 * change.
 */
import { plainBlockShape, setBlockShape } from "#block-kit/render/block-shape.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { refreshAllBlocks } from "../../shared/refresh-all-blocks.ts";
import { chosenBlockShape } from "./chosen-shape.ts";

async function userscript({ addon: { settings, tab } }: AddonPublicAPI): Promise<void> {
  const { BlockSvg } = await tab.traps.getBlockly();
  const show = (shape: typeof plainBlockShape) => {
    if (setBlockShape(BlockSvg, shape)) refreshAllBlocks();
  };
  tab.whileEnabled((signal) => {
    const follow = () => show(chosenBlockShape());
    settings.addEventListener("change", follow, { signal });
    follow();
    return () => show(plainBlockShape);
  });
}

export const resources: AddonResources = { "userscript.js": userscript };
