import { paintHooks } from "#paint-editor/hooks.ts";
import type { Costume } from "#runtime/model/records.ts";
import type { Renderer } from "#runtime/renderer/renderer.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { assetHooks } from "../../../lib/editor-hooks/assets.ts";
import { type CostumePicture, drawCostume } from "./draw-costume.ts";
import { chooseSkins, type OnionOptions, type Skin, type Tint } from "./skins.ts";

/** All skins together have at most this many pixels. */
const MAX_PIXELS = 36_000_000;

interface Tints {
  before: Tint;
  after: Tint;
}

/**
 * The layer of the paint editor in which the neighbours of the edited costume shine through. Undo steps and costumes are
 * made of the drawing's own layers, so it can stay while they are recorded.
 */
export class OnionLayer {
  private layer: paper.Layer | null = null;
  private edited: Costume | null = null;
  /** Tells which skins are shown or on their way. */
  private wanted = "";
  private drawing = new AbortController();
  /** Pixels for a canvas unit. Zooming in asks for more, zooming out leaves them. */
  private detail = 1;
  /** What the present skins show, to be taken again. */
  private pictures = new Map<string, CostumePicture | null>();

  constructor(
    private readonly vm: VirtualMachine,
    private readonly options: OnionOptions,
    private readonly tints: Tints,
    private readonly fail: (error: unknown) => void,
  ) {}

  /** Follows the paint editor. Gives the function that ends it. */
  follow(): () => void {
    const begin = () => {
      this.edited = this.vm.editingTarget?.getCostumes()[assetHooks.selectedIndex("costume") ?? -1] ?? null;
      this.update();
    };
    const end = () => {
      this.edited = null;
      this.clear();
    };
    const { fontManager } = this.vm.runtime;
    const drawAnew = () => {
      this.pictures.clear();
      this.wanted = "";
      this.update();
    };
    fontManager.on("change", drawAnew);
    const stops = [
      paintHooks.costumeLoading.on("onion-skinning", end),
      paintHooks.costumeLoaded.on("onion-skinning", begin),
      end,
      () => fontManager.off("change", drawAnew),
      () => this.pictures.clear(),
    ];
    if (paintHooks.scope()) begin();
    return () => {
      for (const stop of stops) stop();
    };
  }

  private clear(): void {
    this.drawing.abort();
    // An ended one holds on to who ended it: a paint editor that has closed, with all its buttons.
    this.drawing = new AbortController();
    this.layer?.remove();
    this.layer = null;
    this.wanted = "";
    this.detail = 1;
  }

  /** To be called whenever other skins may be due, or finer ones. Does nothing when they are not. */
  update(): void {
    const scope = paintHooks.scope();
    const costumes = this.vm.editingTarget?.getCostumes() ?? [];
    if (!scope || !this.edited || !costumes.includes(this.edited)) return;
    if (!this.options.enabled) {
      this.clear();
      this.pictures.clear();
      return;
    }
    const { pixelRatio, zoom } = scope.view;
    this.detail = Math.max(this.detail, 2 ** Math.ceil(Math.log2(zoom * pixelRatio)));
    const skins = chooseSkins(costumes, this.edited, this.options);
    const wanted = skins.map((skin) => `${this.pictureKey(skin)} ${skin.opacity}`).join("\n");
    if (wanted === this.wanted) return;
    this.wanted = wanted;
    this.drawing.abort();
    this.drawing = new AbortController();
    void this.show(skins, this.drawing.signal);
  }

  private tintOf({ isBefore }: Skin): Tint | null {
    return this.options.mode === "tint" ? this.tints[isBefore ? "before" : "after"] : null;
  }

  private pictureKey(skin: Skin): string {
    const { bitmapResolution, md5ext, rotationCenterX, rotationCenterY } = skin.costume;
    return [md5ext, rotationCenterX, rotationCenterY, bitmapResolution, this.tintOf(skin), this.detail].join(" ");
  }

  /** The skins before them stay until these are there. */
  private async show(skins: Skin[], signal: AbortSignal): Promise<void> {
    const { detail } = this;
    const renderer = this.vm.renderer as Renderer;
    const keys = skins.map((skin) => this.pictureKey(skin));
    try {
      const pictures = await Promise.all(
        skins.map(async (skin, i) => {
          const known = this.pictures.get(keys[i]!);
          const maxPixels = MAX_PIXELS / skins.length;
          return known !== undefined
            ? known
            : drawCostume(skin.costume, renderer, { detail, maxPixels, signal, tint: this.tintOf(skin) });
        }),
      );
      if (signal.aborted) return;
      this.pictures = new Map(pictures.map((picture, i) => [keys[i]!, picture]));
      this.install(pictures.flatMap((picture, i) => (picture ? makeSkin(picture, skins[i]!.opacity) : [])));
    } catch (error) {
      if (signal.aborted) return;
      this.layer?.remove();
      this.layer = null;
      this.fail(error);
    }
  }

  private install(children: paper.Item[]): void {
    const { Layer } = paintHooks.scope()!;
    this.layer?.remove();
    // Not the active one: what the user draws goes into that.
    const layer = new Layer({ children, insert: false, locked: true, guide: true } as object as paper.Item[]);
    layer.data.za_isOnionLayer = true;
    // However many skins there are, a stroke draws one picture of them.
    paintHooks.helpers!.bufferLayer(layer);
    this.layer = layer;
    this.arrange();
  }

  /** Puts the layer above all others, or between the chequers and the drawing. */
  arrange(): void {
    if (!this.layer) return;
    const { project } = paintHooks.scope()!;
    if (this.options.layering === "front") project.addLayer(this.layer);
    else project.insertLayer(1, this.layer);
  }
}

function makeSkin({ canvas, corner, isVector, size }: CostumePicture, opacity: number): paper.Raster {
  const { Raster, Rectangle, Size } = paintHooks.scope()!;
  const skin = new Raster({ canvas, insert: false } as object);
  Object.assign(skin, { guide: true, locked: true, opacity, smoothing: isVector ? "low" : "off" });
  skin.bounds = new Rectangle(paintHooks.helpers!.artBoardCenter.add(corner), new Size(size));
  return skin;
}
