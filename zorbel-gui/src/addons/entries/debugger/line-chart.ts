/*
 * Draws the latest values of a number as a line on a canvas, with a scale at the left and a label
 * at the point near the pointer. Adding a value shifts the older ones and draws, either once or
 * for each frame of a short animation. Drawing starts from nothing each time and reads only the
 * fields, so pointer moves, animation frames and the owner of the chart can all ask for it at any
 * time.
 */
import { element } from "#runtime/util/element.ts";

interface Options {
  /** How far the scale reaches at least. */
  least: number;
  /** The line moves evenly to each new point, thin and filled. */
  isAnimated: boolean;
  /** What a point says when the pointer is near it. */
  tell(value: number): string;
}

const POINTS = 20;
const HEIGHT = 110;
/** Room for the numbers of the scale, and around the line. */
const [SCALE, EDGE] = [34, 6];
const LINES = 4;
const ANIMATION = 400;

/** Whole steps that people count in: 1, 2 or 5 times a power of ten. */
function stepOf(most: number): number {
  // For a highest value of 300 the step has to be at least 75: the power is 10, the factors 1, 2
  // and 5 fall short, and 10 gives 100. For 60 it has to be 15 and becomes 20. Small values still
  // get a step of 1.
  const least = most / LINES;
  const power = 10 ** Math.floor(Math.log10(least));
  return Math.max(1, power * [1, 2, 5, 10].find((factor) => factor * power >= least)!);
}

/** The last values of something as a line, the newest at the right. */
export class LineChart {
  readonly canvas = element("canvas", "za-debugger-chart");
  /**
   * The owner may change it between draws. It has to be above 0, since the top of the scale, by
   * which yOf divides, would be 0 when all values are 0.
   */
  least: number;
  /** Those below 0 are not known. */
  private values: number[] = new Array(POINTS).fill(-1);
  /** How far the newest point still has to go, from 1 to 0. */
  private wayToGo = 0;
  /**
   * Id of the requested animation frame, or 0 when none is waiting.
   */
  private frame = 0;
  /**
   * Distance from the left edge of the canvas in CSS pixels, or null while the pointer is
   * elsewhere.
   */
  private pointer: number | null = null;

  constructor(private readonly options: Options) {
    this.least = options.least;
    const { canvas } = this;
    const point = (place: number | null) => {
      this.pointer = place;
      this.draw();
    };
    canvas.addEventListener("pointermove", ({ offsetX }) => point(offsetX));
    canvas.addEventListener("pointerleave", () => point(null));
  }

  add(value: number): void {
    // One leaves for each that comes, so the length stays at POINTS, on which the drawing relies.
    this.values = [...this.values.slice(1), value];
    if (!this.options.isAnimated) {
      this.draw();
      return;
    }
    const start = performance.now();
    // At the start the way is about 1, which puts every older point exactly where it stood before
    // the shift. After 100 of the 400 milliseconds it is 0.75 of a gap.
    const move = () => {
      this.wayToGo = Math.max(0, 1 - (performance.now() - start) / ANIMATION);
      this.draw();
      this.frame = this.wayToGo > 0 ? requestAnimationFrame(move) : 0;
    };
    // A value that comes during an animation takes over; otherwise two loops would both set the
    // way to go.
    cancelAnimationFrame(this.frame);
    move();
  }

