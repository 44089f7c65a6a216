/*
 * Loads a skeleton, fits it into a box at the middle of the stage and plays animations on it. Its
 * one skeleton serves each drawable that shows the skin: before drawing or measuring, the
 * drawable's scale, position and direction are brought onto it, so its pose is that of the
 * drawable followed last. Stage and skeletons' world differ by half the stage's size, which the
 * position fields take in. Starting an animation puts the skin on the manager's running list, and
 * `advance` then moves the time on, once a frame.
 */
import { type Box, flippedViewOf } from "../box.ts";
import type { Drawable } from "../drawable.ts";
import { Surface } from "../gl/surface.ts";
import type { Pixels } from "../pixels.ts";
import type { Renderer } from "../renderer.ts";
import type {
  Animation,
  AnimationState,
  Bone,
  EventData,
  FiredEvent,
  Rectangle,
  Skeleton,
  SkinData,
  Slot,
  TrackEntry,
} from "../skeleton/index.ts";
import { Skin, type SkinEvents } from "./skin.ts";
import type { SpineManager } from "./spine-manager.ts";

const EVENT = {
  START: "SpineEvents.start",
  INTERRUPTED: "SpineEvents.interrupted",
  END: "SpineEvents.end",
  DISPOSE: "SpineEvents.dispose",
  COMPLETE: "SpineEvents.complete",
  EVENT: "SpineEvents.event",
} as const;

/**
 * What listeners to the names in `EVENT` receive. The key `event` is left out, not set to
 * undefined, when the state passes none.
 */
export interface SkeletonEvent {
  entry: TrackEntry;
  skin: SpineSkin;
  /** Of `EVENT`: what the animation has fired. */
  event?: FiredEvent;
}

type EventName = keyof SkinEvents & string;
type EventListener = (...values: any[]) => void;

/** Touching looks at two pixels a unit, in large skeletons at fewer. */
const TOUCHED_PIXELS = 1 << 15;

/** Shows a skeleton that moves. */
export class SpineSkin extends Skin {
  readonly EVENT = EVENT;
  /**
   * This and `animationState` are null until the first `setSkeleton` has come through; from then
   * on they are replaced together.
   */
  skeleton: Skeleton | null = null;
  animationState: AnimationState | null = null;
  root: Bone | null = null;

  /** A new skeleton is fitted into this. */
  skeletonBaseSize: [number, number] = [200, 200];
  /** What fits it, puts its middle on that of the stage, and the root's own turn. */
  skeletonScale: [number, number] = [1, 1];
  /**
   * Where the skeleton's origin lies without the sprite's own place. It changes with the sprite's
   * height and the stage's size, not only in `resetSize`.
   */
  skeletonPosition: [number, number] = [0, 0];
  skeletonRotation = 0;
  /** Of the stage on whose middle it was put. */
  #stageSize: readonly [number, number] = [0, 0];
  /** The sprite's size in per cent, place and turn, as applied last. */
  zorbelScale: [number, number] = [100, 100];
  zorbelPosition: [number, number] = [0, 0];
  zorbelRotation = 0;

  /**
   * Factor on the time that passes in `advance`: at 2 a frame of 16 ms counts as 32.
   */
  animationSpeed = 1;
  readonly eventListeners = new Set<string>();
  /**
   * Size with the sprite's scale in it. `updateScaleAndSize` takes the difference from the height
   * kept here, so nothing else may change it without setting the position anew.
   */
  #size: [number, number] = [200, 200];
  /** Which call of `setSkeleton` has given the skeleton; one that takes long must not undo a later one. */
  #calls = 0;
  /**
   * Number of the call whose skeleton shows. `dispose` sets it to infinity, which no call can
   * reach.
   */
  #shownCall = 0;
  /** The frame up to which the animation has come. */
  #frame = 0;
  /** Pictures for drawables with effects. */
  #pictures = new Map<Drawable, Surface>();

