/*
 * Moves the stage to the left with a style sheet, and fits the area in which the palette deletes
 * scripts to the palette as it is drawn, so that the sprites beside it can take what is dropped on
 * them.
 */
import { layoutHooks } from "../../../lib/editor-hooks/layout.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import style from "./stageleft.css?inline";

const { stageHidden } = layoutHooks;

/** Scripts that are dropped beyond the palette are deleted. Now the sprites are there, which take them. */
async function keepWhatSpritesGet({ addon: { tab } }: AddonPublicAPI): Promise<void> {
  const { VerticalFlyout } = await tab.traps.getBlockly();
  tab.wrap(VerticalFlyout.prototype, "getClientRect", function (next) {
    const rect = next();
    // Without a rect its null is passed on. Otherwise only the horizontal values are replaced, and
    // the vertical ones stay as next gave them.
    const shown = rect && stageHidden.available() && this.svgGroup_?.getBoundingClientRect();
    return shown ? Object.assign(rect, { left: shown.left, right: shown.right, width: shown.width }) : rect;
  });
  const measure = () => window.dispatchEvent(new Event("resize"));
  tab.onSwitch(measure);
  measure();
}

export const resources: AddonResources = {
  "fix-share-the-love.js": keepWhatSpritesGet,
  "stageleft.css": style,
};
