/*
 * Drives the editor in a browser page by its buttons, keys and pointer, and reads the outcome from
 * the global `paintPage`. Each test opens a page of its own, either empty or with three squares,
 * so drawing and undo steps start afresh. What is passed to `page.evaluate` runs in the browser:
 * it sees none of the variables of the test, and values have to go in as arguments and come back
 * as plain data. Where the interface may lag behind the drawing, `expect.poll` repeats the reading
 * until it fits.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { openPaintPage } from "../../testing/paint-page.ts";

/**
 * Without `exact`, a name matches as a part and in any case: "Back" would find "Backward" too, and
 * "Group" would find "Ungroup".
 */
const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });
/**
 * A button without the attribute counts as enabled.
 */
const isEnabled = async (page: Page, name: string) =>
  (await button(page, name).getAttribute("aria-disabled")) !== "true";

/** Opens a page with three squares, from the bottom: red, green and blue. */
async function openWithSquares(): Promise<Page> {
  const page = await openPaintPage();
  await page.evaluate(() => {
    // The squares start at 0, 20 and 40 and are 10, 11 and 12 high, so together they just fill the
    // 50 by 12 of the image.
    const squares = ["#ff0000", "#00ff00", "#0000ff"].map(
      (color, i) => `<rect x="${i * 20}" width="10" height="${10 + i}" fill="${color}"/>`,
    );
    const image = `<svg xmlns="http://www.w3.org/2000/svg" width="50" height="12">${squares.join("")}</svg>`;
    paintPage.show({ image, imageId: "squares", rotationCenterX: 25, rotationCenterY: 6 });
  });
  // The tests count on the squares being children 0, 1 and 2 of the layer, so the page is handed
  // over only after the image is open.
  await page.evaluate(() => paintPage.whenOpen());
  return page;
}

/**
 * The indices are places in the layer at the time of the call, counted from the bottom. After a
 * change of order the same index means another item.
 */
const select = (page: Page, ...indices: number[]) =>
  page.evaluate((indices) => {
    paintPage.paper.project.deselectAll();
    for (const i of indices) paintPage.paper.project.activeLayer.children[i]!.selected = true;
    // Marking items in the library is not enough: the session has to take the selection over.
    paintPage.session.setSelectedItems();
  }, indices);

const state = (page: Page) =>
  page.evaluate(() => {
    const { children } = paintPage.paper.project.activeLayer;
    const names: Record<string, string> = { "#ff0000": "red", "#00ff00": "green", "#0000ff": "blue" };
    // A group of differently coloured squares has no single fill, so it gets no colour name and
    // appears by its class, as "Group".
    const order = children.map((item) => names[item.fillColor?.toCSS(true) ?? ""] ?? item.className);
    return { order: order.join(" "), steps: paintPage.paint.undo.pointer };
  });

test("the commands of the first row do one undo step each, where there is something to do", async () => {
  const page = await openWithSquares();
  await select(page, 0);
  // Red already lies at the bottom, and a single item makes no group.
  expect([await isEnabled(page, "Backward"), await isEnabled(page, "Group")]).toEqual([false, false]);
  await button(page, "Forward").click();
  expect(await state(page)).toEqual({ order: "green red blue", steps: 1 });
  await button(page, "Front").click();
  expect(await state(page)).toEqual({ order: "green blue red", steps: 2 });
  await expect.poll(() => isEnabled(page, "Front")).toBe(false);
  // Several keep their order among themselves.
  await select(page, 1, 2);
  await button(page, "Back").click();
  // In "green blue red", places 1 and 2 were blue and red. They go below green with blue still
  // under red.
  expect(await state(page)).toEqual({ order: "blue red green", steps: 3 });
  await button(page, "Group").click();
  expect((await state(page)).order).toBe("Group green");
  await button(page, "Ungroup").click();
  expect(await state(page)).toEqual({ order: "blue red green", steps: 5 });
  await button(page, "Undo").click();
  // Undo takes back the ungrouping alone: the pointer goes from 5 to 4 and the group is there
  // again.
  expect(await state(page)).toEqual({ order: "Group green", steps: 4 });
});