  constructor(
    id: number,
    readonly spine: SpineManager,
    renderer: Renderer,
  ) {
    super(id, renderer);
    this._texture = this.createTexture();
  }

  override get size(): [number, number] {
    return this.#size;
  }

  override getTexture(scale: number): WebGLTexture | null {
    return this._texture ?? super.getTexture(scale);
  }

  /** Takes one listener for each event. */
  override addListener(event: EventName, listener: EventListener): this {
    // A second listener for the same event is dropped silently, even if it is another function,
    // until `removeListener` has freed the name.
    if (this.eventListeners.has(event)) return this;
    this.eventListeners.add(event);
    return super.addListener(event, listener);
  }

  override removeListener(event: EventName, listener: EventListener): this {
    this.eventListeners.delete(event);
    return super.removeListener(event, listener);
  }

  // The skeleton

  /** Rejects, and keeps what it has, when the files give no skeleton. */
  async setSkeleton(
    atlasPath: string,
    jsonPath: string,
    skeletonName?: string,
    animationName?: string,
    loop?: boolean,
  ): Promise<void> {
    // Numbered before the wait, so the order of calls counts and not that of loading. If call 2 is
    // there first, `#shownCall` is 2 and call 1 then returns without changing anything; if call 1
    // is first, it shows until call 2 replaces it.
    const call = ++this.#calls;
    const created = await this.spine.createSkeleton(atlasPath, jsonPath, skeletonName);
    if (!created) throw new Error("The skeleton could not be loaded.");
    if (call < this.#shownCall) return;
    this.#shownCall = call;
    const { skeleton } = created;
    // The old state must fall silent before it is replaced, or what it still had to tell would
    // reach listeners as if it came from the new skeleton.
    this.animationState?.clearListeners();
    this.animationState?.clearListenerNotifications();
    this.spine.removeRunningSkeleton(this);
    this.skeleton = skeleton;
    const { state } = this.spine.createAnimationState(skeleton);
    this.animationState = state;
    const tell = (name: (typeof EVENT)[keyof typeof EVENT]) => (entry: TrackEntry, event?: FiredEvent) => {
      this.emit(name, event ? { entry, skin: this, event } : { entry, skin: this });
    };
    state.addListener({
      start: tell(EVENT.START),
      interrupt: tell(EVENT.INTERRUPTED),
      end: tell(EVENT.END),
      dispose: tell(EVENT.DISPOSE),
      complete: tell(EVENT.COMPLETE),
      event: tell(EVENT.EVENT),
    });
    // Looks the name up through `this.skeleton` and `this.animationState`, so both must be set by
    // now. With an unknown name the skeleton is shown all the same, at rest.
    if (animationName) this.setAnimation(0, animationName, loop);
    this.root = skeleton.getRootBone();
    // To be read before `resetSize`, which ends by writing this turn plus the sprite's into the
    // same field of the root's data.
    this.skeletonRotation = this.root?.data.rotation ?? 0;
    state.apply(skeleton);
    // Overwrites the pose that `apply` has just given, so `resetSize` measures the figure at rest
    // and the fit doesn't depend on an animation's first frame.
    skeleton.setToSetupPose();
    skeleton.updateCache();
    this.resetSize();
    this.emit("WasAltered");
  }

  setSkin(name: string): void {
    // Needs a skeleton: before `setSkeleton` has come through, this throws.
    this.skeleton!.setSkinByName(name);
    this.emit("WasAltered");
  }

  setToSetupPose(): void {
    if (!this.skeleton) return;
    this.skeleton.setToSetupPose();
    this.emit("WasAltered");
  }

  // Animations

  setAnimation(track: number, name: string, loop = false, skipIfPlaying = false): TrackEntry | undefined {
    const { animationState } = this;
    const current = animationState?.getCurrent(track);
    if (skipIfPlaying && current?.animation?.name === name && !current.isComplete()) return undefined;
    // Undefined tells the caller that nothing was started: the same animation is still playing,
    // there is no skeleton yet, or it has no animation of that name.
    if (!animationState || !this.findAnimation(name)) return undefined;
    this.#run();
    return animationState.setAnimation(track, name, loop);
  }

  /** From now on each frame shows another picture. */
  #run(): void {
    if (!this.animationState) return;
    // Both are needed: the manager learns that this skin is running, and the renderer that the
    // picture it shows is out of date.
    this.spine.addRunningSkeleton(this);
    this._renderer.skinWasAltered(this);
  }

