// @bench page
import { Renderer, type SpineSkin } from "#runtime/renderer/index.ts";
import { drawFigure, figureFiles, figurePage } from "#runtime/testing/skeleton-figure.ts";
import { compare } from "./run.ts";

/** Large ones that walk across each other, on a stage of twice its own size. */
const COUNT = 20;
/**
 * Frames drawn in one timed call.
 */
const FRAMES = 10;

/** A picture as large as a figure, with as much of it empty. */
function drawCard(): HTMLCanvasElement {
  // The middle 100 of 160 columns are filled, which leaves 30 empty ones on either side.
  const canvas = document.createElement("canvas");
  [canvas.width, canvas.height] = [160, 400];
  canvas.getContext("2d")!.fillRect(30, 0, 100, 400);
  return canvas;
}

/**
 * Sets up a stage of its own and gives back the function to be timed. Each drawable gets its own
 * skin, so no two figures share one, and loading is over before timing starts.
 */
async function open(skinFor: (renderer: Renderer) => Promise<number> | number, isTouching: boolean) {
  const renderer = new Renderer(document.createElement("canvas"), -240, 240, -180, 180, [960, 720]);
  const ids: number[] = [];
  for (let i = 0; i < COUNT; i++) {
    ids.push(renderer.createDrawable("sprite"));
    renderer.updateDrawable(ids[i]!, { skinId: await skinFor(renderer) });
  }
  const gl = renderer.gl!;
  // Outlives the call, so the next round walks on from where this one stopped.
  let frame = 0;
  return () => {
    for (const end = frame + FRAMES; frame < end; frame++) {
      for (const [i, id] of ids.entries()) {
        // Starts the twenty figures 24 units apart, which fills the width of 480, and moves them
        // by 2 a frame. Figure 19 is at 456 + 24 = 480 in frame 12 and so reappears at -240. Five
        // rows from -40 to 40 make them overlap.
        const [x, y] = [((i * 24 + frame * 2) % 480) - 240, (i % 5) * 20 - 40];
        renderer.updateDrawable(id, { position: renderer.keepOnStage(id, x, y) });
      }
      // The answers are thrown away: only the time for asking about every figure against the whole
      // list counts.
      if (isTouching) for (const id of ids) renderer.touchesDrawables(id, ids);
      renderer.draw();
      // Waits until the picture is really there.
      gl.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, new Uint8Array(4));
    }
  };
}

export default async function measure(): Promise<void> {
  const files = figureFiles("newer", drawFigure(figurePage));
  const figure = async (renderer: Renderer) => {
    const id = renderer.createSkeletonSkin();
    await (renderer.getSkin(id) as SpineSkin).setSkeleton(...files, "", "walk", true);
    return id;
  };
  const card = (renderer: Renderer) => renderer.createBitmapSkin(drawCard(), 2);
  await compare(`${COUNT} walking skeletons against pictures of their size`, {
    ours: await open(figure, false),
    reference: await open(card, false),
    goal: 1.2,
  });
  await compare("the same while all feel each other", {
    ours: await open(figure, true),
    reference: await open(card, true),
    goal: 2,
  });
}