test("without a selection, mirroring and deleting concern the whole costume", async () => {
  const page = await openWithSquares();
  const places = () =>
    page.evaluate(() => paintPage.paper.project.activeLayer.children.map((item) => Math.round(item.bounds.x)));
  const [red, green, blue] = await places();
  await button(page, "Flip Horizontal").click();
  // Mirrored about the middle of all three, red and blue change places and green stays where it
  // is.
  expect(await places()).toEqual([blue, green, red]);
  expect((await state(page)).order).toBe("red green blue");
  // What is hidden may lie anywhere.
  await page.evaluate(() => void (paintPage.paper.project.activeLayer.lastChild.visible = false));
  await button(page, "Flip Horizontal").click();
  // Only red and green count now. They stand at the old places of blue and green, so mirroring
  // about their own middle makes them change places; with the hidden square in the reckoning they
  // would land elsewhere.
  expect((await places()).slice(0, 2)).toEqual([green, blue]);
  await button(page, "Delete").click();
  // The order is empty only if the hidden square has gone as well. The three steps are two flips
  // and one deletion.
  expect(await state(page)).toEqual({ order: "", steps: 3 });
});

test("a press on the drawing takes the keys from a field elsewhere in the page", async () => {
  const page = await openWithSquares();
  await page.evaluate(() => {
    const field = Object.assign(document.createElement("textarea"), { value: "text" });
    field.style.cssText = "position: fixed; right: 0; bottom: 0";
    document.body.append(field);
  });
  // The page may have text areas of its own; the added one comes last in the body.
  const field = page.locator("textarea").last();
  await field.click();
  const canvas = (await page.locator("canvas").first().boundingBox())!;
  await page.mouse.click(canvas.x + 10, canvas.y + 10);
  // If the field still had the focus, these keys would empty it and leave the squares alone.
  await page.keyboard.press("Control+a");
  await page.keyboard.press("Delete");
  expect([(await state(page)).order, await field.inputValue()]).toEqual(["", "text"]);
});

test("points become round and pointed", async () => {
  const page = await openWithSquares();
  await page.evaluate(() => {
    paintPage.session.changeMode("RESHAPE");
    const path = new paintPage.paper.Path([
      [400, 300],
      [450, 200],
      [500, 300],
    ]);
    path.strokeColor = new paintPage.paper.Color("black");
    // Only the middle point is selected, so the buttons have one point to work on.
    path.segments[1]!.selected = true;
    paintPage.session.setSelectedItems();
  });
  const handle = () =>
    page.evaluate(() => {
      const { handleIn, handleOut } = (paintPage.paper.project.activeLayer.lastChild as paper.Path).segments[1]!;
      // Rounding can give -0, which `toEqual` tells apart from 0. Adding 0 turns it into 0.
      return [handleIn.x, handleIn.y, handleOut.x, handleOut.y].map((value) => Math.round(value) + 0);
    });
  await button(page, "Curved").click();
  // The neighbours lie at the same height on both sides, so the handles come out level and equally
  // long.
  expect(await handle()).toEqual([-44, 0, 44, 0]);
  await expect.poll(() => isEnabled(page, "Curved")).toBe(false);
  await button(page, "Pointed").click();
  expect(await handle()).toEqual([0, 0, 0, 0]);
  expect((await state(page)).steps).toBe(2);
});

