/*
 * Holds the canvas view's current transform, and beside it one saved transform for each zoom level
 * id. A save goes under the current id, so `setZoomLevelId` has to come before `saveZoomLevel`.
 */
import { action, slice } from "#widgets/slice.ts";
import { refuse } from "../log.ts";

/** The canvas view's transform. The vector library's matrices are of this kind. */
export type ViewMatrix = Pick<paper.Matrix, "a" | "b" | "c" | "d" | "tx" | "ty">;

/**
 * Also the list of keys that `isMatrix` asks for.
 */
const identity: ViewMatrix = { a: 1, b: 0, c: 0, d: 1, tx: 0, ty: 0 };

/**
 * Further fields do no harm, so a matrix of the vector library passes too.
 */
export const isMatrix = (value: any): value is ViewMatrix =>
  !!value && Object.keys(identity).every((key) => typeof value[key] === "number");

/** Takes a copy: the view goes on changing its own matrix. */
export const updateViewBounds = action("zorbel-paint/view/UPDATE_VIEW_BOUNDS", (matrix: paper.Matrix) => ({
  viewBounds: matrix.clone() as ViewMatrix,
}));

export const viewBoundsReducer = slice(identity).on(updateViewBounds, (state, { viewBounds }) =>
  isMatrix(viewBounds) ? viewBounds : refuse(state, "View bounds must be a matrix. Got: ", viewBounds),
);

/**
 * The current id lies in the same record as the matrices, which is why "currentZoomLevelId" cannot
 * be an id itself.
 */
export type ZoomLevels = { currentZoomLevelId?: string } & { [id: string]: ViewMatrix | string | undefined };
const noLevels: ZoomLevels = {};

/** Each sprite has a zoom of its own. */
export const setZoomLevelId = action("zorbel-paint/zoom-levels/SET_ZOOM_LEVEL_ID", (zoomLevelId: string) => ({
  zoomLevelId,
}));
export const saveZoomLevel = action("zorbel-paint/zoom-levels/SAVE_ZOOM_LEVEL", (zoomLevel: ViewMatrix) => ({
  zoomLevel,
}));
export const resetZoomLevels = action("zorbel-paint/zoom-levels/RESET_ZOOM_LEVELS");

/**
 * Setting the id "a" and then saving gives `currentZoomLevelId: "a"` and the matrix under `a`. A
 * reset drops the current id as well.
 */
export const zoomLevelsReducer = slice(noLevels)
  .on(setZoomLevelId, (state, { zoomLevelId }) =>
    zoomLevelId === "currentZoomLevelId"
      ? refuse(state, "currentZoomLevelId is an invalid string for zoomLevel")
      : { ...state, currentZoomLevelId: zoomLevelId },
  )
  .on(saveZoomLevel, (state, { zoomLevel }) => ({ ...state, [String(state.currentZoomLevelId)]: zoomLevel }))
  .on(resetZoomLevels, () => noLevels);
