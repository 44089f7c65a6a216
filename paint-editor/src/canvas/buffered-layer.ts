import paper from "../paper.ts";

interface Measured {
  getPreviewBounds(viewMatrix?: paper.Matrix): paper.Rectangle;
}

/**
 * Lets a layer be drawn from a picture of it for as long as nothing in it changes. The picture is as large as the view: the
 * library would otherwise measure all strokes anew for each step of scrolling.
 */
export function bufferLayer(layer: paper.Layer): void {
  layer.buffered = true;
  const measured = layer as unknown as Measured;
  const { getPreviewBounds } = measured;
  measured.getPreviewBounds = (viewMatrix) =>
    viewMatrix
      ? new paper.Rectangle(new paper.Point(0, 0), paper.view.viewSize)
      : getPreviewBounds.call(measured, viewMatrix);
}

/** Draws all layers anew after the browser has lost the pixels of its canvases, as when the graphics driver fails. */
export function redrawAll(): void {
  // Their pictures may still be waiting for new pixels.
  for (const layer of paper.project.layers) (layer as unknown as { _buffer: null })._buffer = null;
  paper.view.update(true);
}

/** Empties the picture of a layer that is no longer shown. The browser would keep it until it next clears up. */
export function dropBuffer(layer: paper.Layer): void {
  const { _buffer: buffer } = layer as unknown as { _buffer?: { canvas?: OffscreenCanvas } | null };
  if (buffer?.canvas) buffer.canvas.width = 0;
}
