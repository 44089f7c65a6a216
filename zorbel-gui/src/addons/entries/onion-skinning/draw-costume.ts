import type { Costume } from "#runtime/model/records.ts";
import type { Renderer } from "#runtime/renderer/renderer.ts";
import type { Skin as StagePicture } from "#runtime/renderer/skins/skin.ts";
import { type Tint, tintPixels } from "./skins.ts";

/** Canvas units of the paint editor for one unit of the stage. */
const CANVAS_SCALE = 2;
const MAX_SIDE = 3000;
/** So many pixels are drawn at a time: a stroke that is under way gets its turn in between. */
const PIECE = 100_000;
/** The page may be busy for this long before the next piece is drawn all the same, in milliseconds. */
const PATIENCE = 100;

export interface CostumePicture {
  canvas: HTMLCanvasElement;
  isVector: boolean;
  /** In canvas units. The corner is where the picture begins when its rotation centre is at zero. */
  corner: [number, number];
  size: [number, number];
}

interface Wishes {
  tint: Tint | null;
  /** Pixels for a canvas unit in which a vector costume is sharp. */
  detail: number;
  /** For all of the picture. */
  maxPixels: number;
  signal: AbortSignal;
}

const inCanvasUnits = ([x, y]: readonly [number, number], sign = 1): [number, number] => [
  sign * x * CANVAS_SCALE,
  sign * y * CANVAS_SCALE,
];

const rest = () => new Promise((resolve) => requestIdleCallback(resolve, { timeout: PATIENCE }));

/** A canvas for the picture, with its own pixels if it has some and they are not too many. */
function makeCanvas({ resolution, size }: StagePicture, isVector: boolean, { detail, maxPixels }: Wishes) {
  const [width, height] = inCanvasUnits(size);
  const most = Math.min(MAX_SIDE / Math.max(width, height), Math.sqrt(maxPixels / (width * height)));
  const own = isVector ? detail : resolution / CANVAS_SCALE;
  const scale = Math.min(own, most);
  const canvas = document.createElement("canvas");
  canvas.width = Math.max(1, Math.ceil(width * scale - 1e-6));
  canvas.height = Math.max(1, Math.ceil(height * scale - 1e-6));
  canvas.getContext("2d", { willReadFrequently: true })!.imageSmoothingEnabled = isVector || scale !== own;
  return canvas;
}

/** Draws a costume as the stage shows it, in quiet moments. Null when there is nothing to see. */
export async function drawCostume(
  costume: Costume,
  renderer: Renderer,
  wishes: Wishes,
): Promise<CostumePicture | null> {
  const picture = renderer.getSkin(costume.skinId!);
  const paint = await picture?.openPicture();
  if (!picture || !paint) return null;
  const { signal, tint } = wishes;
  const isVector = costume.dataFormat === "svg";
  const canvas = makeCanvas(picture, isVector, wishes);
  const context = canvas.getContext("2d")!;
  const { height, width } = canvas;
  const rows = Math.ceil(PIECE / width);
  for (let top = 0; top < height; top += rows) {
    await rest();
    signal.throwIfAborted();
    context.save();
    context.beginPath();
    context.rect(0, top, width, rows);
    context.clip();
    paint(canvas);
    context.restore();
    // Browsers put off drawing until somebody looks.
    const pixels = tint ? context.getImageData(0, top, width, rows) : context.getImageData(0, top, 1, 1);
    if (!tint) continue;
    tintPixels(pixels.data, tint);
    context.putImageData(pixels, 0, top);
  }
  const { rotationCenter, size } = picture;
  return { canvas, isVector, corner: inCanvasUnits(rotationCenter, -1), size: inCanvasUnits(size) };
}
