import { newId } from "../util/ids.ts";
import { clamp, goRound } from "../util/numbers.ts";
import type { Blocks } from "./blocks.ts";
import type { RuntimeHost, SoundChannelLike } from "./host.ts";
import { MediaOwner } from "./media-owner.ts";
import type { Costume, Sound } from "./records.ts";
import type { Sprite } from "./sprite.ts";

export type RotationStyle = "all around" | "left-right" | "don't rotate";
export const ROTATION_STYLES: readonly string[] = ["all around", "left-right", "don't rotate"];

/** The same direction as a number above -180 and up to 180. */
export function withinOneTurn(direction: number): number {
  const turned = direction % 360;
  return turned > 180 ? turned - 360 : turned <= -180 ? turned + 360 : turned;
}

export type GraphicEffect = "color" | "fisheye" | "whirl" | "pixelate" | "mosaic" | "brightness" | "ghost";

const noEffects = (): Record<GraphicEffect, number> => ({
  color: 0,
  fisheye: 0,
  whirl: 0,
  pixelate: 0,
  mosaic: 0,
  brightness: 0,
  ghost: 0,
});

/** An entry of the target list. */
export interface TargetEntry {
  id: string;
  name: string;
  isStage: boolean;
  /** Layer: larger is further in front. */
  order: number;
  x: number;
  y: number;
  size: number;
  direction: number;
  visible: boolean;
  draggable: boolean;
  rotationStyle: RotationStyle;
  currentCostume: number;
  /** The worn one. */
  costume: Costume | undefined;
  costumeCount: number;
  costumes: Costume[];
  sounds: Sound[];
}

/** The stage, a sprite or a clone. Its setters act at once, on the drawable too. */
export class Target extends MediaOwner {
  id = newId();
  /** Id of the sprite's original; its own for the original itself. */
  originalTargetId = this.id;
  isOriginal = true;
  isStage = false;
  /** The renderer's drawable, or null without one. */
  drawableID: number | null = null;

  x = 0;
  y = 0;
  size = 100;
  direction = 90;
  rotationStyle: RotationStyle = "all around";
  visible = true;
  draggable = false;
  /** While a user drags it, scripts do not move it. */
  dragging = false;
  /** Where the user holds the picture of the sprite, which is hidden meanwhile. */
  carriedTo: { x: number; y: number } | null = null;
  /** Index from 0. */
  currentCostume = 0;
  effects = noEffects();

  volume = 100;
  soundEffects = { pitch: 0, pan: 0 };
  soundChannel: SoundChannelLike | null = null;

  /** Of the stage only. */
  tempo = 60;
  videoState = "on";
  videoTransparency = 50;
  textToSpeechLanguage: string | null = null;

  /** Last values of edge-activated hats, by top block id. */
  edgeValues: Map<string, unknown> = new Map();
  /** Room for blocks and extensions to keep what belongs to this target; clones begin without. */
  customState: Record<string, unknown> = {};
  /** Called after each move, for whoever draws a trail. */
  onMoved: ((target: Target, oldX: number, oldY: number, forced: boolean) => void) | null = null;

  compiledScripts?: Record<string, unknown>;
  compiledProcedures?: Record<string, unknown>;

  constructor(
    readonly sprite: Sprite,
    readonly runtime: RuntimeHost,
  ) {
    super();
    this.soundChannel = runtime.audioEngine?.createChannel() ?? null;
  }

  get blocks(): Blocks {
    return this.sprite.blocks;
  }

  getName(): string {
    return this.sprite.name;
  }

  getCurrentCostume(): Costume | undefined {
    return this.sprite.costumes_[this.currentCostume];
  }

  // ---- place and looks ----

  /** `force` overrules the user's drag and the fence around the stage. */
  setXY(x: number, y: number, force = false): void {
    if (this.isStage || (this.dragging && !force)) return;
    const { x: oldX, y: oldY, runtime, drawableID } = this;
    // Ways to and from infinity; no later move would lead back from there.
    if (Number.isNaN(x)) x = oldX;
    if (Number.isNaN(y)) y = oldY;
    const { renderer } = runtime;
    if (renderer && drawableID !== null) {
      if (!force && runtime.runtimeOptions.fencing) [x, y] = renderer.keepOnStage(drawableID, x, y);
      this.x = x;
      this.y = y;
      renderer.updateDrawable(drawableID, { position: [x, y] });
    } else {
      this.x = x;
      this.y = y;
    }
    this.onMoved?.(this, oldX, oldY, force);
    this.visualChange(this.visible);
  }

