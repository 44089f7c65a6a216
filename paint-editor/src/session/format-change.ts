import { artBoardBounds, artBoardCenter } from "../canvas/art-board.ts";
import { recordItems, writeDrawing } from "../canvas/drawing-record.ts";
import { clearRaster, makeCanvas, paintingLayer, rasterItem } from "../canvas/layers.ts";
import { drawingContext } from "../canvas/raster-context.ts";
import { writeSvg } from "../canvas/svg/export-svg.ts";
import { trimmedRasterItem } from "../items/raster-item.ts";
import { deselectEverything } from "../items/selection.ts";
import { paintLog } from "../log.ts";
import paper from "../paper.ts";
import { type Format, isBitmap, isBitmapMode, isVector, type Mode } from "../store/enums.ts";
import { changeMode } from "../store/modes.ts";
import type { PaintSession } from "./session.ts";

/** The tool that does the same in the other kind of costume. */
const bitmapTwins: Partial<Record<Mode, Mode>> = {
  BRUSH: "BIT_BRUSH",
  LINE: "BIT_LINE",
  OVAL: "BIT_OVAL",
  RECT: "BIT_RECT",
  TEXT: "BIT_TEXT",
  FILL: "BIT_FILL",
  ERASER: "BIT_ERASER",
  SELECT: "BIT_SELECT",
  RESHAPE: "BIT_SELECT",
};
const vectorTwins: Partial<Record<Mode, Mode>> = {
  BIT_BRUSH: "BRUSH",
  BIT_LINE: "LINE",
  BIT_OVAL: "OVAL",
  BIT_RECT: "RECT",
  BIT_TEXT: "TEXT",
  BIT_FILL: "FILL",
  BIT_ERASER: "ERASER",
  BIT_SELECT: "SELECT",
};

function modeForFormat(mode: Mode, format: Format): Mode {
  const toBitmap = isBitmap(format);
  if (isBitmapMode(mode) === toBitmap) return mode;
  const twin = (toBitmap ? bitmapTwins : vectorTwins)[mode];
  if (twin) return twin;
  paintLog.error(`Mode not handled: ${mode}`);
  return toBitmap ? "BIT_BRUSH" : "BRUSH";
}

/** Follows a change of the format: with a tool that can draw in it, and if it asks for that, by converting the drawing. */
export function handleFormatChange(session: PaintSession, format: Format, previous: Format | null): void {
  const isOtherKind = isBitmap(format) ? !isBitmap(previous) : !isVector(previous);
  if (!isOtherKind) return;
  const converts = previous && (format === "BITMAP" || format === "VECTOR");
  // The next tool would take up a text that is about to become pixels.
  if (converts) deselectEverything(session.clearSelectedItems);
  session.dispatch(changeMode(modeForFormat(session.state.mode, format)));
  if (!converts) return;
  if (format === "BITMAP") void convertToBitmap(session);
  else convertToVector(session);
}

function convertToVector(session: PaintSession): void {
  trimmedRasterItem(true);
  clearRaster();
  session.onUpdateImage(false, "VECTOR");
}

async function loadSvg(text: string): Promise<HTMLImageElement> {
  const image = new Image();
  image.src = `data:image/svg+xml;utf8,${encodeURIComponent(text)}`;
  await image.decode();
  return image;
}

/** Draws the drawing into the bitmap as the stage would show it. That takes a moment. */
async function convertToBitmap(session: PaintSession): Promise<void> {
  const layer = paintingLayer();
  const { imageId, fontInlineFn } = session.host();
  // In canvas units, each of which is a pixel of the bitmap.
  const { items, bounds } = writeDrawing(recordItems());
  const { left, top, right, bottom } = bounds;
  const [x, y] = [Math.floor(left), Math.floor(top)];
  const frame = { x, y, width: Math.ceil(right) - x, height: Math.ceil(bottom) - y };
  const text = writeSvg(items, frame, 1).replace("<svg ", '<svg shape-rendering="crispEdges" ');
  if (!fontInlineFn) {
    paintLog.error("Fonts may be converted to bitmap incorrectly if fontInlineFn prop is not set on PaintEditor.");
  }
  const conversion = Symbol("conversion");
  session.conversion = conversion;
  const drawing = (await fontInlineFn?.(text)) ?? text;
  const image = frame.width && frame.height ? await loadSvg(drawing).catch(() => null) : undefined;
  // The user may have gone on: to another costume, or back to the vector drawing.
  const isWanted =
    session.conversion === conversion && session.host().imageId === imageId && isBitmap(session.state.format);
  if (!isWanted) return;
  const context = drawingContext(rasterItem());
  if (image) context.drawImage(image, x, y);
  else if (image === null) {
    const drawn = layer.rasterize({ resolution: 72, insert: false });
    context.drawImage(drawn.canvas, drawn.bounds.left, drawn.bounds.top);
  }
  layer.removeChildren();
  session.onUpdateImage(false, "BITMAP");
  if (!image || artBoardBounds.contains(new paper.Rectangle(frame))) return;
  // The art board has cut it. The host can open the whole picture on a larger one.
  session.finishReports();
  const whole = makeCanvas(frame.width, frame.height).getContext("2d")!;
  whole.drawImage(image, 0, 0);
  const pixels = whole.getImageData(0, 0, frame.width, frame.height);
  const center = artBoardCenter.subtract([x, y]);
  session.host().onUpdateImage(false, pixels, center.x, center.y, imageId);
}
