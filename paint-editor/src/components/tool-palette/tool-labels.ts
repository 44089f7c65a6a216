/*
 * Maps each mode to the caption of its tool, as a react-intl descriptor that is turned into text
 * only when a button is drawn. ToolPalette picks the descriptor by mode and ToolSelectBase formats
 * it in the current language. A drawing tool and its bitmap counterpart point to the same message,
 * so BRUSH and BIT_BRUSH both read "Brush". Since the table is a Record over Mode, a mode added
 * without a caption fails type checking.
 */
import { defineMessages, type MessageDescriptor } from "react-intl";
import type { Mode } from "../../store/enums.ts";

/**
 * A translation is found by its `id`, so a changed id falls back to `defaultMessage` until the
 * translations follow. The keys serve only the table below and need not match the text: `oval`
 * reads "Circle".
 */
const messages = defineMessages({
  brush: { id: "paint.brushMode.brush", defaultMessage: "Brush", description: "Tool that draws free strokes" },
  eraser: { id: "paint.eraserMode.eraser", defaultMessage: "Eraser", description: "Tool that rubs parts out" },
  fill: { id: "paint.fillMode.fill", defaultMessage: "Fill", description: "Tool that fills areas with colour" },
  line: { id: "paint.lineMode.line", defaultMessage: "Line", description: "Tool that draws straight lines" },
  oval: { id: "paint.ovalMode.oval", defaultMessage: "Circle", description: "Tool that draws circles and ovals" },
  rectangle: { id: "paint.rectMode.rect", defaultMessage: "Rectangle", description: "Tool that draws rectangles" },
  roundedRectangle: {
    id: "paint.roundedRectMode.roundedRect",
    defaultMessage: "Rounded Rectangle",
    description: "Tool that draws rectangles with round corners",
  },
  g2Curvature: {
    id: "paint.g2CurvatureMode.g2Curvature",
    defaultMessage: "G2 Curvature",
    description: "Tool that draws rectangles whose corners run smoothly into the sides",
  },
  reshape: { id: "paint.reshapeMode.reshape", defaultMessage: "Reshape", description: "Tool that moves single points" },
  select: { id: "paint.selectMode.select", defaultMessage: "Select", description: "Tool that selects and moves" },
  text: { id: "paint.textMode.text", defaultMessage: "Text", description: "Tool that writes text" },
});

/** A tool has the same name in both kinds of costume. */
export const toolLabels: Readonly<Record<Mode, MessageDescriptor>> = {
  SELECT: messages.select,
  RESHAPE: messages.reshape,
  BRUSH: messages.brush,
  ERASER: messages.eraser,
  FILL: messages.fill,
  TEXT: messages.text,
  LINE: messages.line,
  OVAL: messages.oval,
  RECT: messages.rectangle,
  ROUNDED_RECT: messages.roundedRectangle,
  G2_CURVATURE: messages.g2Curvature,
  BIT_BRUSH: messages.brush,
  BIT_LINE: messages.line,
  BIT_OVAL: messages.oval,
  BIT_RECT: messages.rectangle,
  BIT_TEXT: messages.text,
  BIT_FILL: messages.fill,
  BIT_ERASER: messages.eraser,
  BIT_SELECT: messages.select,
};
