/*
 * Drives the paint editor in a real browser page and checks what it hands to its host, what its
 * undo stack holds and what lies in the drawing. Playwright sends the keys and the pointer, while
 * code given to `evaluate` runs inside the page and reaches the editor through `paintPage`.
 * Reports are made in quiet moments, and a newer one replaces one that still waits, so a test
 * waits for a report by its number before it makes the next edit. Numbers count from the opening
 * of the page, and `show` does not set them back.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { drag, openPaintPage, toPage } from "../../testing/paint-page.ts";

/** The last version handed over, once there are as many as told. */
async function lastReport(page: Page, count: number) {
  // The count is passed as an argument because the function runs in the page and cannot see this
  // one's variables. More reports than wanted also end the wait, and then the newest is read, not
  // the one with that number.
  await page.waitForFunction((wanted) => globalThis.paintPage.reports.length >= wanted, count);
  return page.evaluate(() => {
    const [isVector, image, x, y, imageId] = globalThis.paintPage.reports.at(-1)!;
    // Pixels are reduced to their size before they leave the page, so two bitmaps of equal size
    // look the same to a test.
    const text = typeof image === "string" ? image : `${image.width} x ${image.height}`;
    return { isVector, text, x, y, imageId };
  });
}

test("a stroke becomes part of the costume, and undo and redo report the costume without and with it", async () => {
  const page = await openPaintPage();
  await page.keyboard.press("b");
  await drag(page, [400, 300], [450, 350], [500, 300]);
  const drawn = await lastReport(page, 1);
  expect(drawn).toMatchObject({ isVector: true, imageId: "first" });
  // Two paths belong to the costume that the page opens with, and the third is the stroke. After
  // the undo two are left.
  expect(drawn.text.match(/<path/g)).toHaveLength(3);
  await page.keyboard.press("Control+z");
  const undone = await lastReport(page, 2);
  expect(undone.text.match(/<path/g)).toHaveLength(2);
  await page.keyboard.press("Control+y");
  // Compares the whole report, text and centre included: a drawing rebuilt from its undo record
  // must be written exactly as it was the first time.
  expect(await lastReport(page, 3)).toEqual(drawn);
});

test("a bitmap goes out cropped, with the centre that keeps it in place", async () => {
  const page = await openPaintPage("format=bitmap");
  await page.evaluate(() => {
    paintPage.show({ image: "", imageId: "empty", imageFormat: "png" });
  });
  await page.evaluate(() => paintPage.whenOpen());
  await page.getByText("Convert to Bitmap").click();
  await lastReport(page, 1);
  await page.evaluate(() => {
    // Painting straight into the context goes past the tools, so nothing is reported until the
    // next line asks for it.
    paintPage.drawInto((context) => context.fillRect(100, 50, 200, 100));
    paintPage.session.onUpdateImage();
  });
  // The rectangle's corner at 100, 50 becomes the corner of the image. The middle of the bitmap is
  // at 480, 360, as two pixels make a unit of the 480 by 360 stage, and seen from the new corner
  // that is 380, 310.
  expect(await lastReport(page, 2)).toMatchObject({ isVector: false, text: "200 x 100", x: 380, y: 310 });
});

test.each(["", "format=bitmap"])(
  "a text can be handed over while it is written, and is one undo step (%s)",
  async (format) => {
    const page = await openPaintPage(format);
    const handOver = async () => {
      // Counted before the reports are finished, so that the wait below is for a new report and
      // not for one already there.
      const count = await page.evaluate(() => paintPage.reports.length);
      await page.evaluate(() => paintPage.session.finishReports());
      return (await lastReport(page, count + 1)).text;
    };
    const steps = () => page.evaluate(() => paintPage.paint.undo.stack.length);
    await page.keyboard.press("t");
    await drag(page, [560, 400]);
    await page.keyboard.type("W");
    const first = await handOver();
    await page.keyboard.type("WW");
    const second = await handOver();
    // Three different values mean that each call saw the text as it was at that moment. In the
    // bitmap run only sizes are compared, and there "WWW" has to come out wider than "W".
    expect(new Set(["200 x 120", first, second]).size).toBe(3);
    // The one step is the opened costume. Handing over an unfinished text must not add another.
    expect(await steps()).toBe(1);
    // The button is pressed but let go in the corner of the page, so it gets no click and converts
    // nothing. The press alone ends the text, which makes the second step.
    await page.getByText("Convert to").hover();
    await page.mouse.down();
    await page.mouse.move(0, 0);
    await page.mouse.up();
    expect(await steps()).toBe(2);
  },
);

