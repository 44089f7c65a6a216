import type { CustomFont } from "../svg/index.ts";
import { type Box, flippedViewOf, viewOf } from "./box.ts";
import { Drawable, type DrawableChanges } from "./drawable.ts";
import { SpriteBatch } from "./gl/batch.ts";
import type { GL } from "./gl/shaders.ts";
import { createTexture, Surface } from "./gl/surface.ts";
import { type LayerName, Layers } from "./layers.ts";
import { BitmapPicture, type FixedImage } from "./pictures/bitmap-picture.ts";
import { SharedPictures } from "./pictures/shared.ts";
import { SvgDocuments } from "./pictures/svg-documents.ts";
import { VectorPicture } from "./pictures/vector-picture.ts";
import type { PenSkin } from "./skins/pen-skin.ts";
import type { Skin } from "./skins/skin.ts";
import type { SpineManager } from "./skins/spine-manager.ts";
import { StageCanvas } from "./stage-canvas.ts";

/**
 * Painting the same once more moves each colour of a pixel by at least one of its 256 steps, always the same way, or never
 * again. Clones that pile up where they were made thus cost no more than so many, and look as if all were painted.
 */
const MOST_COPIES = 255;

/**
 * More pictures can keep the graphics card busy long after they were handed over. The page then stands still in its next
 * frames, unnoticed by whoever measures the drawing; so beyond this many, it waits for the card at once.
 */
const MOST_UNWATCHED = 4000;

/** The picture of the stage: skins, drawables in their layers, and the canvas on which they are painted. */
export class Scene extends StageCanvas {
  maxTextureDimension = 2048;
  customFonts: readonly CustomFont[] = [];
  /** What skins without a picture show. */
  emptyTexture: WebGLTexture | null = null;
  readonly svgDocuments = new SvgDocuments();
  readonly vectorPictures = new SharedPictures((text: string) => new VectorPicture(this, text));
  readonly bitmapPictures = new SharedPictures((image: FixedImage) => new BitmapPicture(this, image));

  protected readonly layers = new Layers();
  protected readonly pens = new Set<PenSkin>();
  /** There is one as soon as there is a skin for a skeleton. */
  spineManager: SpineManager | null = null;
  protected cullOffscreen = false;

  #drawables = new Map<number, Drawable>();
  #nextDrawableId = 0;
  #skins = new Map<number, Skin>();
  #nextSkinId = 0;
  #batch: SpriteBatch | null = null;
  /** For pictures beside that of the canvas. */
  #sideBatch: SpriteBatch | null = null;
  /** The collected picture no longer fits the drawables. */
  #stale = true;
  /** The canvas shows the drawables and pens as they are. */
  #isShown = false;
  /** Something moves by itself, so the next frame shows another picture. */
  isAnimating = false;
  /** Called when the canvas no longer shows everything as it is. */
  onAltered: (() => void) | null = null;
  /** Nothing has changed since the places were remembered. */
  #isStill = false;
  /** Where the canvas stood when it was painted: moved in the page, it may have lost its picture. */
  #lastParent: Node | null = null;
  #snapshots: ((address: string) => void)[] = [];
  /** What the pens were fitted for. */
  #fittedPenDensity = 1;

  constructor(
    canvas: HTMLCanvasElement,
    xLeft: number,
    xRight: number,
    yBottom: number,
    yTop: number,
    /** In pixels of the page. A canvas that is made this large from the start need not grow, which takes time. */
    displayedSize?: [width: number, height: number],
  ) {
    super(canvas, xLeft, xRight, yBottom, yTop);
    if (this.gl) {
      this.#batch = new SpriteBatch(this.gl);
      this.#makeEmptyTexture(this.gl);
    }
    this.resize(...(displayedSize ?? this.getNativeSize()));
  }

