import { drawLayers } from "../canvas/draw-layers.ts";
import { backgroundGuideLayer, paintingLayer, rasterLayer } from "../canvas/layers.ts";
import { pointerClientPosition } from "../canvas/view.ts";
import paper from "../paper.ts";
import { deactivateEyeDropper } from "../store/colors.ts";
import type { PaintSession } from "./session.ts";

/** How much larger the loupe shows the drawing: so many pixels of the copies make one of the page. */
export const MAGNIFICATION = 3;
/** How long the view has to stay where it is until the loupe comes back, in milliseconds. */
const REST = 100;

/** What lies under the pointer while a colour is picked. */
export interface ColorInfo {
  /** In pixels of the page, from the canvas's corner. */
  x: number;
  y: number;
  /** Red, green, blue and alpha, from 0 to 255. */
  color: Uint8ClampedArray;
  /** The drawing before its background, magnified for the loupe. */
  image: HTMLCanvasElement;
  /** The pointer is outside the canvas, or on something above it. */
  hideLoupe: boolean;
}

/** "#" and eight digits; null where nothing is drawn. */
const colorString = ([red, green, blue, alpha]: Uint8ClampedArray): string | null =>
  alpha === 0 ? null : `#${[red!, green!, blue!, alpha!].map((byte) => byte.toString(16).padStart(2, "0")).join("")}`;

/** What the loupe shows. The marks of the selection are left out, since they often lie on what is to be picked. */
function withBackground(drawing: HTMLCanvasElement): HTMLCanvasElement {
  const shown = drawLayers([backgroundGuideLayer()!], MAGNIFICATION);
  const context = shown.getContext("2d")!;
  context.resetTransform();
  context.drawImage(drawing, 0, 0);
  return shown;
}

// A finger is nowhere before it presses.
const moves = ["mousemove", "touchstart", "touchmove"] as const;
const releases = ["mouseup", "touchend"] as const;

/** Picks one colour from the drawing: from the moment it is made until the pointer is let go. */
export class EyeDropper {
  private readonly replaced = paper.tool as paper.Tool | null;
  /** Takes the place of the tool that the presses would reach. */
  private readonly tool = new paper.Tool();
  private drawing!: CanvasRenderingContext2D;
  private shown!: HTMLCanvasElement;
  /** The view that the copies show. */
  private copied!: paper.Matrix;
  /** The view at the last move. */
  private seen: paper.Matrix;
  private rest: ReturnType<typeof setTimeout> | undefined;
  private last: ColorInfo | null = null;

  constructor(
    private readonly session: PaintSession,
    private readonly onSample: (info: ColorInfo | null) => void,
  ) {
    this.copyDrawing();
    this.seen = this.copied;
    this.tool.activate();
    for (const type of moves) document.addEventListener(type, this.handleMove);
    for (const type of releases) document.addEventListener(type, this.handleRelease);
  }

  private copyDrawing(): void {
    // Above a bitmap can float what was just drawn.
    this.drawing = drawLayers([rasterLayer(), paintingLayer()], MAGNIFICATION).getContext("2d")!;
    this.shown = withBackground(this.drawing.canvas);
    this.copied = paper.view.matrix.clone();
  }

  private sample(event: MouseEvent | TouchEvent): ColorInfo {
    // It can be scrolled and zoomed meanwhile.
    if (!this.copied.equals(paper.view.matrix)) this.copyDrawing();
    const place = pointerClientPosition(event);
    const { element } = paper.view;
    const { left, top } = element.getBoundingClientRect();
    const [x, y] = [place.x - left, place.y - top];
    const { data } = this.drawing.getImageData(Math.floor(x * MAGNIFICATION), Math.floor(y * MAGNIFICATION), 1, 1);
    // The colour picker can lie above the canvas, and nobody sees what is below it.
    const hideLoupe = !element.parentElement!.contains(document.elementFromPoint(place.x, place.y));
    return { x, y, color: data, image: this.shown, hideLoupe };
  }

  private readonly handleMove = (event: MouseEvent | TouchEvent): void => {
    clearTimeout(this.rest);
    const { matrix } = paper.view;
    const isScrolling = !this.seen.equals(matrix);
    this.seen = matrix.clone();
    if (isScrolling) {
      // The copies would take too long for every step of a wheel.
      this.onSample(null);
      this.rest = setTimeout(this.handleMove, REST, event);
      return;
    }
    this.last = this.sample(event);
    this.onSample(this.last);
  };

  private readonly handleRelease = (event: MouseEvent | TouchEvent): void => {
    // The middle button has moved the paper.
    if ("button" in event && event.button === 1) return;
    // The click that began the picking ends before the pointer has been anywhere: that is no choice.
    if (!this.last && event.target !== paper.view.element) return;
    const info = this.sample(event);
    const { callback, previousTool } = this.session.state.color.eyeDropper;
    this.stop();
    if (!info.hideLoupe) {
      // After a finger the browser tells of a click as well, which is not for the tool that works again.
      if (event.type === "touchend" && event.cancelable) event.preventDefault();
      callback(colorString(info.color));
    }
    previousTool?.activate();
    this.session.dispatch(deactivateEyeDropper());
  };

  stop(): void {
    clearTimeout(this.rest);
    this.tool.remove();
    // Add-ons can begin the picking without naming a tool, and end it themselves.
    if (!paper.tool) this.replaced?.activate();
    for (const type of moves) document.removeEventListener(type, this.handleMove);
    for (const type of releases) document.removeEventListener(type, this.handleRelease);
    this.onSample(null);
  }
}
