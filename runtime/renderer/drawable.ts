import type { Box } from "./box.ts";
import { applyShapeEffects, EFFECT_NAMES, EFFECTS, type EffectName, effectFactor, neutralFactors } from "./effects.ts";
import type { LayerName } from "./layers.ts";
import type { Pixels } from "./pixels.ts";
import type { Skin } from "./skins/skin.ts";

export interface DrawableChanges {
  skinId?: number | null;
  position?: readonly [number, number];
  /** Degrees; 90 is upright. */
  direction?: number;
  /** Per cent of the skin's size; a negative width mirrors. */
  scale?: readonly [number, number];
  visible?: boolean;
  effects?: Partial<Record<EffectName, number>>;
}

const quadBox: Box = { left: 0, right: 0, top: 0, bottom: 0 };
const between = { x: 0, y: 0, direction: 90, scaleX: 100, scaleY: 100 };

/** Drawables that jump farther than this within one step are not interpolated. */
const JUMP = 50;

/**
 * One placed picture with its effects.
 *
 * A point (u, v) of the picture, 0 to 1 from its top left corner, lies on the stage at
 * (originX + u * rightX + v * downX, originY + u * rightY + v * downY).
 */
export class Drawable {
  readonly position: [number, number] = [0, 0];
  readonly scale: [number, number] = [100, 100];
  direction = 90;
  skin: Skin | null = null;
  visible = true;
  enabledEffects = 0;
  readonly factors = neutralFactors();

  originX = 0;
  originY = 0;
  rightX = 0;
  rightY = 0;
  downX = 0;
  downY = 0;

  /** The picture as last fetched from the skin; null = fetch it again. */
  texture: WebGLTexture | null = null;
  /** Opaque pixels as the shape effects leave them, kept by the queries. */
  shape: { of: Pixels; pixels: Pixels } | null = null;
  /** Pixels of a skin that paints itself, as placed. */
  drawn: Pixels | null = null;

  #placeStale = true;
  #inverse = new Float32Array(16);
  #inverseStale = true;

  // Where the drawable was at the last `remember`, for pictures between two steps.
  #wasShown = false;
  #oldSkin: Skin | null = null;
  #oldX = 0;
  #oldY = 0;
  #oldDirection = 90;
  #oldScaleX = 100;
  #oldScaleY = 100;

  constructor(
    readonly id: number,
    readonly layer: LayerName,
  ) {}

  setPosition(x: number, y: number): void {
    this.position[0] = x;
    this.position[1] = y;
    this.placeChanged();
  }

  setScale(x: number, y: number): void {
    this.scale[0] = x;
    this.scale[1] = y;
    this.texture = null;
    this.placeChanged();
  }

  setDirection(direction: number): void {
    this.direction = direction;
    this.placeChanged();
  }

  setEffects(effects: Partial<Record<EffectName, number>>): void {
    for (const name of EFFECT_NAMES) {
      const value = effects[name];
      if (value === undefined || !Number.isFinite(value)) continue;
      this.factors[name] = effectFactor[name](value);
      if (value === 0) this.enabledEffects &= ~EFFECTS[name].mask;
      else this.enabledEffects |= EFFECTS[name].mask;
      if (EFFECTS[name].changesShape) this.shape = null;
    }
  }

  /** The skin has another picture, size or centre. */
  skinChanged(): void {
    this.texture = null;
    this.shape = null;
    this.placeChanged();
  }

  placeChanged(): void {
    this.#placeStale = true;
    this.#inverseStale = true;
  }

