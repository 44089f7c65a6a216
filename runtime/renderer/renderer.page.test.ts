/*
 * Checks the renderer in a real browser page, by the colours, boxes and answers it gives. What is
 * handed to `page.evaluate` runs in that page and sees none of this module's constants, so shapes
 * go in as arguments and plain data comes back to be compared here. `beforeAll` opens the one page
 * that the tests share and puts `openStage` on its global object. Each test makes its own renderer
 * and destroys it at the end, and has to undo what else it changes on the page.
 */
import type { Page } from "playwright-core";
import { beforeAll, expect, test } from "vitest";
import { openStagePage } from "../testing/page.ts";
import type { DrawableChanges, LayerName, Renderer } from "./index.ts";

let page: Page;

/** A stage on the page, 480 by 360, with `add`: a drawable that shows a picture of 100 by 100 units. */
interface Stage {
  renderer: Renderer;
  add(paths: Record<string, string>, changes?: DrawableChanges, layer?: LayerName): number;
  /** The colour at a point of the stage, as "r,g,b". */
  seen(x: number, y: number): string;
}

declare global {
  // For the type checker only: the callbacks below are checked as if they ran here, while the
  // function itself exists just in the page, once `beforeAll` has run.
  var openStage: () => Stage;
}

beforeAll(async () => {
  page = await openStagePage();
  await page.evaluate(() => {
    globalThis.openStage = () => {
      const renderer = new stageModules.renderer.Renderer(document.createElement("canvas"), -240, 240, -180, 180);
      return {
        renderer,
        add(paths, changes, layer = "sprite") {
          const canvas = document.createElement("canvas");
          canvas.width = canvas.height = 200;
          const context = canvas.getContext("2d")!;
          for (const [color, path] of Object.entries(paths)) {
            context.fillStyle = color;
            context.fill(new Path2D(path));
          }
          const id = renderer.createDrawable(layer);
          // 200 canvas pixels at 2 per unit make the 100 units. Path coordinates therefore count
          // half units from the upper left corner, and 100 is the middle of the sprite. `changes`
          // comes last and can override the skin.
          renderer.updateDrawable(id, { skinId: renderer.createBitmapSkin(canvas, 2), ...changes });
          return id;
        },
        seen(x, y) {
          // From stage coordinates, with the origin in the middle and y going up, to those of the
          // canvas, counted from its upper left corner: (0, 0) becomes (240, 180). The offsets fit
          // a canvas of 480 by 360.
          const { r, g, b } = renderer.extractColor(x + 240, 180 - y, 1).color;
          return [r, g, b].join();
        },
      };
    };
  });
});

const square = "M0 0H200V200H0z";
const leftHalf = "M0 0H100V200H0z";
/**
 * The slanted edge runs from (0, 10) to (190, 200), a little below the diagonal. A copy turned by
 * half a circle fills the other side, and a band stays free between the two: 20 pixels measured
 * along a row, which is 10 units.
 */
const lowerTriangle = "M0 10V200H190z";

