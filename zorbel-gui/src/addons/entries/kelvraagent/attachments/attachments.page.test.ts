/*
 * Drives the agent's window in a page to check two ways of adding blocks to a message: a rectangle
 * drawn over them, and the entry in a block's menu. Both tests read the added text from the
 * expanded chip and then press the chip's first button, which shows blocks in the code area while
 * they exist and in a dialog once they are gone. They share a script of five blocks with a lone
 * block below it.
 */
import { expect, test } from "vitest";
import type { Look } from "../../../testing/open-editor.ts";
import { openScripts } from "../../../testing/open-scripts.ts";

const script = `<block type="event_whenflagclicked" id="hat" x="40" y="60"><next>
  <block type="looks_show" id="show"><next><block type="looks_hide" id="hide"><next>
  <block type="looks_nextcostume" id="costume"><next><block type="motion_ifonedgebounce" id="bounce"/></next></block>
</next></block></next></block></next></block><block type="looks_nextbackdrop" id="other" x="40" y="400"/>`;

async function openAgent(look?: Look) {
  const opened = await openScripts(script, { kelvraagent: {} }, look);
  const { grip, page } = opened;
  const agent = page.getByRole("region", { name: "KelvraAgent" });
  return {
    ...opened,
    agent,
    chips: agent.getByRole("listitem"),
    /** Draws a rectangle from one block to another. */
    async draw(from: string, to: string) {
      const [start, end] = [await grip(from), await grip(to)];
      await page.mouse.move(start.x, start.y);
      await page.mouse.down();
      // Moves in three steps because dragRectangle hands on a box only after more than one move; a
      // single jump would count as a click.
      await page.mouse.move(end.x + 10, end.y, { steps: 3 });
      await page.mouse.up();
    },
  };
}

test.each([{}, { windows: false, locale: "ar" }])(
  "a rectangle over blocks adds them, and they are found again, %j",
  async (look) => {
    const { agent, chips, draw, editor, errors, page, scripts } = await openAgent(look);
    const before = await scripts();
    await page.getByTitle("KelvraAgent").click();
    await agent.getByText("Select blocks").click();
    const told: string[] = [];
    // Listens before the drag, since the refusal comes as a dialog and the page waits until that
    // is answered. It serves one dialog only: the second rectangle is expected to raise none.
    page.once("dialog", (dialog) => {
      told.push(dialog.message());
      void dialog.accept();
    });
    // This meets costume and bounce of the long script as well as the lone block, so there are two
    // root blocks and the range is refused.
    await draw("costume", "other");
    expect(told).toEqual(["Only blocks of one script can be selected"]);
    // The user may try again.
    await draw("show", "costume");
    await chips.waitFor();
    await chips.getByText("Expand").click();
    expect(await chips.locator("pre").textContent()).toBe(
      "looks.show() // blockId: show;\nlooks.hide() // blockId: hide;\nlooks.nextcostume() // blockId: costume;",
    );
    // Nothing was dragged.
    expect(await scripts()).toEqual(before);

    // Another sprite is open, and its code far away.
    const isShown = () => page.locator('[data-id="show"] > .blocklyPath').first().isVisible();
    // The stage has none of these blocks, so opening the chip must first bring back the sprite
    // that holds them.
    await editor.evaluate(({ vm }) => vm.setEditingTarget(vm.runtime.getTargetForStage()!.id));
    await expect.poll(isShown).toBe(false);
    await chips.getByRole("button").first().click();
    await expect.poll(isShown).toBe(true);
    expect(errors).toEqual([]);
  },
);

test("a block's menu adds it with all that follows, and opens the window", async () => {
  const { chips, choose, editor, openMenu, page } = await openAgent();
  await openMenu("hide");
  await choose("Add to chat");
  await chips.getByText("Expand").click();
  // Begins at the block whose menu was opened, so hat and show are missing. Unlike the text of a
  // rectangle, it names no block ids.
  expect(await chips.locator("pre").textContent()).toBe(
    "looks.hide();\nlooks.nextcostume();\nmotion.ifonedgebounce();",
  );
  // Blocks that are gone are shown as they were.
  await editor.evaluate(({ hooks }) => hooks.blocklyWorkspace!.clear());
  await chips.getByRole("button").first().click();
  expect(await page.getByRole("dialog").textContent()).toContain("looks.hide();");
});
