/*
 * Reads the computed opacity of blocks in a real editor with the default settings, with changed
 * ones and with the addon disabled.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

/**
 * The first script starts with a hat block; the second has none and therefore counts as orphaned.
 */
const BLOCKS = `<block type="event_whenflagclicked" x="40" y="40"><next><block type="looks_show"/></next></block>
  <block type="looks_hide" x="40" y="160"/>`;

test("scripts, loose blocks and what is dragged are as transparent as chosen", async () => {
  const { addBlocks, change, errors, page } = await openEditor({ "transparent-orphans": {} });
  await addBlocks(BLOCKS);
  // The four numbers stand for the script with a hat, the loose block, a block in the palette and
  // the surface that carries dragged blocks.
  const opacities = () =>
    page.evaluate(() => {
      const scripts = document.querySelector(".blocklySvg .blocklyBlockCanvas")!;
      const palette = document.querySelector(".blocklyFlyout .blocklyDraggable")!;
      const parts = [
        scripts.children[0]!,
        scripts.children[1]!,
        palette,
        document.querySelector(".blocklyBlockDragSurface")!,
      ];
      return parts.map((part) => getComputedStyle(part).opacity).join(" ");
    });
  await expect.poll(opacities).toBe("1 0.75 1 0.75");
  await change("transparent-orphans", { block: 40, orphan: 0, dragged: 50 });
  // A transparency of 40 gives 1 - 0.4 = 0.6, for scripts and palette alike; 0 gives 1 and 50
  // gives 0.5.
  await expect.poll(opacities).toBe("0.6 1 0.6 0.5");
  await change("transparent-orphans", { enabled: false });
  await expect.poll(opacities).toBe("1 1 1 1");
  expect(errors).toEqual([]);
});