test("sprites touch by their pixels, as they are placed and shaped", async () => {
  const touching = await page.evaluate(
    ({ square, leftHalf, lowerTriangle }) => {
      const { renderer, add } = openStage();
      // Adds a fresh pair for each case and asks in both directions, so that a true needs both
      // answers. Earlier pairs stay on the stage, but do no harm, since only the new pair is named
      // in the question.
      const test = (one: DrawableChanges, two: DrawableChanges, shape = lowerTriangle, otherShape = lowerTriangle) => {
        const a = add({ red: shape }, one);
        const b = add({ blue: otherShape }, two);
        return renderer.touchesDrawables(a, [b]) && renderer.touchesDrawables(b, [a]);
      };
      // The numbers lie close to the limit. Turned triangles are 10 units apart, so a step of 12
      // makes them meet. Left halves at 0 and 55 cover -50 to 0 and 5 to 55; mirrored, the first
      // covers 0 to 50 and reaches the second. Squares at 0 and 101 end at 50 and begin at 51.
      // Turned by 45 degrees, a square reaches 70.7, past the edge at 60 of its neighbour.
      const result = {
        "boxes only": test({}, { direction: -90 }),
        "after a small step": test({}, { direction: -90, position: [-12, 0] }),
        "mirrored away": test({}, { position: [55, 0] }, leftHalf, leftHalf),
        "mirrored towards": test({ scale: [-100, 100] }, { position: [55, 0] }, leftHalf, leftHalf),
        "far apart": test({}, { position: [101, 0] }, square, square),
        "turned so that a corner reaches": test({ direction: 45 }, { position: [110, 0] }, square, square),
        "hardly visible": test({ effects: { ghost: 100 } }, { effects: { brightness: 100 } }, square, square),
        hidden: test({ visible: false }, {}, square, square),
        "off the stage": test({ position: [300, 0] }, { position: [320, 0] }, square, square),
        // The mosaic brings small copies of the left half to the right.
        "shaped by an effect": test({ effects: { mosaic: 50 } }, { position: [60, 0] }, leftHalf, square),
      };
      // The same pair as in "off the stage": the squares cover 250 to 350 and 270 to 370, so they
      // overlap, but wholly beyond the stage's edge at 240. Only this setting makes the overlap
      // count.
      renderer.setOffscreenTouching(true);
      const outside = test({ position: [300, 0] }, { position: [320, 0] }, square, square);
      renderer.destroy();
      return { ...result, "off the stage, unfenced": outside };
    },
    { square, leftHalf, lowerTriangle },
  );
  expect(touching).toEqual({
    "boxes only": false,
    "after a small step": true,
    "mirrored away": false,
    "mirrored towards": true,
    "far apart": false,
    "turned so that a corner reaches": true,
    "hardly visible": true,
    hidden: false,
    "off the stage": false,
    "shaped by an effect": true,
    "off the stage, unfenced": true,
  });
});

test("colours are found under a sprite, and only where it is opaque", async () => {
  const found = await page.evaluate(
    ({ square, leftHalf }) => {
      const { renderer, add } = openStage();
      // The path fills the left half of the picture, which at this scale covers the stage from
      // -240 to 0. The asker, further right, is not over it until the backdrop is moved at the
      // end.
      const background = add({ "#102030": "M0 0H100V200H0z" }, { scale: [480, 360] }, "background");
      // Opaque from 50 to 100, empty from there to 150. The yellow corner is 10 units wide and
      // ends at 60.
      const asker = add({ "#ff0000": leftHalf, "#ffff00": "M0 0H20V20H0z" }, { position: [100, 0] });
      // Blue from 75 to 125, green from there to 175. The asker's opaque half thus lies over the
      // white stage up to 75 and over blue from there to 100, while green is under its empty half
      // only. Its yellow corner ends at 60 and never reaches the blue.
      const under = add({ "#00ff00": square, "#0000ff": "M0 0H100V200H0z" }, { position: [125, 0] });
      const penId = renderer.createPenSkin();
      renderer.updateDrawable(renderer.createDrawable("pen"), { skinId: penId });
      const touches = (color: [number, number, number], own?: [number, number, number]) =>
        renderer.touchesColor(asker, color, own);
      const result = {
        blue: touches([0, 0, 255]),
        "nearly blue": touches([3, 4, 250]),
        "green, under the empty half": touches([0, 255, 0]),
        "its own colour": touches([255, 0, 0]),
        "the white stage": touches([255, 255, 255]),
        "the backdrop elsewhere": touches([16, 32, 48]),
        "blue with its red part": touches([0, 0, 255], [255, 0, 0]),
        "blue with its yellow part": touches([0, 0, 255], [255, 255, 0]),
      };
      // Turns the hue by half the circle, so the blue under the asker shows as yellow.
      renderer.updateDrawable(under, { effects: { color: 100 } });
      const recoloured = { yellow: touches([255, 255, 0]), blue: touches([0, 0, 255]) };
      // A sprite that is fully faded out has no colour to be found, although the test above lets
      // such a sprite still be touched.
      renderer.updateDrawable(under, { effects: { color: 0, ghost: 100 } });
      const ghost = touches([0, 0, 255]);
      // With the sprite hidden no blue is left, so that the next answers depend on the pen alone.
      renderer.updateDrawable(under, { effects: { ghost: 0 }, visible: false });
      const uncovered = touches([0, 0, 255]);
      renderer.drawPenLine(penId, { color: [0, 0, 1, 1], size: 5 }, 50, 0, 80, 0);
      const pen = touches([0, 0, 255]);
      renderer.clearPen(penId);
      const cleared = touches([0, 0, 255]);
      // Now the coloured half covers 0 to 240 and lies under the asker. The pen has been cleared
      // and the other sprite is hidden, so nothing is in between.
      renderer.updateDrawable(background, { position: [240, 0] });
      const backdrop = touches([16, 32, 48]);
      renderer.destroy();
      return { ...result, recoloured, ghost, uncovered, pen, cleared, backdrop };
    },
    { square, leftHalf },
  );
  expect(found).toEqual({
    blue: true,
    "nearly blue": true,
    "green, under the empty half": false,
    "its own colour": false,
    "the white stage": true,
    "the backdrop elsewhere": false,
    "blue with its red part": true,
    "blue with its yellow part": false,
    // Colours count as they show.
    recoloured: { yellow: true, blue: false },
    ghost: false,
    uncovered: false,
    pen: true,
    cleared: false,
    backdrop: true,
  });
});

