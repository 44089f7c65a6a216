import type { Geometry } from "#block-kit/render/geometry.ts";
import {
  blockPath,
  HAT_HEIGHT,
  HAT_WIDTH,
  type Hat,
  HEXAGONAL,
  type Shape as Outline,
  ROUND,
  SQUARE,
  shapePath,
} from "#block-kit/render/outline.ts";
import {
  type BlockCategory,
  type BlockSlot,
  type MenuOption,
  type PaletteBlockType,
  type ShapeKind,
  shapes,
} from "../model/block-types.ts";
import { type BlockPlan, isPlan } from "../model/plan.ts";

export interface Text {
  /** From the left edge of what it stands in. */
  x: number;
  width: number;
  text: string;
  /** Room behind it for the arrow of a menu. */
  after?: number;
}

/** A block, or a slot of one. All stand on one line, whose middle is at 0. */
export interface Shape {
  x: number;
  width: number;
  top: number;
  bottom: number;
  look: "block" | "field" | "menu" | "round-menu" | "slot";
  outline: Outline;
  /** Drawn from the corner of the body, of this height. */
  path: string;
  height: number;
  /** Lies on its side: its right end was its upper edge. */
  isTurned?: boolean;
  /** Its left end differs from its right one. */
  isLopsided?: boolean;
  contents: (Text | Shape)[];
  /** Of a block. */
  category?: BlockCategory;
  /** That a slot holds. */
  colour?: string;
}

/** How blocks look at the moment. */
export interface BlockLook {
  geometry: Geometry;
  widthOf(text: string): number;
}

/** Space between neighbours, and at the ends of a command. */
const GAP = 8;
/** Of the arrow in a menu. */
export const ARROW = 12;
/** Longer texts are cut, as they are on blocks. */
const LONGEST = 50;

const shown = (value: string | MenuOption | null): string => {
  const text = typeof value === "string" ? value : (value?.string ?? "");
  return text.length > LONGEST ? `${text.slice(0, LONGEST - 1)}…` : text;
};

/** The texts on a block, for whoever measures them. */
export function textsOf({ inputs, typeInfo }: BlockPlan): string[] {
  const labels = typeInfo.parts.filter((part) => typeof part === "string");
  return [...labels, ...inputs.flatMap((value) => (isPlan(value) ? textsOf(value) : shown(value)))];
}

/** Puts things side by side into the middle of a frame, and gives its width. */
function place(contents: readonly (Text | Shape)[], least: number, left: number, right = left): number {
  const inner = contents.reduce((sum, { width }) => sum + width, GAP * Math.max(0, contents.length - 1));
  const width = Math.max(least, left + inner + right);
  let x = left + (width - left - inner - right) / 2;
  for (const each of contents) {
    each.x = x;
    x += each.width + GAP;
  }
  return width;
}

/** What is said of a shape before its size is known. */
type Made = Pick<Shape, "look" | "contents"> & Partial<Shape>;

/** A round or hexagonal one. Its ends are as near to what stands there as the shapes of both allow. */
function roundShape({ geometry }: BlockLook, outline: Outline, height: number, least: number, made: Made): Shape {
  const paddings = geometry.SHAPE_IN_SHAPE_PADDING[outline]!;
  const beside = (end?: Text | Shape) => (end ? paddings["outline" in end ? end.outline : 0]! : 0);
  const width = place(made.contents, least, beside(made.contents[0]), beside(made.contents.at(-1)));
  const path = shapePath(outline, width, height, geometry.CORNER_RADIUS);
  return { x: 0, width, top: -height / 2, bottom: height / 2, outline, path, height, ...made };
}

function command({ geometry }: BlockLook, { hat, shape }: PaletteBlockType, made: Made): Shape {
  const { CORNER_RADIUS, MIN_BLOCK_X, MIN_BLOCK_Y: height, NOTCH_HEIGHT } = geometry;
  const width = place(made.contents, Math.max(MIN_BLOCK_X, HAT_WIDTH[hat] && HAT_WIDTH[hat] + CORNER_RADIUS), GAP);
  const path = blockPath(geometry, commandOutline(width, height, hat, shape));
  const [top, bottom] = [-height / 2 - HAT_HEIGHT[hat], height / 2 + (shape.canStackDown ? NOTCH_HEIGHT : 0)];
  const isLopsided = hat !== "none" || NOTCH_HEIGHT > 0;
  return { x: 0, width, top, bottom, outline: SQUARE, path, height, isLopsided, ...made };
}

