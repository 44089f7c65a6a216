/**
 * The measures of all blocks, in workspace units. They are writable members of the class `BlockSvg`
 * and are read at every drawing, so that the shape of blocks can change while the page runs.
 */
export interface Geometry {
  GRID_UNIT: number;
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
const R = G;
const HAT = 5 * G;

/**
 * The path texts are for those who read and write them. The drawing derives its curves from the numbers
 * beside them, since only then both ends of a notch fit whatever somebody writes here.
 */
export const defaultGeometry: Geometry = {
  GRID_UNIT: G,
  SEP_SPACE_Y: 2 * G,
  MIN_BLOCK_X: 16 * G,
  MIN_BLOCK_X_OUTPUT: 12 * G,
  MIN_BLOCK_X_SHADOW_OUTPUT: 10 * G,
  MIN_BLOCK_Y: 12 * G,
  EXTRA_STATEMENT_ROW_Y: 8 * G,
  MIN_BLOCK_X_WITH_STATEMENT: 40 * G,
  MIN_BLOCK_Y_SINGLE_FIELD_OUTPUT: 8 * G,
  MIN_BLOCK_Y_REPORTER: 10 * G,
  MIN_STATEMENT_INPUT_HEIGHT: 6 * G,
  STATEMENT_INPUT_INNER_SPACE: 1.9 * G,
  ICON_SEPARATOR_HEIGHT: 10 * G,
  INPUT_AND_FIELD_MIN_X: 12 * G,
  INLINE_PADDING_Y: G,
  NOTCH_WIDTH: 8 * G,
  NOTCH_HEIGHT: 2 * G,
  NOTCH_START_PADDING: 3 * G,
  NOTCH_PATH_LEFT: "c 2,0 3,1 4,2 l 4,4 c 1,1 2,2 4,2 h 12 c 2,0 3,-1 4,-2 l 4,-4 c 1,-1 2,-2 4,-2",
  NOTCH_PATH_RIGHT: "h 0 c -2,0 -3,1 -4,2 l -4,4 c -1,1 -2,2 -4,2 h -12 c -2,0 -3,-1 -4,-2 l -4,-4 c -1,-1 -2,-2 -4,-2",
  INPUT_SHAPE_HEXAGONAL: "M 16,0 h 16 l 16,16 l -16,16 h -16 l -16,-16 l 16,-16 z",
  INPUT_SHAPE_HEXAGONAL_WIDTH: 12 * G,
  INPUT_SHAPE_ROUND: "M 16,0 h 16 a 16 16 0 0 1 0 32 h -16 a 16 16 0 0 1 0 -32 z",
  INPUT_SHAPE_ROUND_WIDTH: 12 * G,
  INPUT_SHAPE_HEIGHT: 8 * G,
  FIELD_HEIGHT: 8 * G,
  FIELD_WIDTH: 6 * G,
  FIELD_WIDTH_MIN_EDIT: 8 * G,
  FIELD_DEFAULT_CORNER_RADIUS: 4 * G,
  EDITABLE_FIELD_PADDING: 1.5 * G,
  BOX_FIELD_PADDING: 2 * G,
  DROPDOWN_ARROW_PADDING: 2 * G,
  SHAPE_IN_SHAPE_PADDING: {
    1: { 0: 5 * G, 1: 2 * G, 2: 5 * G, 3: 5 * G },
    2: { 0: 3 * G, 1: 3 * G, 2: G, 3: 2 * G },
    3: { 0: 2 * G, 1: 2 * G, 2: 2 * G, 3: 2 * G },
  },
  CORNER_RADIUS: R,
  DEFINE_HAT_CORNER_RADIUS: HAT,
  TOP_LEFT_CORNER_START: `m 0,${R}`,
  TOP_LEFT_CORNER: `A ${R},${R} 0 0,1 ${R},0`,
  TOP_RIGHT_CORNER: `a ${R},${R} 0 0,1 ${R},${R}`,
  BOTTOM_RIGHT_CORNER: ` a ${R},${R} 0 0,1 -${R},${R}`,
  BOTTOM_LEFT_CORNER: `a ${R},${R} 0 0,1 -${R},-${R}`,
  INNER_TOP_LEFT_CORNER: ` a ${R},${R} 0 0,0 -${R},${R}`,
  INNER_BOTTOM_LEFT_CORNER: `a ${R},${R} 0 0,0 ${R},${R}`,
  TOP_RIGHT_CORNER_DEFINE_HAT: `a ${HAT},${HAT} 0 0,1 ${HAT},${HAT} v ${G - R}`,
};
