import { clamp, type Point, type Size } from "#widgets/geometry.ts";
import { getEditorHeaderHeight, STAGE_BORDERS } from "../../components/stage/stage-dimensions.ts";

/** Where a window stands on the desktop, in pixels. */
export type Place = Point & Size;

/** By the ids of the windows. */
export type Places = Readonly<Record<string, Place>>;

/** The windows as they stand on a desktop of that size. */
export interface Arrangement {
  desktop: Size;
  /** The window that the stage had at first on that desktop. */
  stage?: Size;
  places: Places;
}

/** The two windows that are always there. All others show the scripts of a sprite. */
export const STAGE = "stage";
export const SPRITES = "targets";
/** Stands for the place of an editor window that is the only one. */
export const EDITOR = "editor";
export type FixedWindow = typeof STAGE | typeof SPRITES;
const isFixed = (id: string): id is FixedWindow => id === STAGE || id === SPRITES;

interface Limits {
  least: Size;
  most?: Size;
}
const limits: Record<FixedWindow, Limits> = {
  [STAGE]: { least: { width: 74, height: 25 }, most: { width: 964, height: 795 } },
  [SPRITES]: { least: { width: 471, height: 211 }, most: { width: 600, height: 800 } },
};
const editorLimits: Limits = { least: { width: 320, height: 200 } };
const limitsOf = (id: string): Limits => (isFixed(id) ? limits[id] : editorLimits);

/** Height of a window's header. */
export const HEADER = 26;
/** The border of a window, on both sides together. */
export const BORDERS = 2;
/** Room between windows, and between them and the edges of the desktop. */
const GAP = 8;
/** So much of a header stays on the desktop, to take hold of beside its buttons. */
const GRIP = 140;
/** The buttons in the header of an editor window. */
const BUTTONS = 76;
/** Edges that come this near to others snap to them. */
const SNAP = 8;
/** A window this near to an edge of the desktop belongs to that edge. */
const NEAR = 3 * GAP;

/** Where the content of a window stands. */
export const insideOf = ({ x, y, width, height }: Place): Place => ({
  x: x + BORDERS / 2,
  y: y + HEADER,
  width: width - BORDERS,
  height: height - HEADER - BORDERS / 2,
});

/** The least height at which a stage under its buttons is still worth looking at. */
const LEAST_STAGE = 200;
/** The sprites' window has this height at first if there is room: below the fields a row of tiles can be seen. */
const TILE_ROW = 252;
/** Width in which scripts can be written without looking for room. */
const ENOUGH = 760;
/** The column of a stage that is no larger than usual has this width also while the stage is shown smaller. */
const COLUMN = 484;

/** The width of a desktop on which an editor window has this width at first, beside the usual stage. */
export const pageWidthOf = ({ width }: Place): number => width + COLUMN + 3 * GAP;

/** What the stage's window has around the picture. */
const frameSize = (): Size => ({
  width: STAGE_BORDERS + BORDERS,
  height: HEADER + getEditorHeaderHeight() + STAGE_BORDERS + BORDERS,
});

/** The window of the stage, or a smaller one where it would cover the sprites or most of the scripts. */
export function fitStageWindow(desktop: Size, stage: Size): Size {
  const frame = frameSize();
  const most = {
    width: Math.max(desktop.width / 2, desktop.width - ENOUGH - 3 * GAP),
    height: Math.max(LEAST_STAGE, desktop.height - TILE_ROW - 3 * GAP),
  };
  const room = (side: "width" | "height") => (most[side] - frame[side]) / (stage[side] - frame[side]);
  const scale = Math.min(1, room("width"), room("height"));
  const shown = (side: "width" | "height") => Math.round(frame[side] + scale * (stage[side] - frame[side]));
  return { width: Math.max(shown("width"), Math.min(stage.width, COLUMN)), height: shown("height") };
}

/** As people know it from the other layout: the stage over the sprites in a column, the scripts beside them. */
export function firstPlaces(desktop: Size, chosenStage: Size, isRtl: boolean): Places {
  const stage = fitStageWindow(desktop, chosenStage);
  const columnX = isRtl ? GAP : desktop.width - GAP - stage.width;
  const least = limits[SPRITES].least.height;
  const spritesY = Math.max(GAP, Math.min(stage.height + 2 * GAP, desktop.height - GAP - least));
  const width = Math.max(editorLimits.least.width, desktop.width - stage.width - 3 * GAP);
  return {
    [STAGE]: { x: columnX, y: GAP, ...stage },
    [SPRITES]: {
      x: columnX,
      y: spritesY,
      width: stage.width,
      height: clamp(desktop.height - GAP - spritesY, least, limits[SPRITES].most!.height),
    },
    [EDITOR]: {
      x: isRtl ? desktop.width - GAP - width : GAP,
      y: GAP,
      width,
      height: Math.max(editorLimits.least.height, desktop.height - 2 * GAP),
    },
  };
}

