/*
 * Keeps the colours of each theme and paints them onto the background and outline that the guide
 * layers already hold. Other code reads the board's colour from `boardColor`, which changes with
 * each call.
 */
import { backgroundGuideLayer, findLayerMarked } from "./layers.ts";

export type CanvasTheme = "light" | "dark";

const colors = {
  light: { board: "#FFFFFF", bitmapCheckers: "#D9E3F2", around: "#ECF1F9", checkers: "#D9E3F2", outline: "#FFFFFF" },
  dark: { board: "#111", bitmapCheckers: "#222", around: "#333", checkers: "#222", outline: "#555555" },
};

/** What shows where nothing is drawn, for what the eraser will leave. */
export let boardColor = colors.light.board;

export function applyCanvasTheme(theme: CanvasTheme): void {
  const chosen = colors[theme] ?? colors.light;
  // This comes before the early return, so the colour is right even while there is no background
  // to paint.
  boardColor = chosen.board;
  const { vectorBackground, bitmapBackground } = backgroundGuideLayer()?.data ?? {};
  if (!vectorBackground) return;
  // The children are told apart by their order alone.
  const [around, checkerboard] = vectorBackground.children;
  around.fillColor = chosen.around;
  checkerboard.children[0].fillColor = chosen.board;
  checkerboard.children[1].fillColor = chosen.checkers;
  bitmapBackground.children[0].fillColor = chosen.board;
  bitmapBackground.children[1].fillColor = chosen.bitmapCheckers;
  const outline = findLayerMarked("isOutlineLayer");
  if (outline) outline.data.innerOutline.strokeColor = chosen.outline;
}