const commandOutline = (width: number, height: number, hat: Hat, { canStackDown, canStackUp }: ShapeKind) => ({
  width,
  height,
  hat,
  previous: canStackUp ?? false,
  next: canStackDown ?? false,
  joinedAbove: false,
  joinedBelow: false,
  bands: [{ top: 0, height, mouth: false, filled: false, closed: false }],
  mouthX: 0,
});

/** All is drawn in one line, so what stands in the mouth of a block lies on its side. */
function inMouth({ geometry }: BlockLook, shape: ShapeKind, made: Made): Shape {
  const { MIN_BLOCK_Y: height, NOTCH_HEIGHT, NOTCH_WIDTH } = geometry;
  const width = place(made.contents, height, GAP + NOTCH_HEIGHT);
  const box = { x: 0, width, top: -height / 2, bottom: height / 2, height, outline: SQUARE as Outline };
  if (NOTCH_HEIGHT <= 0) return { ...box, path: shapePath(SQUARE, width, height, geometry.CORNER_RADIUS), ...made };
  const centred = { ...geometry, NOTCH_START_PADDING: (height - NOTCH_WIDTH) / 2 };
  // The tab stands out at the beginning.
  const path = blockPath(centred, commandOutline(height, width - NOTCH_HEIGHT, "none", shape));
  return { ...box, path, isTurned: true, ...made };
}

function layOutSlot(slot: BlockSlot, value: string | MenuOption | null, look: BlockLook): Shape {
  const { geometry, widthOf } = look;
  if (slot.kind === "stack") return inMouth(look, shapes.Stack, { look: "slot", contents: [] });
  if (slot.kind === "boolean") {
    const { INPUT_SHAPE_HEIGHT, INPUT_SHAPE_HEXAGONAL_WIDTH } = geometry;
    return roundShape(look, HEXAGONAL, INPUT_SHAPE_HEIGHT, INPUT_SHAPE_HEXAGONAL_WIDTH, { look: "slot", contents: [] });
  }
  const { FIELD_HEIGHT: height, MIN_BLOCK_X_SHADOW_OUTPUT: least } = geometry;
  if (slot.kind === "colour") {
    const colour = typeof value === "string" ? value : slot.shown;
    return roundShape(look, ROUND, height, least, { look: "field", contents: [], colour });
  }
  const text = shown(value);
  const after = slot.kind === "menu" ? ARROW + geometry.DROPDOWN_ARROW_PADDING : 0;
  const contents = [{ x: 0, width: widthOf(text) + after, text, after }];
  if (slot.kind !== "menu") return roundShape(look, ROUND, height, least, { look: "field", contents });
  if (slot.isRound) return roundShape(look, ROUND, height, least, { look: "round-menu", contents });
  const radius = Math.min(geometry.FIELD_DEFAULT_CORNER_RADIUS, geometry.CORNER_RADIUS, height / 2);
  const width = place(contents, geometry.FIELD_WIDTH, Math.max(geometry.BOX_FIELD_PADDING, 0.75 * radius));
  const path = shapePath(SQUARE, width, height, radius);
  const box = { x: 0, width, top: -height / 2, bottom: height / 2, height };
  return { ...box, look: "menu", outline: SQUARE, path, contents };
}

export function layOut({ inputs, typeInfo }: BlockPlan, look: BlockLook, isInside = false): Shape {
  const { geometry, widthOf } = look;
  const { category, parts, shape } = typeInfo;
  let slot = 0;
  const contents = parts.map((part): Text | Shape => {
    if (typeof part === "string") return { x: 0, width: widthOf(part), text: part };
    const value = inputs[slot++]!;
    return isPlan(value) ? layOut(value, look, true) : layOutSlot(part, value, look);
  });
  const made: Made = { look: "block", contents, category };
  if (!shape.canBeRound) return isInside ? inMouth(look, shape, made) : command(look, typeInfo, made);
  const isSingle = parts.length === 1;
  const height = isSingle ? geometry.MIN_BLOCK_Y_SINGLE_FIELD_OUTPUT : geometry.MIN_BLOCK_Y_REPORTER;
  return roundShape(look, shape === shapes.Boolean ? HEXAGONAL : ROUND, height, geometry.MIN_BLOCK_X_OUTPUT, made);
}
