/*
 * Checks the Markdown addon on real comments, in two looks. The first test takes one comment
 * through preview, editing, a change from outside and switching the addon off and on, and watches
 * that its text is never altered by being shown. The second reads the computed colour of the label
 * while a theme addon changes.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

/**
 * Mixes what should be formatted with an address and an HTML tag that should stay text.
 */
const TEXT = `# Keys
- *left*

| a | b |
|---|---|
\`\`\`
1 < 2
\`\`\`
[go](https://a.example) [run](javascript:alert(1)) <img src=x onerror=alert(1)>`;

test.each([{}, { windows: false, locale: "zh-cn", theme: "dark" }] as const)(
  "a comment shows as formatted text and keeps its own, %j",
  async (look) => {
    const { change, editor, errors, page } = await openEditor({ "pq-comment-markdown-editor": {} }, look);
    await editor.evaluate(({ hooks: { blockly: kit, blocklyWorkspace: workspace } }, text) => {
      new kit!.WorkspaceComment(workspace!, text, 300, 300, false, "note").moveTo(20, 20);
      kit!.Events.flush();
    }, TEXT);
    const stored = () => editor.evaluate(({ vm }) => vm.editingTarget!.comments.note!.text);
    const button = page.locator(".pq-md-toggle-button");
    const preview = page.locator(".pq-md-preview-container");
    const source = page.locator(".zorbelCommentTextarea");

    await button.click();
    await source.waitFor({ state: "hidden" });
    const tags = await preview.locator("*").evaluateAll((all) => all.map(({ localName }) => localName));
    // The table has its header row only, since the next line holds a code piece, which ends it. Of
    // the two links just the first makes an `a`, and the written `<img>` makes no element.
    expect(tags.filter((tag) => tag !== "br").join(" ")).toBe("h1 ul li em table tr th th pre a");
    expect(await preview.innerText()).toContain("[run](javascript:alert(1)) <img src=x onerror=alert(1)>");
    expect(await preview.locator("a").getAttribute("rel")).toBe("noopener noreferrer");

    await preview.locator("h1").dblclick();
    expect(await source.evaluate((field) => field === document.activeElement)).toBe(true);
    expect(await source.inputValue()).toBe(TEXT);
    // Neither the field nor the project may have taken over anything from the preview.
    expect(await stored()).toBe(TEXT);
    await source.fill("**new**");
    await page.keyboard.press("Control+m");
    await preview.getByText("new", { exact: true }).waitFor();
    // Somebody else writes on.
    await editor.evaluate(({ hooks }) => hooks.blocklyWorkspace!.getCommentById("note")!.setText("## newer"));
    await preview.locator("h2").waitFor();
    // With Shift held the shortcut does nothing, so the preview stays.
    await page.keyboard.press("Control+Shift+M");
    expect(await preview.isVisible()).toBe(true);

    // Switched off while the preview is open: the textarea has to come back with the latest text,
    // and no element of the addon may be left.
    await change("pq-comment-markdown-editor", { enabled: false });
    expect(await source.inputValue()).toBe("## newer");
    expect(await page.locator('[class*="pq-md"]').count()).toBe(0);
    await change("pq-comment-markdown-editor", { enabled: true });
    // Previews made anew begin in edit mode, so one press is enough to see the heading.
    await source.press("Control+m");
    await preview.locator("h2").waitFor();
    expect(errors).toEqual([]);
  },
);

test("its texts have the colour of comments, whichever was chosen for these", async () => {
  const colours = { text: "colorOnBlack", "comment-color": "#202060" };
  const { change, editor, page } = await openEditor({ "pq-comment-markdown-editor": {}, "editor-theme3": colours });
  // Makes another comment at each poll and reads the colour that the style sheets give in the end,
  // which browsers report as `rgb(…)`.
  const colour = async () => {
    await editor.evaluate(({ hooks: { blockly: kit, blocklyWorkspace: workspace } }) => {
      new kit!.WorkspaceComment(workspace!, "", 300, 300, false).moveTo(20, 20);
    });
    return page
      .locator(".pq-md-mode-indicator")
      .first()
      .evaluate((label) => getComputedStyle(label).color);
  };
  await expect.poll(colour).toBe("rgb(255, 255, 255)");
  await change("editor-theme3", { text: "white" });
  // The text setting was white just before; once the theme is off, the label must be dark again
  // and keep nothing of it.
  await change("editor-theme3", { enabled: false });
  await expect.poll(colour).toBe("rgb(87, 94, 117)");
});
