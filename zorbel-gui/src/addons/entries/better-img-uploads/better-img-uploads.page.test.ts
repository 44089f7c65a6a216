/*
 * Chooses pictures through the "HD Upload" button of an opened editor and looks at the costumes
 * that come of them. The first test sends three files, one of them broken, and changes the sprite
 * meanwhile; then it checks where the button stands and that it goes when the addon is turned off.
 * The second compares the length of the image addresses in the page with the size of the stored
 * costume.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

test("pictures arrive in order with all their pixels, and one that is broken is named", async () => {
  const { change, dispatch, editor, errors, page, part } = await openEditor({ "better-img-uploads": {} });
  // A second sprite is needed to have another one to change to.
  await editor.evaluate(({ vm }) => vm.duplicateSprite(vm.editingTarget!.id));
  await dispatch({ type: "zorbel-gui/navigation/ACTIVATE_TAB", activeTabIndex: 1 });
  const photo = await page.evaluate(async () => {
    const canvas = new OffscreenCanvas(1920, 1080);
    const context = canvas.getContext("2d")!;
    // Lines that are lost when the picture is made smaller.
    for (let x = 0; x < 1920; x += 2) context.fillRect(x, 0, 1, 1080);
    const blob = await canvas.convertToBlob({ type: "image/jpeg" });
    // A plain array, because the result has to be serialised on its way out of the page.
    return [...new Uint8Array(await blob.arrayBuffer())];
  });
  const svg = '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"><rect width="9" height="9"/></svg>';
  const menu = part("selector_new-buttons");
  await menu.hover();
  // Waiting begins before the click, or the event could be missed.
  const chooser = page.waitForEvent("filechooser");
  await menu.getByLabel("HD Upload").click();
  await (await chooser).setFiles([
    { name: "photo.JPG", mimeType: "image/jpeg", buffer: Buffer.from(photo) },
    { name: "broken.png", mimeType: "image/png", buffer: Buffer.from("no picture") },
    { name: "drawn.svg", mimeType: "image/svg+xml", buffer: Buffer.from(svg) },
  ]);
  // They belong to the sprite that was open when they were chosen.
  await editor.evaluate(({ vm }) => vm.setEditingTarget(vm.runtime.targets[1]!.id));
  // The last two costumes, each with its name and the widths and transforms in its SVG.
  const added = () =>
    editor.evaluate(({ vm }) =>
      vm.runtime.targets[2]!.getCostumes()
        .slice(-2)
        .map(({ name, asset }) => [
          name,
          asset!
            .decodeText()
            .match(/ (width|transform)="[^"]+"/g)
            ?.join(""),
        ]),
    );
  await page.getByText("broken.png").waitFor();
  // The picture keeps its 1920 pixels and is only shown smaller: 480 / 1920 = 0.25. The drawing
  // has no transform; its two widths are those of the `svg` and the `rect`.
  expect(await added()).toEqual([
    ["photo", ' width="480" width="1920" transform="scale(0.25,0.25)"'],
    ["drawn", ' width="9" width="9"'],
  ]);

  await dispatch({ type: "zorbel-gui/navigation/ACTIVATE_TAB", activeTabIndex: 2 });
  await part("sound-editor_editor-container").waitFor();
  expect(await menu.getByLabel("HD Upload").count()).toBe(0);
  const uploads = page.getByLabel("HD Upload");
  expect(await uploads.count()).toBe(2);
  await change("better-img-uploads", { enabled: false });
  await expect.poll(() => uploads.count()).toBe(0);
  expect(errors).toEqual([]);
});

test("a photo does not stand in the page once more for each place that shows the costume", async () => {
  const { dispatch, editor, page, part } = await openEditor({ "better-img-uploads": {} });
  await dispatch({ type: "zorbel-gui/navigation/ACTIVATE_TAB", activeTabIndex: 1 });
  const photo = await page.evaluate(async () => {
    const canvas = new OffscreenCanvas(800, 600);
    const context = canvas.getContext("2d")!;
    const noise = context.createImageData(800, 600);
    // Each fourth byte is the alpha and stays opaque. Noise hardly shrinks as PNG, so about 800 *
    // 600 * 3 = 1.44 million bytes remain.
    for (let i = 0; i < noise.data.length; i++) noise.data[i] = i % 4 === 3 ? 255 : Math.random() * 255;
    context.putImageData(noise, 0, 0);
    return [...new Uint8Array(await (await canvas.convertToBlob()).arrayBuffer())];
  });
  const menu = part("selector_new-buttons");
  await menu.hover();
  const chooser = page.waitForEvent("filechooser");
  await menu.getByLabel("HD Upload").click();
  await (await chooser).setFiles([{ name: "photo.png", mimeType: "image/png", buffer: Buffer.from(photo) }]);
  const tile = part("selector_list-item").filter({ hasText: "photo" }).locator("img").first();
  // A width above 0 means that the tile has loaded its picture, so there is an address to measure.
  await expect.poll(() => tile.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBeGreaterThan(0);
  // A data URL would hold the whole picture in `currentSrc`, and so show by its length.
  const longest = () =>
    page.evaluate(() => Math.max(...Array.from(document.images, ({ currentSrc }) => currentSrc.length)));
  expect(await longest()).toBeLessThan(1e6);
  const size = await editor.evaluate(({ vm }) => vm.editingTarget!.getCostumes().at(-1)!.asset!.data.length);
  // Makes sure that the photo is large enough for the limit above to mean something.
  expect(size).toBeGreaterThan(1e6);
});