  /**
   * Uses track 0 and can be chained; whether anything was started can't be told from the result.
   */
  play(name: string, loop?: boolean, skipIfPlaying?: boolean): this {
    this.setAnimation(0, name, loop, skipIfPlaying);
    return this;
  }

  addAnimation(track: number, name: string, loop = false, delay = 0): TrackEntry | undefined {
    this.#run();
    return this.animationState?.addAnimation(track, name, loop, delay);
  }

  setEmptyAnimation(track: number, mixDuration: number): TrackEntry | undefined {
    // An empty animation counts as running too, because mixing out the old pose over `mixDuration`
    // takes further frames.
    this.#run();
    return this.animationState?.setEmptyAnimation(track, mixDuration);
  }

  clearTracks(): void {
    if (!this.animationState) return;
    this.animationState.clearTracks();
    this.spine.removeRunningSkeleton(this);
  }

  clearTrack(track: number): TrackEntry | undefined {
    this.animationState?.clearTrack(track);
    // Cleared tracks stay in the list as null. With entries on tracks 0 and 2, clearing 0 returns
    // that of track 2 and the skin keeps running; clearing 2 as well returns undefined and takes
    // it off the list.
    const playing = this.animationState?.tracks.find((entry) => entry !== null) ?? undefined;
    if (!playing) this.spine.removeRunningSkeleton(this);
    return playing;
  }

  getCurrentAnimation(track = 0): Animation | undefined {
    return this.animationState?.getCurrent(track)?.animation ?? undefined;
  }

  getCurrentAnimationName(track = 0): string | undefined {
    return this.getCurrentAnimation(track)?.name;
  }

  // Questions

  findAnimation(name: string): Animation | undefined {
    return this.skeleton?.data.findAnimation(name) ?? undefined;
  }

  getAnimationList(): string[] {
    return this.skeleton?.data.animations.map(({ name }) => name) ?? [];
  }

  getBoneList(): string[] {
    return this.skeleton?.data.bones.map(({ name }) => name) ?? [];
  }

  getSkinList(): string[] {
    return this.skeleton?.data.skins.map(({ name }) => name) ?? [];
  }

  getSlotList(): string[] {
    // Reads the slots of the skeleton itself and throws without one, where the lists above give an
    // empty array.
    return this.skeleton!.slots.map(({ data }) => data.name);
  }

  getAnimationAttribute(name: string, attribute: string): unknown {
    const animation = name && this.findAnimation(name);
    if (!animation) return "";
    // The speed belongs to the skin, so it is the same for each animation. Other attributes are
    // read from the animation by name; an empty or unknown animation name has given "" above.
    return attribute === "speed" ? this.animationSpeed : animation[attribute as keyof Animation];
  }

  getBoneAttribute(name: string, attribute: string): unknown {
    const bone = name && this.findBone(name);
    if (!bone) return "";
    // `worldX` contains `skeleton.x`, which is `skeletonPosition` plus the sprite's place. With
    // 240 and 30 there and a bone 12 to the right of the origin, 282 - 240 leaves 42, counted from
    // the middle of the stage.
    if (attribute === "worldX") return bone.worldX - this.skeletonPosition[0];
    // Goes down by another half of the present extent, so the answer depends on the pose of the
    // moment as well as on the bone.
    if (attribute === "worldY") return bone.worldY - this.skeletonPosition[1] - this.getAABB()!.height / 2;
    return bone[attribute as keyof Bone];
  }

