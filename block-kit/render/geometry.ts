import { measuresOf, plainBlockShape } from "./block-shape.ts";

/**
 * The measures of all blocks, in workspace units. They are writable members of the class `BlockSvg`
 * and are read at every drawing, so that the shape of blocks can change while the page runs.
 */
export interface Geometry {
  GRID_UNIT: number;
  /** Size of the texts on blocks, which stays beside the shape. */
  TEXT_HEIGHT: number;
  SEP_SPACE_Y: number;
  MIN_BLOCK_X: number;
  MIN_BLOCK_X_OUTPUT: number;
  MIN_BLOCK_X_SHADOW_OUTPUT: number;
  MIN_BLOCK_Y: number;
  EXTRA_STATEMENT_ROW_Y: number;
  MIN_BLOCK_X_WITH_STATEMENT: number;
  MIN_BLOCK_Y_SINGLE_FIELD_OUTPUT: number;
  MIN_BLOCK_Y_REPORTER: number;
  MIN_STATEMENT_INPUT_HEIGHT: number;
  STATEMENT_INPUT_INNER_SPACE: number;
  ICON_SEPARATOR_HEIGHT: number;
  INPUT_AND_FIELD_MIN_X: number;
  INLINE_PADDING_Y: number;
  NOTCH_WIDTH: number;
  NOTCH_HEIGHT: number;
  NOTCH_START_PADDING: number;
  NOTCH_PATH_LEFT: string;
  NOTCH_PATH_RIGHT: string;
  INPUT_SHAPE_HEXAGONAL: string;
  INPUT_SHAPE_HEXAGONAL_WIDTH: number;
  INPUT_SHAPE_ROUND: string;
  INPUT_SHAPE_ROUND_WIDTH: number;
  INPUT_SHAPE_HEIGHT: number;
  FIELD_HEIGHT: number;
  FIELD_WIDTH: number;
  FIELD_WIDTH_MIN_EDIT: number;
  FIELD_DEFAULT_CORNER_RADIUS: number;
  EDITABLE_FIELD_PADDING: number;
  BOX_FIELD_PADDING: number;
  DROPDOWN_ARROW_PADDING: number;
  /** By outer, then inner shape: 0 field, 1 hexagonal, 2 round, 3 square. */
  SHAPE_IN_SHAPE_PADDING: Record<number, Record<number, number>>;
  CORNER_RADIUS: number;
  DEFINE_HAT_CORNER_RADIUS: number;
  TOP_LEFT_CORNER_START: string;
  TOP_LEFT_CORNER: string;
  TOP_RIGHT_CORNER: string;
  BOTTOM_RIGHT_CORNER: string;
  BOTTOM_LEFT_CORNER: string;
  INNER_TOP_LEFT_CORNER: string;
  INNER_BOTTOM_LEFT_CORNER: string;
  TOP_RIGHT_CORNER_DEFINE_HAT: string;
}

const G = 4;
const HAT = 5 * G;

/** Plain blocks. */
export const defaultGeometry: Geometry = {
  GRID_UNIT: G,
  TEXT_HEIGHT: 16,
  DEFINE_HAT_CORNER_RADIUS: HAT,
  SHAPE_IN_SHAPE_PADDING: {
    1: { 0: 5 * G, 1: 2 * G, 2: 5 * G, 3: 5 * G },
    2: { 0: 3 * G, 1: 3 * G, 2: G, 3: 2 * G },
    3: { 0: 2 * G, 1: 2 * G, 2: 2 * G, 3: 2 * G },
  },
  ...measuresOf(plainBlockShape, G, HAT),
};
