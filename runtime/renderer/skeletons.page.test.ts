/*
 * Runs the renderer in a browser page and looks at what it draws, hears and keeps. `beforeAll`
 * opens one page for all tests, stops its clock and puts `openPuppets` there. Each test calls that
 * inside `page.evaluate`, works with a renderer of its own and destroys it. Only plain values come
 * back, and these are compared outside the page.
 */
import type { Page } from "playwright-core";
import { beforeAll, expect, test } from "vitest";
import { openStagePage } from "../testing/page.ts";
import type { Form } from "../testing/skeleton-figure.ts";
import type { DrawableChanges, Renderer, SpineSkin } from "./index.ts";

let page: Page;

interface Puppets {
  renderer: Renderer;
  files(form: Form): [atlas: string, json: string];
  /** A drawable that shows the figure. */
  add(changes?: DrawableChanges, animation?: string, form?: Form): Promise<{ id: number; skin: SpineSkin }>;
  /** Draws after so many milliseconds. */
  drawAfter(time: number): void;
  /**
   * The colour at a point of the stage, as in `255,255,255`.
   */
  seen(x: number, y: number): string;
}

declare global {
  // Only a `var` declared here becomes a property of `globalThis` for the type checker.
  var openPuppets: () => Puppets;
}

beforeAll(async () => {
  page = await openStagePage();
  await page.evaluate(() => {
    const { figure, renderer: code } = stageModules;
    let now = 0;
    // Time stands still unless `drawAfter` moves it, so results do not depend on how fast the
    // machine is. All renderers of the page share this clock, and it is never set back.
    performance.now = () => now;
    globalThis.openPuppets = () => {
      const renderer = new code.Renderer(document.createElement("canvas"), -240, 240, -180, 180);
      const picture = figure.drawFigure(figure.figurePage);
      const files = (form: Form) => figure.figureFiles(form, picture);
      return {
        renderer,
        files,
        async add(changes, animation, form = "newer") {
          const skin = renderer.getSkin(renderer.createSkeletonSkin()) as SpineSkin;
          // Awaited, so that the skeleton is there before a drawable gets the skin.
          await skin.setSkeleton(...files(form), "", animation, true);
          const id = renderer.createDrawable("sprite");
          renderer.updateDrawable(id, { skinId: skin.id, ...changes });
          return { id, skin };
        },
        drawAfter(time) {
          // The clock moves before the drawing, so the frame sees the time as passed. With 0 it
          // draws without any.
          now += time;
          renderer.draw();
        },
        seen(x, y) {
          // Colours are read from the upper left corner with y downwards: the stage point (0, 75)
          // is read at (240, 105).
          const { r, g, b } = renderer.extractColor(x + 240, 180 - y, 1).color;
          return [r, g, b].join();
        },
      };
    };
  });
});

