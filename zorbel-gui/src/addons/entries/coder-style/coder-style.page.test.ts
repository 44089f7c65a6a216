import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

const BLOCKS = `<block type="motion_movesteps" id="move" x="40" y="40"><value name="STEPS"><shadow type="math_number" id="steps">
  <field name="NUM">10</field></shadow></value></block>`;

test.each([{}, { windows: false, locale: "ar", theme: "dark" }] as const)(
  "blocks are lines and coloured texts, and whole again afterwards, %j",
  async (look) => {
    const { addBlocks, change, errors, page } = await openEditor({ "coder-style": {} }, look);
    await addBlocks(BLOCKS);
    const looks = () =>
      page.evaluate(() =>
        ["move", "steps"].map((id) => {
          const block = document.querySelector(`[data-id="${id}"]`)!;
          const body = getComputedStyle(block.querySelector(":scope > .blocklyPath")!).opacity;
          const text = getComputedStyle(block.querySelector(":scope > g > text")!).fill;
          const line = block.querySelector(":scope > .za-coder-lines")?.getAttribute("d") ?? "";
          return [body, text, line.replace(/[^A-Z]/g, "")].join(" ");
        }),
      );
    const typed = look.theme === "dark" ? "rgb(238, 238, 238)" : "rgb(87, 94, 117)";
    await expect.poll(looks).toEqual(["0.02 rgb(51, 115, 204) MV", `0.12 ${typed} MAMA`]);
    await change("coder-style", { enabled: false });
    await expect.poll(looks).toEqual(["1 rgb(255, 255, 255) ", "1 rgb(87, 94, 117) "]);
    expect(errors).toEqual([]);
  },
);
