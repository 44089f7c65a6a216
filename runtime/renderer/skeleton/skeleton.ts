import { Bone } from "./bone.ts";
import type { Attachment, BoneData, Corners, Rgba, SkeletonData, SkinData, SlotData } from "./data.ts";
import { IkConstraint } from "./ik.ts";
import { PathConstraint } from "./path.ts";
import { TransformConstraint } from "./transform.ts";

/** Holds a picture at a bone. */
export class Slot {
  readonly color: Rgba;
  attachment: Attachment | null = null;
  /** The name asked for last, which another skin may fill. */
  wanted: string | null = null;
  /** What is added to the corners of its mesh. */
  deform: Float32Array | null = null;

  constructor(
    readonly data: SlotData,
    readonly bone: Bone,
  ) {
    this.color = [...data.color];
  }
}

type Constraint = IkConstraint | TransformConstraint | PathConstraint;

export interface Rectangle {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** Grows as needed; what is placed is used before the next is. */
let placed = new Float32Array(256);

/** One figure in its present pose. */
export class Skeleton {
  x = 0;
  y = 0;
  scaleX = 1;
  scaleY = 1;
  skin: SkinData | null = null;
  readonly bones: Bone[] = [];
  readonly slots: Slot[];
  /** Back to front. */
  drawOrder: Slot[];
  readonly ik: IkConstraint[];
  readonly transforms: TransformConstraint[];
  readonly paths: PathConstraint[];
  /** The constraints in their order, each with the bones to be placed after it. */
  #steps: { constraint: Constraint; moved: Bone[] }[] = [];

  constructor(readonly data: SkeletonData) {
    for (const bone of data.bones) this.bones.push(new Bone(bone, bone.parent && this.bones[bone.parent.index]!));
    this.slots = data.slots.map((slot) => new Slot(slot, this.bones[slot.bone.index]!));
    this.drawOrder = [...this.slots];
    const own = (bone: BoneData) => this.bones[bone.index]!;
    this.ik = data.ik.map((each) => new IkConstraint(each, each.bones.map(own), own(each.target)));
    this.transforms = data.transforms.map(
      (each) => new TransformConstraint(each, each.bones.map(own), own(each.target)),
    );
    this.paths = data.paths.map(
      (each) => new PathConstraint(each, each.bones.map(own), this.slots[each.target.index]!, this),
    );
    this.updateCache();
    this.setToSetupPose();
  }

  getRootBone(): Bone | null {
    return this.bones[0] ?? null;
  }

  findBone(name: string): Bone | null {
    return this.bones[this.findBoneIndex(name)] ?? null;
  }

  findBoneIndex(name: string): number {
    return this.data.findBone(name)?.index ?? -1;
  }

  findSlot(name: string): Slot | null {
    return this.slots[this.findSlotIndex(name)] ?? null;
  }

  findSlotIndex(name: string): number {
    return this.data.findSlot(name)?.index ?? -1;
  }

  setSkinByName(name: string): void {
    const skin = this.data.findSkin(name);
    if (!skin) throw new Error(`The skeleton has no skin "${name}".`);
    this.skin = skin;
    for (const slot of this.slots) this.showAttachment(slot, slot.wanted);
  }

  showAttachment(slot: Slot, name: string | null): void {
    slot.wanted = name;
    const find = (skin: SkinData | null) => (name && skin?.attachments.get(slot.data)?.get(name)) || null;
    const attachment = find(this.skin) ?? find(this.data.defaultSkin);
    if (attachment === slot.attachment) return;
    slot.attachment = attachment;
    slot.deform = null;
  }

  setToSetupPose(): void {
    for (const bone of this.bones) bone.setToSetupPose();
    for (const constraint of this.#constraints) constraint.reset();
    this.drawOrder = [...this.slots];
    for (const slot of this.slots) {
      slot.color.splice(0, 4, ...slot.data.color);
      slot.deform = null;
      this.showAttachment(slot, slot.data.attachment);
    }
  }

  get #constraints(): Constraint[] {
    return [...this.ik, ...this.transforms, ...this.paths];
  }

  /** Finds out what each constraint moves. */
  updateCache(): void {
    this.#steps = this.#constraints
      .toSorted((one, other) => one.data.order - other.data.order)
      .map((constraint) => {
        const moved = new Set<Bone>(constraint.bones);
        for (const bone of this.bones) if (bone.parent && moved.has(bone.parent)) moved.add(bone);
        if (constraint.placesBones) for (const bone of constraint.bones) moved.delete(bone);
        return { constraint, moved: this.bones.filter((bone) => moved.has(bone)) };
      });
  }

  /** Places all bones as they are turned now. */
  updateWorldTransform(): void {
    const { bones, x, y, scaleX, scaleY } = this;
    for (const bone of bones) {
      bone.resetPose();
      bone.place();
    }
    for (const { constraint, moved } of this.#steps) {
      constraint.apply();
      for (const bone of moved) bone.place();
    }
    // The whole figure's size and place come last: nothing within it depends on them.
    for (const bone of bones) {
      bone.a *= scaleX;
      bone.b *= scaleX;
      bone.c *= scaleY;
      bone.d *= scaleY;
      bone.worldX = bone.worldX * scaleX + x;
      bone.worldY = bone.worldY * scaleY + y;
    }
  }

  /** Where the corners of a slot's attachment are now, as x, y and so on. The result is reused by the next call. */
  placeCorners(slot: Slot, { bones, places, count }: Corners): Float32Array {
    if (placed.length < count * 2) placed = new Float32Array(count * 4);
    const { deform } = slot;
    if (!bones) {
      const { a, b, c, d, worldX, worldY } = slot.bone;
      for (let i = 0; i < count * 2; i += 2) {
        const x = places[i]! + (deform ? deform[i]! : 0);
        const y = places[i + 1]! + (deform ? deform[i + 1]! : 0);
        placed[i] = a * x + b * y + worldX;
        placed[i + 1] = c * x + d * y + worldY;
      }
      return placed;
    }
    for (let corner = 0, at = 0, place = 0, moved = 0; corner < count; corner++) {
      let worldX = 0;
      let worldY = 0;
      for (const end = at + 1 + bones[at++]!; at < end; at++, place += 3, moved += 2) {
        const bone = this.bones[bones[at]!]!;
        const x = places[place]! + (deform ? deform[moved]! : 0);
        const y = places[place + 1]! + (deform ? deform[moved + 1]! : 0);
        const weight = places[place + 2]!;
        worldX += (bone.a * x + bone.b * y + bone.worldX) * weight;
        worldY += (bone.c * x + bone.d * y + bone.worldY) * weight;
      }
      placed[corner * 2] = worldX;
      placed[corner * 2 + 1] = worldY;
    }
    return placed;
  }

  /** What its pictures cover; without any, a point. */
  getBoundsRect(): Rectangle {
    let [left, right, bottom, top] = [Infinity, -Infinity, Infinity, -Infinity];
    for (const slot of this.slots) {
      if (slot.attachment?.type !== "mesh") continue;
      const { corners } = slot.attachment;
      const places = this.placeCorners(slot, corners);
      for (let i = 0; i < corners.count * 2; i += 2) {
        left = Math.min(left, places[i]!);
        right = Math.max(right, places[i]!);
        bottom = Math.min(bottom, places[i + 1]!);
        top = Math.max(top, places[i + 1]!);
      }
    }
    const isMeasurable = Number.isFinite(right - left) && Number.isFinite(top - bottom);
    if (!isMeasurable) return { x: this.x, y: this.y, width: 0, height: 0 };
    return { x: left, y: bottom, width: right - left, height: top - bottom };
  }
}