test("bounds follow the opaque pixels, and fencing keeps a part on the stage", async () => {
  const result = await page.evaluate(
    ({ leftHalf }) => {
      const { renderer, add } = openStage();
      const id = add({ red: leftHalf }, { position: [10, 20] });
      // Puts the sides in the order left, right, bottom, top, which is how the expected lists
      // read.
      const round = ({ left, right, top, bottom }: Record<string, number>) =>
        [left, right, bottom, top].map((side) => Math.round(side!));
      const upright = round({ ...renderer.getBounds(id) });
      // A quarter turn clockwise from the upright position. The half picture, 100 by 200 at this
      // scale, becomes 200 wide and 100 high and lies above the sprite's position: from -100 to
      // 100 and from 0 to 100. The position is not named and stays at (10, 20). Being hidden does
      // not matter to the bounds.
      renderer.updateDrawable(id, { direction: 180, scale: [200, 200], visible: false });
      const turned = round({ ...renderer.getBounds(id) });
      // 15 units have to stay in view. At x 325 the left edge is at 225, 15 short of 240; at y
      // -265 the upper edge is at -165, 15 above -180. The last place is inside already and comes
      // back unchanged.
      const kept = [
        renderer.keepOnStage(id, 1000, 20),
        renderer.keepOnStage(id, 5, -1000),
        renderer.keepOnStage(id, 5, 6),
      ];
      // With no opaque pixel the box shrinks to the sprite's own position.
      const empty = round({ ...renderer.getBounds(add({}, { position: [7, 8] })) });
      renderer.destroy();
      return { upright, turned, kept: kept.map((place) => place.map(Math.round)), empty };
    },
    { leftHalf },
  );
  expect(result).toEqual({
    upright: [-40, 10, -30, 70],
    turned: [-90, 110, 20, 120],
    kept: [
      [325, 20],
      [5, -265],
      [5, 6],
    ],
    empty: [7, 7, 8, 8],
  });
});

test("the front-most sprite that shows is picked", async () => {
  const result = await page.evaluate(
    ({ square, leftHalf }) => {
      const { renderer, add } = openStage();
      add({ white: square }, { scale: [480, 360] }, "background");
      const back = add({ red: square });
      const front = add({ blue: leftHalf });
      // These last two lie over everything else and must not be picked: one is faded out
      // completely, the other belongs to the bubble layer.
      add({ green: square }, { effects: { ghost: 100 } });
      add({ green: square }, {}, "bubble");
      // Half the stage's size, so a canvas pixel is two units: 110 stands for x -20, where the
      // front sprite is opaque, and 130 for x 20, where its empty half lets the one behind be
      // picked. At (10, 10) there is only the background, which counts as none.
      renderer.resize(240, 180);
      const names = new Map([
        [back, "back"],
        [front, "front"],
        [-1, "none"],
      ]);
      const pick = (x: number, y: number) => names.get(renderer.pick(x, y));
      const before = [pick(110, 90), pick(130, 90), pick(10, 10)];
      // Infinity means the very front. There are three drawables in the sprite layer, so the place
      // read back is 2.
      renderer.setLayerPlace(back, Number.POSITIVE_INFINITY);
      const after = [pick(110, 90), renderer.getLayerPlace(back)];
      renderer.destroy();
      return { before, after };
    },
    { square, leftHalf },
  );
  expect(result).toEqual({ before: ["front", "back", "none"], after: ["back", 2] });
});

