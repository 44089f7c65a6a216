import type { CustomFont } from "../svg/index.ts";
import type { Box } from "./box.ts";
import type { Drawable } from "./drawable.ts";
import { findGraphicsCard } from "./gl/context.ts";
import { Overlay } from "./overlay.ts";
import { opaqueBox } from "./sampling.ts";
import { Scene } from "./scene.ts";
import { BitmapSkin, type BitmapSource } from "./skins/bitmap-skin.ts";
import { type BubbleOptions, BubbleSkin } from "./skins/bubble-skin.ts";
import { CoordinateGridSkin } from "./skins/coordinate-grid-skin.ts";
import { PenSkin, type PenStyle } from "./skins/pen-skin.ts";
import { SpineManager } from "./skins/spine-manager.ts";
import { SpineSkin } from "./skins/spine-skin.ts";
import { SVGSkin } from "./skins/svg-skin.ts";
import { type Color, coversColor, coversPoint, overlap } from "./touching.ts";

/** Fenced sprites keep this much of themselves on the stage, or half of themselves when they are smaller. */
const FENCE = 15;

type Point = readonly [number, number];

/** The stage as its owners see it: costumes and drawables by number, pens, and answers about what is where. */
export class Renderer extends Scene {
  /** Pen drawing at the displayed resolution instead of the stage's own. */
  useHighQualityRender = false;
  #touchesOffscreen = false;
  #overlay: Overlay | null = null;

  /** Whether this machine can draw the stage; a software GL will do. */
  static isSupported(): boolean {
    return findGraphicsCard() !== null;
  }

  // Skins

  createSVGSkin(text: string, center?: Point): number {
    const skin = new SVGSkin(this.newSkinId, this);
    this.addSkin(skin);
    skin.setSVG(text, center);
    return skin.id;
  }

  updateSVGSkin(id: number, text: string, center?: Point): void {
    const old = this.getSkin(id);
    if (!old) return;
    const skin = old instanceof SVGSkin ? old : new SVGSkin(id, this);
    skin.setSVG(text, center);
    if (skin !== old) this.replaceSkin(id, skin, skin.ready);
  }

  createBitmapSkin(image: BitmapSource, resolution = 2, center?: Point): number {
    const skin = new BitmapSkin(this.newSkinId, this);
    this.addSkin(skin);
    skin.setBitmap(image, resolution, center);
    return skin.id;
  }

  updateBitmapSkin(id: number, image: BitmapSource, resolution: number, center?: Point): void {
    const old = this.getSkin(id);
    if (!old) return;
    const skin = old instanceof BitmapSkin ? old : new BitmapSkin(id, this);
    skin.setBitmap(image, resolution, center);
    if (skin !== old) this.replaceSkin(id, skin, null);
  }

  createBubbleSkin(options: BubbleOptions): number {
    const skin = new BubbleSkin(this.newSkinId, this);
    this.addSkin(skin);
    skin.setBubble(options);
    return skin.id;
  }

  updateBubbleSkin(id: number, options: BubbleOptions): void {
    const skin = this.getSkin(id);
    if (skin instanceof BubbleSkin) skin.setBubble(options);
  }

  createPenSkin(): number {
    const skin = new PenSkin(this.newSkinId, this);
    this.addSkin(skin);
    this.pens.add(skin);
    skin.fit(this.stageBox, this.penDensity);
    return skin.id;
  }

  createCoordinateSkin(): number {
    const skin = new CoordinateGridSkin(this.newSkinId, this);
    this.addSkin(skin);
    return skin.id;
  }

  updateCoordinateSkinFontSize(id: number, pixels: number): void {
    const skin = this.getSkin(id);
    if (!(skin instanceof CoordinateGridSkin)) return;
    skin.fontSize = pixels;
    skin.redraw();
  }

  /** A `SpineSkin`, which `getSkin` gives; its `setSkeleton` loads what it shows. */
  createSkeletonSkin(): number {
    if (!this.spineManager) {
      this.spineManager = new SpineManager(this, this.gl);
      this.spineManager.onResize(this.getNativeSize());
    }
    const skin = new SpineSkin(this.newSkinId, this.spineManager, this);
    this.addSkin(skin);
    return skin.id;
  }

  getSkinSize(id: number): [number, number] {
    const [width, height] = this.getSkin(id)?.size ?? [0, 0];
    return [width, height];
  }

  /** The rotation centre, from the top left corner. */
  getSkinCenter(id: number): [number, number] {
    const [x, y] = this.getSkin(id)?.rotationCenter ?? [0, 0];
    return [x, y];
  }

