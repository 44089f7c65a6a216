import type { Page } from "playwright-core";
import { median } from "./run.ts";

/** From a click on a tile of the sprite list until the page has drawn the scripts, for the first so many sprites in turn. */
export async function chooseSprites(page: Page, count: number): Promise<number> {
  const times = await page.evaluate(async (tiles) => {
    const found: number[] = [];
    // Of two tiles, the first is chosen at the end, as it is at the start: nothing is drawn for one that is selected.
    for (let round = 1; round <= 16; round++) {
      const tile = document.querySelectorAll<HTMLElement>('[class^="sprite-selector_sprite_"]')[round % tiles];
      await new Promise(requestAnimationFrame);
      const start = performance.now();
      const shown = new Promise((resolve) => vm.runtime.once("WORKSPACE_SHOWN", resolve));
      tile!.click();
      await shown;
      await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
      found.push(performance.now() - start);
    }
    return found;
  }, count);
  return median(times);
}