test("pen drawing survives another stage size and quality, a lost context only loses the pen", async () => {
  const result = await page.evaluate(
    async ({ square }) => {
      const { renderer, add, seen } = openStage();
      const skinId = renderer.createPenSkin();
      renderer.updateDrawable(renderer.createDrawable("pen"), { skinId });
      renderer.drawPenLine(skinId, { color: [1, 0, 0, 1], size: 8 }, 0, 100, 50, 100);
      const stamp = add({ blue: square }, { scale: [20, 20], position: [-100, -100] });
      renderer.stampDrawable(skinId, stamp);
      // With the sprite gone, the blue that is still seen comes from the pen layer.
      renderer.removeDrawable(stamp);
      // The middle of the red line, a point 10 units above it, which a line of width 8 leaves
      // white, and the middle of the stamp.
      const drawing = () => [seen(25, 100), seen(25, 110), seen(-100, -100)];
      const first = drawing();
      // There and back again: the drawing must be neither cut nor shifted by a stage that was
      // wider for a moment. The loop below also ends at 480 by 360, the size for which `seen`
      // converts.
      renderer.setStageBounds(-320, 320, -180, 180);
      renderer.setStageBounds(-240, 240, -180, 180);
      renderer.setUseHighQualityRender(true);
      // As when somebody pulls at the window's edge.
      for (let width = 960; width >= 480; width -= 15) renderer.resize(width, 0.75 * width);
      const second = drawing();

      // Comes after the second look at the pen. Its picture must return by itself once the context
      // is restored, while the pen's three points are expected to be white.
      add({ lime: square });
      const lose = renderer.gl!.getExtension("WEBGL_lose_context")!;
      // The browser allows the next step only after the event is over.
      const event = (name: string) =>
        new Promise((done) => renderer.canvas.addEventListener(name, () => setTimeout(done), { once: true }));
      // The listener is in place before the context is lost, lest the event is missed.
      let heard = event("webglcontextlost");
      lose.loseContext();
      await heard;
      // Drawing without a context has to pass without an error.
      renderer.draw();
      heard = event("webglcontextrestored");
      lose.restoreContext();
      await heard;
      const restored = [...drawing(), seen(0, 0)];
      // The same pen skin, not a new one, must accept lines again after the loss.
      renderer.drawPenLine(skinId, { color: [1, 0, 0, 1], size: 8 }, 0, 100, 50, 100);
      const penAgain = seen(25, 100);
      renderer.destroy();
      return { first, second, restored, penAgain };
    },
    { square },
  );
  const white = "255,255,255";
  const drawing = ["255,0,0", white, "0,0,255"];
  expect(result).toEqual({
    first: drawing,
    second: drawing,
    restored: [white, white, white, "0,255,0"],
    penAgain: "255,0,0",
  });
});

test("pictures in between move, while queries answer for now", async () => {
  const result = await page.evaluate(
    ({ square }) => {
      const { renderer, add } = openStage();
      const id = add({ red: square }, { scale: [10, 10] });
      const jumper = add({ blue: square }, { scale: [10, 10], position: [-200, 0] });
      // Marks where the movement begins. The updates after it set the places where it ends.
      renderer.rememberPositions();
      renderer.updateDrawable(id, { position: [40, 0] });
      renderer.updateDrawable(jumper, { position: [200, 0] });
      const { gl } = renderer;
      const painted = (x: number) => {
        const pixel = new Uint8Array(4);
        // Reads the canvas itself, as `extractColor` would not show what `draw` has just painted.
        // Rows count from below here, but 180 is the middle either way. It happens in the same
        // turn as the drawing, before the browser can show the picture and drop the buffer.
        gl!.readPixels(x + 240, 180, 1, 1, gl!.RGBA, gl!.UNSIGNED_BYTE, pixel);
        return [...pixel.slice(0, 3)].join();
      };
      // Halfway from 0 to 40 the red sprite, 10 units wide, is painted around 20 and not yet at
      // 40. The blue one jumps 400 units; so far a leap is not filled in, and it is painted at its
      // goal at once.
      renderer.draw(0.5);
      const between = [painted(20), painted(40), painted(200)];
      // Queries go by the real position, which is 40 already, whatever the picture shows at the
      // moment.
      const touches = [renderer.touchesPoint(id, 20, 0), renderer.touchesPoint(id, 40, 0)];
      renderer.draw();
      const after = [painted(20), painted(40)];
      renderer.destroy();
      return { between, touches, after };
    },
    { square },
  );
  expect(result).toEqual({
    between: ["255,0,0", "255,255,255", "0,0,255"],
    touches: [false, true],
    after: ["255,255,255", "255,0,0"],
  });
});

