/*
 * Brings bones, slots and constraints of a skeleton to where an animation has them at a given
 * time. Each `apply` asks its `Keys` for the key that holds at that time, and an index below 0
 * leaves the skeleton as it is. Numbers go a share of the way from their present value, so
 * timelines applied one after another blend, and their order matters. What cannot be halved
 * switches once the share reaches one half. `reset` needs no keys; it goes back to the setup.
 */
import type { Attachment, BonePose, IkPose, PathPose, SkinData, TransformMix } from "./data.ts";
import type { Keys } from "./keys.ts";
import type { Skeleton } from "./skeleton.ts";

/** Changes one thing of a skeleton over time. */
export interface Timeline {
  /** What it changes; two that change the same have the same. */
  readonly changes: string;
  readonly end: number;
  /** Brings the skeleton from how it is towards how it is at that time, by a share of the way. */
  apply(skeleton: Skeleton, time: number, share: number): void;
  /** Back to the setup pose. */
  reset(skeleton: Skeleton): void;
}

/** Of a full turn, the shorter way. */
export const shortestTurn = (degrees: number): number => degrees - 360 * Math.round(degrees / 360);

/** Values of a bone, relative to those of the setup pose. */
export class BoneTimeline implements Timeline {
  readonly changes: string;

  constructor(
    private readonly bone: number,
    private readonly parts: readonly (keyof BonePose)[],
    private readonly keys: Keys,
  ) {
    // The parts are joined by commas, as in `bone 3 x,y`. The same parts in another order would
    // give another string and so count as another change.
    this.changes = `bone ${bone} ${parts}`;
  }

  get end(): number {
    return this.keys.end;
  }

  /**
   * Key values build on the setup pose: scales multiply it, the rest is added. A setup rotation of
   * 30 with a key value of 20 has the goal 50, and a setup scaleX of 2 with a value of 1.5 has the
   * goal 3.
   */
  apply(skeleton: Skeleton, time: number, share: number): void {
    const index = this.keys.indexAt(time);
    if (index < 0) return;
    const bone = skeleton.bones[this.bone]!;
    for (let i = 0; i < this.parts.length; i++) {
      const part = this.parts[i]!;
      const value = this.keys.valueAt(index, time, i);
      const isScale = part === "scaleX" || part === "scaleY";
      const goal = isScale ? bone.data[part] * value : bone.data[part] + value;
      const way = goal - bone[part];
      // A full share writes the goal itself, so 270 degrees stay 270 and no rounding is left over.
      // A smaller share turns the shorter way: 350 degrees ahead are 10 back, and half a share
      // turns by -5.
      if (share === 1) bone[part] = goal;
      else bone[part] += (part === "rotation" ? shortestTurn(way) : way) * share;
    }
  }

  reset(skeleton: Skeleton): void {
    const bone = skeleton.bones[this.bone]!;
    for (const part of this.parts) bone[part] = bone.data[part];
  }
}

/**
 * Unlike the values of a bone, those of a colour stand for themselves and do not build on the
 * setup colour.
 */
export class ColorTimeline implements Timeline {
  readonly changes: string;

  constructor(
    private readonly slot: number,
    /** Which of red, green, blue and alpha. */
    private readonly parts: readonly number[],
    private readonly keys: Keys,
  ) {
    this.changes = `color ${slot} ${parts}`;
  }

  get end(): number {
    return this.keys.end;
  }

  apply(skeleton: Skeleton, time: number, share: number): void {
    const index = this.keys.indexAt(time);
    if (index < 0) return;
    const { color } = skeleton.slots[this.slot]!;
    this.parts.forEach((part, i) => {
      // From 1 towards a key value of 0, a share of 0.25 leads to 0.75.
      color[part]! += (this.keys.valueAt(index, time, i) - color[part]!) * share;
    });
  }

  reset(skeleton: Skeleton): void {
    const { color, data } = skeleton.slots[this.slot]!;
    // Only its own parts go back, so a timeline for alpha leaves red, green and blue of the slot
    // alone.
    for (const part of this.parts) color[part] = data.color[part]!;
  }
}

/** Things that cannot be half changed do so in the middle of the way. */
const hasChanged = (share: number) => share >= 0.5;

/**
 * Names what a slot shows, one entry for each key. The keys only tell which entry holds; no value
 * is read from them.
 */
export class AttachmentTimeline implements Timeline {
  readonly changes: string;

  constructor(
    private readonly slot: number,
    private readonly names: readonly (string | null)[],
    private readonly keys: Keys,
  ) {
    this.changes = `attachment ${slot}`;
  }

  get end(): number {
    return this.keys.end;
  }

  apply(skeleton: Skeleton, time: number, share: number): void {
    const index = this.keys.indexAt(time);
    if (index >= 0 && hasChanged(share)) skeleton.showAttachment(skeleton.slots[this.slot]!, this.names[index]!);
  }

  reset(skeleton: Skeleton): void {
    const slot = skeleton.slots[this.slot]!;
    skeleton.showAttachment(slot, slot.data.attachment);
  }
}

export class OrderTimeline implements Timeline {
  /**
   * A skeleton has one draw order, so all timelines of this kind change the same thing.
   */
  readonly changes = "order";

  constructor(
    /** Indices of the slots, back to front. */
    private readonly orders: readonly (readonly number[])[],
    private readonly keys: Keys,
  ) {}

  get end(): number {
    return this.keys.end;
  }

