/*
 * Paints small scenes in a real browser page and compares each with a stored PNG, once as the
 * browser is and once with WebGL 2 refused. One page, opened before the tests, serves them all,
 * and the font must be loaded there before the first picture. Each picture comes from a new
 * renderer and travels between the page and the test as a data address, which is also how the
 * stored files are read back for the comparison.
 */
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { createRequire } from "node:module";
import path from "node:path";
import type { Page } from "playwright-core";
import { beforeAll, expect, test } from "vitest";
import { openStagePage } from "../testing/page.ts";
import type { EffectName } from "./index.ts";

/**
 * Pictures that were looked at and found right, compared with a tolerance. Delete one to have it made anew, and look at
 * it before you keep it.
 */
const references = path.join(import.meta.dirname, "references");

/**
 * Under the even-odd rule the inner 6 by 6 square stays open, so the gradient shows through the
 * white one.
 */
const face = `<svg xmlns="http://www.w3.org/2000/svg" width="60" height="50" viewBox="0 0 60 50">
  <defs><linearGradient id="g" gradientUnits="userSpaceOnUse" x1="0" y1="0" x2="60" y2="50">
    <stop offset="0" stop-color="#ffb84d"/><stop offset="1" stop-color="#e0529c"/></linearGradient></defs>
  <path d="M14 4h32q10 0 10 10v22q0 10 -10 10H14q-10 0 -10 -10V14q0 -10 10 -10z" fill="url(#g)" stroke="#333" stroke-width="3"/>
  <path fill-rule="evenodd" d="M10 12h14v14h-14z M14 16h6v6h-6z" fill="#fff"/>
  <text x="30" y="24" font-family="Sans Serif" font-size="12" fill="#222">Ab<tspan x="30" y="38">cd</tspan></text>
</svg>`;

interface Scene {
  sprites?: {
    position: [number, number];
    direction?: number;
    scale?: [number, number];
    effects?: Partial<Record<EffectName, number>>;
  }[];
  lines?: boolean;
  bubbles?: { kind: "say" | "think"; tail: "left" | "right"; text: string; position: [number, number] }[];
}

const effects: Partial<Record<EffectName, number>>[] = [
  { color: 60 },
  { fisheye: 80 },
  { whirl: 120 },
  { pixelate: 30 },
  { mosaic: 12 },
  { brightness: -40 },
  { ghost: 60 },
  { color: 120, whirl: -60, mosaic: 10, brightness: 20, ghost: 30 },
];

/**
 * The effects stand in two rows of four: number 5 gets x = -90 + 1 * 60 = -30 and y = -30.
 */
const scenes: Record<string, Scene> = {
  effects: {
    sprites: effects.map((values, i) => ({
      position: [-90 + (i % 4) * 60, i < 4 ? 30 : -30] as [number, number],
      effects: values,
    })),
  },
  "ghost over pen lines": { lines: true, sprites: [{ position: [0, 0], scale: [200, 200], effects: { ghost: 50 } }] },
  "vector costume, turned and scaled": {
    sprites: [
      { position: [40, 0], direction: 60, scale: [300, 300] },
      { position: [-90, 40], direction: 60, scale: [30, 30] },
      { position: [-90, -30], scale: [-100, 100] },
    ],
  },
  "bubbles at the edge": {
    bubbles: [
      { kind: "say", tail: "left", text: "Hello!", position: [95, 45] },
      { kind: "think", tail: "right", text: "What shall I draw with all these colours today?", position: [-40, -10] },
    ],
  },
};

let page: Page;

beforeAll(async () => {
  page = await openStagePage();
  const font = createRequire(import.meta.url).resolve("@fontsource/open-sans/files/open-sans-latin-400-normal.woff2");
  await page.evaluate(async (data) => {
    const address = `data:font/woff2;base64,${data}`;
    document.fonts.add(await new FontFace("Sans Serif", `url(${address})`).load());
    // An SVG shown as an image can't see the fonts of its page, so the same bytes are also passed
    // on as a rule.
    const rules = { "Sans Serif": `@font-face{font-family:"Sans Serif";src:url("${address}")}` };
    stageModules.svg.setStageFonts(() => rules);
  }, readFileSync(font).toString("base64"));
});

