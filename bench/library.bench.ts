import type { Page } from "playwright-core";
import { LIBRARY_SERVER } from "#distribution/product.ts";
import { openEditor } from "../e2e/editor.ts";
import { report } from "./run.ts";

/** The cards that are in view at first, in a window of the usual size. */
const FIRST_ROWS = 28;

/** The largest library, in the real application. People are to see its first rows within a fifth of a second. */
export default async function run(): Promise<void> {
  const { app, page } = await openEditor();
  try {
    const reference = await showPictures(page);
    const name = "opening the costume library until its first rows show, against their pictures alone";
    report(name, { ours: await open(page), reference, goal: 2 });
    const still = await frameTime(page, 0);
    const scrolling = "scrolling all of it, against a still page";
    report(`${scrolling}, while the pictures come`, { ours: await frameTime(page, 60), reference: still, goal: 1.2 });
    await frameTime(page, -60);
    report(scrolling, { ours: await frameTime(page, 60), reference: still, goal: 1.2 });
    await page.keyboard.press("Escape");
    report("opening it again, against the pictures alone", { ours: await open(page), reference, goal: 0.5 });
  } finally {
    await app.stop();
  }
}

/** Milliseconds until as many pictures as the first rows have are drawn in the page as it is. */
const showPictures = (page: Page): Promise<number> =>
  page.evaluate(
    async ([count, server]) => {
      const sprites = await (await fetch("static/libraries/sprites.json")).json();
      const box = document.body.appendChild(document.createElement("div"));
      box.style.cssText = "position: fixed; inset: 0; z-index: 9999";
      const start = performance.now();
      const pictures = sprites.slice(-count).map(({ costumes }: { costumes: { md5ext: string }[] }) => {
        const picture = new Image(100, 100);
        picture.src = `${server}/internalapi/asset/${costumes[0]!.md5ext}/get/`;
        return new Promise((resolve) => {
          picture.onload = resolve;
          box.append(picture);
        });
      });
      await Promise.all(pictures);
      await new Promise(requestAnimationFrame);
      box.remove();
      return performance.now() - start;
    },
    [FIRST_ROWS, LIBRARY_SERVER] as const,
  );

/** Milliseconds from the press until the pictures of the first rows are drawn. */
const open = (page: Page): Promise<number> =>
  page.evaluate(async (count) => {
    const start = performance.now();
    AppStateStore.dispatch({ type: "zorbel-gui/modals/OPEN_MODAL", modal: "costumeLibrary" });
    const isShown = () => {
      const pictures = [...document.querySelectorAll<HTMLImageElement>('[class^="library-item_library-item-image_"]')];
      const first = pictures.slice(0, count);
      return first.length === count && first.every(({ complete, naturalWidth }) => complete && naturalWidth > 0);
    };
    do await new Promise(requestAnimationFrame);
    while (!isShown());
    return performance.now() - start;
  }, FIRST_ROWS);

/** Milliseconds between frames while the list moves by so many pixels in each. */
const frameTime = (page: Page, step: number): Promise<number> =>
  page.evaluate(async (pixels) => {
    const list = document.querySelector('[class^="library_library-scroll-grid_"]')!;
    const frames = 240;
    const start = await new Promise<number>(requestAnimationFrame);
    let last = start;
    for (let frame = 0; frame < frames; frame++) {
      list.scrollTop += pixels;
      last = await new Promise<number>(requestAnimationFrame);
    }
    return (last - start) / frames;
  }, step);