  draw(): void {
    const { canvas, least, options, values, wayToGo } = this;
    const width = canvas.clientWidth;
    // A canvas without layout, as in a hidden tab, has no width. The values are kept and appear
    // with the next draw that finds one.
    if (!width) return;
    const ratio = devicePixelRatio;
    // Setting the size clears the canvas and resets its context, so the scale below does not pile
    // up from draw to draw. Sizes are in device pixels, while all later drawing counts in CSS
    // pixels.
    canvas.width = width * ratio;
    canvas.height = HEIGHT * ratio;
    const context = canvas.getContext("2d")!;
    context.scale(ratio, ratio);
    const style = getComputedStyle(canvas);
    context.font = `10px ${style.fontFamily}`;

    const highest = Math.max(least, ...values);
    const step = stepOf(highest);
    const top = Math.ceil(highest / step) * step;
    // Canvas coordinates grow downwards: 0 lies at 104 and the top of the scale at 6. With a top
    // of 300, a value of 150 comes to 55.
    const yOf = (value: number) => HEIGHT - EDGE - (value / top) * (HEIGHT - 2 * EDGE);
    const gap = (width - SCALE - EDGE) / (POINTS - 1);
    const xOf = (index: number) => SCALE + (index + wayToGo) * gap;

    context.fillStyle = context.strokeStyle = style.color;
    context.textAlign = "right";
    context.textBaseline = "middle";
    context.lineWidth = 1;
    for (let value = 0; value <= top; value += step) {
      // The half pixel lets a line of width 1 fill one row of pixels instead of blurring over two.
      const y = Math.round(yOf(value)) + 0.5;
      context.globalAlpha = 0.7;
      context.fillText(String(value), SCALE - 6, y);
      context.globalAlpha = 0.15;
      context.beginPath();
      context.moveTo(SCALE, y);
      context.lineTo(width - EDGE, y);
      context.stroke();
    }
    context.globalAlpha = 1;

    // Unknown values stand at the left until newer ones push them out. Without a known one, only
    // the scale is drawn.
    const first = values.findIndex((value) => value >= 0);
    if (first < 0) return;
    context.save();
    context.beginPath();
    // During an animation the newest point lies beyond the right edge, and the clip keeps it out
    // of the margin.
    context.rect(SCALE, 0, width - SCALE - EDGE + 1, HEIGHT);
    context.clip();
    context.beginPath();
    for (let i = first; i < POINTS; i++) context.lineTo(xOf(i), yOf(values[i]!));
    // A single point is a dot.
    if (first === POINTS - 1) context.lineTo(xOf(first) - 1, yOf(values[first]!));
    context.strokeStyle = options.isAnimated ? "hsla(163, 85%, 40%, 0.5)" : "hsla(163, 85%, 40%, 1)";
    context.lineWidth = options.isAnimated ? 1 : 2;
    context.lineJoin = "round";
    context.stroke();
    // The path goes on down to the zero line only after the stroke, so the sides and bottom of the
    // area get no outline.
    if (options.isAnimated) {
      context.lineTo(xOf(POINTS - 1), yOf(0));
      context.lineTo(xOf(first), yOf(0));
      context.fillStyle = "#29beb8";
      context.fill();
    }
    context.restore();
    this.tell(context, xOf, yOf, gap, first, style);
  }

  /** What the point nearest to the pointer says. */
  private tell(
    context: CanvasRenderingContext2D,
    xOf: (index: number) => number,
    yOf: (value: number) => number,
    gap: number,
    first: number,
    style: CSSStyleDeclaration,
  ): void {
    const { options, pointer, values } = this;
    // Without a pointer the index is -1, which is below any first point and so ends the method
    // below.
    const index = pointer === null ? -1 : Math.round((pointer - xOf(0)) / gap);
    if (index < first || index >= POINTS) return;
    const [x, y] = [xOf(index), yOf(values[index]!)];
    context.fillStyle = "hsla(163, 85%, 40%, 1)";
    context.beginPath();
    context.arc(x, y, 3.5, 0, 2 * Math.PI);
    context.fill();
    const text = options.tell(values[index]!);
    const width = context.measureText(text).width + 12;
    // The label stays inside the canvas: with a width of 80 in a canvas of 300, a point at 290
    // would put it at 250, and it moves to 220.
    const left = Math.min(Math.max(x - width / 2, 0), this.canvas.clientWidth - width);
    const above = y > 30 ? y - 26 : y + 8;
    context.fillStyle = style.color;
    context.beginPath();
    context.roundRect(left, above, width, 18, 4);
    context.fill();
    // Text and box swap the colours of the canvas. A background colour is not inherited, so the
    // canvas needs one of its own for the text to be visible.
    context.fillStyle = style.backgroundColor;
    context.textAlign = "center";
    context.fillText(text, left + width / 2, above + 9);
  }
}