  /** Settles when the skin shows its latest picture; never rejects. */
  async whenSkinReady(id: number): Promise<void> {
    const skin = this.getSkin(id);
    if (skin instanceof SVGSkin) await skin.ready;
  }

  /** Vector costumes are drawn anew with the fonts that there are now. */
  setCustomFonts(fonts: readonly CustomFont[]): void {
    this.customFonts = fonts;
    const skins = [...this.skins()].filter((skin) => skin instanceof SVGSkin && skin.namesFonts) as SVGSkin[];
    for (const skin of skins) skin.forgetPicture();
    for (const skin of skins) skin.load();
  }

  // Pen

  setUseHighQualityRender(flag: boolean): void {
    if (this.useHighQualityRender === flag) return;
    this.useHighQualityRender = flag;
    this.fitPens();
    this.emit("UseHighQualityRenderChanged", flag);
  }

  protected override get penDensity(): number {
    return this.useHighQualityRender ? this.density : 1;
  }

  #pen(id: number): PenSkin | null {
    const skin = this.getSkin(id);
    return skin instanceof PenSkin ? skin : null;
  }

  clearPen(skinId: number): void {
    this.#pen(skinId)?.clear();
  }

  drawPenDot(skinId: number, style: PenStyle, x: number, y: number): void {
    this.#pen(skinId)?.drawLine(style, x, y, x, y);
  }

  drawPenLine(skinId: number, style: PenStyle, x0: number, y0: number, x1: number, y1: number): void {
    this.#pen(skinId)?.drawLine(style, x0, y0, x1, y1);
  }

  stampDrawable(skinId: number, drawableId: number): void {
    const drawable = this.drawable(drawableId);
    if (drawable) this.#pen(skinId)?.stamp(drawable);
  }

  // What scripts ask, in stage units

  /** Touching tests also count what lies outside of the stage. */
  setOffscreenTouching(flag: boolean): void {
    this.#touchesOffscreen = flag;
  }

  get #touchable(): Box | null {
    return this.#touchesOffscreen ? null : this.stageBox;
  }

  /** What the opaque pixels cover; a point for an empty picture. */
  getBounds(id: number): Box {
    const drawable = this.drawable(id);
    const box = drawable && opaqueBox(drawable);
    if (box) return box;
    const [x, y] = drawable?.position ?? [0, 0];
    return { left: x, right: x, top: y, bottom: y };
  }

  touchesPoint(id: number, x: number, y: number): boolean {
    const drawable = this.drawable(id);
    return drawable !== undefined && coversPoint(drawable, x, y);
  }

  touchesDrawables(id: number, ids: readonly number[]): boolean {
    const drawable = this.drawable(id);
    const box = drawable && opaqueBox(drawable);
    if (!box) return false;
    const within = this.#touchable;
    for (const otherId of ids) {
      const other = this.drawable(otherId);
      if (other?.visible && other !== drawable && this.#counts(other) && overlap(drawable, box, other, within))
        return true;
    }
    return false;
  }

  /** Against everything else on the stage; with `ownColor` only where the drawable itself has that colour. */
  touchesColor(id: number, color: Color, ownColor?: Color): boolean {
    const drawable = this.drawable(id);
    if (!drawable) return false;
    const others: Drawable[] = [];
    for (const name of ["sprite", "pen", "video", "background"] as const) {
      const list = this.layers.lists[name];
      for (let i = list.length - 1; i >= 0; i--) {
        const other = list[i]!;
        if (other.visible && other !== drawable && other.factors.ghost > 0 && this.#counts(other)) others.push(other);
      }
    }
    return coversColor(drawable, color, ownColor, others, this.#touchable);
  }

  /** Grid and bubbles are never touched. */
  #counts({ layer, skin }: Drawable): boolean {
    return skin !== null && layer !== "bubble" && !(skin instanceof CoordinateGridSkin);
  }

  /** The nearest place to (x, y) that leaves part of the drawable on the stage. */
  keepOnStage(id: number, x: number, y: number): [number, number] {
    const drawable = this.drawable(id);
    if (!drawable) return [x, y];
    const { left, right, top, bottom } = this.getBounds(id);
    const [oldX, oldY] = drawable.position;
    const inset = Math.min(FENCE, (right - left) / 2, (top - bottom) / 2);
    // Whole numbers, since projects compare the place where a sprite has come to its end.
    const keep = (value: number, low: number, high: number) =>
      value < low ? Math.ceil(low) : value > high ? Math.floor(high) : value;
    return [
      keep(x, this._xLeft + inset - (right - oldX), this._xRight - inset - (left - oldX)),
      keep(y, this._yBottom + inset - (top - oldY), this._yTop - inset - (bottom - oldY)),
    ];
  }

  // What the stage view asks, in displayed pixels from the top left corner

  #toStage(x: number, y: number): [number, number] {
    const [width, height] = this.getNativeSize();
    return [this._xLeft + (x * width) / this.displayedSize[0], this._yTop - (y * height) / this.displayedSize[1]];
  }

  /** The front-most sprite that shows at a point, or -1. */
  pick(x: number, y: number): number {
    const [stageX, stageY] = this.#toStage(x, y);
    const sprites = this.layers.lists.sprite;
    for (let i = sprites.length - 1; i >= 0; i--) {
      const drawable = sprites[i]!;
      if (drawable.visible && drawable.factors.ghost > 0 && coversPoint(drawable, stageX, stageY)) return drawable.id;
    }
    return -1;
  }

  /** The colour as seen at a point, and the block of pixels around it, white outside of the stage. */
  extractColor(
    x: number,
    y: number,
    radius = 20,
  ): { color: { r: number; g: number; b: number }; width: number; height: number; data: Uint8ClampedArray } {
    const side = 2 * Math.round(radius) + 1;
    const column = Math.floor(x);
    const row = Math.floor(y);
    const [left, top] = this.#toStage(column - radius, row - radius);
    const [right, bottom] = this.#toStage(column + radius + 1, row + radius + 1);
    const image = this.capture({ left, right, top, bottom }, side, side);
    const data = image?.data ?? new Uint8ClampedArray(side * side * 4).fill(255);
    const [width, height] = this.displayedSize;
    for (let j = 0; j < side; j++) {
      for (let i = 0; i < side; i++) {
        const pixelX = column - radius + i;
        const pixelY = row - radius + j;
        if (pixelX >= 0 && pixelY >= 0 && pixelX < width && pixelY < height) continue;
        data.fill(255, (j * side + i) * 4, (j * side + i + 1) * 4);
      }
    }
    const middle = ((side * side - 1) / 2) * 4;
    return {
      color: { r: data[middle]!, g: data[middle + 1]!, b: data[middle + 2]! },
      width: side,
      height: side,
      data,
    };
  }

  /** A drawable alone, as it shows, and the box that it covers, parts outside of the stage included. */
  extractDrawableScreenSpace(id: number): {
    imageData: ImageData;
    x: number;
    y: number;
    width: number;
    height: number;
  } {
    const drawable = this.drawable(id);
    drawable?.place();
    const box = drawable?.skin ? { ...drawable.quadBox() } : { left: 0, right: 0, top: 0, bottom: 0 };
    const [stageWidth, stageHeight] = this.getNativeSize();
    const scaleX = this.displayedSize[0] / stageWidth;
    const scaleY = this.displayedSize[1] / stageHeight;
    const width = (box.right - box.left) * scaleX;
    const height = (box.top - box.bottom) * scaleY;
    const density = Math.min(
      this.density,
      this.maxTextureDimension / Math.max(box.right - box.left, box.top - box.bottom, 1),
    );
    const columns = Math.max(1, Math.ceil((box.right - box.left) * density));
    const rows = Math.max(1, Math.ceil((box.top - box.bottom) * density));
    const imageData = (width > 0 && height > 0 && this.capture(box, columns, rows, drawable)) || new ImageData(1, 1);
    return { imageData, x: (box.left - this._xLeft) * scaleX, y: (this._yTop - box.top) * scaleY, width, height };
  }

  // Overlay

  get #overlayOrNew(): Overlay {
    return (this.#overlay ??= new Overlay(this.canvas, () => this.getNativeSize()));
  }

  /** The stage view puts this right after the canvas. */
  get overlayContainer(): HTMLElement {
    return this.#overlayOrNew.container;
  }

  /** Lays an element over the picture; its pixels are those of the stage's own size. */
  addOverlay(element: HTMLElement, _mode: "scale" = "scale"): void {
    this.#overlayOrNew.add(element);
  }

  override setStageBounds(xLeft: number, xRight: number, yBottom: number, yTop: number): void {
    super.setStageBounds(xLeft, xRight, yBottom, yTop);
    this.#overlay?.fit();
  }

  override destroy(): void {
    this.#overlay?.dispose();
    super.destroy();
  }
}
