import paper from "../paper.ts";

/** What the vector library keeps to itself. */
interface InnerColor {
  toCanvasStyle(ctx: CanvasRenderingContext2D, matrix: unknown, strokeMatrix: unknown, isEllipse?: boolean): string;
  /** What makes a round gradient oval; none for others. */
  _getEllipseMatrix(matrix: unknown, strokeMatrix: unknown): paper.Matrix | null;
  _getCanvasComponents(matrix: unknown, strokeMatrix: unknown): [unknown, origin: paper.Point, end: paper.Point];
}
interface InnerItem {
  _matrix: paper.Matrix;
  _setStyles(
    ctx: CanvasRenderingContext2D,
    param: unknown,
    view: unknown,
    strokeMatrix: paper.Matrix | null,
    /** That of a part of a text. */
    style?: paper.Style,
  ): void;
}

/** Pixels for the radius of a gradient, which is smooth. */
const RADIUS = 64;
/** Beyond so many radii the last colour is that of the picture's edge. */
const REACH = 4;

/**
 * The library draws oval gradients in fills alone, by drawing in distorted units. That would distort a line. So an outline
 * gets a picture of the gradient, which can be distorted by itself.
 */
function ovalStyle(
  ctx: CanvasRenderingContext2D,
  color: InnerColor,
  matrix: paper.Matrix,
  strokeMatrix: paper.Matrix | null,
): CanvasPattern | null {
  const oval = color._getEllipseMatrix(matrix, strokeMatrix);
  if (!oval) return null;
  const [, origin, end] = color._getCanvasComponents(matrix, strokeMatrix);
  const scale = RADIUS / origin.getDistance(end);
  const picture = new OffscreenCanvas(2 * REACH * RADIUS, 2 * REACH * RADIUS).getContext("2d")!;
  picture.translate(REACH * RADIUS, REACH * RADIUS);
  picture.scale(scale, scale);
  picture.translate(-origin.x, -origin.y);
  picture.fillStyle = color.toCanvasStyle(picture as unknown as CanvasRenderingContext2D, matrix, strokeMatrix, true);
  const side = (2 * REACH * RADIUS) / scale;
  picture.fillRect(origin.x - side / 2, origin.y - side / 2, side, side);
  const pattern = ctx.createPattern(picture.canvas, "repeat");
  const { a, b, c, d, tx, ty } = oval;
  pattern?.setTransform(
    new DOMMatrix([a, b, c, d, tx, ty]).translate(origin.x - side / 2, origin.y - side / 2).scale(1 / scale),
  );
  return pattern;
}

const item = paper.Item.prototype as unknown as InnerItem;
const { _setStyles } = item;
item._setStyles = function (this: InnerItem & paper.Item, ctx, param, view, strokeMatrix, style = this.style) {
  _setStyles.call(this, ctx, param, view, strokeMatrix, style);
  const color = style.strokeColor as unknown as InnerColor | null;
  const oval = color && ovalStyle(ctx, color, this._matrix, strokeMatrix);
  if (oval) ctx.strokeStyle = oval;
};

type Transform = (this: paper.PointText, matrix: paper.Matrix, ...rest: unknown[]) => paper.PointText;

const text = paper.PointText.prototype as unknown as { transform: Transform };
const { transform } = text;
/** Texts keep a transform of their own, and the library would leave their gradients where they were. */
text.transform = function (matrix, ...rest) {
  const result = transform.call(this, matrix, ...rest);
  for (const color of [this.fillColor, this.strokeColor]) if (matrix && color?.gradient) color.transform(matrix);
  return result;
};
