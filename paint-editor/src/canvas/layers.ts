import paper from "../paper.ts";
import { type Format, isBitmap, isVector } from "../store/enums.ts";
import { artBoardBounds, artBoardCenter } from "./art-board.ts";
import { makeBackgrounds } from "./backgrounds.ts";
import { bufferLayer } from "./buffered-layer.ts";
import { makeCrosshair } from "./crosshair.ts";
import { markAsGuide } from "./guides.ts";

/** Layers are known by a mark in their data, never by their position. From the bottom: */
export type LayerMark =
  | "isBackgroundGuideLayer"
  | "isRasterLayer"
  | "isPaintingLayer"
  | "isDragCrosshairLayer"
  | "isOutlineLayer"
  | "isGuideLayer";

export const findLayerMarked = (mark: LayerMark): paper.Layer | undefined =>
  paper.project?.layers.find((layer) => layer.data?.[mark]);

export const backgroundGuideLayer = (): paper.Layer | undefined => findLayerMarked("isBackgroundGuideLayer");
/** Holds the bitmap costume. */
export const rasterLayer = (): paper.Layer => findLayerMarked("isRasterLayer")!;
/** Holds the drawing. New items go here. */
export const paintingLayer = (): paper.Layer => findLayerMarked("isPaintingLayer")!;
export const dragCrosshairLayer = (): paper.Layer | undefined => findLayerMarked("isDragCrosshairLayer");

function makeLayer(mark: LayerMark): paper.Layer {
  const layer = new paper.Layer();
  layer.data[mark] = true;
  return layer;
}

/** Holds what the tools show for a while: highlights, handles, a stroke in the making. */
export function guideLayer(): paper.Layer {
  const found = findLayerMarked("isGuideLayer");
  if (found) return found;
  const layer = makeLayer("isGuideLayer");
  paintingLayer()?.activate();
  return layer;
}

/** An empty canvas without smoothing, as large as the art board unless a size is given. */
export function makeCanvas(width = 0, height = 0): HTMLCanvasElement {
  const canvas = document.createElement("canvas");
  canvas.width = width || artBoardBounds.width;
  canvas.height = height || artBoardBounds.height;
  canvas.getContext("2d", { willReadFrequently: true })!.imageSmoothingEnabled = false;
  return canvas;
}

function makeRasterItem(): paper.Raster {
  const raster = new paper.Raster({ canvas: makeCanvas(), insert: false } as object);
  raster.smoothing = "off";
  raster.position = artBoardCenter;
  rasterLayer().addChild(raster);
  markAsGuide(raster);
  return raster;
}

/**
 * The bitmap costume: one pixel for each canvas unit of the art board. It is made when it is first asked for, since most
 * costumes are vectors and do without its megabytes.
 */
export const rasterItem = (): paper.Raster => (rasterLayer().firstChild as paper.Raster | null) ?? makeRasterItem();

/** Makes the bitmap costume empty. */
export function clearRaster(): void {
  // Its pixels would otherwise stay in memory until the browser next clears up.
  for (const raster of rasterLayer().removeChildren()) (raster as paper.Raster).canvas.width = 0;
}

/** Bitmap costumes show a chequered art board, vector costumes a workspace without end. */
export function showBackgroundForFormat(format: Format | null): void {
  const { vectorBackground, bitmapBackground } = backgroundGuideLayer()?.data ?? {};
  if (vectorBackground) vectorBackground.visible = isVector(format);
  if (bitmapBackground) bitmapBackground.visible = isBitmap(format);
}

function makeOutline(growth: number, color: string, opacity: number): paper.Path {
  return new paper.Path.Rectangle({
    rectangle: artBoardBounds.expand(growth),
    strokeWidth: 2,
    strokeColor: color,
    opacity,
  });
}

/** Makes the six layers of an empty project. */
export function buildLayerStack(format: Format | null): void {
  const background = makeLayer("isBackgroundGuideLayer");
  Object.assign(background.data, makeBackgrounds(background));
  makeCrosshair(background, 0.16);
  // It hardly changes, and its chequers take long to draw.
  bufferLayer(background);
  background.locked = true;
  showBackgroundForFormat(format);

  makeLayer("isRasterLayer");
  const painting = makeLayer("isPaintingLayer");
  // While a stroke grows above it, it need not be drawn again.
  bufferLayer(painting);

  const dragCrosshair = makeLayer("isDragCrosshairLayer");
  makeCrosshair(dragCrosshair, 0.75);
  dragCrosshair.visible = false;

  const outline = makeLayer("isOutlineLayer");
  outline.addChildren([makeOutline(5, "#4280D7", 0.25), makeOutline(1, "#FFFFFF", 1)]);
  markAsGuide(outline);
  outline.data.innerOutline = outline.lastChild;

  makeLayer("isGuideLayer");
  painting.activate();
}

/** Takes away the costume, and what the tools have drawn around it. */
export function clearPaperCanvas(): void {
  clearRaster();
  paintingLayer().removeChildren();
  guideLayer().removeChildren();
}
