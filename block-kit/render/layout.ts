import type { Field, Input } from "blockly/core";
import type { BlockSvg } from "../blocks/block-svg.ts";
import { isMouth } from "../blocks/kept.ts";
import { kit } from "../kit.ts";
import type { Geometry } from "./geometry.ts";
import { type Band, HAT_WIDTH, HEXAGONAL, ROUND, type Shape } from "./outline.ts";

/** One thing in a line: a text, picture or box, an empty slot, or the block that fills a slot. */
export interface Item {
  field: Field | null;
  input: Input | null;
  width: number;
  height: number;
  /** Shape for the padding inside a reporter; 0 is a field. */
  shape: 0 | Shape;
  empty: boolean;
  /** Pictures shrink to the room that their line has. */
  scale: number;
  /** Moves to the far end of its line. */
  trailing: boolean;
  x: number;
  y: number;
}

interface Line extends Band {
  items: Item[];
  statement: Input | null;
}

export interface Layout {
  width: number;
  /** Height of the body; the notch below it is not counted. */
  height: number;
  /** Width with the blocks in the mouths, which may stand out to the right. */
  widthWithChildren: number;
  mouthX: number;
  lines: Line[];
}

/** Space between two things in a line and at the ends of a command. */
const GAP = 8;
/** Width of the arm beside a mouth. */
const ARM = 16;

const line = (): Line => ({
  top: 0,
  height: 0,
  mouth: false,
  filled: false,
  closed: false,
  items: [],
  statement: null,
});

/** Empty Boolean slots are hexagonal, all others round. */
function slotShape(input: Input): Shape {
  return input.connection?.getCheck()?.includes("Boolean") ? HEXAGONAL : ROUND;
}

/** Height that the last line has for its contents when nothing in it makes it higher. */
function roomFor(block: BlockSvg, lines: readonly Line[], geometry: Geometry): number {
  const first = block.outputConnection ? geometry.MIN_BLOCK_Y_REPORTER : geometry.MIN_BLOCK_Y;
  return (lines.length === 1 ? first : geometry.EXTRA_STATEMENT_ROW_Y) - 2 * geometry.INLINE_PADDING_Y;
}

/** About the width of a letter, measured by its height. */
const LETTER = 0.5;

/** A text that is not drawn yet counts as wide as its letters may be. No other field makes its block higher. */
function sizeOf(field: Field): { width: number; height: number } {
  if (field.getSvgRoot() || field instanceof kit.FieldImage) return field.getSize();
  const height = kit.BlockSvg.TEXT_HEIGHT;
  return { width: LETTER * height * field.getText().length, height };
}

/** Sorts the inputs of a block into lines and mouths. */
function collectLines(block: BlockSvg, geometry: Geometry): Line[] {
  const lines = [line()];
  for (const input of block.inputList) {
    if (!input.isVisible()) continue;
    const items = lines[lines.length - 1].items;
    const trailing = input.align === 1;
    for (const field of input.fieldRow) {
      const size = sizeOf(field);
      if (!size.width && !field.EDITABLE) continue;
      const scale = field instanceof kit.FieldImage ? Math.min(1, roomFor(block, lines, geometry) / size.height) : 1;
      const [width, height] = [size.width * scale, size.height * scale];
      items.push({ field, input: null, width, height, scale, shape: 0, empty: false, trailing, x: 0, y: 0 });
    }
    if (isMouth(input)) {
      const mouth = { ...line(), mouth: true, statement: input };
      lines.push(mouth, line());
    } else if (input.connection) {
      const child = input.connection?.targetBlock() as BlockSvg | null;
      const shape = child ? child.outputShape_ || ROUND : slotShape(input);
      const width =
        child?.width ?? (shape === HEXAGONAL ? geometry.INPUT_SHAPE_HEXAGONAL_WIDTH : geometry.INPUT_SHAPE_ROUND_WIDTH);
      const height = child?.height ?? geometry.INPUT_SHAPE_HEIGHT;
      items.push({ field: null, input, width, height, scale: 1, shape, empty: !child, trailing, x: 0, y: 0 });
    }
  }
  return lines;
}

/** Space between two neighbours in a line. */
function gapBetween(before: Item, after: Item): number {
  return before.width && after.width ? GAP : 0;
}

function widthOf(items: readonly Item[]): number {
  return items.reduce((sum, item, i) => sum + item.width + (i ? gapBetween(items[i - 1], item) : 0), 0);
}