test("snapshots have the stage's own size, and a dragged sprite comes whole", async () => {
  const result = await page.evaluate(
    async ({ square }) => {
      const { renderer, add } = openStage();
      const id = add({ red: square }, { position: [240, 0] });
      renderer.resize(720, 540);
      const address = await new Promise<string>((resolve) => {
        // The request waits for the next drawing, so the promise settles only because `draw`
        // follows.
        renderer.requestSnapshot(resolve);
        renderer.draw();
      });
      const image = new Image();
      image.src = address;
      await image.decode();
      // The canvas has 1.5 pixels a unit. The sprite's left edge at 190 is 430 units from the
      // stage's left, hence 645, and its upper edge is 130 units down, hence 195. With a width of
      // 150 the box ends at 795, beyond the canvas width of 720: the part outside is included.
      const { imageData, ...box } = renderer.extractDrawableScreenSpace(id);
      // First byte of the pixel in the middle: half of all bytes, plus half a row, rounded down to
      // a multiple of 4. For 150 by 150 this is 45300, the pixel in row 75 and column 75.
      const at = (imageData.width * imageData.height * 2 + imageData.width * 2) & ~3;
      renderer.destroy();
      return { size: [image.width, image.height], box, middle: [...imageData.data.slice(at, at + 4)] };
    },
    { square },
  );
  expect(result).toEqual({
    size: [480, 360],
    box: { x: 645, y: 195, width: 150, height: 150 },
    middle: [255, 0, 0, 255],
  });
});

test("a costume keeps its skin through edits of either kind", async () => {
  const result = await page.evaluate(async () => {
    const { renderer, seen } = openStage();
    const svg = (color: string, size: number) =>
      `<svg xmlns="http://www.w3.org/2000/svg" width="${size}" height="${size}"><rect width="99" height="99" fill="${color}"/></svg>`;
    const skinId = renderer.createSVGSkin(svg("red", 40));
    renderer.updateDrawable(renderer.createDrawable("sprite"), { skinId });
    await renderer.whenSkinReady(skinId);
    const seenFirst = seen(0, 0);
    renderer.updateSVGSkin(skinId, svg("lime", 60), [0, 0]);
    // Until the new picture is there, the old one stays in its old place, while size and centre
    // already answer with the new values.
    const whileLoading = [seen(0, 0), seen(-15, 15), renderer.getSkinSize(skinId), renderer.getSkinCenter(skinId)];
    await renderer.whenSkinReady(skinId);
    // With its centre at the upper left corner, the picture now spans 0 to 60 to the right and
    // downwards, so the point up on the left has become white.
    const loaded = [seen(30, -30), seen(-15, 15)];
    const blue = document.createElement("canvas");
    blue.width = blue.height = 80;
    blue.getContext("2d")!.fillStyle = "blue";
    blue.getContext("2d")!.fillRect(0, 0, 80, 80);
    renderer.updateBitmapSkin(skinId, blue, 2);
    const bitmap = [seen(15, -15), renderer.getSkinSize(skinId)];
    // A text that is no picture must still let the waiting end, and then shows nothing.
    renderer.updateSVGSkin(skinId, "no picture at all");
    await renderer.whenSkinReady(skinId);
    const broken = seen(0, 0);
    // The centre counts in the drawing's own coordinates.
    const shifted = svg("lime", 40).replace(">", ' viewBox="-80 -50 40 40">').replace("<rect", '<rect x="-80" y="-50"');
    // The view box begins at (-80, -50), so this centre is the corner of the drawing. The picture
    // lies to the right of and below the sprite's position, as the two points looked at confirm.
    renderer.updateSVGSkin(skinId, shifted, [-80, -50]);
    await renderer.whenSkinReady(skinId);
    const cornered = [seen(20, -20), seen(-10, 10)];
    renderer.destroy();
    return { seenFirst, whileLoading, loaded, bitmap, broken, cornered };
  });
  expect(result).toEqual({
    seenFirst: "255,0,0",
    whileLoading: ["255,0,0", "255,0,0", [60, 60], [0, 0]],
    loaded: ["0,255,0", "255,255,255"],
    bitmap: ["0,0,255", [40, 40]],
    broken: "255,255,255",
    cornered: ["0,255,0", "255,255,255"],
  });
});

