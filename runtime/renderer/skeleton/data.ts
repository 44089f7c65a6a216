import type { AtlasPage } from "./atlas.ts";
import type { Timeline } from "./timelines.ts";

export type Rgba = [red: number, green: number, blue: number, alpha: number];

/** What a bone takes over from its parent, beside the place. */
export const INHERITANCES = [
  "normal",
  "onlyTranslation",
  "noRotationOrReflection",
  "noScale",
  "noScaleOrReflection",
] as const;
export type Inheritance = (typeof INHERITANCES)[number];

/** The values of a bone that animations change. Angles in degrees, counter-clockwise. */
export interface BonePose {
  rotation: number;
  x: number;
  y: number;
  scaleX: number;
  scaleY: number;
  shearX: number;
  shearY: number;
}

export interface BoneData extends BonePose {
  index: number;
  name: string;
  parent: BoneData | null;
  length: number;
  inherit: Inheritance;
}

export const BLEND_MODES = ["normal", "additive", "multiply", "screen"] as const;
export type BlendMode = (typeof BLEND_MODES)[number];

export interface SlotData {
  index: number;
  name: string;
  bone: BoneData;
  attachment: string | null;
  color: Rgba;
  /** What black becomes, where the slot tints light and dark parts apart. */
  dark: Rgba | null;
  blend: BlendMode;
}

/** Corners that hang on one bone, or each on several. */
export interface Corners {
  /** For each corner, the number of its bones and then their indices; null = all hang on the slot's bone. */
  bones: Uint16Array | null;
  /** x and y for each corner; with `bones`, x, y and weight for each of them. */
  places: Float32Array;
  count: number;
}

/** A picture on a net of triangles. */
export interface MeshAttachment {
  type: "mesh";
  name: string;
  corners: Corners;
  page: AtlasPage;
  /** For each corner, its point on the page. */
  points: Float32Array;
  triangles: Uint16Array;
  color: Rgba;
  /** Deformed as that one is. */
  deformedAs: MeshAttachment | null;
}

/** Cuts off what lies outside of it, from its slot to the one named `end`. */
export interface ClippingAttachment {
  type: "clipping";
  name: string;
  corners: Corners;
  end: SlotData | null;
}

/** A line of curves along which bones can lie. */
export interface PathAttachment {
  type: "path";
  name: string;
  /** Knots, each between its two handles. */
  corners: Corners;
  isClosed: boolean;
}

export type Attachment = MeshAttachment | ClippingAttachment | PathAttachment;

export interface SkinData {
  name: string;
  /** By slot, then by name. */
  attachments: Map<SlotData, Map<string, Attachment>>;
}

export interface IkPose {
  mix: number;
  bendPositive: boolean;
  stretch: boolean;
  compress: boolean;
}

/** One or two bones that reach for a third. */
export interface IkData extends IkPose {
  name: string;
  order: number;
  bones: BoneData[];
  target: BoneData;
}

/** What a bone takes on of another one: shares, or what is added. */
export type TransformMix = Omit<BonePose, "shearX">;

export interface TransformData {
  name: string;
  order: number;
  bones: BoneData[];
  target: BoneData;
  mix: TransformMix;
  offset: TransformMix;
  /** Goes by the bones' values, not by where they are. */
  isLocal: boolean;
  /** Adds to what the bones have, instead of taking its place. */
  isRelative: boolean;
}

export interface PathPose {
  position: number;
  spacing: number;
  mixRotate: number;
  mixX: number;
  mixY: number;
}

export const POSITION_MODES = ["percent", "fixed"] as const;
export const SPACING_MODES = ["length", "fixed", "percent", "proportional"] as const;
export const ROTATE_MODES = ["tangent", "chain", "chainScale"] as const;

export interface PathData {
  name: string;
  order: number;
  bones: BoneData[];
  target: SlotData;
  positionMode: (typeof POSITION_MODES)[number];
  spacingMode: (typeof SPACING_MODES)[number];
  rotateMode: (typeof ROTATE_MODES)[number];
  /** Added to the path's direction. */
  rotation: number;
  pose: PathPose;
}

export interface EventData {
  name: string;
  int: number;
  float: number;
  string: string;
}

export interface FiredEvent extends EventData {
  data: EventData;
  /** In seconds from the start of the animation. */
  time: number;
}

export interface Animation {
  name: string;
  /** In seconds. */
  duration: number;
  timelines: Timeline[];
  /** What its timelines change. */
  changes: Set<string>;
  events: FiredEvent[];
}

/** Things in their order that are found by name; of several with one name, the first. */
class NamedList<T extends { name: string }> extends Array<T> {
  readonly #byName = new Map<string, T>();

  override push(...things: T[]): number {
    for (const thing of things) if (!this.#byName.has(thing.name)) this.#byName.set(thing.name, thing);
    return super.push(...things);
  }

  named(name: string): T | null {
    return this.#byName.get(name) ?? null;
  }

  /** What is made of it are plain lists. */
  static override get [Symbol.species](): ArrayConstructor {
    return Array;
  }
}

/** Everything that a skeleton file says. */
export class SkeletonData {
  readonly bones = new NamedList<BoneData>();
  readonly slots = new NamedList<SlotData>();
  readonly skins = new NamedList<SkinData>();
  readonly ik: IkData[] = [];
  readonly transforms: TransformData[] = [];
  readonly paths: PathData[] = [];
  readonly events = new NamedList<EventData>();
  readonly animations = new NamedList<Animation>();

  get defaultSkin(): SkinData | null {
    return this.findSkin("default");
  }

  findBone(name: string): BoneData | null {
    return this.bones.named(name);
  }

  findSlot(name: string): SlotData | null {
    return this.slots.named(name);
  }

  findSkin(name: string): SkinData | null {
    return this.skins.named(name);
  }

  findEvent(name: string): EventData | null {
    return this.events.named(name);
  }

  findAnimation(name: string): Animation | null {
    return this.animations.named(name);
  }
}
