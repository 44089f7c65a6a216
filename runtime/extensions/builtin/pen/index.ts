/*
 * Lets targets leave lines, dots and stamps on one skin of the renderer. Lowering the pen makes
 * #draw the target's onMoved handler, so lines come from its movements and not from a block.
 * Colour and size are kept for each target and read afresh at every stroke. #openLayer creates the
 * skin when it is first needed; without a renderer the pen's state still changes, but nothing is
 * drawn. The blocks for hue and shade write to the same state as the newer colour blocks.
 */
import type { BlockUtility } from "../../../engine/block-utility.ts";
import type { BlockArguments } from "../../../engine/plan.ts";
import type { Runtime } from "../../../engine/runtime.ts";
import type { RendererLike } from "../../../model/host.ts";
import type { Target } from "../../../model/target.ts";
import { toNumber, toRgbColorObject } from "../../../util/cast.ts";
import { clamp, goRound } from "../../../util/numbers.ts";
import { describe } from "../describe.ts";
import { TargetState } from "../target-state.ts";
import { fromHueAndShade, fromRgb, type PenColour, type PenParameter, type Rgba, toRgba } from "./colour.ts";

interface PenStyle {
  color: Rgba;
  size: number;
}

/** The pen's part of the renderer. */
interface PenRenderer extends RendererLike {
  clearPen(skinId: number): void;
  drawPenDot(skinId: number, style: PenStyle, x: number, y: number): void;
  drawPenLine(skinId: number, style: PenStyle, x0: number, y0: number, x1: number, y1: number): void;
  stampDrawable(skinId: number, drawableId: number): void;
}

/**
 * The shade is stored because the mixed colour does not tell which shade it came from: 20 and 180
 * give the same one.
 */
interface PenState extends PenColour {
  /**
   * Goes together with target.onMoved: penDown and #lift set both, and a clone gets its handler by
   * this flag.
   */
  isDown: boolean;
  size: number;
  /** Of old projects, 0 to 200. */
  shade: number;
}

/**
 * Makes a new object at each call, since the blocks change the state in place. Blue comes out as
 * color 66.67 with full saturation and brightness.
 */
const initialState = (): PenState => ({
  isDown: false,
  size: 1,
  shade: 50,
  ...fromRgb({ r: 0, g: 0, b: 255 }),
});

/**
 * Holds only while the runtime's miscLimits option is on.
 */
const largestPen = 1200;
/** 100 is a colour of its own before the circle begins again; drawings count on where a large number ends. */
const colorCircle = 101;
/**
 * The fields that a block may reach by name. PenState has others, such as size and isDown, which a
 * name put into the menu's slot must not change.
 */
const parameters = new Set<string>(["color", "saturation", "brightness", "transparency"]);

/** The skin of each renderer's layer, which stays when the extension is taken out and comes back. */
const skins = new WeakMap<PenRenderer, number>();

/** Draws lines behind the sprites. */
export class Pen {
  readonly #runtime: Runtime;
  readonly #states: TargetState<PenState>;
  readonly #stopListening: () => void;
  /** The layer of the renderer that is attached now. */
  #layer: { renderer: PenRenderer; skin: number } | null = null;

