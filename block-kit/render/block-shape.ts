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

/** Gives all blocks drawn from now on this shape. */
export function setBlockShape(geometry: Geometry, { padding, corners, notches }: BlockShape): void {
  const G = geometry.GRID_UNIT;
  const [p, c, n] = [padding / 100, corners / 100, notches / 100];
  Object.assign(geometry, {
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
  });
  const hexagonal = geometry.SHAPE_IN_SHAPE_PADDING[1];
  for (const inner of [0, 2, 3]) hexagonal[inner] = 5 * G * p;
}