test("texts take the font that is chosen; a press beside the list brings the earlier ones back", async () => {
  const page = await openWithSquares();
  await page.evaluate(() => {
    const { PointText } = paintPage.paper;
    // The texts differ in their font, so a preview that is not taken back properly would show in
    // at least one of them.
    for (const [i, fontFamily] of ["Serif", "Pixel"].entries()) {
      const text = new PointText({ point: [400, 200 + 60 * i], content: "Hello", fontFamily, fontSize: 30 });
      text.selected = true;
    }
    paintPage.session.setSelectedItems();
    paintPage.session.onUpdateImage();
    // The list is there with the text tool alone.
    paintPage.store.dispatch({ type: "zorbel-paint/modes/CHANGE_MODE", mode: "TEXT" });
  });
  const before = await page.evaluate(() => paintPage.paint.font);
  await button(page, before).click();
  await button(page, "Marker").hover();
  // Hovering is enough to change the font, before anything is clicked.
  expect(await page.evaluate(() => paintPage.paint.font)).toBe("Marker");
  await page.keyboard.press("b");
  expect(await page.evaluate(() => paintPage.paint.font)).toBe(before);
  await page.keyboard.press("Control+a");
  await page.keyboard.press("t");
  await button(page, before).click();
  await button(page, "Marker").hover();
  // The press that closes the list chooses no tool.
  await button(page, "Brush").click();
  // The list is offered with the text tool alone, so this click would find nothing if the press on
  // "Brush" had chosen the brush.
  await button(page, before).click();
  await button(page, "Marker").hover();
  const canvas = (await page.locator("canvas").first().boundingBox())!;
  await page.mouse.click(canvas.x + 10, canvas.y + 10);
  // The button closes the list as well.
  await button(page, before).click();
  // With the list open, the button and the entry of the current font share a name, and a click
  // needs a single match. The button comes first.
  await button(page, before).first().click();
  await expect.poll(() => button(page, "Marker").count()).toBe(0);
  const fonts = () =>
    page.evaluate(() => {
      const { children } = paintPage.paper.project.activeLayer;
      const texts = children.filter((item) => item.className === "PointText") as paper.PointText[];
      return { font: paintPage.paint.font, families: texts.map((text) => text.fontFamily) };
    });
  // The list was closed by a key, a tool, the canvas and its own button, and none of these left
  // "Marker" behind.
  expect(await fonts()).toEqual({ font: before, families: ["Serif", "Pixel"] });
  await page.evaluate(() => {
    for (const item of paintPage.paper.project.activeLayer.children) item.selected = item.className === "PointText";
    paintPage.session.setSelectedItems();
  });
  const box = () =>
    page.evaluate(
      () =>
        paintPage.paper.project.getItems({ match: ({ data }: paper.Item) => data.isSelectionBound })[0]!.bounds.width,
    );
  // Measured before the preview. Another font makes the texts wider or narrower, so the frame
  // around them has to return to this width when Escape takes the preview back.
  const width = await box();
  await button(page, before).click();
  await button(page, "Marker").hover();
  await page.keyboard.press("Escape");
  expect(await box()).toBe(width);
  await button(page, before).click();
  await button(page, "Marker").click();
  expect(await fonts()).toEqual({ font: "Marker", families: ["Marker", "Marker"] });

  // Undo leaves the list with a font that the texts no longer have.
  const { steps } = await state(page);
  await page.evaluate(() => paintPage.session.onUndo());
  expect((await fonts()).families).toEqual(["Serif", "Pixel"]);
  await button(page, "Marker").click();
  // The button still says "Marker" after the undo, so the name stands twice; the entry in the list
  // is the last.
  await button(page, "Marker").last().click();
  expect(await fonts()).toEqual({ font: "Marker", families: ["Marker", "Marker"] });
  // Undo moved the pointer back by one, and choosing the font again moved it forward by one. A
  // choice that was ignored because the list already showed "Marker" would leave it one short.
  expect((await state(page)).steps).toBe(steps);

  // For one text it is the right one at once.
  await select(page, 3);
  // Every round starts with the font that the round before has chosen, so the button can be found
  // only if it shows the font of the text.
  for (const [shown, chosen] of [
    ["Marker", "Pixel"],
    ["Pixel", "Marker"],
    ["Marker", "Curly"],
  ] as const) {
    await button(page, shown).click();
    await button(page, chosen).last().click();
  }
  await page.evaluate(() => paintPage.session.onUndo());
  // One undo leads from "Curly" to "Marker" and no further, and the list follows it.
  expect(await fonts()).toEqual({ font: "Marker", families: ["Marker", "Marker"] });
});

test("a long list of fonts scrolls beside its button, where the pointer would choose one", async () => {
  const page = await openPaintPage();
  const font = await page.evaluate(() => {
    paintPage.show({ customFonts: Array.from({ length: 40 }, (_, i) => ({ name: `Font ${i}`, family: `font${i}` })) });
    paintPage.store.dispatch({ type: "zorbel-paint/modes/CHANGE_MODE", mode: "TEXT" });
    return paintPage.paint.font;
  });
  await button(page, font).click();
  const opener = (await button(page, font).first().boundingBox())!;
  const firstFont = (await button(page, font).last().boundingBox())!;
  // The entry begins under the lower edge of the button. If the list lay over the button, the
  // pointer would rest on an entry and choose it by hovering.
  expect(firstFont.y).toBeGreaterThan(opener.y + opener.height);
  await button(page, "Font 39").click();
  // The list shows the name "Font 39", but the state holds the family.
  expect(await page.evaluate(() => paintPage.paint.font)).toBe("font39");
});