test("turning a costume into a bitmap and back by undo ten times moves nothing", async () => {
  const page = await openPaintPage();
  const places = [];
  for (let round = 0; round < 10; round++) {
    // Each round adds two reports, one for the conversion and one for the undo, so the numbers are
    // taken from here.
    const count = await page.evaluate(() => paintPage.reports.length);
    await page.getByText("Convert to Bitmap").click();
    const bitmap = await lastReport(page, count + 1);
    expect(bitmap.isVector).toBe(false);
    await page.keyboard.press("Control+z");
    const { text, x, y } = await lastReport(page, count + 2);
    places.push({ bitmap: `${bitmap.text} ${bitmap.x} ${bitmap.y}`, text, x, y });
    await page.getByText("Convert to Bitmap").waitFor();
  }
  // Objects in a set would differ by identity, so they are compared as text. One entry means that
  // all ten rounds agree.
  expect(new Set(places.map((place) => JSON.stringify(place))).size).toBe(1);
  // Equal rounds could still all be shifted by the same amount, which the fixed centre rules out.
  expect(places[0]).toMatchObject({ x: 52, y: 37 });
});

test("a drawing comes back whole when it was turned into a bitmap while a text was written", async () => {
  const page = await openPaintPage();
  await page.keyboard.press("t");
  await drag(page, [400, 300]);
  await page.keyboard.type("Hi");
  // The second click is not for the button that leads back.
  await page.getByText("Convert to Bitmap").dblclick();
  await page.getByText("Convert to Vector").waitFor();
  // An `ImageData` turns into "[object ImageData]" as a string, so one pattern tells both kinds of
  // report apart and lists the elements of an SVG in their order.
  const stored = () => page.evaluate(() => String(paintPage.reports.at(-1)![1]).match(/<(path|text)|ImageData/g));
  await expect.poll(stored).toEqual(["ImageData"]);
  await page.keyboard.press("Control+z");
  await expect.poll(stored).toEqual(["<path", "<path", "<text"]);
});

test("an image keeps its sharp pixels when it is brought back or pasted", async () => {
  const page = await openPaintPage("format=bitmap");
  await page.getByText("Convert to Vector").click();
  await page.getByText("Convert to Bitmap").waitFor();
  await page.keyboard.press("Control+z");
  await page.keyboard.press("Control+y");
  await page.keyboard.press("Control+c");
  await page.keyboard.press("Control+v");
  const smoothing = () => {
    const items = paintPage.paper.project.activeLayer.children as paper.Raster[];
    return items.map((item) => item.smoothing);
  };
  // The first image was rebuilt by the redo, the second was pasted. Nothing was selected, so
  // copying took everything, which is that one image.
  expect(await page.evaluate(smoothing)).toEqual(["off", "off"]);
});

test("a text pasted into a bitmap keeps what leans out of its box", async () => {
  const page = await openPaintPage();
  const word = '<text x="40" y="90" font-size="80" font-style="italic" font-family="Sans Serif">f</text>';
  await page.evaluate((text) => {
    const image = `<svg xmlns="http://www.w3.org/2000/svg" width="120" height="120">${text}</svg>`;
    paintPage.show({ image, imageId: "text" });
    return paintPage.whenOpen();
  }, word);
  // The conversion empties the painting layer, so its last child is then the pasted image. If none
  // has arrived, the 0 fails the comparison below.
  const width = () => page.evaluate(() => paintPage.helpers.paintingLayer().lastChild?.bounds.width ?? 0);
  const box = await width();
  await page.keyboard.press("Control+c");
  await page.getByText("Convert to Bitmap").click();
  await lastReport(page, 1);
  await page.keyboard.press("Control+v");
  expect(await width()).toBeGreaterThan(box + 5);
});