async function draw(scene: Scene): Promise<string> {
  // The function runs in the page and can't reach variables of this module, so scene and face go
  // along as arguments.
  return page.evaluate(
    async ({ scene, face }) => {
      const renderer = new stageModules.renderer.Renderer(document.createElement("canvas"), -120, 120, -60, 60);
      const skinId = renderer.createSVGSkin(face);
      // The SVG loads asynchronously; painted earlier, the costume could be missing.
      await renderer.whenSkinReady(skinId);
      const penId = renderer.createPenSkin();
      renderer.updateDrawable(renderer.createDrawable("pen"), { skinId: penId });
      // Without `lines` the loop ends at once. Otherwise widths grow from 1 to 9, with
      // half-transparent lines at even i.
      for (let i = 0; scene.lines && i < 9; i++) {
        const style = { color: [0.1, 0.4, 0.9, i % 2 ? 1 : 0.5] as const, size: i + 1 };
        renderer.drawPenLine(penId, style, -110, -50 + i * 12, 110, -40 + i * 12);
      }
      for (const sprite of scene.sprites ?? []) {
        // Whatever a sprite leaves out is undefined, and updateDrawable then keeps the drawable's
        // own value.
        renderer.updateDrawable(renderer.createDrawable("sprite"), { skinId, ...sprite });
      }
      for (const { position, ...options } of scene.bubbles ?? []) {
        const bubble = renderer.createBubbleSkin(options);
        renderer.updateDrawable(renderer.createDrawable("bubble"), { skinId: bubble, position });
      }
      renderer.resize(240, 120);
      renderer.draw();
      // Read with no await after drawing, as a WebGL canvas may lose its picture once control
      // returns to the browser.
      const address = renderer.canvas.toDataURL();
      renderer.destroy();
      return address;
    },
    { scene, face },
  );
}

/** The share of pixels that clearly differ. */
function difference(one: string, two: string): Promise<number> {
  return page.evaluate(
    async (addresses) => {
      const [a, b] = await Promise.all(
        addresses.map(async (address) => {
          const image = new Image();
          image.src = address;
          await image.decode();
          const context = new OffscreenCanvas(image.width, image.height).getContext("2d")!;
          context.drawImage(image, 0, 0);
          return context.getImageData(0, 0, image.width, image.height).data;
        }),
      );
      // Pictures of different size count as wholly different.
      if (a!.length !== b!.length) return 1;
      let different = 0;
      for (let i = 0; i < a!.length; i += 4) {
        // The largest gap among red, green and blue decides; alpha is left out. 200 against 150
        // gives 50 and counts, while a gap of exactly 48 does not.
        const apart = Math.max(...[0, 1, 2].map((part) => Math.abs(a![i + part]! - b![i + part]!)));
        if (apart > 48) different++;
      }
      return different / (a!.length / 4);
    },
    [one, two],
  );
}

/** Runs with the first WebGL alone, as on old machines. */
async function withoutWebGL2<T>(run: () => Promise<T>): Promise<T> {
  await page.evaluate(() => {
    const { getContext } = HTMLCanvasElement.prototype;
    // Not an arrow function, since `this` must be the canvas asked. Other kinds, such as "2d",
    // still pass through.
    const refuse = function (this: HTMLCanvasElement, kind: string, options?: unknown) {
      return kind === "webgl2" ? null : getContext.call(this, kind, options);
    };
    // The original is kept on the prototype because the later evaluate call shares no variables
    // with this one.
    Object.assign(HTMLCanvasElement.prototype, { getContext: refuse, getAnyContext: getContext });
  });
  const result = await run();
  await page.evaluate(() => {
    const { getAnyContext } = HTMLCanvasElement.prototype as unknown as Record<string, unknown>;
    Object.assign(HTMLCanvasElement.prototype, { getContext: getAnyContext });
  });
  return result;
}

test.each(Object.keys(scenes))("%s", async (name) => {
  const picture = await draw(scenes[name]!);
  // Each run of other characters becomes one hyphen, so "ghost over pen lines" is kept as
  // ghost-over-pen-lines.png. Names that differ only in such characters would share a file.
  const file = path.join(references, `${name.replace(/\W+/g, "-")}.png`);
  // With no file yet, the picture becomes its own reference, so the first comparison gives 0.
  if (!existsSync(file)) writeFileSync(file, Buffer.from(picture.split(",")[1]!, "base64"));
  const reference = `data:image/png;base64,${readFileSync(file).toString("base64")}`;
  // In a picture of 240 by 120 pixels, fewer than 288 may differ.
  expect(await difference(picture, reference)).toBeLessThan(0.01);
  expect(await difference(await withoutWebGL2(() => draw(scenes[name]!)), reference)).toBeLessThan(0.01);
});
