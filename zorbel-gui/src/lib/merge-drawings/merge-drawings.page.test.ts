/*
 * Checks in a page that a merge keeps the shapes of both sides when one version is a bitmap and
 * the other is still a vector drawing. The function given to `evaluate` runs inside the page, so
 * it builds its own input and reaches `mergeVersions` through `window`, where the injected module
 * script puts it. The colours it reads come back as text and are compared outside.
 */
import { expect, test } from "vitest";
import { openStagePage } from "#runtime/testing/page.ts";
import type * as merging from "./index.ts";

declare const mergeVersions: typeof merging.mergeVersions;

test("a drawing that one makes a bitmap of keeps what others draw, whoever comes first", async () => {
  const page = await openStagePage();
  const content = `import * as merging from "/zorbel-gui/src/lib/merge-drawings/index.ts"; Object.assign(window, merging);`;
  await page.addScriptTag({ type: "module", content });
  // A module script runs some time after its tag was added, so the test waits until the function
  // is there.
  await page.waitForFunction("window.mergeVersions");
  const found = await page.evaluate(async () => {
    const sky = `<linearGradient id="sky" x2="0" y2="1"><stop stop-color="#bfe6f7"/><stop offset="1" stop-color="#f3fbfe"/></linearGradient>`;
    /** The sky with shapes on it. What reaches beyond its left edge shifts the pixels. */
    const draw = (shapes: string, beyond = 0) => ({
      isVector: true as const,
      text: `<svg xmlns="http://www.w3.org/2000/svg" width="${60 + beyond}" height="40" viewBox="${-beyond} 0 ${60 + beyond} 40">${sky}
        <rect width="60" height="40" fill="url(#sky)"/>${shapes}</svg>`,
      centreX: 30 + beyond,
      centreY: 20,
    });
    const [red, blue] = ["red", "blue"].map(
      (colour, i) => `<rect x="${5 + i * 30}" y="5" width="20" height="20" fill="${colour}"/>`,
    );
    const base = draw("");
    const bitmap = async (shapes: string) => {
      const empty = {
        isVector: false as const,
        image: { width: 1, height: 1, data: new Uint8ClampedArray(4) },
        centreX: 0,
        centreY: 0,
      };
      // With an empty bitmap as base and as the other side, the merge has to give the drawing back
      // as pixels.
      return mergeVersions(empty, draw(shapes), empty);
    };
    const colours = [];
    for (const [theirs, mine] of [
      [await bitmap(red!), draw(blue!, 7.3)],
      [draw(red!, 7.3), await bitmap(blue!)],
    ]) {
      const merged = await mergeVersions(base, theirs!, mine!);
      if (!merged || merged.isVector) return null;
      const { image, centreX, centreY } = merged;
      // The red rectangle's middle is at x 15, 15 units left of the centre at 30, and is read at
      // -30: two pixels to a unit.
      const at = (x: number, y: number) => {
        const start = ((centreY + y) * image.width + centreX + x) * 4;
        return [...image.data.slice(start, start + 4)].join();
      };
      // From the centre, in pixels: the middle of each rectangle.
      colours.push([at(-30, -10), at(30, -10)]);
    }
    return colours;
  });
  const both = ["255,0,0,255", "0,0,255,255"];
  expect(found).toEqual([both, both]);
});