  findBone(name: string): Bone | null {
    return this.skeleton!.findBone(name);
  }

  findBoneIndex(name: string): number {
    return this.skeleton!.findBoneIndex(name);
  }

  findSlot(name: string): Slot | null {
    return this.skeleton!.findSlot(name);
  }

  findSlotIndex(name: string): number {
    return this.skeleton!.findSlotIndex(name);
  }

  findSkin(name: string): SkinData | null {
    return this.skeleton!.data.findSkin(name);
  }

  findEvent(name: string): EventData | null {
    return this.skeleton!.data.findEvent(name);
  }

  getRootBone(): Bone | undefined {
    return this.skeleton?.getRootBone() ?? undefined;
  }

  getAABB(): Rectangle | undefined {
    return this.skeleton?.getBoundsRect();
  }

  // Size, place and direction

  /** Fits the skeleton into its box, in the middle of the stage. */
  resetSize(): void {
    const { skeleton, spine } = this;
    if (!skeleton) return;
    // The extent must be measured unscaled and at the origin, with only the root's own turn;
    // otherwise the last fit and the sprite's direction would go into the new fit.
    Object.assign(skeleton, { x: 0, y: 0, scaleX: 1, scaleY: 1 });
    if (this.root) this.root.rotation = this.root.data.rotation = this.skeletonRotation;
    skeleton.updateWorldTransform();
    const { x, y, width, height } = skeleton.getBoundsRect();
    const [boxWidth, boxHeight] = this.skeletonBaseSize;
    // One without pictures has no extent, and keeps its own scale.
    const fit = Math.min(boxWidth / width, boxHeight / height);
    // The smaller ratio keeps the proportions and lets both sides fit: 400 by 500 in a box of 200
    // by 200 gives min(0.5, 0.4) = 0.4.
    const factor = Number.isFinite(fit) ? fit : 1;
    // The array itself is kept, since `#keepToMiddle` first compares by identity.
    const [stageWidth, stageHeight] = (this.#stageSize = spine.getNativeSize() ?? [0, 0]);
    // Puts the middle of the extent on that of the stage. With x = -100, width 400, factor 0.4 and
    // a stage 480 wide, the origin goes to -100 * 0.4 + 240 = 200, and the middle, 40 to the right
    // of it, to 240.
    this.skeletonPosition = [-(x + width / 2) * factor + stageWidth / 2, -(y + height / 2) * factor + stageHeight / 2];
    this.skeletonScale = [factor, factor];
    // The position above holds for 100 per cent. Starting from the unscaled size makes the next
    // call shift it for the sprite's whole scale again.
    this.#size = [...this.skeletonBaseSize];
    this.updateScaleAndSize();
    this.updateRotation();
    // Not superfluous after `updateScaleAndSize`, which places the skeleton only if the height has
    // changed.
    this.updatePosition();
    // Questions about bones may come before the next picture.
    skeleton.updateWorldTransform();
  }

  setScale([x, y]: readonly [number, number]): void {
    // Without a skeleton the value isn't remembered, so the same scale given again later still
    // takes effect.
    if (!this.skeleton || (x === this.zorbelScale[0] && y === this.zorbelScale[1])) return;
    this.zorbelScale = [x, y];
    this.updateScaleAndSize();
  }

  setPosition([x, y]: readonly [number, number]): void {
    if (!this.skeleton || (x === this.zorbelPosition[0] && y === this.zorbelPosition[1])) return;
    this.zorbelPosition = [x, y];
    this.updatePosition();
  }

  setDirection(degrees: number): void {
    if (!this.root || degrees === this.zorbelRotation) return;
    this.zorbelRotation = degrees;
    this.updateRotation();
  }

  updateScaleAndSize(): void {
    const { skeleton, skeletonBaseSize, skeletonScale, zorbelScale } = this;
    if (!skeleton) return;
    const [scaleX, scaleY] = [zorbelScale[0] / 100, zorbelScale[1] / 100];
    // A negative scale mirrors the skeleton, while the size below is made from absolute values and
    // stays positive.
    skeleton.scaleX = skeletonScale[0] * scaleX;
    skeleton.scaleY = skeletonScale[1] * scaleY;
    const height = skeletonBaseSize[1] * Math.abs(scaleY);
    // Figures stand on their origin: growing upwards, they go down by half of it.
    const down = (height - this.#size[1]) / 2;
    // Must come after `down`, which needs the former height. From 100 to 150 per cent of 200
    // units, `down` is (300 - 200) / 2 = 50; going back gives -50 and lifts the skeleton again, so
    // steps add up without drift and repeating a scale moves nothing.
    this.#size = [skeletonBaseSize[0] * Math.abs(scaleX), height];
    if (down === 0) return;
    this.skeletonPosition[1] -= down;
    this.updatePosition();
  }

  updatePosition(): void {
    if (!this.skeleton) return;
    // The sprite's place counts from the middle of the stage, and `skeletonPosition` already leads
    // there.
    this.skeleton.x = this.skeletonPosition[0] + this.zorbelPosition[0];
    this.skeleton.y = this.skeletonPosition[1] + this.zorbelPosition[1];
  }

  /** Animations that turn the root start from its setup pose, so the sprite's turn is part of that, too. */
  updateRotation(): void {
    if (this.root) this.root.rotation = this.root.data.rotation = this.skeletonRotation + this.zorbelRotation;
  }

  /** On a stage of another size, its middle is elsewhere in the skeletons' world. */
  #keepToMiddle(): void {
    const stageSize = this.spine.getNativeSize();
    // The same array means the same size. Another one with equal numbers does no harm, as it
    // shifts by 0; from 480 to 640 wide the shift is 80.
    if (!stageSize || stageSize === this.#stageSize) return;
    for (const side of [0, 1] as const) this.skeletonPosition[side] += (stageSize[side] - this.#stageSize[side]) / 2;
    this.#stageSize = stageSize;
    this.updatePosition();
  }

  #follow({ scale, position, direction }: Drawable): void {
    this.#keepToMiddle();
    this.setScale(scale);
    this.setPosition(position);
    // Direction 90 is the unturned figure: 90 becomes 0, 0 becomes 90 and 180 becomes -90.
    this.setDirection(90 - direction);
  }

  updateTransform(drawable: Drawable): void {
    this.#follow(drawable);
    drawable.getUniforms();
  }

  // Pictures

  override get isMoving(): boolean {
    return this.animationState?.isMoving ?? false;
  }

  /** Lets the time pass that has gone by, once a frame however many drawables show the skin. */
  override advance(): void {
    if (!this.skeleton || !this.animationState) return;
    const { frame, delta } = this.spine.time;
    // If three drawables show the skin, the first call of a frame passes `delta` and the other two
    // pass 0.
    const passed = frame === this.#frame ? 0 : delta;
    this.#frame = frame;
    // Asked before `update`, so that the frame in which the movement ends is still shown.
    const isMoving = passed > 0 && this.isMoving;
    this.animationState.update(passed * this.animationSpeed);
    this.animationState.apply(this.skeleton);
    if (isMoving) this._renderer.skinWasAltered(this);
  }

  override render(drawable: Drawable): void {
    if (!this.skeleton || !this.animationState) return;
    this._renderer.requestRenderSkeleton?.(this);
    // The order counts: the drawable's values and the time set the bones' own values,
    // `updateWorldTransform` carries them into the world, and only then can the skeleton be drawn.
    this.updateTransform(drawable);
    this.advance();
    this.skeleton.updateWorldTransform();
    this.spine.rendererSkeleton(this.skeleton);
  }

  /** Brings the skeleton to where the drawable is, and tells what it covers there in its own world. */
  #pose(drawable: Drawable): Rectangle {
    this.#follow(drawable);
    this.skeleton!.updateWorldTransform();
    return this.skeleton!.getBoundsRect();
  }

  /** What the skeleton covers on the stage as the drawable stands. */
  override cover(drawable: Drawable): Box {
    const [left, bottom] = drawable.position;
    // Without a skeleton it is a box of no extent at the drawable's place.
    if (!this.skeleton) return { left, right: left, top: bottom, bottom };
    const { x, y, width, height } = this.#pose(drawable);
    const [stageWidth, stageHeight] = this.spine.getNativeSize() ?? [0, 0];
    // The skeletons' world begins at a corner of the stage, the stage's coordinates at its middle:
    // on 480 units, 240 becomes 0.
    const [fromX, fromY] = [x - stageWidth / 2, y - stageHeight / 2];
    return { left: fromX, right: fromX + width, top: fromY + height, bottom: fromY };
  }

  override getPicture(drawable: Drawable, density: number): WebGLTexture | null {
    const { gl, maxTextureDimension } = this._renderer;
    const { skeleton } = this;
    // Frees this drawable's former picture and those of drawables that now wear another skin. A
    // texture returned earlier for the drawable is therefore gone after this call, even if it ends
    // in null.
    for (const [owner, surface] of this.#pictures)
      if (owner === drawable || owner.skin !== this) this.#free(owner, surface);
    // Also poses the skeleton for this drawable; the painting below relies on that.
    const box = this.cover(drawable);
    const [width, height] = [box.right - box.left, box.top - box.bottom];
    if (!gl || gl.isContextLost() || !skeleton || !(width > 0 && height > 0)) return null;
    // Keeps the longer side within what the graphics card takes: 3000 units at density 2 with a
    // limit of 4096 are painted at about 1.37.
    const scale = Math.min(density, maxTextureDimension / Math.max(width, height));
    const surface = new Surface(gl, Math.ceil(width * scale), Math.ceil(height * scale));
    surface.clear();
    surface.with(() => this.spine.paintInto(flippedViewOf(box), () => this.spine.rendererSkeleton(skeleton)));
    this.#pictures.set(drawable, surface);
    return surface.texture;
  }

  #free(owner: Drawable, surface: Surface): void {
    this.#pictures.delete(owner);
    this._renderer.deleteTexture(surface.texture);
    surface.dispose();
  }

  override getPixels(_scale: number, drawable: Drawable): Pixels | null {
    // Placing it forgets the pixels of another pose.
    drawable.place();
    if (drawable.drawn) return drawable.drawn;
    if (!this.skeleton) return null;
    const { x, y, width, height } = this.#pose(drawable);
    if (!(width > 0 && height > 0)) return null;
    // 50 by 50 units get the full density of 2. For 400 by 400 it is the root of 32768 / 160000,
    // about 0.45, which makes 182 by 182 pixels.
    const density = Math.min(2, Math.sqrt(TOUCHED_PIXELS / (width * height)));
    // The box is in the skeletons' world, as `#pose` gives it, not in stage coordinates as from
    // `cover`. The result stays with the drawable, so asking again in the same pose paints
    // nothing.
    drawable.drawn = this.spine.paintPixels(
      this.skeleton,
      { left: x, right: x + width, top: y + height, bottom: y },
      Math.ceil(width * density),
      Math.ceil(height * density),
    );
    return drawable.drawn;
  }

  override contextLost(): void {
    super.contextLost();
    // The textures went with the context, so the entries are dropped without freeing them one by
    // one.
    this.#pictures.clear();
  }

  override dispose(): void {
    // A load still under way then finds its number too low and can't bring a skeleton back.
    this.#shownCall = Number.POSITIVE_INFINITY;
    this.clearTracks();
    for (const [owner, surface] of this.#pictures) this.#free(owner, surface);
    super.dispose();
  }
}