test("languages with long words leave the captions of icon buttons to the tooltips", async () => {
  const page = await openPaintPage("locale=gl");
  const buttons = page.locator("[class*=labeled-icon-button_mod-edit-field]");
  // This also requires that there are such buttons: without any, the set would be empty and not
  // hold one empty text.
  expect(new Set(await buttons.allInnerTexts())).toEqual(new Set([""]));
  expect(await buttons.first().getAttribute("title")).not.toBe("");
});

test("the captions above a bitmap's fields can be seen whole", async () => {
  const page = await openPaintPage("format=bitmap");
  await page.setViewportSize({ width: 1280, height: 800 });
  const top = async (text: string) => (await page.getByText(text, { exact: true }).boundingBox())!.y;
  const editor = page.locator("[data-narrow]");
  // The caption starts below the upper edge of the editor, so it is not cut off there.
  await expect.poll(async () => (await top("Costume")) - (await editor.boundingBox())!.y).toBeGreaterThan(0);
  const { y, height } = (await page.getByLabel("Costume").boundingBox())!;
  // The caption of the second row begins no higher than the field above it ends.
  expect(await top("Fill")).toBeGreaterThanOrEqual(y + height);
});

test("the bars follow the width of the window", async () => {
  const page = await openWithSquares();
  // The width is set anew with each poll, and the counts are read until the layout has settled.
  const shown = async (width: number) => {
    await page.setViewportSize({ width, height: 800 });
    // The palette's buttons stand in as many columns as there are places from the left.
    const columns = () =>
      page.evaluate(() => {
        const buttons = [...document.querySelectorAll("[class^=paint-editor_mode-selector] > [role=button]")];
        return new Set(buttons.map((each) => each.getBoundingClientRect().left)).size;
      });
    return {
      columns: await columns(),
      more: await button(page, "More").count(),
      label: await page.getByText("Costume", { exact: true }).count(),
    };
  };
  await expect.poll(() => shown(1296)).toEqual({ columns: 2, more: 0, label: 1 });
  // In the editor the stage and the list of costumes take the rest. The canvas is never narrower than the stage.
  await page.evaluate(() => document.getElementById("app")!.style.setProperty("width", "calc(100vw - 651px)"));
  // The editor is 651 pixels narrower than the window here: 645, 644 and 606 wide.
  for (const width of [1296, 1295, 1257]) {
    await page.setViewportSize({ width, height: 800 });
    await expect.poll(() => page.evaluate(() => paintPage.paper.view.element.clientWidth)).toBeGreaterThanOrEqual(480);
  }
  await page.evaluate(() => document.getElementById("app")!.style.removeProperty("width"));
  await expect.poll(() => shown(1274)).toEqual({ columns: 1, more: 0, label: 1 });
  // One pixel less than before brings the "More" button and takes the caption away.
  await expect.poll(() => shown(1273)).toEqual({ columns: 1, more: 1, label: 0 });
  await select(page, 0);
  await button(page, "More").click();
  await page.keyboard.press("Escape");
  await expect.poll(() => button(page, "Front").count()).toBe(0);
  // Escape closes the menu but must not reach the drawing, where it could drop the selection.
  expect(await page.evaluate(() => paintPage.paint.selectedItems.length)).toBe(1);
  // A wider stage takes the room away.
  await page.evaluate(() => paintPage.show({ width: 640 }));
  await page.evaluate(() => paintPage.whenOpen());
  await expect.poll(() => shown(1274)).toEqual({ columns: 1, more: 1, label: 0 });
});

test("tools that have no room in one column stand in two", async () => {
  const page = await openPaintPage("size=630x640");
  await page.setViewportSize({ width: 1280, height: 900 });
  const layout = () =>
    page.evaluate(() => {
      const buttons = [...document.querySelectorAll("[class^=paint-editor_mode-selector] > [role=button]")];
      const places = buttons.map((each) => each.getBoundingClientRect());
      const { bottom } = document.getElementById("app")!.getBoundingClientRect();
      return {
        columns: new Set(places.map(({ left }) => left)).size,
        areInside: places.every((place) => place.bottom <= bottom),
      };
    });
  await expect.poll(layout).toEqual({ columns: 1, areInside: true });
  // Something has opened below the editor, in a window as high as before.
  await page.evaluate(() => document.getElementById("app")!.style.setProperty("height", "480px"));
  // The window keeps its height of 900, so the layout has to follow the size of the element: a
  // listener for the window's resizing would notice nothing.
  await expect.poll(layout).toEqual({ columns: 2, areInside: true });
});
