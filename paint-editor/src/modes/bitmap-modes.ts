/*
 * Builds the bitmap modes other than selection and text from two factories. Both deselect
 * everything, then let a prepare function see to the colours, and make the tool last. Plain modes
 * follow nothing in the store, while shape modes also pass on changes of zoom, selection and look.
 */
import { deselectEverything } from "../items/selection.ts";
import type { PaintSession } from "../session/session.ts";
import type { Mode } from "../store/enums.ts";
import type { PaintState } from "../store/reducer.ts";
import { BitBrushTool } from "../tools/bitmap/bit-brush-tool.ts";
import { BitFillTool } from "../tools/bitmap/bit-fill-tool.ts";
import { BitLineTool } from "../tools/bitmap/bit-line-tool.ts";
import { BitShapeTool, type ShapeKind, type ShapeLook } from "../tools/bitmap/bit-shape-tool.ts";
import { prepareBrushColor, prepareFillColors, prepareShapeFill } from "../tools/prepare-colors.ts";
import type { PaintTool } from "./tool-mode.ts";
import { toolMode } from "./tool-mode.ts";

/** The mode of a tool that asks the session for what it needs. */
const plainMode = (mode: Mode, prepare: (session: PaintSession) => void, make: (session: PaintSession) => PaintTool) =>
  toolMode({
    mode,
    start(session) {
      deselectEverything(session.clearSelectedItems);
      prepare(session);
      return make(session);
    },
  });

const lookOf = ({ bitBrushSize, color, fillBitmapShapes }: PaintState): ShapeLook => ({
  style: color.fillColor,
  filled: fillBitmapShapes,
  thickness: bitBrushSize,
});

const shapeMode = (mode: Mode, kind: ShapeKind) =>
  toolMode({
    mode,
    // The look is spread into flat values because the mode compares them one by one with
    // Object.is. A nested look object would be new on every read and would count as a change each
    // time.
    read: (paint) => ({ ...lookOf(paint), selectedItems: paint.selectedItems, zoom: paint.viewBounds.a }),
    start(session) {
      deselectEverything(session.clearSelectedItems);
      prepareShapeFill(session);
      // Read after prepareShapeFill, so that the tool starts with the colours as they are by then.
      return new BitShapeTool(mode, kind, session, lookOf(session.state));
    },
    update(tool, { selectedItems, zoom, ...look }, previous) {
      if (zoom !== previous.zoom) tool.onZoom();
      // A changed selection takes the look along in the same call. setLook therefore runs only
      // when the selection is the same and the style, the filling or the thickness differs.
      if (selectedItems !== previous.selectedItems) tool.onSelectionChanged(selectedItems, look);
      else if (
        look.style !== previous.style ||
        look.filled !== previous.filled ||
        look.thickness !== previous.thickness
      ) {
        tool.setLook(look);
      }
    },
  });

export const BitBrushMode = plainMode("BIT_BRUSH", prepareBrushColor, (session) => new BitBrushTool(false, session));
export const BitLineMode = plainMode("BIT_LINE", prepareBrushColor, (session) => new BitLineTool(session));
export const BitOvalMode = shapeMode("BIT_OVAL", "ellipse");
export const BitRectMode = shapeMode("BIT_RECT", "rectangle");
export const BitFillMode = plainMode("BIT_FILL", prepareFillColors, (session) => new BitFillTool(session));
export const BitEraserMode = plainMode(
  "BIT_ERASER",
  () => {},
  (session) => new BitBrushTool(true, session),
);