test("only changes of what shows ask for another drawing", async () => {
  const silent = await page.evaluate(
    async ({ square }) => {
      const { renderer, add } = openStage();
      const svg = (color: string) =>
        `<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"><rect width="9" height="9" fill="${color}"/></svg>`;
      const back = add({ red: square });
      const front = add({ blue: square });
      const vector = renderer.createSVGSkin(svg("red"));
      const bitmap = renderer.createBitmapSkin(new ImageData(9, 9));
      const penId = renderer.createPenSkin();
      renderer.updateDrawable(renderer.createDrawable("pen"), { skinId: penId });
      // The order matters, as these run one after another on the same stage: "drawn costume"
      // changes the skin that "costume" has put on, "painted costume" and "lost costume" need the
      // one from "other costume", and "empty pen" has a line and a stamp to clear.
      const changes: Record<string, () => unknown> = {
        place: () => renderer.updateDrawable(front, { position: [9, 9] }),
        costume: () => renderer.updateDrawable(front, { skinId: vector }),
        "drawn costume": () => {
          renderer.updateSVGSkin(vector, svg("lime"));
          return renderer.whenSkinReady(vector);
        },
        "order of sprites": () => renderer.setLayerPlace(back, 1),
        "other costume": () => renderer.updateDrawable(back, { skinId: bitmap }),
        "painted costume": () => renderer.updateBitmapSkin(bitmap, new ImageData(5, 5), 1),
        "pen line": () => renderer.drawPenLine(penId, { color: [0, 0, 0, 1], size: 3 }, 0, 0, 9, 9),
        stamp: () => renderer.stampDrawable(penId, front),
        "empty pen": () => renderer.clearPen(penId),
        "lost costume": () => renderer.removeSkin(bitmap),
        "sprite that leaves": () => renderer.removeDrawable(back),
        "stage size": () => renderer.setStageBounds(-100, 100, -100, 100),
        snapshot: () => renderer.requestSnapshot(() => {}),
        "canvas elsewhere": () => document.body.append(renderer.canvas),
      };
      const silent: string[] = [];
      // `draw` has to settle the need for a drawing, and the change has to raise it again. Names
      // are collected instead of stopping at the first failure, so that the comparison at the end
      // shows all of them.
      for (const [name, change] of Object.entries(changes)) {
        renderer.draw();
        if (renderer.needsDraw) silent.push(`still after drawing: ${name}`);
        await change();
        if (!renderer.needsDraw) silent.push(name);
      }
      renderer.draw();
      // The counterpart: a skin without any drawable may change without a new drawing.
      renderer.updateSVGSkin(renderer.createSVGSkin(svg("red")), svg("blue"));
      if (renderer.needsDraw) silent.push("a costume that nobody wears");
      // The last change put the canvas into the page that later tests use too.
      renderer.canvas.remove();
      renderer.destroy();
      return silent;
    },
    { square },
  );
  expect(silent).toEqual([]);
});

