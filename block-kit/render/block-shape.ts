import type { Geometry } from "./geometry.ts";

/** In per cent of the plain blocks. */
export interface BlockShape {
  padding: number;
  corners: number;
  notches: number;
}

export const plainBlockShape: BlockShape = { padding: 100, corners: 100, notches: 100 };

/** What the editor shows as long as nobody chooses another shape: compact, round, without notches. */
export const editorBlockShape: BlockShape = { padding: 70, corners: 300, notches: 0 };

type ShapeMeasures = Omit<
  Geometry,
  "GRID_UNIT" | "TEXT_HEIGHT" | "DEFINE_HAT_CORNER_RADIUS" | "SHAPE_IN_SHAPE_PADDING"
>;

/** A path from its letters and numbers, without the traces that calculating leaves behind the fourth digit. */
const path = (parts: TemplateStringsArray, ...numbers: number[]): string =>
  String.raw({ raw: parts }, ...numbers.map((number) => Math.round(number * 1e4) / 1e4 + 0));

/**
 * The path texts are for those who read and write them. The drawing derives its curves from the numbers beside them,
 * since only then both ends of a notch fit whatever somebody writes there.
 */
function pathsOf(G: number, hat: number, p: number, c: number, n: number) {
  const R = G * c;
  const side = 4 * G * p;
  const slope = 4 * p * n;
  const flat = 24 * (p - 0.5);
  const start = -4 * (c - 1) - 5 * (1 - n);
  return {
    NOTCH_PATH_LEFT:
      path`c 2,0 3,${n} 4,${2 * n} l ${slope},${slope} c 1,${n} 2,${2 * n} 4,${2 * n} h ${flat} ` +
      path`c 2,0 3,${-n} 4,${-2 * n} l ${slope},${-slope} c 1,${-n} 2,${-2 * n} 4,${-2 * n}`,
    NOTCH_PATH_RIGHT:
      path`h ${start} c -2,0 -3,${n} -4,${2 * n} l ${-slope},${slope} c -1,${n} -2,${2 * n} -4,${2 * n} h ${-flat} ` +
      path`c -2,0 -3,${-n} -4,${-2 * n} l ${-slope},${-slope} c -1,${-n} -2,${-2 * n} -4,${-2 * n}`,
    INPUT_SHAPE_HEXAGONAL:
      path`M ${side},0 h ${4 * G} l ${side},${side} l ${-side},${side} h ${-4 * G} ` +
      path`l ${-side},${-side} l ${side},${-side} z`,
    INPUT_SHAPE_ROUND:
      path`M ${side},0 h ${side} a ${side} ${side} 0 0 1 0 ${2 * side} ` +
      path`h ${-side} a ${side} ${side} 0 0 1 0 ${-2 * side} z`,
    TOP_LEFT_CORNER_START: path`m 0,${R}`,
    TOP_LEFT_CORNER: path`A ${R},${R} 0 0,1 ${R},0`,
    TOP_RIGHT_CORNER: path`a ${R},${R} 0 0,1 ${R},${R}`,
    BOTTOM_RIGHT_CORNER: path` a ${R},${R} 0 0,1 ${-R},${R}`,
    BOTTOM_LEFT_CORNER: path`a ${R},${R} 0 0,1 ${-R},${-R}`,
    INNER_TOP_LEFT_CORNER: path` a ${R},${R} 0 0,0 ${-R},${R}`,
    INNER_BOTTOM_LEFT_CORNER: path`a ${R},${R} 0 0,0 ${R},${R}`,
    TOP_RIGHT_CORNER_DEFINE_HAT: path`a ${hat},${hat} 0 0,1 ${hat},${hat} v ${G - R}`,
  };
}

/** All that the shape decides. `G` is the grid unit, `hat` the corner of definitions. */
export function measuresOf({ padding, corners, notches }: BlockShape, G: number, hat: number): ShapeMeasures {
  const [p, c, n] = [padding / 100, corners / 100, notches / 100];
  return {
    SEP_SPACE_Y: 2 * G * p,
    MIN_BLOCK_X: 16 * G * p,
    MIN_BLOCK_X_OUTPUT: 12 * G * p,
    MIN_BLOCK_X_SHADOW_OUTPUT: 10 * G * p,
    MIN_BLOCK_Y: 12 * G * p,
    EXTRA_STATEMENT_ROW_Y: 8 * G * p,
    MIN_BLOCK_X_WITH_STATEMENT: 40 * G * p,
    MIN_BLOCK_Y_SINGLE_FIELD_OUTPUT: 8 * G * p,
    MIN_BLOCK_Y_REPORTER: 10 * G * p,
    MIN_STATEMENT_INPUT_HEIGHT: 6 * G * p,
    NOTCH_WIDTH: 8 * G * p,
    NOTCH_HEIGHT: 2 * G * p * n,
    NOTCH_START_PADDING: 3 * G,
    ICON_SEPARATOR_HEIGHT: 10 * G * p,
    INPUT_SHAPE_HEXAGONAL_WIDTH: 12 * G * p,
    INPUT_SHAPE_ROUND_WIDTH: 12 * G * p,
    INPUT_SHAPE_HEIGHT: 8 * G * p,
    FIELD_HEIGHT: 8 * G * p,
    FIELD_WIDTH: 6 * G * Math.min(p, 1) + 10 * G * Math.max(p - 1, 0),
    FIELD_DEFAULT_CORNER_RADIUS: 4 * G * p,
    EDITABLE_FIELD_PADDING: 1.5 * G * p,
    BOX_FIELD_PADDING: 2 * G * p,
    DROPDOWN_ARROW_PADDING: 2 * G * p,
    FIELD_WIDTH_MIN_EDIT: 8 * G * p,
    INPUT_AND_FIELD_MIN_X: 12 * G * p,
    INLINE_PADDING_Y: G * p,
    CORNER_RADIUS: G * c,
    STATEMENT_INPUT_INNER_SPACE: 2.8 * G - 0.9 * G * c,
    ...pathsOf(G, hat, p, c, n),
  };
}

/** Gives all blocks drawn from now on this shape. Tells whether it is another one than before. */
export function setBlockShape(geometry: Geometry, shape: BlockShape): boolean {
  const { GRID_UNIT: G, DEFINE_HAT_CORNER_RADIUS: hat, SHAPE_IN_SHAPE_PADDING: padding } = geometry;
  const measures = measuresOf(shape, G, hat);
  const isNew = Object.entries(measures).some(([name, value]) => geometry[name as keyof Geometry] !== value);
  Object.assign(geometry, measures);
  for (const inner of [0, 2, 3]) padding[1][inner] = (5 * G * shape.padding) / 100;
  return isNew;
}
