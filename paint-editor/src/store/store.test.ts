/*
 * Sends plain action objects through the joined reducer and looks at the resulting state and at
 * what reached `console.warn`. Accepted payloads must give the expected values without a warning.
 * Refused ones must warn and leave the very same state behind. The last test chains many snapshots
 * and undos to check the limits of the undo stack.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { ZorbelPaintReducer } from "./reducer.ts";

let warn: ReturnType<typeof vi.spyOn>;
beforeEach(() => {
  // Keeps the expected warnings out of the output and records them for the checks below.
  warn = vi.spyOn(console, "warn").mockImplementation(() => {});
});
afterEach(() => warn.mockRestore());

/**
 * An undefined state makes each slice begin with its initial value.
 */
const start = ZorbelPaintReducer(undefined, { type: "start" } as never);
/**
 * Each action works on the state that the one before it left. All tests share `start`, so this
 * relies on the reducers never changing a state in place.
 */
const reduce = (...actions: object[]) =>
  actions.reduce((state: typeof start, action) => ZorbelPaintReducer(state, action as never), start);

/** Actions as add-ons send them: type, payload, and what is in the store then. */
it.each([
  ["brush-mode/CHANGE_BRUSH_SIZE", { brushSize: 0 }, { brushMode: { brushSize: 1 } }],
  ["brush-mode/CHANGE_BRUSH_SIZE", { brushSize: "7" }, { brushMode: { brushSize: 7 } }],
  ["g2-curvature-mode/CHANGE_G2_SMOOTHING", { smoothing: 3 }, { g2CurvatureMode: { cornerRadius: 20, smoothing: 1 } }],
  ["stroke-width/CHANGE_STROKE_WIDTH", { strokeWidth: 250 }, { color: { strokeWidth: 100 } }],
  [
    "stroke-width/CHANGE_STROKE_WIDTH",
    { strokeWidth: -5 },
    { color: { strokeWidth: 0, strokeColor: { primary: null, secondary: null } } },
  ],
  ["fill-style/CHANGE_FILL_COLOR", { color: "#AABBCCDD" }, { color: { fillColor: { primary: "#AABBCCDD" } } }],
  ["modals/OPEN_MODAL", { modal: "fillColor" }, { modals: { fillColor: true, strokeColor: false } }],
  ["eye-dropper/ACTIVATE_COLOR_PICKER", { callback() {} }, { cursor: "none", color: { eyeDropper: { active: true } } }],
  // A part of a bitmap, for one: outlines of vector costumes stay as they were set.
  [
    "select/CHANGE_SELECTED_ITEMS",
    { selectedItems: [{ className: "Raster" }] },
    { color: { strokeColor: { primary: "#000000" }, strokeWidth: 4 } },
  ],
  ["theme/SET_THEME", { theme: "" }, { theme: "default" }],
  ["clipboard/SET", { clipboardItems: [["Path"]] }, { clipboard: { items: [["Path"]], pasteOffset: 1 } }],
  ["pq/custom-fonts/SET_CUSTOM_FONTS", {}, { customFonts: [] }],
  ["fill-bitmap-shapes/SET_FILLED", {}, { fillBitmapShapes: true }],
])("%s takes %o", (type, payload, expected) => {
  // Compares only the fields that are listed, so a row can name just the part it is about.
  expect(reduce({ type: `zorbel-paint/${type}`, ...payload })).toMatchObject(expected);
  // Clamping and turning text into numbers happen without a warning.
  expect(warn).not.toHaveBeenCalled();
});

it.each([
  ["modes/CHANGE_MODE", { mode: "PENCIL" }, "Mode does not exist: PENCIL"],
  ["brush-mode/CHANGE_BIT_BRUSH_SIZE", { brushSize: "abc" }, "Invalid brush size: abc"],
  ["fill-style/CHANGE_FILL_COLOR", { color: "red" }, "Invalid hex color code: red"],
  ["color-index/CHANGE_COLOR_INDEX", { index: "1" }, "Invalid color index: 1"],
  ["clipboard/SET", { clipboardItems: [] }, "Invalid clipboard item format"],
  ["hover/CHANGE_HOVERED", {}, "Hovered item should not be set to undefined. Use null."],
  ["undo/UNDO", { format: null }, "Can't undo, undo stack is empty"],
  [
    "zoom-levels/SET_ZOOM_LEVEL_ID",
    { zoomLevelId: "currentZoomLevelId" },
    "currentZoomLevelId is an invalid string for zoomLevel",
  ],
  [
    "select/CHANGE_SELECTED_ITEMS",
    { selectedItems: [{}, {}], bitmapMode: true },
    "Multiselect should not be possible in bitmap mode: ",
  ],
  ["select/CHANGE_SELECTED_ITEMS", { selectedItems: "Path" }, "No selected items or wrong format provided: "],
  ["view/UPDATE_VIEW_BOUNDS", { viewBounds: {} }, "View bounds must be a matrix. Got: "],
])("%s refuses %o and keeps the state", (type, payload, text) => {
  // Other slices may answer the selection; none may change here.
  const before = type.startsWith("select/") ? start.selectedItems : start;
  const after = reduce({ type: `zorbel-paint/${type}`, ...payload });
  // Compares identity, not content: a refusal has to return the old state itself, not an equal
  // copy.
  expect(type.startsWith("select/") ? after.selectedItems : after).toBe(before);
  // The text must equal one whole argument of the call. Some texts end in a space because the
  // refused value follows as an argument of its own.
  expect(warn.mock.calls[0]).toContain(text);
});

it("keeps a hundred undo steps, and drops what was undone once something new is drawn", () => {
  // A number stands in for the drawing, since the reducer stores a snapshot without looking into
  // it.
  const snapshot = (n: number) => ({ type: "zorbel-paint/undo/SNAPSHOT", snapshot: { json: n } });
  const undo = { type: "zorbel-paint/undo/UNDO", format: "VECTOR_SKIP_CONVERT" };
  const steps = Array.from({ length: 150 }, (_, n) => snapshot(n));
  const full = reduce(...steps).undo;
  // Of the snapshots 0 to 149, the last hundred remain, so the oldest is 50 and the pointer is at
  // 99.
  expect([full.stack.length, full.pointer, full.stack[0]]).toEqual([100, 99, { json: 50 }]);
  // 59 undos move the pointer from 99 to 40. The new snapshot keeps the 41 entries up to there and
  // becomes the 42nd, at index 41. The format comes from the undos.
  const later = reduce(...steps, ...Array.from({ length: 59 }, () => undo), snapshot(200));
  expect([later.undo.stack.length, later.undo.pointer, later.format]).toEqual([42, 41, "VECTOR_SKIP_CONVERT"]);
});
