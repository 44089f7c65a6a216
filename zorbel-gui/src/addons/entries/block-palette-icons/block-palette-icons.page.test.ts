/*
 * Checks that the palette's categories have different pictures with the addon and none of their
 * own without it.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

test("each category of the editor has a picture of its own", async () => {
  const { change, errors, page } = await openEditor({ "block-palette-icons": {} });
  // The set keeps equal backgrounds once, so its size is the number of different pictures.
  const pictures = () =>
    page
      .locator(".zorbelCategoryItemBubble")
      .evaluateAll(
        (bubbles) => new Set(bubbles.map((bubble) => getComputedStyle(bubble, "::after").backgroundImage)).size,
      );
  await expect.poll(pictures).toBe(9);
  await change("block-palette-icons", { enabled: false });
  // With the addon off the bubbles share one and the same value, which leaves a single entry.
  await expect.poll(pictures).toBe(1);
  expect(errors).toEqual([]);
});