  setDirection(direction: number): void {
    if (this.isStage || !Number.isFinite(direction)) return;
    this.direction = withinOneTurn(direction);
    this.updateDirectionAndScale();
    this.visualChange(this.visible);
  }

  /** In percent; fenced sprites neither vanish nor outgrow one and a half stages. */
  setSize(size: number): void {
    if (this.isStage || Number.isNaN(size)) return;
    const costume = this.getCurrentCostume();
    if (this.runtime.runtimeOptions.fencing && costume?.size) {
      const resolution = costume.bitmapResolution || 1;
      const width = costume.size[0] / resolution;
      const height = costume.size[1] / resolution;
      const low = Math.min(1, Math.max(5 / width, 5 / height));
      const high = Math.min((1.5 * this.runtime.stageWidth) / width, (1.5 * this.runtime.stageHeight) / height);
      this.size = 100 * Math.max(low, Math.min(size / 100, high));
    } else this.size = Math.max(0, size);
    this.updateDirectionAndScale();
    this.visualChange(this.visible);
  }

  setVisible(visible: boolean): void {
    if (this.isStage) return;
    this.visible = Boolean(visible);
    if (this.drawableID !== null) {
      this.runtime.renderer?.updateDrawable(this.drawableID, { visible: this.visible });
    }
    this.visualChange(true);
  }

  setRotationStyle(style: string): void {
    if (this.isStage || !ROTATION_STYLES.includes(style)) return;
    this.rotationStyle = style as RotationStyle;
    this.updateDirectionAndScale();
    this.visualChange(this.visible);
  }

  setDraggable(draggable: boolean): void {
    if (this.isStage) return;
    this.draggable = Boolean(draggable);
    this.runtime.requestTargetsUpdate(this);
  }

  /** Counts from 0 and goes round at both ends. */
  setCostume(index: number): void {
    const count = this.sprite.costumes_.length;
    if (count === 0) return;
    const whole = Number.isFinite(index) ? Math.round(index) : 0;
    this.currentCostume = goRound(whole, count);
    const costume = this.getCurrentCostume()!;
    if (this.drawableID !== null) {
      this.runtime.renderer?.updateDrawable(this.drawableID, { skinId: costume.skinId ?? null });
    }
    this.visualChange(this.visible);
  }

  setEffect(effect: string, value: number): void {
    if (!Object.hasOwn(this.effects, effect)) return;
    const name = effect as GraphicEffect;
    if (name === "ghost") value = clamp(value, 0, 100);
    if (name === "brightness") value = clamp(value, -100, 100);
    this.effects[name] = value;
    if (this.drawableID !== null) {
      this.runtime.renderer?.updateDrawable(this.drawableID, { effects: { [name]: value } });
    }
    this.visualChange(this.visible);
  }

  clearEffects(): void {
    this.effects = noEffects();
    if (this.drawableID !== null) {
      this.runtime.renderer?.updateDrawable(this.drawableID, { effects: { ...this.effects } });
    }
    this.visualChange(this.visible);
  }

  /** What the renderer needs for the rotation style: direction and scale in percent. */
  private directionAndScale(): { direction: number; scale: [number, number] } {
    const flipped = this.rotationStyle === "left-right" && this.direction < 0;
    return {
      direction: this.rotationStyle === "all around" ? this.direction : 90,
      scale: [flipped ? -this.size : this.size, this.size],
    };
  }

  private updateDirectionAndScale(): void {
    if (this.drawableID !== null) this.runtime.renderer?.updateDrawable(this.drawableID, this.directionAndScale());
  }

  private visualChange(redraw: boolean): void {
    if (redraw) this.runtime.requestRedraw();
    this.runtime.emit("TARGET_VISUAL_CHANGE", this);
    this.runtime.requestTargetsUpdate(this);
  }

  /** Makes the drawable, where there is a renderer and none yet. */
  initDrawable(): void {
    const { renderer } = this.runtime;
    if (!renderer || this.drawableID !== null) return;
    this.drawableID = renderer.createDrawable(this.isStage ? "background" : "sprite");
    // The coordinate grid shares the layer and stays in front of every backdrop.
    if (this.isStage) renderer.setLayerPlace(this.drawableID, 0);
    this.updateAllDrawableProperties();
  }

  /** Brings the renderer to this target's state. */
  updateAllDrawableProperties(): void {
    const { renderer } = this.runtime;
    if (renderer && this.drawableID !== null) {
      renderer.updateDrawable(this.drawableID, {
        skinId: this.getCurrentCostume()?.skinId ?? null,
        position: [this.x, this.y],
        ...this.directionAndScale(),
        visible: this.visible,
        effects: { ...this.effects },
      });
    }
    this.visualChange(true);
  }

  // ---- layers ----