test("what another costume has left changes nothing in this one", async () => {
  const page = await openPaintPage();
  const errors: string[] = [];
  page.on("console", (message) => errors.push(message.text()));
  const state = () =>
    page.evaluate(async () => {
      await paintPage.whenOpen();
      const { undo, selectedItems } = paintPage.paint;
      return {
        items: paintPage.paper.project.activeLayer.children.length,
        steps: undo.stack.length,
        selected: selectedItems.length,
        reports: paintPage.reports.length,
      };
    });
  // The single report is the one asked for just below. Later costumes are compared with the same
  // numbers, so a late report from an earlier one would show as a second.
  const clean = { items: 0, steps: 1, selected: 0, reports: 1 };
  await page.keyboard.press("Control+a");
  await page.evaluate(() => paintPage.session.onUpdateImage());
  await lastReport(page, 1);
  // The first costume's steps are gone, and its drawing too, though the second one is damaged.
  await page.evaluate(() => paintPage.show({ imageId: "damaged", image: "<svg><oops</svg>" }));
  await page.keyboard.press("Control+z");
  expect(await state()).toEqual(clean);
  // A bitmap that never comes leaves an empty one that can be drawn on.
  await page.evaluate(() =>
    paintPage.show({ imageId: "lost", image: "data:image/png;base64,AAAA", imageFormat: "png" }),
  );
  expect(await state()).toEqual(clean);
  // A conversion that ends too late is dropped.
  const image = '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"><rect width="9" height="9"/></svg>';
  await page.evaluate((image) => paintPage.show({ imageId: "svg", image, imageFormat: "svg" }), image);
  await page.evaluate(() => paintPage.whenOpen());
  // Both happen in one call, so the next costume is handed in while the conversion still waits for
  // its image. It then finds another `imageId` and gives up before it touches the bitmap.
  await page.evaluate(() => {
    paintPage.store.dispatch({ type: "zorbel-paint/formats/CHANGE_FORMAT", format: "BITMAP" });
    paintPage.show({ imageId: "next", image: "" });
  });
  expect(await state()).toEqual(clean);
  // And what is being drawn.
  await page.keyboard.press("b");
  const place = await toPage(page, 400, 300);
  await page.mouse.move(place.x, place.y);
  await page.mouse.down();
  await page.mouse.move(place.x + 50, place.y);
  await page.evaluate(() => paintPage.show({ imageId: "in a drag", image: "" }));
  await page.mouse.move(place.x + 100, place.y);
  await page.mouse.up();
  await page.evaluate(() => paintPage.session.settle());
  expect(await state()).toEqual(clean);
  // Also when the editor is closed in between.
  await page.evaluate(() => paintPage.session.onUpdateImage());
  await lastReport(page, 2);
  await page.evaluate(() => paintPage.remount());
  expect(await state()).toEqual({ ...clean, reports: 2 });
  expect(errors.join()).toContain("SVG import failed");
});