test("hundreds of vector costumes keep their pictures, sharp at every size", async () => {
  const result = await page.evaluate(async () => {
    const { renderer, seen } = openStage();
    // Left half coloured, right half black. A style sheet concerns all of its document, so these do not share one.
    const halves = (color: string, fill: string) =>
      `<svg xmlns="http://www.w3.org/2000/svg" width="20" height="20">${fill}<path class="a" fill="url(#a)" d="M0 0h10v20H0z"/><path d="M10 0h10v20H10z"/></svg>`.replaceAll(
        "COLOR",
        color,
      );
    // The style rule wins over the `fill` attribute, so the gradient that the attribute names need
    // not exist here.
    const styled = (color: string) => renderer.createSVGSkin(halves(color, "<style>.a {fill: COLOR}</style>"));
    const gradient = '<linearGradient id="a"><stop stop-color="COLOR"/></linearGradient>';
    // All of these call their gradient "a". When several are joined in one document, each must
    // still find its own, or the colours below would be mixed up.
    const plain = (color: string) => renderer.createSVGSkin(halves(color, gradient));
    // 160 skins, far more than the 50 documents that are kept open, so many are drawn after their
    // document was given up. Even ones use the gradient and odd ones the style sheet, which makes
    // number 7 the same text as `twin`.
    const skins = Array.from({ length: 160 }, (_, i) => (i % 2 ? styled : plain)(`rgb(${i}, 255, 0)`));
    const twin = styled("rgb(7, 255, 0)");
    // Drawn bit by bit, since it could hold up the page.
    const endless = renderer.createSVGSkin(
      halves("rgb(7, 255, 0)", gradient).replace("0h10", `0${" ".repeat(500_000)}h10`),
    );
    await Promise.all([...skins, twin, endless].map((id) => renderer.whenSkinReady(id)));
    const drawable = renderer.createDrawable("sprite");
    // One drawable wears them in turn. At -5 it shows the middle of the coloured half, whose red
    // value is the skin's number.
    const colors = skins.map((skinId) => {
      renderer.updateDrawable(drawable, { skinId });
      return seen(-5, 0);
    });
    const isShared = renderer.getSkin(skins[7]!)!.getTexture(1) === renderer.getSkin(twin)!.getTexture(1);
    // The picture has two users. The twin must keep it when the other one goes.
    renderer.removeSkin(skins[7]!);
    const enlarged: string[] = [];
    for (const skinId of [twin, endless]) {
      // Ten times the size, so a unit of the drawing covers 10 of the stage. The points 2 units to
      // either side of the border are a fifth of a drawing's unit away from it, where a coarse
      // picture that is merely enlarged would mix the two colours.
      renderer.updateDrawable(drawable, { skinId, scale: [1000, 1000] });
      const end = performance.now() + 5000;
      // The finer picture may follow.
      while (seen(-2, 0) !== "7,255,0" && performance.now() < end) await new Promise((done) => setTimeout(done, 10));
      enlarged.push(seen(-2, 0), seen(2, 0));
    }
    renderer.destroy();
    return { colors, isShared, enlarged };
  });
  expect(result).toEqual({
    colors: Array.from({ length: 160 }, (_, i) => `${i},255,0`),
    isShared: true,
    enlarged: ["7,255,0", "0,0,0", "7,255,0", "0,0,0"],
  });
});

test("gets ready for another project when the pictures of the last one are gone", async () => {
  const error = await page.evaluate((square) => {
    const { renderer, add } = openStage();
    const id = add({ red: square });
    renderer.draw();
    renderer.removeDrawable(id);
    renderer.removeSkin(0);
    renderer.expectPicture(2);
    // Wrong calls to WebGL do not throw but leave a code behind, and 0 stands for none. So getting
    // ready after the only picture was removed must not use anything that is gone.
    const code = renderer.gl!.getError();
    renderer.destroy();
    return code;
  }, square);
  expect(error).toBe(0);
});

test("a thin line of a costume that is shown smaller has no gaps", async () => {
  const inks = await page.evaluate(async () => {
    const renderer = new stageModules.renderer.Renderer(document.createElement("canvas"), -100, 100, -20, 20);
    const line = '<rect y="9" width="480" height="1.5"/>';
    const skinId = renderer.createSVGSkin(
      `<svg xmlns="http://www.w3.org/2000/svg" width="480" height="20">${line}</svg>`,
    );
    await renderer.whenSkinReady(skinId);
    // At 34 % the line is about half a pixel thick. The tilt of 2 degrees lets it drift across
    // several rows of pixels on its way, which is where gaps would show.
    renderer.updateDrawable(renderer.createDrawable("sprite"), { skinId, direction: 88, scale: [34, 34] });
    renderer.resize(200, 40);
    renderer.draw();
    const picture = new OffscreenCanvas(200, 40).getContext("2d")!;
    picture.drawImage(renderer.canvas, 0, 0);
    renderer.destroy();
    const { data } = picture.getImageData(0, 0, 200, 40);
    // Sums up the darkness of a column over its 40 rows. The line is some 163 pixels long around
    // the middle, from 18 to 182, so the columns 30 to 169 all cross it.
    const inkOf = (x: number) =>
      Array.from({ length: 40 }, (_, y) => 255 - data[(y * 200 + x) * 4]!).reduce((all, ink) => all + ink);
    return Array.from({ length: 140 }, (_, i) => inkOf(30 + i));
  });
  // Compares the faintest column with the darkest: a gap would bring the ratio near 0.
  expect(Math.min(...inks) / Math.max(...inks)).toBeGreaterThan(0.5);
});

