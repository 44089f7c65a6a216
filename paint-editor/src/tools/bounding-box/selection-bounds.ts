import { markAsGuide } from "../../canvas/guides.ts";
import { guideLayer } from "../../canvas/layers.ts";
import { removeHelpersMarked } from "../../items/highlights.ts";
import { selectedRootItems } from "../../items/selection.ts";
import paper from "../../paper.ts";

const COLOR = "#009dec";
// Sizes in pixels of the screen.
const HANDLE_RADIUS = 4;
const HALO_RADIUS = 5.5;
/** On a shorter side a handle in the middle would cover those at its ends, and what is to be moved. */
const MIN_SIDE = 20;
/** In canvas units. A side as short as this one cannot be stretched. */
export const FLAT_SIDE = 1e-7;

/** The outline of the selection, and the cross in its middle. */
export interface BoundsGroup extends paper.Group {
  selectionAnchor: paper.Item;
}

/** Every handle has its place in the drawing of the bounds. */
const marks = { isHelperItem: true, noSelect: true, noHover: true };

/** The handles by their index, as points of the rectangle. The one across is four further on. */
export const handleNames = [
  "bottomLeft",
  "leftCenter",
  "topLeft",
  "topCenter",
  "topRight",
  "rightCenter",
  "bottomRight",
  "bottomCenter",
] as const;
const ROTATION_INDEX = 7;

export const unitedBounds = (items: readonly paper.Item[]): paper.Rectangle | null =>
  items.reduce<paper.Rectangle | null>((all, { bounds }) => all?.unite(bounds) ?? bounds, null);

/** A plus sign with round ends, 12 units wide. */
const ANCHOR = "M-1 -5A1 1 0 0 1 1 -5V-1H5A1 1 0 0 1 5 1H1V5A1 1 0 0 1 -1 5V1H-5A1 1 0 0 1 -5 -1H-1Z";

/** Makes a sign that is equally large at every zoom. Its drawing has the point as its origin. */
function makeSign(pathData: string, point: paper.Point): paper.PathItem {
  const sign = paper.PathItem.create(pathData);
  sign.remove();
  sign.scale(1 / paper.view.zoom, new paper.Point(0, 0));
  sign.translate(point);
  return sign;
}

function makeOutline(bounds: paper.Rectangle): BoundsGroup {
  const outline = new paper.Path({ segments: handleNames.map((name) => bounds[name]), closed: true, insert: false });
  const anchor = makeSign(ANCHOR, bounds.center);
  const group = new paper.Group({ children: [outline, anchor], insert: false }) as BoundsGroup;
  group.selectionAnchor = anchor;
  group.fillColor = null;
  group.strokeColor = new paper.Color(COLOR);
  group.strokeWidth = 1 / paper.view.zoom;
  group.data = { isSelectionBound: true, isHelperItem: true };
  markAsGuide(group);
  return group;
}

function makeScaleHandle(center: paper.Point, index: number): paper.Group {
  const circle = (radius: number, fillColor: paper.Color, data: object) => {
    const item = new paper.Path.Circle({ center, radius: radius / paper.view.zoom, insert: false });
    item.fillColor = fillColor;
    item.data = { ...marks, index, ...data };
    return item;
  };
  const halo = circle(HALO_RADIUS, new paper.Color(0, 0, 0, 0.12), {});
  const knob = circle(HANDLE_RADIUS, new paper.Color(COLOR), { isScaleHandle: true });
  const handle = new paper.Group({ children: [halo, knob], insert: false });
  handle.data = { ...marks, index, isScaleHandle: true };
  return handle;
}

/** A curved double arrow that hangs on a stem below the bounds, drawn from the point where the stem begins. */
const ROTATION_ICON =
  "M-1 0H0V20.9C3 20.8 4.7 20 5.9 18.6L3.7 17.2L8.8 15V20.6L7.3 19.6C5.6 21.8 2.9 22.9 -0.85 22.9" +
  "C-4.6 22.9 -7.3 21.8 -9 19.6L-10.5 20.6V15L-5.4 17.2L-7.6 18.6C-6.4 20 -4.3 20.8 -1 20.9Z";

function makeRotationHandle(point: paper.Point): paper.Item {
  const handle = makeSign(ROTATION_ICON, point);
  handle.fillColor = new paper.Color(COLOR);
  handle.data = { ...marks, isRotHandle: true, offset: new paper.Point(0, 20) };
  return handle;
}

export const removeBoundsHandles = (): void => removeHelpersMarked(["isRotHandle", "isScaleHandle"]);
export const removeSelectionBounds = (): void =>
  removeHelpersMarked(["isSelectionBound", "isRotHandle", "isScaleHandle"]);

/** Draws the bounds of what is selected, in place of those drawn before. */
export function drawSelectionBounds(): BoundsGroup | null {
  removeSelectionBounds();
  const bounds = unitedBounds(selectedRootItems());
  if (!bounds) return null;
  const outline = makeOutline(bounds);
  const { width, height } = bounds;
  const hasHandle = (index: number) => {
    if (index % 2 === 0) return true;
    const [side, stretched] = index % 4 === 1 ? [height, width] : [width, height];
    return side * paper.view.zoom >= MIN_SIDE && stretched > FLAT_SIDE;
  };
  const handles = handleNames.flatMap((name, i) => (hasHandle(i) ? [makeScaleHandle(bounds[name], i)] : []));
  guideLayer().addChildren([outline, makeRotationHandle(bounds[handleNames[ROTATION_INDEX]]), ...handles]);
  return outline;
}
