import paper from "../paper.ts";

/** Draws one layer as the view shows it, without those above and below. */
export function drawLayer(layer: paper.Layer, pixelRatio: number): HTMLCanvasElement {
  const { project, view } = paper;
  const canvas = document.createElement("canvas");
  canvas.width = Math.round(view.viewSize.width * pixelRatio);
  canvas.height = Math.round(view.viewSize.height * pixelRatio);
  const context = canvas.getContext("2d", { willReadFrequently: true })!;
  context.scale(pixelRatio, pixelRatio);
  // The library draws all that a project holds, so it gets one that holds this layer alone.
  const alone = Object.create(project, { _children: { value: [layer] }, _selectionCount: { value: 0 } });
  alone.draw(context, view.matrix, pixelRatio);
  return canvas;
}
