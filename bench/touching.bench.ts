// @bench page
import { Renderer } from "#runtime/renderer/index.ts";
import { compare } from "./run.ts";

const WIDTH = 480;
const HEIGHT = 360;
const TESTS = 20;

/** A large picture whose lower right half is empty. */
function drawCorner(color: string): HTMLCanvasElement {
  // Fills the triangle between 0, 0 and 410, 0 and 0, 290 on a canvas of 420 by 300; fill closes
  // the open path itself.
  const canvas = document.createElement("canvas");
  canvas.width = WIDTH - 60;
  canvas.height = HEIGHT - 60;
  const context = canvas.getContext("2d")!;
  context.fillStyle = color;
  context.moveTo(0, 0);
  context.lineTo(canvas.width - 10, 0);
  context.lineTo(0, canvas.height - 10);
  context.fill();
  return canvas;
}

const repeat = (work: (i: number) => unknown) => () => {
  for (let i = 0; i < TESTS; i++) work(i);
};

export default async function measure(): Promise<void> {
  const renderer = new Renderer(document.createElement("canvas"), -WIDTH / 2, WIDTH / 2, -HEIGHT / 2, HEIGHT / 2);
  const add = (picture: HTMLCanvasElement, direction: number) => {
    const id = renderer.createDrawable("sprite");
    renderer.updateDrawable(id, { skinId: renderer.createBitmapSkin(picture, 1), direction });
    return id;
  };
  // Two halves of one large box: the boxes overlap, the pixels never do, so every pixel has to be looked at.
  const one = add(drawCorner("#c33"), 90);
  // Turned by half a circle, so its filled corner lies at the lower right, with a narrow gap to
  // the first.
  const two = add(drawCorner("#33c"), -90);
  renderer.draw();

  const { gl } = renderer;
  const pixels = new Uint8Array(WIDTH * HEIGHT * 4);
  // Fetches 420 by 300 pixels, the size of one sprite's box, and serves as the reference for both
  // tests.
  const readBack = repeat(() => gl!.readPixels(0, 0, WIDTH - 60, HEIGHT - 60, gl!.RGBA, gl!.UNSIGNED_BYTE, pixels));
  // Shifts the first sprite between 0 and -1, away from the other, so that no test meets the
  // position of the one before.
  const move = (i: number) => renderer.updateDrawable(one, { position: [-(i % 2), 0] });

  await compare("touching test between two large sprites against reading their pixels back", {
    ours: repeat((i) => {
      move(i);
      if (renderer.touchesDrawables(one, [two])) throw new Error("The sprites should not touch.");
    }),
    reference: readBack,
    goal: 0.5,
  });
  await compare("colour test of a large sprite against reading its pixels back", {
    ours: repeat((i) => {
      move(i);
      // Neither picture contains green, so no early hit can cut the search short.
      if (renderer.touchesColor(one, [0, 255, 0])) throw new Error("There is no green.");
    }),
    reference: readBack,
    goal: 0.5,
  });
}