test("keys select, copy, paste, group and delete, one undo step each", async () => {
  const page = await openPaintPage();
  const state = () =>
    page.evaluate(() => {
      const { children } = paintPage.paper.project.activeLayer;
      const places = children.map((item) => Math.round(item.bounds.x));
      return { places, steps: paintPage.paint.undo.stack.length, mode: paintPage.paint.mode };
    });
  const { places: start } = await state();
  const [one, two] = start as [number, number];
  await page.keyboard.press("b");
  await page.keyboard.press("Control+a");
  await page.keyboard.press("Control+c");
  // What is pasted after a look at another tab lies beside the original too.
  await page.evaluate(() => {
    paintPage.remount();
    return paintPage.whenOpen();
  });
  for (let i = 0; i < 3; i++) await page.keyboard.press("Control+v");
  // Each paste lies 10 units further than the one before, and each adds both items: one + 10, two
  // + 10, one + 20 and so on.
  const pasted = [10, 20, 30].flatMap((step) => [one + step, two + step]);
  // Four steps are the opening and three pastes. Selecting and copying add none.
  expect(await state()).toEqual({ places: [one, two, ...pasted], steps: 4, mode: "SELECT" });
  await page.keyboard.press("Control+g");
  expect((await state()).places).toHaveLength(7);
  await page.keyboard.press("Control+Shift+g");
  expect((await state()).places).toHaveLength(8);
  await page.keyboard.press("Delete");
  // The last paste was still selected, so its two items are gone and the first four pasted ones
  // stay. Grouping, ungrouping and deleting bring the steps from 4 to 7, and six undos lead back
  // to the first.
  expect(await state()).toMatchObject({ places: [one, two, ...pasted.slice(0, 4)], steps: 7 });
  for (let i = 0; i < 6; i++) await page.keyboard.press("Control+z");
  expect((await state()).places).toEqual([one, two]);
});

test("keys of other scripts choose tools, and plain ones are for the project while it is played, none is heard while something hides the drawing", async () => {
  const page = await openPaintPage();
  const press = (key: string, code: number, ctrlKey = false) =>
    page.evaluate(
      (options) => {
        // A made-up event can pair any letter with any key code, such as "и" with the code of B.
        // The state is read in the same call, so the key must have taken effect at once.
        document.dispatchEvent(new KeyboardEvent("keydown", options));
        return [paintPage.paint.mode, paintPage.paint.selectedItems.length];
      },
      { key, keyCode: code, ctrlKey, cancelable: true },
    );
  expect(await press("a", 65, true)).toEqual(["SELECT", 2]);
  // As a menu does that the key closes.
  await page.evaluate(() =>
    document.addEventListener("keydown", (event) => event.preventDefault(), { capture: true, once: true }),
  );
  expect(await press("Escape", 27)).toEqual(["SELECT", 2]);
  expect(await press("и", 66)).toEqual(["BRUSH", 0]);
  await page.evaluate(() => paintPage.show({ isPlaying: () => true }));
  await page.evaluate(() => paintPage.whenOpen());
  // The mode stays BRUSH because plain keys belong to the project now. The two checks after it
  // show that Ctrl still works, while Delete leaves both items selected.
  expect(await press("e", 69)).toEqual(["BRUSH", 0]);
  expect(await press("ф", 65, true)).toEqual(["SELECT", 2]);
  expect(await press("Delete", 46)).toEqual(["SELECT", 2]);
  await page.evaluate(() => {
    const cover = document.createElement("div");
    cover.style.cssText = "position: fixed; inset: 0";
    document.body.append(cover);
  });
  expect(await press("x", 88, true)).toEqual(["SELECT", 2]);
});

test("what cannot be pasted does not keep back the rest", async () => {
  const page = await openPaintPage();
  const places = await page.evaluate(async () => {
    const { paper, session, store } = paintPage;
    const count = () => paper.project.activeLayer.children.length;
    const before = count();
    session.onCopyToClipboard();
    const copied = paintPage.paint.clipboard.items;
    const odd = [null, "shape", [], ["Nothing", {}], { length: 2 }];
    const put = (clipboardItems: unknown[]) =>
      store.dispatch({ type: "zorbel-paint/clipboard/SET", clipboardItems } as never);
    // The odd records come first, so a failure in one of them would also keep the good ones from
    // being pasted.
    put([...odd, ...copied]);
    session.onPasteFromClipboard();
    await new Promise((done) => setTimeout(done));
    const after = count();
    put(odd);
    session.onPasteFromClipboard();
    await new Promise((done) => setTimeout(done));
    return { added: after - before, copied: copied.length, thenAdded: count() - after };
  });
  // Without this, the next check would hold even if nothing had been copied and nothing pasted.
  expect(places.copied).toBeGreaterThan(0);
  expect(places).toMatchObject({ added: places.copied, thenAdded: 0 });
});
