/*
 * Builds the modes that draw closed vector shapes. They share their start and their selection
 * updates, and differ in the outline function that ShapeTool is given: it turns a box, and for
 * some shapes the corner settings, into a path.
 */
import { smoothRectSegments } from "../geometry/smooth-rect.ts";
import { deselectEverything } from "../items/selection.ts";
import paper from "../paper.ts";
import type { Mode } from "../store/enums.ts";
import { prepareShapeColors } from "../tools/prepare-colors.ts";
import { type Outline, ShapeTool } from "../tools/shape-tool.ts";
import { toolMode } from "./tool-mode.ts";

/** The mode of a tool that draws a closed shape by dragging. */
const shapeMode = (mode: Mode, outline: Outline) =>
  toolMode({
    mode,
    read: ({ selectedItems }) => ({ selectedItems }),
    start(session) {
      deselectEverything(session.clearSelectedItems);
      prepareShapeColors(session);
      return new ShapeTool(mode, outline, session);
    },
    update: (tool, { selectedItems }) => tool.onSelectionChanged(selectedItems),
  });

/**
 * The radius is capped at half the shorter side, so that two corners never need more than the side
 * has. A box of 40 by 10 with radius 12 gets min(12, 20, 5) = 5.
 */
const rectangle = (box: paper.Rectangle, radius: number): paper.Path =>
  new paper.Path.Rectangle({ rectangle: box, radius: Math.min(radius, box.width / 2, box.height / 2), insert: false });

export const shapeModes = [
  shapeMode("OVAL", (box) => new paper.Path.Ellipse({ rectangle: box, insert: false })),
  shapeMode("RECT", (box) => rectangle(box, 0)),
  shapeMode("ROUNDED_RECT", (box, { roundedRectMode }) => rectangle(box, roundedRectMode.cornerRadius)),
  shapeMode("G2_CURVATURE", (box, { g2CurvatureMode }) => {
    const { cornerRadius, smoothing } = g2CurvatureMode;
    const segments = smoothRectSegments(box, cornerRadius, smoothing);
    // As with the other outlines, the path is not put into the drawing here.
    return new paper.Path({ segments, closed: true, insert: false });
  }),
];