  constructor(runtime: Runtime) {
    this.#runtime = runtime;
    // A clone whose state says that the pen is down needs the handler as well, or its movements
    // would leave no line.
    this.#states = new TargetState(runtime, "pen", initialState, (clone, state) => {
      if (state.isDown) clone.onMoved = this.#draw;
    });
    // The drawing belongs to the project that made it.
    this.#stopListening = runtime.listen({ PROJECT_LOADED: () => this.clear() });
  }

  /** Nobody could erase the drawing any more, or lift the pens. */
  dispose(): void {
    this.#stopListening();
    this.#states.dispose();
    this.clear();
    // Comparing with this instance's own function leaves handlers of others in place.
    for (const target of this.#runtime.targets) if (target.onMoved === this.#draw) this.#lift(target);
  }

  getInfo() {
    // The keys under texts are the names of this class's methods, and those under colorParam must
    // match the names in parameters.
    return describe("pen", {
      name: { id: "pen.categoryName", defaultMessage: "Pen" },
      icon: "M4 20l1-5L16 4l4 4L9 19l-5 1M14 6l4 4",
      texts: {
        clear: { id: "pen.clear", defaultMessage: "erase all" },
        stamp: { id: "pen.stamp", defaultMessage: "stamp" },
        penDown: { id: "pen.penDown", defaultMessage: "pen down" },
        penUp: { id: "pen.penUp", defaultMessage: "pen up" },
        setPenColorToColor: { id: "pen.setColor", defaultMessage: "set pen color to [COLOR]" },
        changePenColorParamBy: { id: "pen.changeColorParam", defaultMessage: "change pen [COLOR_PARAM] by [VALUE]" },
        setPenColorParamTo: { id: "pen.setColorParam", defaultMessage: "set pen [COLOR_PARAM] to [VALUE]" },
        changePenSizeBy: { id: "pen.changeSize", defaultMessage: "change pen size by [SIZE]" },
        setPenSizeTo: { id: "pen.setSize", defaultMessage: "set pen size to [SIZE]" },
        changePenHueBy: { id: "pen.changeHue", defaultMessage: "change pen color by [HUE]" },
        setPenHueToNumber: { id: "pen.setHue", defaultMessage: "set pen color to [HUE]" },
        changePenShadeBy: { id: "pen.changeShade", defaultMessage: "change pen shade by [SHADE]" },
        setPenShadeToNumber: { id: "pen.setShade", defaultMessage: "set pen shade to [SHADE]" },
      },
      menuTexts: {
        colorParam: {
          color: { id: "pen.color", defaultMessage: "color" },
          saturation: { id: "pen.saturation", defaultMessage: "saturation" },
          brightness: { id: "pen.brightness", defaultMessage: "brightness" },
          transparency: { id: "pen.transparency", defaultMessage: "transparency" },
        },
      },
    });
  }

  #openLayer(): { renderer: PenRenderer; skin: number } | null {
    const renderer = this.#runtime.renderer as PenRenderer | null;
    if (!renderer) return null;
    // Also true when another renderer has been attached since the last call; the old layer is then
    // replaced.
    if (this.#layer?.renderer !== renderer) {
      const skin = skins.get(renderer) ?? renderer.createPenSkin();
      // Only a renderer without a known skin gets a drawable, so a Pen made later finds the old
      // layer and adds no second one. The check has to come before skins.set.
      if (!skins.has(renderer)) renderer.updateDrawable(renderer.createDrawable("pen"), { skinId: skin });
      skins.set(renderer, skin);
      this.#layer = { renderer, skin };
    }
    return this.#layer;
  }

  #styleOf(target: Target): PenStyle {
    const state = this.#states.of(target);
    return { color: toRgba(state), size: state.size };
  }

  /**
   * An arrow function in a field, so that it keeps its this as a handler and stays one and the
   * same function for the comparison in dispose. The line ends at the target's present position,
   * so onMoved has to be called after the move.
   */
  readonly #draw = (target: Target, oldX: number, oldY: number, forced: boolean): void => {
    // A sprite that the user drags about leaves no line.
    const layer = forced ? null : this.#openLayer();
    if (!layer) return;
    layer.renderer.drawPenLine(layer.skin, this.#styleOf(target), oldX, oldY, target.x, target.y);
    this.#runtime.requestRedraw();
  };

  clear(): void {
    // Does not open a layer: where this Pen has none, it has drawn nothing to erase.
    if (!this.#layer) return;
    this.#layer.renderer.clearPen(this.#layer.skin);
    this.#runtime.requestRedraw();
  }

  stamp(_args: BlockArguments, { target }: BlockUtility): void {
    const layer = this.#openLayer();
    // A target without a drawable has no picture to stamp.
    if (!layer || target.drawableID === null) return;
    layer.renderer.stampDrawable(layer.skin, target.drawableID);
    this.#runtime.requestRedraw();
  }

  penDown(_args: BlockArguments, { target }: BlockUtility): void {
    this.#states.of(target).isDown = true;
    // Set before the renderer is looked for, so that a pen lowered without one draws as soon as
    // one is attached.
    target.onMoved = this.#draw;
    const layer = this.#openLayer();
    if (!layer) return;
    // The dot leaves a mark even if the target never moves.
    layer.renderer.drawPenDot(layer.skin, this.#styleOf(target), target.x, target.y);
    this.#runtime.requestRedraw();
  }

  #lift(target: Target): void {
    this.#states.of(target).isDown = false;
    target.onMoved = null;
  }

  penUp(_args: BlockArguments, { target }: BlockUtility): void {
    this.#lift(target);
  }

  setPenColorToColor({ COLOR }: BlockArguments, { target }: BlockUtility): void {
    const color = fromRgb(toRgbColorObject(COLOR));
    // Replaces all four parameters, transparency included, which becomes 0 for a colour without
    // alpha. Full brightness gives a shade of 50, the middle where a hue is neither darkened nor
    // lightened.
    Object.assign(this.#states.of(target), color, { shade: color.brightness / 2 });
  }

  #setParameter(target: Target, name: string, change: (old: number) => number): void {
    if (!parameters.has(name)) return;
    const state = this.#states.of(target);
    const value = change(state[name as PenParameter]);
    // Color goes round while the others stop at their ends: color 150 becomes 49, but brightness
    // 150 becomes 100. Color 100 is kept, though it shows the same hue as 0.
    state[name as PenParameter] = name === "color" ? goRound(value, colorCircle) : clamp(value, 0, 100);
  }

  changePenColorParamBy({ COLOR_PARAM, VALUE }: BlockArguments, { target }: BlockUtility): void {
    this.#setParameter(target, String(COLOR_PARAM), (old) => old + toNumber(VALUE));
  }

  setPenColorParamTo({ COLOR_PARAM, VALUE }: BlockArguments, { target }: BlockUtility): void {
    this.#setParameter(target, String(COLOR_PARAM), () => toNumber(VALUE));
  }

  #setSize(target: Target, size: number): void {
    const { miscLimits } = this.#runtime.runtimeOptions;
    // With limits a size of 0 becomes 1 and 5000 becomes 1200; without them only negative sizes
    // are held back.
    this.#states.of(target).size = miscLimits ? clamp(size, 1, largestPen) : Math.max(size, 0);
  }

  changePenSizeBy({ SIZE }: BlockArguments, { target }: BlockUtility): void {
    // Counts from the size after clamping: with limits, 5 changed by -10 gives 1, and 3 more then
    // give 4.
    this.#setSize(target, this.#states.of(target).size + toNumber(SIZE));
  }

  setPenSizeTo({ SIZE }: BlockArguments, { target }: BlockUtility): void {
    this.#setSize(target, toNumber(SIZE));
  }

  // Hue and shade of old projects

  #setHueAndShade(target: Target, hue: number, shade: number): void {
    const state = this.#states.of(target);
    // Mixes the colour anew from hue and shade alone, so saturation and brightness set by other
    // blocks are lost and transparency returns to 0.
    Object.assign(state, fromHueAndShade(goRound(hue, 200), goRound(shade, 200)), { shade: goRound(shade, 200) });
    // White and black have no hue of their own, but the next shade needs it.
    state.color = goRound(hue, 200) / 2;
  }

  setPenHueToNumber({ HUE }: BlockArguments, { target }: BlockUtility): void {
    this.#setHueAndShade(target, toNumber(HUE), this.#states.of(target).shade);
  }

  changePenHueBy({ HUE }: BlockArguments, { target }: BlockUtility): void {
    const { color, shade } = this.#states.of(target);
    // Color runs to 100 and hue to 200, hence the doubling. Color 95 changed by 20 is 190 + 20 =
    // 210, goes round to 10 and is stored as color 5.
    this.#setHueAndShade(target, color * 2 + toNumber(HUE), shade);
  }

  setPenShadeToNumber({ SHADE }: BlockArguments, { target }: BlockUtility): void {
    this.#setHueAndShade(target, this.#states.of(target).color * 2, toNumber(SHADE));
  }

  changePenShadeBy({ SHADE }: BlockArguments, { target }: BlockUtility): void {
    const { color, shade } = this.#states.of(target);
    // The sum goes round at 200 as well: shade 190 changed by 20 becomes 10.
    this.#setHueAndShade(target, color * 2, shade + toNumber(SHADE));
  }
}