  /** 0 for the stage; larger is further in front. */
  getLayerOrder(): number {
    return this.isStage ? 0 : this.runtime.drawOrder.indexOf(this) + 1;
  }

  get layerOrder(): number {
    return this.getLayerOrder();
  }

  goToFront(): void {
    this.moveToPlace(Number.POSITIVE_INFINITY);
  }

  goToBack(): void {
    this.moveToPlace(0);
  }

  /** Negative steps lead to the back. */
  goForwardLayers(steps: number): void {
    this.moveToPlace(this.runtime.drawOrder.indexOf(this) + steps);
  }

  goBehind(other: Target): void {
    const order = this.runtime.drawOrder;
    const place = order.indexOf(other);
    if (place >= 0) this.moveToPlace(order.indexOf(this) < place ? place - 1 : place);
  }

  private moveToPlace(place: number): void {
    const order = this.runtime.drawOrder;
    const old = order.indexOf(this);
    if (this.isStage || old < 0) return;
    const next = clamp(Math.trunc(place), 0, order.length - 1);
    if (next === old) return;
    order.splice(old, 1);
    order.splice(next, 0, this);
    if (this.drawableID !== null) this.runtime.renderer?.setLayerPlace(this.drawableID, next);
    this.visualChange(this.visible);
  }

  // ---- life ----

  /** Takes over what is no part of the sprite. */
  copyStateFrom(original: Target): void {
    const { x, y, size, direction, rotationStyle, visible, draggable, currentCostume, volume } = original;
    Object.assign(this, { x, y, size, direction, rotationStyle, visible, draggable, currentCostume, volume });
    this.effects = { ...original.effects };
    this.soundEffects = { ...original.soundEffects };
    this.applySoundSettings();
  }

  /** A clone, or nothing for the stage and at the clone limit. `Runtime.addTarget` lets it join. */
  makeClone(): Target | undefined {
    if (this.isStage || !this.runtime.clonesAvailable(this)) return undefined;
    this.runtime.changeCloneCounter(1);
    const clone = this.sprite.createClone();
    clone.copyStateFrom(this);
    clone.copyVariablesFrom(this);
    clone.edgeValues = new Map(this.edgeValues);
    this.runtime.fireTargetWasCreated(clone, this);
    return clone;
  }

  /** A sprite of its own with copies of everything; not yet part of the runtime. */
  async duplicate(): Promise<Target> {
    return this.runtime.duplicateTarget(this);
  }

  applySoundSettings(): void {
    if (this.soundChannel) Object.assign(this.soundChannel, { volume: this.volume, ...this.soundEffects });
  }

  setVolume(volume: number): void {
    this.volume = clamp(volume, 0, 100);
    this.applySoundSettings();
    this.runtime.requestTargetsUpdate(this);
  }

  /** Sounds, bubble and effects end; called when everything stops. */
  onStopAll(): void {
    if (this.soundChannel) this.sprite.soundBank?.stopAll(this.soundChannel);
    this.clearEffects();
    this.soundEffects = { pitch: 0, pan: 0 };
    this.applySoundSettings();
  }

  /** Frees drawable and sounds and leaves the sprite; the runtime forgets it before. */
  dispose(): void {
    if (!this.isOriginal) this.runtime.changeCloneCounter(-1);
    if (this.soundChannel) {
      this.sprite.soundBank?.stopAll(this.soundChannel);
      this.soundChannel.dispose();
      this.soundChannel = null;
    }
    if (this.drawableID !== null) {
      this.runtime.renderer?.removeDrawable(this.drawableID);
      this.drawableID = null;
      if (this.visible) this.runtime.requestRedraw();
    }
    this.sprite.removeClone(this);
  }

  /** What the editor shows of it. */
  toListEntry(): TargetEntry {
    const costumes = this.getCostumes();
    return {
      id: this.id,
      name: this.getName(),
      isStage: this.isStage,
      order: this.getLayerOrder(),
      x: this.x,
      y: this.y,
      size: this.size,
      direction: this.direction,
      visible: this.visible,
      draggable: this.draggable,
      rotationStyle: this.rotationStyle,
      currentCostume: this.currentCostume,
      costume: this.getCurrentCostume(),
      costumeCount: costumes.length,
      costumes,
      sounds: this.getSounds(),
    };
  }

  /** The live record: costumes and sounds keep their `asset`. */
  toJSON(): Record<string, unknown> {
    const { blocks, variables, comments, volume, tempo, videoState, videoTransparency } = this;
    const own = { blocks: blocks._blocks, variables, comments, volume, tempo, videoState, videoTransparency };
    return { ...this.toListEntry(), ...own };
  }
}
