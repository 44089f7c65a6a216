// @bench page
import { Application, Sprite, Texture } from "pixi.js";
import { Renderer } from "#runtime/renderer/index.ts";
import { compare } from "./run.ts";

const WIDTH = 480;
const HEIGHT = 360;
const FRAMES = 20;

type DrawFrame = (frame: number) => void;

/** Ten different pictures, as costumes are. */
function drawPictures(): HTMLCanvasElement[] {
  return Array.from({ length: 10 }, (_, i) => {
    const canvas = document.createElement("canvas");
    canvas.width = canvas.height = 40;
    const context = canvas.getContext("2d")!;
    context.fillStyle = `hsl(${i * 36} 70% 55%)`;
    context.beginPath();
    context.arc(20, 20, 18, 0, Math.PI * 2);
    context.fill();
    // A white bar from near the edge to the centre, which makes the turning of the round picture
    // visible.
    context.fillStyle = "#fff";
    context.fillRect(18, 4, 4, 16);
    return canvas;
  });
}

/**
 * Keeps centres within 220 units of the middle, so an upright picture 40 wide stays on the stage.
 * The factors of i spread the sprites, and the frame moves them smoothly. Both renderers use these
 * functions, so they draw the same scene.
 */
const placeX = (i: number, frame: number) => Math.sin(i * 1.7 + frame / 40) * (WIDTH / 2 - 20);
const placeY = (i: number, frame: number) => Math.cos(i * 2.3 + frame / 50) * (HEIGHT / 2 - 20);
const turn = (i: number, frame: number) => i + frame * 3;

/** Waits until the picture is really there. */
const finish = (gl: WebGLRenderingContext | WebGL2RenderingContext) => {
  gl.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, new Uint8Array(4));
};

/**
 * The ten skins are shared in turn, so with 1000 sprites each is used by 100.
 */
function drawOurs(count: number): DrawFrame {
  const renderer = new Renderer(document.createElement("canvas"), -WIDTH / 2, WIDTH / 2, -HEIGHT / 2, HEIGHT / 2);
  const skins = drawPictures().map((picture) => renderer.createBitmapSkin(picture, 1));
  const ids = Array.from({ length: count }, (_, i) => {
    const id = renderer.createDrawable("sprite");
    renderer.updateDrawable(id, { skinId: skins[i % skins.length]! });
    return id;
  });
  return (frame) => {
    for (let i = 0; i < count; i++) {
      renderer.updateDrawable(ids[i]!, { position: [placeX(i, frame), placeY(i, frame)] });
      renderer.updateDrawable(ids[i]!, { direction: turn(i, frame) });
    }
    renderer.draw();
    finish(renderer.gl!);
  };
}

/**
 * Builds the same scene in PixiJS. It is asynchronous because init has to finish before the stage
 * and renderer can be used.
 */
async function drawWithPixi(count: number): Promise<DrawFrame> {
  const app = new Application();
  // Without autoStart no ticker draws frames of its own between the timed ones.
  await app.init({ width: WIDTH, height: HEIGHT, preference: "webgl", background: "#fff", autoStart: false });
  const textures = drawPictures().map((picture) => Texture.from(picture));
  const sprites = Array.from({ length: count }, (_, i) => {
    const sprite = new Sprite(textures[i % textures.length]!);
    // Places and turns the sprite by its centre; the default is the upper left corner.
    sprite.anchor.set(0.5);
    app.stage.addChild(sprite);
    return sprite;
  });
  const { gl } = app.renderer as unknown as { gl: WebGL2RenderingContext };
  return (frame) => {
    for (let i = 0; i < count; i++) {
      const sprite = sprites[i]!;
      // PixiJS counts from the upper left with y downwards, so the place -220, 160 becomes 20, 20.
      sprite.position.set(WIDTH / 2 + placeX(i, frame), HEIGHT / 2 - placeY(i, frame));
      // Direction 90 is upright and becomes 0; 180 becomes a quarter turn clockwise, in radians.
      sprite.rotation = ((turn(i, frame) - 90) * Math.PI) / 180;
    }
    app.render();
    finish(gl);
  };
}

/** The same frames for both, counted apart. */
function frames(draw: DrawFrame): () => void {
  // Carries on across calls: the first draws frames 0 to 19, the second 20 to 39.
  let frame = 0;
  return () => {
    for (const end = frame + FRAMES; frame < end; frame++) draw(frame);
  };
}

export default async function measure(): Promise<void> {
  for (const count of [1000, 5000]) {
    await compare(`${count} moving, turning sprites against PixiJS`, {
      ours: frames(drawOurs(count)),
      reference: frames(await drawWithPixi(count)),
      goal: 1.2,
    });
  }
}