  #makeEmptyTexture(gl: GL): void {
    this.emptyTexture = createTexture(gl);
    gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, 1, 1, 0, gl.RGBA, gl.UNSIGNED_BYTE, new Uint8Array(4));
  }

  protected override contextLost(): void {
    this.emptyTexture = null;
    for (const skin of this.#skins.values()) skin.contextLost();
    this.spineManager?.contextLost();
    for (const drawable of this.drawables()) drawable.texture = null;
  }

  protected override contextRestored(): void {
    this.#batch!.restore();
    this.#sideBatch?.restore();
    this.#makeEmptyTexture(this.gl!);
    this.fitPens();
    this.altered();
  }

  protected override densityChanged(): void {
    for (const drawable of this.drawables()) drawable.texture = null;
    if (this.penDensity !== this.#fittedPenDensity) this.fitPens();
  }

  /** Pixels of the pen drawing per stage unit. */
  protected get penDensity(): number {
    return 1;
  }

  protected override fitPens(): void {
    this.#fittedPenDensity = this.penDensity;
    for (const pen of this.pens) pen.fit(this.stageBox, this.penDensity);
  }

  // Skins

  protected get newSkinId(): number {
    return this.#nextSkinId++;
  }

  protected addSkin(skin: Skin): void {
    this.#skins.set(skin.id, skin);
  }

  getSkin(id: number): Skin | null {
    return this.#skins.get(id) ?? null;
  }

  /** The drawables that show the skin follow its new picture, size and centre. */
  skinWasAltered(skin: Skin): void {
    for (const drawable of this.drawables()) {
      if (drawable.skin !== skin) continue;
      drawable.skinChanged();
      this.altered();
    }
  }

  removeSkin(id: number): void {
    const skin = this.#skins.get(id);
    if (!skin) return;
    for (const drawable of this.drawables())
      if (drawable.skin === skin) this.updateDrawable(drawable.id, { skinId: null });
    this.#skins.delete(id);
    this.pens.delete(skin as PenSkin);
    skin.dispose();
  }

  /** Another kind of skin takes over the id. The old picture stays until the new one is `ready`. */
  protected replaceSkin<S extends Skin>(id: number, skin: S, ready: Promise<void> | null): void {
    const old = this.#skins.get(id)!;
    this.#skins.set(id, skin);
    const takeOver = () => {
      const current = this.getSkin(id);
      for (const drawable of this.drawables()) {
        if (drawable.skin !== old) continue;
        drawable.skin = current;
        drawable.skinChanged();
      }
      this.altered();
      old.dispose();
    };
    if (ready) ready.then(takeOver);
    else takeOver();
  }

  protected skins(): Iterable<Skin> {
    return this.#skins.values();
  }

  /** Frees a texture, after the stamps that still need it. */
  deleteTexture(texture: WebGLTexture | null): void {
    if (!texture || !this.gl) return;
    for (const pen of this.pens) pen.flush();
    this.gl.deleteTexture(texture);
  }

  // Drawables

  protected drawables(): Iterable<Drawable> {
    return this.#drawables.values();
  }

  protected drawable(id: number): Drawable | undefined {
    return this.#drawables.get(id);
  }

  createDrawable(layer: LayerName): number {
    const drawable = new Drawable(this.#nextDrawableId++, layer);
    this.#drawables.set(drawable.id, drawable);
    this.layers.add(drawable);
    return drawable.id;
  }

  removeDrawable(id: number): void {
    const drawable = this.#drawables.get(id);
    if (!drawable) return;
    this.#drawables.delete(id);
    this.layers.remove(drawable);
    drawable.skin = null;
    this.altered();
  }

  updateDrawable(id: number, changes: DrawableChanges): void {
    const drawable = this.#drawables.get(id);
    if (!drawable) return;
    const { skinId, position, direction, scale, visible, effects } = changes;
    if (skinId !== undefined) {
      const skin = skinId === null ? null : this.getSkin(skinId);
      if (skin !== drawable.skin) {
        drawable.skin = skin;
        drawable.skinChanged();
      }
    }
    if (position) drawable.setPosition(position[0], position[1]);
    if (direction !== undefined) drawable.setDirection(direction);
    if (scale) drawable.setScale(scale[0], scale[1]);
    if (visible !== undefined) drawable.visible = visible;
    if (effects) drawable.setEffects(effects);
    this.altered();
  }

  /** Place in its layer, 0 at the back. */
  getLayerPlace(id: number): number {
    const drawable = this.#drawables.get(id);
    return drawable ? this.layers.placeOf(drawable) : -1;
  }

  setLayerPlace(id: number, place: number): void {
    const drawable = this.#drawables.get(id);
    if (!drawable) return;
    this.layers.move(drawable, place);
    this.altered();
  }

  setOffscreenDrawableCulling(flag: boolean): void {
    this.cullOffscreen = flag;
    this.altered();
  }

  setMaxTextureDimension(pixels: number): void {
    this.maxTextureDimension = pixels;
    for (const skin of this.#skins.values()) this.skinWasAltered(skin);
  }

  // Drawing

  /** Keeps all places as the start of the next pictures in between. */
  rememberPositions(): void {
    for (const drawable of this.#drawables.values()) drawable.remember();
    this.#isStill = true;
  }

  protected override altered(): void {
    if (this.#isShown) this.onAltered?.();
    this.#stale = true;
    this.#isShown = false;
    this.#isStill = false;
  }

  /** False while the canvas surely shows everything as it is now. */
  get needsDraw(): boolean {
    if (!this.#isShown || this.isAnimating || this.#snapshots.length > 0 || this.#lastParent !== this.canvas.parentNode)
      return true;
    for (const pen of this.pens) if (pen.hasChanged) return true;
    return false;
  }

  /** The first picture will show so many different costumes; what it needs of the driver can be made until then. */
  expectPicture(costumes: number): void {
    const { gl } = this;
    if (!gl || gl.isContextLost() || this.#drawables.size > 0 || costumes === 0) return;
    this.#startPicture(gl);
    this.#batch!.prepare(costumes, this.emptyTexture!);
    this.altered();
  }

  #startPicture(gl: GL): void {
    gl.bindFramebuffer(gl.FRAMEBUFFER, null);
    gl.viewport(0, 0, this.canvas.width, this.canvas.height);
    gl.clearColor(1, 1, 1, 1);
    gl.clear(gl.COLOR_BUFFER_BIT);
  }

  /** Whoever changes a skeleton by hand asks for a picture of it. Skins that are being painted ask for the next one. */
  requestRenderSkeleton(painted?: Skin): void {
    if (!painted || painted.isMoving) this.isAnimating = true;
    if (!painted) this.onAltered?.();
  }

  /** Paints the canvas before it returns. */
  override draw(progress = 1): void {
    const { gl } = this;
    if (!gl || gl.isContextLost()) return;
    for (const pen of this.pens) {
      pen.flush();
      pen.hasChanged = false;
    }
    // Where nothing moves there is nothing in between.
    if (this.#isStill) progress = 1;
    this.#lastParent = this.canvas.parentNode;
    this.isAnimating = false;
    this.spineManager?.updateTime();
    if (this.#stale || progress < 1) this.#collect(progress);
    this.#startPicture(gl);
    this.#batch!.paint(viewOf(this.stageBox));
    const pictures = this.#batch!.quads + (this.spineManager?.takeTriangles() ?? 0) / 2;
    if (pictures > MOST_UNWATCHED) gl.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, new Uint8Array(4));
    this.#isShown = progress === 1;
    if (this.#snapshots.length) this.#answerSnapshots();
  }

  #collect(progress: number): void {
    const batch = this.#batch!;
    batch.clear();
    const { lists } = this.layers;
    let last: Drawable | null = null;
    let copies = 0;
    for (const name in lists) {
      const list = lists[name as LayerName];
      for (let i = 0; i < list.length; i++) {
        const drawable = list[i]!;
        if (!drawable.visible || !drawable.skin || drawable.factors.ghost === 0) continue;
        if (drawable.skin.render) {
          drawable.standBetween(progress, () => this.#collectPainter(drawable, progress));
          last = null;
          continue;
        }
        if (progress < 1) drawable.placeBetween(progress);
        else drawable.place();
        if (this.cullOffscreen && this.#isOffscreen(drawable)) continue;
        const texture = (drawable.texture ??= this.textureFor(drawable, this.density));
        if (texture === this.emptyTexture) continue;
        copies = last && drawable.looksLike(last) ? copies + 1 : 1;
        last = drawable;
        if (copies <= MOST_COPIES) batch.add(drawable, texture!);
      }
    }
    this.#stale = progress < 1 || this.isAnimating;
  }

  /** What paints itself does so in its place among the others, or with effects as a picture. */
  #collectPainter(drawable: Drawable, progress: number): void {
    const skin = drawable.skin!;
    if (drawable.enabledEffects === 0) {
      const paint = () => skin.render!(drawable);
      this.#batch!.addPainter((view) =>
        drawable.standBetween(progress, () => this.spineManager!.paintInto(view, paint)),
      );
      return;
    }
    this.isAnimating ||= skin.isMoving;
    skin.advance!();
    drawable.place();
    const texture = this.textureFor(drawable, this.density);
    if (texture && texture !== this.emptyTexture) this.#batch!.add(drawable, texture);
  }

  /** The picture that a drawable needs where a stage unit has `density` pixels. */
  textureFor(drawable: Drawable, density: number): WebGLTexture | null {
    const [x, y] = drawable.scale;
    const skin = drawable.skin!;
    if (skin.getPicture) return skin.getPicture(drawable, density);
    return skin.getTexture((Math.max(Math.abs(x), Math.abs(y)) / 100) * density);
  }

  #isOffscreen(drawable: Drawable): boolean {
    const { left, right, top, bottom } = drawable.quadBox();
    return right <= this._xLeft || left >= this._xRight || top <= this._yBottom || bottom >= this._yTop;
  }

  /** Paints a part of the stage, or one drawable alone, beside the canvas. Null while there is no GL context. */
  protected capture(box: Box, width: number, height: number, only?: Drawable): ImageData | null {
    const { gl } = this;
    if (!gl || gl.isContextLost()) return null;
    for (const pen of this.pens) pen.flush();
    const surface = new Surface(gl, width, height);
    surface.clear(...(only ? ([0, 0, 0, 0] as const) : ([1, 1, 1, 1] as const)));
    let batch = this.#batch!;
    if (only) {
      batch = this.#sideBatch ??= new SpriteBatch(gl);
      batch.clear();
      only.place();
      const texture = this.textureFor(only, width / (box.right - box.left));
      if (texture && texture !== this.emptyTexture) batch.add(only, texture);
    } else if (this.#stale) {
      this.#collect(1);
    }
    surface.with(() => batch.paint(flippedViewOf(box)));
    const pixels = surface.read();
    surface.dispose();
    return new ImageData(pixels, width, height);
  }

  /** The callback gets the next drawn picture as a PNG address, in the stage's own size. */
  requestSnapshot(callback: (address: string) => void): void {
    this.#snapshots.push(callback);
    this.onAltered?.();
  }

  #answerSnapshots(): void {
    const [width, height] = this.getNativeSize().map((side) => Math.max(1, Math.round(side))) as [number, number];
    const image = this.capture(this.stageBox, width, height);
    if (!image) return;
    const canvas = this.workCanvas;
    canvas.width = width;
    canvas.height = height;
    canvas.getContext("2d", { willReadFrequently: true })!.putImageData(image, 0, 0);
    const address = canvas.toDataURL("image/png");
    for (const callback of this.#snapshots.splice(0)) callback(address);
  }

  override destroy(): void {
    for (const skin of this.#skins.values()) skin.dispose();
    this.#skins.clear();
    this.pens.clear();
    this.#drawables.clear();
    for (const list of Object.values(this.layers.lists)) list.length = 0;
    this.#snapshots = [];
    super.destroy();
  }
}
