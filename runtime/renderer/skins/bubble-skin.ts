/*
 * Lays out a text in a bubble and paints it at whatever scale is asked for. `setBubble` leads to
 * `#layOut`, which breaks the lines, fixes the size and throws away the old rasters. Painting
 * happens later, when the rasters need a canvas for a scale. Both steps use the renderer's one
 * work canvas, so each sets the font anew.
 */
import { wrapText } from "../../util/wrap-text.ts";
import { Rasters } from "../pictures/rasters.ts";
import type { Pixels } from "../pixels.ts";
import { Skin } from "./skin.ts";

export interface BubbleOptions {
  kind: "say" | "think";
  text: string;
  /** The side on which the tail hangs, towards the speaker. */
  tail: "left" | "right";
}

// All in stage units.
const FONT_SIZE = 14;
const FONT = `${FONT_SIZE}px "Sans Serif", "Helvetica Neue", Helvetica, Arial, sans-serif`;
const LINE_HEIGHT = 18;
const MAX_TEXT_WIDTH = 170;
const MIN_TEXT_WIDTH = 24;
const PADDING_X = 12;
const PADDING_Y = 8;
const BORDER = 1.5;
/**
 * An outline lies half outside its path. This keeps that half within the canvas.
 */
const MARGIN = BORDER / 2;
const TAIL_HEIGHT = 11;

/** The first letter is Arabic, Hebrew or of another script that runs from right to left. */
const BEGINS_RIGHT = /^\P{L}*[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc]/u;

const COLORS = { box: "#ffffff", border: "#b9c0cc", text: "#3a4150" };

/** A text in a speech or thought bubble. */
export class BubbleSkin extends Skin {
  readonly #rasters = new Rasters(this._renderer, (scale) => this.#paint(scale));
  #options: BubbleOptions = { kind: "say", text: "", tail: "left" };
  #lines: string[] = [];
  #textWidth = 0;

  /**
   * May be called again for a new text: the listener is the same function each time, and the
   * document keeps it only once.
   */
  setBubble(options: BubbleOptions): void {
    this.#options = options;
    this.#layOut();
    // Until the stage's fonts are there, another one is measured.
    document.fonts?.addEventListener("loadingdone", this.#layOut);
  }

  /**
   * A field and not a method, so that it keeps `this` as a listener and can be removed again as
   * the same function.
   */
  #layOut = (): void => {
    const context = this._renderer.workCanvas.getContext("2d", { willReadFrequently: true })!;
    context.font = FONT;
    const measure = (text: string) => context.measureText(text).width;
    this.#lines = wrapText(String(this.#options.text), MAX_TEXT_WIDTH, measure);
    this.#textWidth = Math.max(MIN_TEXT_WIDTH, ...this.#lines.map(measure));
    this.textureSize = [
      Math.ceil(this.#textWidth + 2 * (PADDING_X + MARGIN)),
      this.#lines.length * LINE_HEIGHT + 2 * (PADDING_Y + MARGIN) + TAIL_HEIGHT,
    ];
    this.rotationCenter = [this.textureSize[0] / 2, this.textureSize[1] / 2];
    // The rasters still show the old text and size, so they go before anyone hears of the change.
    this.#rasters.clear();
    this.emit("WasAltered");
  };

  override getTexture(scale: number): WebGLTexture | null {
    return this.#rasters.getTexture(scale, this.size);
  }

  override getPixels(scale: number): Pixels | null {
    return this.#rasters.getPixels(scale, this.size);
  }

  #paint(scale: number): HTMLCanvasElement {
    const canvas = this._renderer.workCanvas;
    const [width, height] = this.size;
    // Setting the size also empties the canvas and resets its context, so nothing of an earlier
    // use remains.
    canvas.width = Math.ceil(width * scale);
    canvas.height = Math.ceil(height * scale);
    const context = canvas.getContext("2d", { willReadFrequently: true })!;
    // The true ratio, as the sides were rounded up: 126 at a scale of 1.3 becomes 164, a little
    // more than 1.3 times.
    context.scale(canvas.width / width, canvas.height / height);
    context.save();
    // Both tails are drawn on the left.
    if (this.#options.tail === "right") {
      // Moved first, then mirrored, so that the left edge lands on the right one. `restore` ends
      // this before the text, which would otherwise be mirrored too.
      context.translate(width, 0);
      context.scale(-1, 1);
    }
    context.fillStyle = COLORS.box;
    context.strokeStyle = COLORS.border;
    context.lineWidth = BORDER;
    context.lineJoin = "round";
    // What is left for the box: 34 of the 46.5 for a single line.
    const boxHeight = height - TAIL_HEIGHT - 2 * MARGIN;
    if (this.#options.kind === "think") drawThought(context, width - 2 * MARGIN, boxHeight);
    else drawSpeech(context, width - 2 * MARGIN, boxHeight);
    context.restore();

    context.fillStyle = COLORS.text;
    context.font = FONT;
    context.textBaseline = "alphabetic";
    // Decided once for the whole text, so that all lines begin on the same side. Digits and signs
    // before the first letter do not count.
    const isRtl = BEGINS_RIGHT.test(this.#options.text);
    context.direction = isRtl ? "rtl" : "ltr";
    // A single short word sits in the middle of its box.
    const isSingle = this.#lines.length === 1;
    context.textAlign = isSingle ? "center" : "start";
    const start = MARGIN + PADDING_X;
    // With `start`, text from right to left begins at its right end, so x is measured from the
    // right edge.
    const x = isSingle ? width / 2 : isRtl ? width - start : start;
    this.#lines.forEach((line, i) => {
      // Each place is a baseline, hence the font size on top: the first line stands at 22.75.
      context.fillText(line, x, MARGIN + PADDING_Y + i * LINE_HEIGHT + FONT_SIZE);
    });
    return canvas;
  }

