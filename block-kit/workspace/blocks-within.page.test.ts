/*
 * Loads a stack of the blocks a, b and c into a page and asks which of them boxes near the middle
 * one meet.
 */
import { expect, test } from "vitest";
import type { BlockSvg } from "../blocks/block-svg.ts";
import { openKitPage } from "../testing/page.ts";
import type { CodeWorkspace } from "./code-workspace.ts";

test("a box on the face of a block meets that one alone, whatever hangs around it", async () => {
  const { page } = await openKitPage();
  const met = await page.evaluate(() => {
    const number = `<value name="STEPS"><shadow type="math_number"><field name="NUM">10</field></shadow></value>`;
    const next = `<next><block type="looks_hide" id="c"/></next>`;
    const xml = `<xml><block type="looks_show" id="a" x="60" y="60"><next><block type="motion_movesteps" id="b">${number}${next}</block></next></block></xml>`;
    kit.Xml.domToWorkspace(kit.Xml.textToDom(xml), workspace);
    kit.renderNow();
    const { left, top, width, height } = (workspace.getBlockById("b") as BlockSvg).svgPath_.getBoundingClientRect();
    const notch = kit.BlockSvg.NOTCH_HEIGHT * workspace.scale;
    const idsIn = (from: number, to: number) =>
      (workspace as CodeWorkspace)
        .blocksWithin({ left, right: left + width, top: from, bottom: to })
        .map(({ id }) => id)
        .sort()
        .join("");
    // The outline of b ends with its notch, which lies over c; without taking it off, the first
    // box would meet c, too.
    const bottom = top + height - notch;
    // Two pixels inside the edges b is met without its shadow, two pixels outside a and c join it,
    // and far below there is nothing.
    return [idsIn(top + 2, bottom - 2), idsIn(top - 2, bottom + 2), idsIn(bottom + 200, bottom + 300)];
  });
  expect(met).toEqual(["b", "abc", ""]);
});