test("a skeleton is placed, layered, hidden and touched as a costume is", async () => {
  const result = await page.evaluate(async () => {
    const { renderer, add, seen } = openPuppets();
    const { id } = await add();
    const card = document.createElement("canvas");
    card.width = card.height = 40;
    card.getContext("2d")!.fillRect(0, 0, 40, 40);
    const other = renderer.createDrawable("sprite");
    // The card is 40 units wide and high and lies over the figure, so its black is seen first.
    renderer.updateDrawable(other, { skinId: renderer.createBitmapSkin(card, 1), position: [0, 75] });
    const covered = seen(0, 75);
    // At place 0 the card lies beneath, and the figure's own colour comes through.
    renderer.setLayerPlace(other, 0);
    const uncovered = seen(0, 75);
    // Asked both ways, since the answer must not depend on which of the two is asked about.
    const touches = () => [renderer.touchesDrawables(id, [other]), renderer.touchesDrawables(other, [id])];
    const before = touches();
    // Beside the neck there is nothing, though the head reaches farther.
    renderer.updateDrawable(other, { position: [46, 25] });
    // The card now reaches from 26 to 66 across and from 5 to 45 upwards.
    const beside = touches();
    // Half the size and mirrored. The negative scale must not swap left and right in the bounds.
    renderer.updateDrawable(id, { position: [100, 0], scale: [-50, 50] });
    const { left, right, top, bottom } = renderer.getBounds(id);
    // The first point is (100, 40) on the stage, where the figure now stands; the second is (0,
    // 40), which it has left.
    const picked = [renderer.pick(340, 140), renderer.pick(240, 140)];
    renderer.updateDrawable(id, { effects: { ghost: 50 } });
    // Half a ghost over white lies midway: 242 becomes 248, 178 becomes 216 and 122 becomes 188,
    // halves being cut off.
    const pale = seen(100, 5);
    renderer.setStageBounds(-320, 320, -200, 200);
    const onLargerStage = renderer.getBounds(id).left === left && renderer.getBounds(id).top === top;
    // Set back because `seen` counts on a stage of 480 by 360.
    renderer.setStageBounds(-240, 240, -180, 180);
    renderer.updateDrawable(id, { visible: false });
    // The card is elsewhere, so the empty stage is white at this point.
    const gone = seen(100, 5);
    const box = [left, right, top, bottom].map(Math.round);
    const found = {
      covered,
      uncovered,
      before,
      beside,
      box,
      picked: picked.map((each) => each === id),
      pale,
      gone,
      onLargerStage,
    };
    renderer.destroy();
    return found;
  });
  expect(result).toEqual({
    covered: "0,0,0",
    uncovered: "242,178,122",
    before: [true, true],
    beside: [false, false],
    box: [85, 115, 50, -50],
    picked: [true, false],
    pale: "248,216,188",
    gone: "255,255,255",
    onLargerStage: true,
  });
});

test("time passes once a frame, however many show a skeleton, and the stage rests when none moves", async () => {
  const result = await page.evaluate(async () => {
    const { renderer, add, drawAfter } = openPuppets();
    const { skin } = await add({}, "walk");
    // A second drawable with the same skin. If each moved the skeleton on, the time would pass
    // twice.
    renderer.updateDrawable(renderer.createDrawable("sprite"), { skinId: skin.id, effects: { brightness: 10 } });
    const heard: string[] = [];
    const hear = ({ event }: { event?: { name: string; int: number } }) => heard.push(`${event!.name} ${event!.int}`);
    skin.addListener(skin.EVENT.EVENT, hear);
    // Added a second time on purpose: each event is still expected only once.
    skin.addListener(skin.EVENT.EVENT, hear);
    drawAfter(0);
    // Twelve frames of 50 milliseconds make the 600 that are expected. Each is shorter than
    // `LONGEST_FRAME`, so none is cut.
    for (let i = 0; i < 12; i++) drawAfter(50);
    // The track counts in seconds.
    const passed = Math.round(skin.animationState!.getCurrent(0)!.trackTime * 1000);
    const whileWalking = renderer.needsDraw;
    skin.clearTracks();
    drawAfter(50);
    const after = [renderer.needsDraw];
    // One that has come to its end rests too, until another follows.
    skin.play("kick");
    // These 720 milliseconds are meant to outlast the kick.
    for (let i = 0; i < 8; i++) drawAfter(90);
    after.push(renderer.needsDraw);
    skin.addAnimation(0, "nod");
    // Asked before any drawing: the added animation alone must wake the stage.
    after.push(renderer.needsDraw);
    // A long pause must not use up the new animation, which is expected to be moving still after
    // the next frame. `TimeKeeper` counts such a gap as 100 milliseconds at most.
    drawAfter(3000);
    drawAfter(90);
    after.push(renderer.needsDraw);
    const found = { passed, heard, whileWalking, after };
    renderer.destroy();
    return found;
  });
  expect(result).toEqual({
    passed: 600,
    heard: ["step 1", "step 2"],
    whileWalking: true,
    after: [false, false, true, true],
  });
});

