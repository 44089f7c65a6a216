/*
 * Checks the faces on blocks that start a script: where they appear, how their pupils turn with
 * the pointer, and that a script can be dragged by its face. It runs once with the default look
 * and once with Arabic and a dark theme.
 */
import { expect, test } from "vitest";
import { openScripts } from "../../testing/open-scripts.ts";

const SCRIPTS = `<block type="event_whenflagclicked" id="hat" x="60" y="60"><next><block type="looks_show"/></next></block>
  <block type="looks_hide" id="plain" x="60" y="260"/>`;

test.each([{}, { locale: "ar", theme: "dark" }] as const)(
  "blocks that start a script wear a face, whose eyes follow the pointer, %j",
  async (look) => {
    const { editor, errors, grip, page, scripts } = await openScripts(SCRIPTS, { "cat-blocks": { watch: true } }, look);
    const face = page.locator('.blocklyBlockCanvas [data-id="hat"] > .blocklyFace');
    await face.waitFor();
    expect(await page.locator('.blocklyBlockCanvas [data-id="plain"] .blocklyFace').count()).toBe(0);
    // It stands on its block and inside the place that the block takes.
    const headHeight = await editor.evaluate(({ hooks }) => {
      const block = hooks.blocklyWorkspace!.getBlockById("hat")!;
      const { top } = block.getBoundingRectangle();
      return block.getRelativeToSurfaceXY().y - top;
    });
    expect(headHeight).toBe(32);

    const head = (await face.boundingBox())!;
    const middle = { x: head.x + head.width / 2, y: head.y + head.height / 2 };
    const pupils = face.locator(".blocklyFacePupils");
    const pointTo = async (dx: number, dy: number) => {
      await page.mouse.move(middle.x + dx, middle.y + dy);
      // The pupils turn in an animation frame requested by the pointer's move. The second of two
      // nested frames comes surely after that one.
      await editor.evaluate(
        () => new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve))),
      );
      const { x, y } = (await pupils.boundingBox())!;
      return { x, y };
    };
    const [left, right, above, below] = [
      await pointTo(-150, 0),
      await pointTo(150, 0),
      await pointTo(0, -80),
      await pointTo(0, 150),
    ];
    // Each distance is beyond the 60 pixels at which the pupils have turned fully, so they should
    // shift by nearly 1.9 units to either side.
    expect(right.x - left.x).toBeGreaterThan(1);
    expect(below.y - above.y).toBeGreaterThan(1);

    // A hand takes the block by its face.
    await page.mouse.move(middle.x, middle.y);
    await page.mouse.down();
    // In the Arabic case the drag goes to the left instead of the right.
    await page.mouse.move(middle.x + ("locale" in look ? -60 : 60), middle.y + 200, { steps: 4 });
    await page.mouse.up();
    expect(Math.abs((await grip("hat")).y - middle.y)).toBeGreaterThan(150);
    expect(await scripts()).toContain("whenflagclicked show");
    expect(errors).toEqual([]);
  },
);