  override contextLost(): void {
    this.#rasters.contextLost();
  }

  override dispose(): void {
    // Otherwise the document would hold on to the skin and lay it out again after its end.
    document.fonts?.removeEventListener("loadingdone", this.#layOut);
    this.#rasters.clear();
    super.dispose();
  }
}

/** A rounded box whose outline runs out into a tail at its lower left. */
function drawSpeech(context: CanvasRenderingContext2D, width: number, height: number): void {
  // Never more than half a side, so that two corners always fit beside each other.
  const radius = Math.min(14, height / 2, width / 2);
  const right = MARGIN + width;
  const bottom = MARGIN + height;
  context.beginPath();
  context.moveTo(MARGIN + radius, MARGIN);
  context.arcTo(right, MARGIN, right, bottom, radius);
  context.arcTo(right, bottom, MARGIN, bottom, radius);
  // The outline runs clockwise, so the bottom is drawn from right to left: off at 25, down to the
  // tip at 10 and back up at 14.
  context.lineTo(MARGIN + 25, bottom);
  context.quadraticCurveTo(MARGIN + 20, bottom + TAIL_HEIGHT - 2, MARGIN + 10, bottom + TAIL_HEIGHT);
  context.quadraticCurveTo(MARGIN + 15, bottom + TAIL_HEIGHT / 2, MARGIN + 14, bottom);
  context.arcTo(MARGIN, bottom, MARGIN, MARGIN, radius);
  context.arcTo(MARGIN, MARGIN, right, MARGIN, radius);
  context.closePath();
  context.fill();
  context.stroke();
}

/** A rounder box with two small puffs under its left. */
function drawThought(context: CanvasRenderingContext2D, width: number, height: number): void {
  const bottom = MARGIN + height;
  // A path for each shape; in a common one, lines would join the box and the puffs.
  const shape = (draw: () => void) => {
    context.beginPath();
    draw();
    context.fill();
    context.stroke();
  };
  shape(() => context.roundRect(MARGIN, MARGIN, width, height, Math.min(18, height / 2)));
  shape(() => context.ellipse(MARGIN + 20, bottom + 4.5, 4.5, 3, 0, 0, 2 * Math.PI));
  // Its lower edge with the outline is 11.55 below the box, just within the 11.75 that the canvas
  // has there.
  shape(() => context.ellipse(MARGIN + 12, bottom + TAIL_HEIGHT - 2, 2.2, 1.8, 0, 0, 2 * Math.PI));
}