/** Puts the items side by side from `x` on, in the middle of their line. */
function placeItems(target: Line, x: number): void {
  target.items.forEach((item, i) => {
    if (i) x += gapBetween(target.items[i - 1], item);
    item.x = x;
    item.y = target.top + (target.height - item.height) / 2;
    x += item.width;
  });
}

function layOutReporter(block: BlockSvg, geometry: Geometry, lines: Line[]): Layout {
  const [only] = lines;
  only.items = lines.flatMap(({ items }) => items);
  const { items } = only;
  const shape = block.outputShape_ || ROUND;
  const tallest = Math.max(0, ...items.map(({ height }) => height));
  const single = items.length <= 1 && (items[0]?.field !== null || !items.length);
  only.height = single
    ? Math.max(geometry.MIN_BLOCK_Y_SINGLE_FIELD_OUTPUT, tallest)
    : Math.max(geometry.MIN_BLOCK_Y_REPORTER, tallest + 2 * geometry.INLINE_PADDING_Y);

  const padding = geometry.SHAPE_IN_SHAPE_PADDING[shape];
  const left = items.length ? padding[items[0].shape] : 0;
  const right = items.length ? padding[items[items.length - 1].shape] : 0;
  const content = widthOf(items);
  const least = block.isShadow() ? geometry.MIN_BLOCK_X_SHADOW_OUTPUT : geometry.MIN_BLOCK_X_OUTPUT;
  const width = Math.max(least, left + content + right);
  placeItems(only, left + (width - left - content - right) / 2);
  return { width, height: only.height, widthWithChildren: width, mouthX: 0, lines: [only] };
}

function layOutStatement(block: BlockSvg, geometry: Geometry, lines: Line[]): Layout {
  const hasMouth = lines.some(({ mouth }) => mouth);
  let top = 0;
  const hat = HAT_WIDTH[block.hatStyle()];
  let width = Math.max(
    hasMouth ? geometry.MIN_BLOCK_X_WITH_STATEMENT : geometry.MIN_BLOCK_X,
    hat && hat + geometry.CORNER_RADIUS,
  );
  let widest = 0;

  lines.forEach((row, index) => {
    row.top = top;
    if (row.mouth) {
      const first = row.statement?.connection?.targetBlock() as BlockSvg | null;
      const size = first?.getHeightWidth();
      row.filled = !!first;
      row.closed = !!first && !first.lastConnectionInStack(false);
      const notch = size && !row.closed ? geometry.NOTCH_HEIGHT : 0;
      row.height = Math.max(geometry.MIN_STATEMENT_INPUT_HEIGHT, (size?.height ?? 0) - notch);
      widest = Math.max(widest, ARM + (size?.width ?? 0));
    } else {
      const tallest = Math.max(0, ...row.items.map(({ height }) => height));
      const least = index === 0 ? geometry.MIN_BLOCK_Y : geometry.EXTRA_STATEMENT_ROW_Y;
      row.height = Math.max(least, tallest ? tallest + 2 * geometry.INLINE_PADDING_Y : 0);
      width = Math.max(width, startOf(row, index, block, geometry) + widthOf(row.items) + GAP);
    }
    top += row.height;
  });

  lines.forEach((row, index) => {
    placeItems(row, startOf(row, index, block, geometry));
    let x = width - GAP;
    for (let i = row.items.length - 1; i >= 0 && row.items[i].trailing; i--) {
      x -= row.items[i].width;
      row.items[i].x = x;
      x -= GAP;
    }
  });
  return { width, height: top, widthWithChildren: Math.max(width, widest), mouthX: ARM, lines };
}

/** A slot or menu at the very start keeps clear of the notch above it. */
function startOf(row: Line, index: number, block: BlockSvg, geometry: Geometry): number {
  const first = row.items[0];
  const plain = !first || (first.field !== null && !first.field.EDITABLE);
  const clear = index === 0 && !plain && !!block.previousConnection && geometry.NOTCH_HEIGHT > 0;
  return clear ? Math.max(GAP, geometry.INPUT_AND_FIELD_MIN_X) : GAP;
}

/** Nothing, of that height. */
export const emptyLayout = (height: number): Layout => ({
  width: 0,
  height,
  widthWithChildren: 0,
  mouthX: 0,
  lines: [],
});

/** Where everything on a block stands, seen from its top left corner, left to right. */
export function layOut(block: BlockSvg, geometry: Geometry): Layout {
  const lines = collectLines(block, geometry);
  if (block.outputConnection && !lines.some(({ mouth }) => mouth)) return layOutReporter(block, geometry, lines);
  return layOutStatement(block, geometry, lines);
}