test("lines that keep their width do so at every size of the stage", async () => {
  const widths = await page.evaluate(async () => {
    const renderer = new stageModules.renderer.Renderer(document.createElement("canvas"), -50, 50, -50, 50);
    const line =
      '<path transform="scale(2)" d="M20 0v50" stroke="#f00" stroke-width="12" vector-effect="non-scaling-stroke"/>';
    const skinId = renderer.createSVGSkin(
      `<svg xmlns="http://www.w3.org/2000/svg" width="80" height="80" onload="document.title = 'hacked'">${line}</svg>`,
    );
    await renderer.whenSkinReady(skinId);
    renderer.updateDrawable(renderer.createDrawable("sprite"), { skinId });
    const widths = [1, 3].map((density) => {
      const side = 100 * density;
      renderer.resize(side, side);
      renderer.draw();
      const picture = new OffscreenCanvas(side, side).getContext("2d")!;
      picture.drawImage(renderer.canvas, 0, 0);
      // One row through the middle. Of each pixel only the green byte counts, which is 255 on the
      // white stage and 0 in the red line.
      const row = picture.getImageData(0, side / 2, side, 1).data;
      return row.filter((byte, i) => i % 4 === 1 && byte < 128).length / density;
    });
    renderer.destroy();
    return [...widths, document.title];
  });
  // Three times the density gives 36 pixels, divided by 3 again 12. A line that kept 12 pixels of
  // the screen would come out as 4, and one that followed the `scale(2)` as 24. The title tells
  // that the drawing's `onload` did not run.
  expect(widths).toEqual([12, 12, "Stage"]);
});

test("on another screen the stage takes the pixels that there are", async () => {
  const widths = await page.evaluate(() => {
    const queries: MediaQueryList[] = [];
    const ask = window.matchMedia;
    // Replaced before the stage is opened, so that the queries the renderer makes are caught. The
    // original has to be called on `window`.
    window.matchMedia = (query) => {
      queries.push(ask.call(window, query));
      return queries.at(-1)!;
    };
    const { renderer } = openStage();
    // The last value stays defined on the shared page, so the list ends with 1. The event goes to
    // the newest query, as the renderer may ask anew after every change.
    const widths = [2, 1.5, 1].map((value) => {
      Object.defineProperty(window, "devicePixelRatio", { value, configurable: true });
      queries.at(-1)!.dispatchEvent(new Event("change"));
      return renderer.canvas.width;
    });
    window.matchMedia = ask;
    renderer.destroy();
    return widths;
  });
  expect(widths).toEqual([960, 720, 480]);
});

test("thousands of clones at one place are painted as a few hundred, and look as if all were", async () => {
  const [piled, spread] = await page.evaluate((shape) => {
    // So small a step moves no pixel.
    return [0, 1e-9].map((step) => {
      const { renderer, add } = openStage();
      const gl = renderer.gl!;
      const drawElements = gl.drawElements.bind(gl);
      let quads = 0;
      // Counts on the way to the real function, which is bound because it only works on its
      // context. A quad takes 6 indices.
      gl.drawElements = (mode, count, type, offset) => {
        quads += count / 6;
        drawElements(mode, count, type, offset);
      };
      add({ "#369": shape }, { position: [20, 10] });
      for (const [ghost, x] of [
        [99, 0],
        [60, 30],
      ] as const) {
        const first = add({ "#fa3": shape, "rgb(10 200 90 / 3%)": "M0 0H200V200z" }, { direction: 77 });
        // A single pixel at 0.01 pixels a unit is 100 units wide. Its alpha is 9 of 255, so the
        // layers add up slowly and a missing one could show.
        const skinId = renderer.createBitmapSkin(new ImageData(new Uint8ClampedArray([250, 130, 7, 9]), 1, 1), 0.01);
        renderer.updateDrawable(first, { effects: { ghost }, position: [x, 0] });
        for (let i = 1; i <= 1000; i++) {
          const id = renderer.createDrawable("sprite");
          renderer.updateDrawable(id, { skinId, direction: 77, effects: { ghost }, position: [x + i * step, 0] });
        }
      }
      renderer.draw();
      // Taken before `extractColor`, whose own drawing would be counted as well.
      const painted = quads;
      const { data } = renderer.extractColor(240, 180, 100);
      renderer.destroy();
      return { painted, data: [...data] };
    });
  }, lowerTriangle);
  // The lone triangle makes 1. Each of the two piles has its first sprite and 1000 clones, of
  // which 255 are painted: 513 quads instead of 2003.
  expect([piled!.painted, spread!.painted]).toEqual([1 + 2 * (1 + 255), 1 + 2 * (1 + 1000)]);
  // Guards against two blank pictures, which would be equal too.
  expect(new Set(piled!.data).size).toBeGreaterThan(5);
  expect(piled!.data).toEqual(spread!.data);
});