  /** Brings the six numbers of the placement up to date. */
  place(): void {
    if (!this.#placeStale) return;
    this.#placeStale = false;
    this.#placeAt(this.position[0], this.position[1], this.direction, this.scale[0], this.scale[1]);
  }

  /** Places the drawable for one picture between the remembered place (0) and the present one (1). */
  placeBetween(progress: number): void {
    const between = this.#between(progress);
    if (!between) {
      this.place();
      return;
    }
    this.#placeAt(between.x, between.y, between.direction, between.scaleX, between.scaleY);
    this.#placeStale = true;
  }

  /** Puts the drawable to that place while `act` runs. */
  standBetween(progress: number, act: () => void): void {
    const between = progress < 1 ? this.#between(progress) : null;
    if (!between) {
      act();
      return;
    }
    const { position, direction, scale } = this;
    const [[x, y], [scaleX, scaleY]] = [position, scale];
    this.setPosition(between.x, between.y);
    this.setDirection(between.direction);
    this.setScale(between.scaleX, between.scaleY);
    act();
    this.setPosition(x, y);
    this.setDirection(direction);
    this.setScale(scaleX, scaleY);
  }

  /** Null when it is shown where it is now. The result is reused by the next call. */
  #between(progress: number): typeof between | null {
    const [x, y] = this.position;
    const [scaleX, scaleY] = this.scale;
    const moved =
      this.#oldX !== x ||
      this.#oldY !== y ||
      this.#oldDirection !== this.direction ||
      this.#oldScaleX !== scaleX ||
      this.#oldScaleY !== scaleY;
    const jumped = !this.#wasShown || this.#oldSkin !== this.skin || Math.hypot(x - this.#oldX, y - this.#oldY) > JUMP;
    if (!moved || jumped) return null;
    const mix = (from: number, to: number) => from + (to - from) * progress;
    // A change of sign is a flip, which has no picture in between.
    const mixScale = (from: number, to: number) => (from * to > 0 ? mix(from, to) : to);
    const turn = ((((this.direction - this.#oldDirection) % 360) + 540) % 360) - 180;
    between.x = mix(this.#oldX, x);
    between.y = mix(this.#oldY, y);
    between.direction = this.#oldDirection + turn * progress;
    between.scaleX = mixScale(this.#oldScaleX, scaleX);
    between.scaleY = mixScale(this.#oldScaleY, scaleY);
    return between;
  }

  remember(): void {
    this.#wasShown = this.visible;
    this.#oldSkin = this.skin;
    this.#oldX = this.position[0];
    this.#oldY = this.position[1];
    this.#oldDirection = this.direction;
    this.#oldScaleX = this.scale[0];
    this.#oldScaleY = this.scale[1];
  }

  #placeAt(x: number, y: number, direction: number, scaleX: number, scaleY: number): void {
    const skin = this.skin;
    if (!skin) {
      this.originX = x;
      this.originY = y;
      this.rightX = this.rightY = this.downX = this.downY = 0;
      return;
    }
    if (skin.cover) {
      const { left, right, top, bottom } = skin.cover(this);
      this.originX = left;
      this.originY = top;
      this.rightX = right - left;
      this.downY = bottom - top;
      this.rightY = this.downX = 0;
      this.drawn = null;
      return;
    }
    const size = skin.pictureSize;
    const center = skin.pictureCenter;
    const angle = ((direction - 90) * Math.PI) / 180;
    let sin = Math.sin(angle);
    let cos = Math.cos(angle);
    // Quarter turns are exact, so that their pixels meet the screen's.
    if (direction % 90 === 0) {
      sin = Math.round(sin);
      cos = Math.round(cos);
    }
    const sx = scaleX / 100;
    const sy = scaleY / 100;
    this.rightX = size[0] * sx * cos;
    this.rightY = -size[0] * sx * sin;
    this.downX = -size[1] * sy * sin;
    this.downY = -size[1] * sy * cos;
    this.originX = x - center[0] * sx * cos + center[1] * sy * sin;
    this.originY = y + center[0] * sx * sin + center[1] * sy * cos;
  }

  /** Whether both show the same at the same place, as placed last. */
  looksLike(other: Drawable): boolean {
    return (
      this.originX === other.originX &&
      this.originY === other.originY &&
      this.rightX === other.rightX &&
      this.rightY === other.rightY &&
      this.downX === other.downX &&
      this.downY === other.downY &&
      this.skin === other.skin &&
      this.texture === other.texture &&
      EFFECT_NAMES.every((name) => this.factors[name] === other.factors[name])
    );
  }

  /** What the whole picture covers as placed last. The result is reused by the next call. */
  quadBox(): Box {
    const { originX, originY, rightX, rightY, downX, downY } = this;
    quadBox.left = originX + Math.min(rightX, 0) + Math.min(downX, 0);
    quadBox.right = originX + Math.max(rightX, 0) + Math.max(downX, 0);
    quadBox.bottom = originY + Math.min(rightY, 0) + Math.min(downY, 0);
    quadBox.top = originY + Math.max(rightY, 0) + Math.max(downY, 0);
    return quadBox;
  }

  /** From stage to picture, 4 x 4, column-major, as `getTexturePoint` reads it. */
  get inverseMatrix(): Float32Array {
    if (this.#inverseStale) {
      this.#inverseStale = false;
      this.place();
      const { originX, originY, rightX, rightY, downX, downY } = this;
      const determinant = rightX * downY - rightY * downX;
      const m = this.#inverse.fill(0);
      m[10] = m[15] = 1;
      // A drawable without extent covers no point: everything lands outside of the picture.
      const f = determinant === 0 ? 0 : 1 / determinant;
      m[0] = -downY * f;
      m[4] = downX * f;
      m[12] = f === 0 ? 1e6 : 0.5 - (originX * m[0] + originY * m[4]);
      m[1] = -rightY * f;
      m[5] = rightX * f;
      m[13] = f === 0 ? 1e6 : -0.5 - (originX * m[1] + originY * m[5]);
    }
    return this.#inverse;
  }

  /** Placement and effects as a shader wants them. */
  getUniforms(): Record<string, number | Float32Array | readonly [number, number]> {
    this.place();
    const { rightX, rightY, downX, downY, originX, originY } = this;
    // biome-ignore format: a matrix
    const modelMatrix = new Float32Array([
      rightX, rightY, 0, 0,
      downX, downY, 0, 0,
      0, 0, 1, 0,
      originX, originY, 0, 1,
    ]);
    return { ...this.factors, modelMatrix, skinSize: this.skin?.size ?? [0, 0] };
  }
}

const texturePoint = new Float32Array(2);

/** The point of the picture that shows at a stage point. The result is reused by the next call. */
export function getTexturePoint(drawable: Drawable, [x, y]: { 0: number; 1: number } & Iterable<number>): Float32Array {
  const m = drawable.inverseMatrix;
  const d = x! * m[3]! + y! * m[7]! + m[15]!;
  let u = 0.5 - (x! * m[0]! + y! * m[4]! + m[12]!) / d;
  let v = 0.5 + (x! * m[1]! + y! * m[5]! + m[13]!) / d;
  // Rounding noise at the edge must not push a point out of the picture.
  if (Math.abs(u) < 1e-6) u = 0;
  if (Math.abs(v) < 1e-6) v = 0;
  texturePoint[0] = u;
  texturePoint[1] = v;
  if (drawable.enabledEffects !== 0 && u >= 0 && u < 1 && v >= 0 && v < 1) applyShapeEffects(drawable, texturePoint);
  return texturePoint;
}