  apply(skeleton: Skeleton, time: number, share: number): void {
    const index = this.keys.indexAt(time);
    // The indices refer to `skeleton.slots`, which keeps its own order whatever is drawn first.
    if (index >= 0 && hasChanged(share)) skeleton.drawOrder = this.orders[index]!.map((slot) => skeleton.slots[slot]!);
  }

  reset(skeleton: Skeleton): void {
    // A copy, so that the draw order and the list of slots are never one and the same array.
    skeleton.drawOrder = [...skeleton.slots];
  }
}

/** Moves the corners of an attachment, while its slot shows it. */
export class DeformTimeline implements Timeline {
  readonly changes: string;

  constructor(
    private readonly slot: number,
    private readonly attachment: Attachment,
    skin: SkinData,
    /** For each key what is added to the corners. */
    private readonly offsets: readonly Float32Array[],
    /** From each key to the next, 0 to 1. */
    private readonly ways: readonly Keys[],
    private readonly keys: Keys,
  ) {
    // Skin and attachment belong to the name, because one slot can show several attachments in
    // turn, each with offsets of its own.
    this.changes = `deform ${slot} ${skin.name} ${attachment.name}`;
  }

  get end(): number {
    return this.keys.end;
  }

  apply(skeleton: Skeleton, time: number, share: number): void {
    const slot = skeleton.slots[this.slot]!;
    const shown = slot.attachment;
    // Offsets fit only the corners they were made for. Besides the attachment itself, a mesh that
    // names it in `deformedAs` takes them too; with anything else in the slot nothing happens.
    if (!shown || (shown !== this.attachment && (shown.type !== "mesh" || shown.deformedAs !== this.attachment)))
      return;
    const index = this.keys.indexAt(time);
    if (index < 0) return;
    const from = this.offsets[index]!;
    const to = this.offsets[index + 1] ?? from;
    // The last key has no successor, so `to` is `from` and the offsets stay as they are, without
    // asking for a way onwards.
    const progress = to === from ? 0 : this.ways[index]!.valueAt(0, time, 0);
    // A new array is all zeros, which means undeformed corners, so a first share of 0.5 goes half
    // way out from the plain shape.
    slot.deform ??= new Float32Array(from.length);
    for (let i = 0; i < from.length; i++) {
      const goal = from[i]! + (to[i]! - from[i]!) * progress;
      // With offsets of 2 and 6 and a progress of 0.25 the goal is 3. A corner that is at 1 then
      // gets to 2 by a share of 0.5.
      slot.deform[i]! += (goal - slot.deform[i]!) * share;
    }
  }

  reset(skeleton: Skeleton): void {
    // With null there are no offsets, and the next `apply` starts from zeros again.
    skeleton.slots[this.slot]!.deform = null;
  }
}

/**
 * Only the mix goes evenly; the other values of the pose jump to those of the key at half the way.
 */
export class IkTimeline implements Timeline {
  readonly changes: string;

  constructor(
    private readonly constraint: number,
    private readonly poses: readonly IkPose[],
    /** The mix. */
    private readonly keys: Keys,
  ) {
    this.changes = `ik ${constraint}`;
  }

  get end(): number {
    return this.keys.end;
  }

  apply(skeleton: Skeleton, time: number, share: number): void {
    const index = this.keys.indexAt(time);
    if (index < 0) return;
    const { pose } = skeleton.ik[this.constraint]!;
    // Worked out before the key's pose is copied over, because that copy may bring a mix of its
    // own and would replace the value from which the share is counted.
    const mix = pose.mix + (this.keys.valueAt(index, time, 0) - pose.mix) * share;
    if (hasChanged(share)) Object.assign(pose, this.poses[index]);
    pose.mix = mix;
  }

  reset(skeleton: Skeleton): void {
    skeleton.ik[this.constraint]!.reset();
  }
}

/** Values of a constraint that go evenly from key to key. */
abstract class ConstraintTimeline<Pose extends Record<keyof Pose, number>> implements Timeline {
  abstract readonly changes: string;

  constructor(
    protected readonly constraint: number,
    protected readonly parts: readonly (keyof Pose)[],
    private readonly keys: Keys,
  ) {}

  /**
   * Gives the living constraint, not a copy: `apply` writes into its pose. Subclasses only say in
   * which list it stands.
   */
  protected abstract find(skeleton: Skeleton): { pose: Pose; reset(): void };

  get end(): number {
    return this.keys.end;
  }

  apply(skeleton: Skeleton, time: number, share: number): void {
    const index = this.keys.indexAt(time);
    if (index < 0) return;
    const pose: Record<keyof Pose, number> = this.find(skeleton).pose;
    this.parts.forEach((part, i) => {
      // The values are goals in themselves, as with colours.
      pose[part] += (this.keys.valueAt(index, time, i) - pose[part]) * share;
    });
  }

  reset(skeleton: Skeleton): void {
    // Resets the whole constraint, also parts that this timeline does not change.
    this.find(skeleton).reset();
  }
}

export class TransformTimeline extends ConstraintTimeline<TransformMix> {
  /**
   * The parts are left out here, so all timelines of one transform constraint count as changing
   * the same. The base constructor has already set `constraint` when this is built.
   */
  readonly changes = `transform ${this.constraint}`;

  protected override find(skeleton: Skeleton) {
    return skeleton.transforms[this.constraint]!;
  }
}

export class PathTimeline extends ConstraintTimeline<PathPose> {
  /**
   * Here the parts are named, so timelines for different parts of one path constraint are told
   * apart.
   */
  readonly changes = `path ${this.constraint} ${this.parts}`;

  protected override find(skeleton: Skeleton) {
    return skeleton.paths[this.constraint]!;
  }
}
