/*
 * Checks that exported pictures of blocks can stand without the editor. A menu entry is clicked,
 * the download is caught as bytes, and an SVG is parsed again as a document of its own to be
 * measured. The steps of the test share one page and build on each other, from a single script to
 * the whole code area, a very long script and an empty workspace.
 */
import { buffer } from "node:stream/consumers";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { openScripts } from "../../testing/open-scripts.ts";

/**
 * The two blanks in the text show whether white space survives the export. The second script is
 * not below the first, so only an export of everything may contain it.
 */
const SCRIPT = `<block type="event_whenflagclicked" id="hat" x="60" y="60"><next><block type="looks_say" id="say">
  <value name="MESSAGE"><shadow type="text"><field name="TEXT">two  blanks</field></shadow></value></block></next></block>
  <block type="looks_show" id="other" x="60" y="200"/>`;

/** The file that a choice in the open menu offers. */
async function fileOf(page: Page, choice: string): Promise<Buffer> {
  // The wait starts before the click, since a download that began earlier would be missed.
  const download = page.waitForEvent("download");
  await page.locator(".blocklyContextMenu").getByText(choice).click();
  const file = await download;
  expect(file.suggestedFilename()).toMatch(/^block_\d.+\.(svg|png)$/);
  return buffer(await file.createReadStream());
}

/** What a program finds that knows nothing of the editor: all texts, the size, and what is missing. */
const open = (page: Page, file: Buffer) =>
  page.evaluate((text) => {
    const { documentElement: picture } = new DOMParser().parseFromString(text, "image/svg+xml");
    const texts = [...picture.querySelectorAll("text")].map(({ textContent }) => textContent);
    const addresses = [...picture.querySelectorAll("image")].map((image) =>
      image.getAttributeNS("http://www.w3.org/1999/xlink", "href")!.slice(0, 10),
    );
    let depth = 0;
    for (const element of picture.querySelectorAll("text")) {
      let steps = 0;
      // The element itself counts too: a text directly in the root gives 2.
      for (let around: Element | null = element; around; around = around.parentElement) steps++;
      depth = Math.max(depth, steps);
    }
    const [width, height] = ["width", "height"].map((name) => Math.round(Number(picture.getAttribute(name))));
    return { texts, addresses, depth, size: [width, height], needsPage: /class=|var\(|url\(/.test(text) };
  }, file.toString());

test("scripts become pictures that need nothing of the editor", async () => {
  const { addBlocks, change, editor, errors, openMenu, page } = await openScripts(SCRIPT, { blocks2image: {} });
  await openMenu("hat");
  const script = await open(page, await fileOf(page, "Export block as SVG"));
  expect(script).toMatchObject({ texts: ["when", "clicked", "say", "two  blanks"], needsPage: false });
  expect(script.addresses).toEqual(["data:image"]);
  await openMenu("hat");
  const png = await fileOf(page, "Export block as PNG");
  // A PNG keeps its width and height as big-endian numbers at bytes 16 and 20, after the signature
  // and the head of the first chunk.
  const size = [png.readUInt32BE(16), png.readUInt32BE(20)];
  // A PNG has twice the size, and rounding may shift that a little: a width of 100.6 becomes 201
  // pixels, while the rounded 101 doubled is 202.
  for (const [i, side] of size.entries()) expect(Math.abs(side - 2 * script.size[i]!)).toBeLessThan(3);

  const openBackground = () =>
    page
      .locator(".blocklyMainBackground")
      .first()
      .click({ button: "right", position: { x: 1000, y: 1000 }, force: true });
  await openBackground();
  const all = await open(page, await fileOf(page, "Export all as SVG"));
  expect(all.texts).toEqual([...script.texts, "show"]);

  // Long scripts too: most programs read nothing that lies some hundred deep.
  const long = Array.from({ length: 1000 }).reduce(
    (rest: string) => `<block type="looks_hide">${rest && `<next>${rest}</next>`}</block>`,
    "",
  );
  // Only the first match is replaced, so the id and the place go to the outermost block.
  await addBlocks(long.replace("<block", '<block id="long" x="250" y="60"'));
  await openMenu("long");
  const { depth, texts } = await open(page, await fileOf(page, "Export block as SVG"));
  expect(texts).toHaveLength(1000);
  expect(depth).toBeLessThan(10);

  await editor.evaluate(({ hooks }) => hooks.blocklyWorkspace!.clear());
  await openBackground();
  const entry = page.locator(".goog-menuitem", { hasText: "Export all as PNG" });
  // With no scripts left the entry stays in the menu but cannot be chosen; it goes away only when
  // the add-on is disabled below.
  expect(await entry.getAttribute("aria-disabled")).toBe("true");
  await page.keyboard.press("Escape");
  await change("blocks2image", { enabled: false });
  await openBackground();
  expect(await entry.count()).toBe(0);
  expect(errors).toEqual([]);
});