/** After so many windows the next one stands where the first one does. */
const STEPS = 6;

function stepsFrom(first: Place, isRtl: boolean): Place[] {
  const { least } = editorLimits;
  return Array.from({ length: STEPS }, (_, step) => {
    const [dx, dy] = [24 * step, HEADER * step];
    const width = Math.max(least.width, first.width - dx);
    return {
      x: isRtl ? first.x + first.width - dx - width : first.x + dx,
      y: first.y + dy,
      width,
      height: Math.max(least.height, first.height - dy),
    };
  });
}

const isAt = (one?: Point, other?: Point): boolean => one?.x === other?.x && one?.y === other?.y;
export const isSamePlace = (one?: Place, other?: Place): boolean =>
  isAt(one, other) && one?.width === other?.width && one?.height === other?.height;

/**
 * Where another editor window opens: a step further than those that are open, so that all headers can be seen. The steps
 * begin where a single window stands, or where the user has put the first one of these.
 */
export function nextPlace(single: Place, open: readonly Place[], isRtl: boolean): Place {
  const usual = stepsFrom(single, isRtl);
  const steps = usual.some((step) => isSamePlace(step, open[0])) ? usual : stepsFrom(open[0], isRtl);
  // Once some are closed, those that are left stand further on than their number tells.
  const last = steps.findLastIndex((step) => open.some((place) => isAt(place, step)));
  return steps[Math.max(open.length, last + 1) % STEPS];
}

/** How far from the end of a header its buttons must stand to be on the desktop, and under no window above. */
export function coveredEnd(place: Place, above: readonly Place[], desktop: Size, isRtl: boolean): number {
  const { x, y, width } = place;
  const toEnd = (edge: number) => (isRtl ? edge - x : x + width - edge);
  const covering = above
    .filter((other) => other.y < y + HEADER && other.y + other.height > y)
    .map((other) => [toEnd(other.x), toEnd(other.x + other.width)].toSorted((one, two) => one - two));
  let end = Math.max(0, toEnd(isRtl ? 0 : desktop.width));
  for (let next: number[] | undefined; ; end = next[1]) {
    next = covering.find(([from, to]) => from < end + BUTTONS && to > end);
    // Where nothing would be left for them they stay.
    if (!next) return end <= width - GRIP ? end : 0;
  }
}

/** Keeps a piece of the header on the desktop. */
export function withinReach(place: Place, desktop: Size): Place {
  const grip = Math.min(GRIP, place.width);
  return {
    ...place,
    x: clamp(place.x, grip - place.width, desktop.width - grip),
    y: clamp(place.y, 0, Math.max(0, desktop.height - HEADER)),
  };
}

/**
 * The same arrangement on a desktop of another size, or with a stage of another size. Stage and sprites stay at their
 * edge; what stands between them and the other edge shares the room that there is.
 */
