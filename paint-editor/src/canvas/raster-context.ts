/**
 * Where to draw into a raster. Ask for it each time: that is how the view and the undo steps learn that the raster changes.
 * Reading alone needs no more than `raster.context`.
 */
export const drawingContext = (raster: paper.Raster): CanvasRenderingContext2D =>
  (raster as unknown as { getContext(change: boolean): CanvasRenderingContext2D }).getContext(true);
