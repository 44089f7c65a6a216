import brush from "lucide-static/icons/brush.svg?raw";
import oval from "lucide-static/icons/circle.svg?raw";
import eraser from "lucide-static/icons/eraser.svg?raw";
import select from "lucide-static/icons/mouse-pointer-2.svg?raw";
import fill from "lucide-static/icons/paint-bucket.svg?raw";
import reshape from "lucide-static/icons/spline-pointer.svg?raw";
import bitmapSelect from "lucide-static/icons/square-dashed-mouse-pointer.svg?raw";
import squircle from "lucide-static/icons/squircle.svg?raw";
import text from "lucide-static/icons/type.svg?raw";
import { greyIcon } from "#widgets/icons/index.ts";
import type { Mode } from "../store/enums.ts";
import bitmapBrush from "./bitmap-brush.svg?raw";
import bitmapEraser from "./bitmap-eraser.svg?raw";
import bitmapFill from "./bitmap-fill.svg?raw";
import bitmapLine from "./bitmap-line.svg?raw";
import bitmapOval from "./bitmap-oval.svg?raw";
import bitmapRectangle from "./bitmap-rectangle.svg?raw";
import bitmapText from "./bitmap-text.svg?raw";
import line from "./line.svg?raw";
import outlinedOval from "./outlined-oval.svg?raw";
import outlinedRectangle from "./outlined-rectangle.svg?raw";
import rectangle from "./rectangle.svg?raw";
import roundedRectangle from "./rounded-rectangle.svg?raw";

/** Tools are shown large, where the lines of the icon set would look heavy. */
const fromSet = (svg: string): string => greyIcon(svg.replace('stroke-width="2"', 'stroke-width="1.5"'));

/** Bitmap tools leave pixels, and their icons show them. */
export const toolIcons: Readonly<Record<Mode, string>> = {
  SELECT: fromSet(select),
  RESHAPE: fromSet(reshape),
  BRUSH: fromSet(brush),
  ERASER: fromSet(eraser),
  FILL: fromSet(fill),
  TEXT: fromSet(text),
  LINE: greyIcon(line),
  OVAL: fromSet(oval),
  RECT: greyIcon(rectangle),
  ROUNDED_RECT: greyIcon(roundedRectangle),
  G2_CURVATURE: fromSet(squircle),
  BIT_BRUSH: greyIcon(bitmapBrush),
  BIT_LINE: greyIcon(bitmapLine),
  BIT_OVAL: greyIcon(bitmapOval),
  BIT_RECT: greyIcon(bitmapRectangle),
  BIT_TEXT: greyIcon(bitmapText),
  BIT_FILL: greyIcon(bitmapFill),
  BIT_ERASER: greyIcon(bitmapEraser),
  BIT_SELECT: fromSet(bitmapSelect),
};

/** Bitmap shapes that are not filled. */
export const outlinedShapeIcons = {
  BIT_OVAL: greyIcon(outlinedOval),
  BIT_RECT: greyIcon(outlinedRectangle),
};