export function refit({ desktop: from, places, stage: former }: Arrangement, to: Size, stage = former): Places {
  const more = { width: to.width - from.width, height: to.height - from.height };
  const growth = (side: "width" | "height"): number => {
    const now = places[STAGE]?.[side] ?? 0;
    if (!former || !stage || !now) return 0;
    const more = stage[side] - former[side];
    // A window that is smaller than the stage needs shows it smaller.
    if (now >= former[side]) return more;
    return Math.max(Math.min(now, stage[side]), Math.round((now * stage[side]) / former[side])) - now;
  };
  const taller = growth("height");
  const wider = growth("width");
  if (!more.width && !more.height && !taller && !wider) return places;

  // Windows as wide as the stage and in line with it go along with its width.
  const isInLine = ({ x, width }: Place) => x === places[STAGE]?.x && width === places[STAGE].width;
  const isAtStart = ({ x }: Place) => x <= NEAR;
  const isAtEnd = (place: Place) => !isAtStart(place) && from.width - place.x - place.width <= NEAR;
  const columns = [STAGE, SPRITES].flatMap((id) => places[id] ?? []);
  const wayOf = (column: Place) => (isInLine(column) ? wider : 0);
  const atStart = columns.filter(isAtStart);
  const atEnd = columns.filter(isAtEnd);
  const room = (change: (column: Place) => number) => [
    Math.max(GAP, ...atStart.map((column) => column.x + column.width + change(column) + GAP)),
    Math.min(from.width - GAP, ...atEnd.map((column) => column.x - change(column) - GAP)),
  ];
  const [start, end] = room(() => 0);
  const [newStart, newEnd] = room(wayOf);
  const stretch = end > start ? Math.max(0, (newEnd + more.width - newStart) / (end - start)) : 1;
  const moveX = (x: number) => {
    if (x < start) return x;
    return x > end ? x + more.width : Math.round(newStart + (x - start) * stretch);
  };
  const moveBottom = (bottom: number) => (from.height - bottom <= NEAR ? bottom + more.height : bottom);

  const moveFixed = (id: string, place: Place): Place => {
    const width = place.width + wayOf(place);
    const x = isAtEnd(place) ? place.x + more.width - wayOf(place) : isAtStart(place) ? place.x : moveX(place.x);
    if (id === STAGE) return { x, y: place.y, width, height: place.height + taller };
    const { y: top, height: above } = places[STAGE] ?? place;
    const y = isInLine(place) && Math.abs(top + above + GAP - place.y) <= NEAR ? place.y + taller : place.y;
    const { least, most } = limits[SPRITES];
    return { x, y, width, height: clamp(moveBottom(place.y + place.height) - y, least.height, most!.height) };
  };
  const moveEditor = (place: Place): Place => {
    const x = moveX(place.x);
    const { least } = editorLimits;
    return {
      x,
      y: place.y,
      width: Math.max(least.width, moveX(place.x + place.width) - x),
      height: Math.max(least.height, moveBottom(place.y + place.height) - place.y),
    };
  };
  const move = (id: string, place: Place): Place => {
    const moved = isFixed(id) ? moveFixed(id, place) : moveEditor(place);
    // Whole in view, unless it was moved partly out. In less room it comes back.
    const inside = (axis: "x" | "y", side: "width" | "height") => {
      const hangsOver = place[axis] < 0 || place[axis] + place[side] > from[side] + 1;
      if (hangsOver && to[side] >= from[side]) return {};
      const size = Math.min(moved[side], Math.max(to[side], limitsOf(id).least[side]));
      return { [axis]: clamp(moved[axis], 0, Math.max(0, to[side] - size)), [side]: size };
    };
    return { ...moved, ...inside("x", "width"), ...inside("y", "height") };
  };
  return Object.fromEntries(Object.entries(places).map(([id, place]) => [id, move(id, place)]));
}

/** The edges of a window that a gesture moves: all of them while it is dragged. */
export type Edges = "all" | { right?: boolean; bottom?: boolean };

/** The shortest way of one of these edges to a line that is near enough, else none. */
function shift(edges: readonly number[], lines: readonly (readonly number[])[]): number {
  const ways = edges.flatMap((edge, i) => lines[i].map((line) => line - edge));
  const shortest = ways.reduce((best, way) => (Math.abs(way) < Math.abs(best) ? way : best), Infinity);
  return Math.abs(shortest) <= SNAP ? shortest : 0;
}

/** Lets the moved edges snap to those of the desktop and of other windows. */
function snap(place: Place, edges: Edges, others: readonly Place[], desktop: Size): Place {
  const along = (axis: "x" | "y", side: "width" | "height") => {
    const [start, end] = [place[axis], place[axis] + place[side]];
    const starts = [GAP, ...others.flatMap((other) => [other[axis], other[axis] + other[side] + GAP])];
    const ends = [desktop[side] - GAP, ...others.flatMap((other) => [other[axis] + other[side], other[axis] - GAP])];
    return edges === "all" ? shift([start, end], [starts, ends]) : shift([end], [ends]);
  };
  if (edges === "all") return { ...place, x: place.x + along("x", "width"), y: place.y + along("y", "height") };
  return {
    ...place,
    width: place.width + (edges.right ? along("x", "width") : 0),
    height: place.height + (edges.bottom ? along("y", "height") : 0),
  };
}

/** Where a window is after the pointer has moved these edges so far. */
export function followPointer(
  id: string,
  start: Place,
  edges: Edges,
  by: Point,
  others: readonly Place[],
  desktop: Size,
): Place {
  if (edges === "all") {
    return withinReach(snap({ ...start, x: start.x + by.x, y: start.y + by.y }, edges, others, desktop), desktop);
  }
  const moved = { ...start, width: start.width + by.x, height: start.height + by.y };
  const { width, height } = snap(moved, edges, others, desktop);
  const { least, most } = limitsOf(id);
  // The window of a large stage is larger already, and must not jump under the pointer.
  const bounded = (size: number, side: "width" | "height") =>
    clamp(size, least[side], Math.max(most?.[side] ?? Infinity, start[side]));
  return {
    ...start,
    width: edges.right ? bounded(width, "width") : start.width,
    height: edges.bottom ? bounded(height, "height") : start.height,
  };
}