test("both forms of the files look the same, and a bent leg has no gaps", async () => {
  const result = await page.evaluate(async () => {
    const { renderer, add, drawAfter } = openPuppets();
    const pictures: Uint8ClampedArray[] = [];
    for (const form of ["newer", "older"] as const) {
      const { id } = await add({}, "kick", form);
      drawAfter(0);
      // Five steps rather than one of 500, because a frame counts for no more than 100.
      for (let i = 0; i < 5; i++) drawAfter(100);
      pictures.push(renderer.extractDrawableScreenSpace(id).imageData.data);
      renderer.removeDrawable(id);
    }
    const [newer, older] = pictures;
    // Counts the colour values that are more than 2 of 255 apart; smaller differences are
    // forgiven.
    const different = newer!.filter((value, i) => Math.abs(value - older![i]!) > 2).length;
    // The stripe of the kicking leg runs without a break from hip to shoe.
    const { id, skin } = await add({}, "kick");
    drawAfter(0);
    for (let i = 0; i < 5; i++) drawAfter(100);
    renderer.getBounds(id);
    const holes: number[] = [];
    const knee = skin.findBone("near shin")!;
    const hip = skin.findBone("near thigh")!;
    // Tries points from the hip on, each a twentieth of the way further, and notes the shares at
    // which nothing is touched.
    for (let share = 0; share < 1; share += 0.05) {
      // The bones count from a corner, the stage from its middle: (240, 180) of the skeleton is
      // (0, 0) on the stage.
      const x = hip.worldX + (knee.worldX - hip.worldX) * share - 240;
      const y = hip.worldY + (knee.worldY - hip.worldY) * share - 180;
      if (!renderer.touchesPoint(id, x, y)) holes.push(share);
    }
    renderer.destroy();
    // Two empty pictures would be equal too, so the size is checked as well.
    return { size: newer!.length > 10_000, different, holes };
  });
  expect(result).toEqual({ size: true, different: 0, holes: [] });
});

test("files that give no skeleton are named, and the skin keeps what it had", async () => {
  const warnings: string[] = [];
  // Warnings arise in the page and reach the test through this listener, so it has to be there
  // before the loading fails.
  page.on("console", (message) => message.type() === "warning" && warnings.push(message.text()));
  const kept = await page.evaluate(async () => {
    const { renderer, add, files } = openPuppets();
    const { skin } = await add({}, "walk");
    const { skeleton } = skin;
    const [atlas, json] = files("newer");
    const address = (text: string) => `data:,${encodeURIComponent(text)}`;
    // The file is a data address; its text begins after the first comma and is encoded.
    const text = decodeURIComponent(json.slice(json.indexOf(",") + 1));
    // In this order: an atlas that breaks off, an atlas whose picture cannot be loaded, a skeleton
    // file that is not there, and one of version 9.0. The names in `said` follow the same order.
    const broken: [string, string][] = [
      [address("missing.png\n\nhead\nbounds: 1"), json],
      [atlas.replace("data%3Aimage", "missing%3Aimage"), json],
      [atlas, "missing.json"],
      [atlas, address(text.replace("4.1.24", "9.0"))],
    ];
    const results: boolean[] = [];
    for (const [atlasPath, jsonPath] of broken) {
      // A failure becomes a value, so that the loop goes on to the next pair.
      const failed = await skin.setSkeleton(atlasPath, jsonPath).then(
        () => false,
        () => true,
      );
      // Besides failing, each attempt must leave the very same skeleton object in place, with its
      // animation still set.
      results.push(failed && skin.skeleton === skeleton && skin.getCurrentAnimationName() === "walk");
    }
    renderer.destroy();
    return results;
  });
  expect(kept).toEqual([true, true, true, true]);
  const said = ["atlas data", "atlas data", "json file", "json file"];
  // Others, such as the browser, may warn too, so only the renderer's own messages are counted.
  const ours = warnings.filter((warning) => warning.includes("Brisko"));
  expect(ours).toHaveLength(said.length);
  ours.forEach((warning, i) => {
    expect(warning).toContain(`Brisko: skeleton ${said[i]} not loaded - `);
  });
});
