import paper from "../paper.ts";

/** Draws some layers as the view shows them, without the others. */
export function drawLayers(layers: readonly paper.Layer[], pixelRatio: number): HTMLCanvasElement {
  const { project, view } = paper;
  const canvas = document.createElement("canvas");
  canvas.width = Math.round(view.viewSize.width * pixelRatio);
  canvas.height = Math.round(view.viewSize.height * pixelRatio);
  const context = canvas.getContext("2d", { willReadFrequently: true })!;
  context.scale(pixelRatio, pixelRatio);
  // The library draws all that a project holds, so it gets one that holds these layers alone.
  const alone = Object.create(project, { _children: { value: layers }, _selectionCount: { value: 0 } });
  alone.draw(context, view.matrix, pixelRatio);
  return canvas;
}
