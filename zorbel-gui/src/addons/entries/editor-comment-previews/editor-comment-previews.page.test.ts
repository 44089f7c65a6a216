/*
 * Opens the editor with the delay set to none, puts known blocks and comments on the workspace and
 * reads the preview box after moving the mouse over them. The one test runs in two looks and
 * changes settings as it goes, so later checks depend on the state that earlier ones left.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

/**
 * A comment is either pinned or minimized here, and only the minimized ones are to be previewed
 * from their own bar.
 */
const comment = (id: string, x: number, y: number, text: string, pinned = false) =>
  `<comment id="${id}" x="${x}" y="${y}" w="120" h="90" pinned="${pinned}" minimized="${!pinned}">${text}</comment>`;
/**
 * The call finds the text of c2 because it has the same proccode as the definition, `jump`. c4
 * holds nothing but spaces, which must count as no text.
 */
const BLOCKS = `<block type="motion_movesteps" id="move" x="40" y="40">${comment("c1", 300, 40, "on the block", true)}
    <value name="STEPS"><shadow type="math_number" id="steps"><field name="NUM">10</field></shadow></value></block>
  <block type="procedures_definition" id="define" x="40" y="160">${comment("c2", 300, 160, "on the definition")}
    <statement name="custom_block"><shadow type="procedures_prototype">
      <mutation proccode="jump" argumentids="[]" argumentnames="[]" argumentdefaults="[]" warp="false"/></shadow></statement></block>
  <block type="procedures_call" id="call" x="40" y="300">
    <mutation proccode="jump" argumentids="[]" warp="false"/></block>
  <block type="looks_show" id="plain" x="40" y="360"/>
  ${comment("c3", 40, 420, "folded")}${comment("c4", 220, 420, "  ")}`;

test.each([{}, { windows: false, locale: "ar", theme: "dark" }] as const)(
  "comments show beside the pointer, %j",
  async (look) => {
    const { addBlocks, change, errors, page } = await openEditor(
      { "editor-comment-previews": { delay: "none" } },
      look,
    );
    await addBlocks(BLOCKS);
    const box = page.locator(".za-comment-preview-inner:not(.za-comment-preview-hidden)");
    // Gives null when no box is visible. The wait is needed because the box comes from a timer
    // even with a delay of 0.
    const at = async (part: string) => {
      const { x, y, width, height } = (await page.locator(part).first().boundingBox())!;
      await page.mouse.move(x + width / 2, y + height / 2);
      await page.mouse.move(x + width / 2 + 1, y + height / 2);
      await page.waitForTimeout(50);
      return (await box.count()) ? box.textContent() : null;
    };
    const block = (id: string) => `[data-id="${id}"] > .blocklyPath`;
    const bar = (index: number) => `:nth-child(${index} of .zorbelComment) > .zorbelCommentTopBar`;

    // The typed number is a shadow, so the comment of the block around it shows.
    expect(await at(block("steps"))).toBe("on the block");
    expect(await at(block("call"))).toBe("on the definition");
    expect(await at(block("plain"))).toBe(null);
    expect([await at(bar(1)), await at(bar(2)), await at(bar(3)), await at(bar(4))]).toEqual([
      null,
      "on the definition",
      "folded",
      null,
    ]);

    // The pointer stays where it is after the press, so nothing brings the box back.
    await at(bar(3));
    await page.mouse.down();
    await page.mouse.up();
    expect(await box.count()).toBe(0);
    await change("editor-comment-previews", { "hover-view": false, "hover-view-procedure": false });
    expect([await at(bar(3)), await at(block("call")), await at(block("move"))]).toEqual([null, null, "on the block"]);
    await change("editor-comment-previews", { enabled: false });
    expect([await box.count(), await at(block("move"))]).toEqual([0, null]);
    expect(errors).toEqual([]);
  },
);
