import { clamp, toDegrees, toRadians } from "../../util/numbers.ts";
import type { Bone } from "./bone.ts";
import type { IkData, IkPose } from "./data.ts";
import { shortestTurn } from "./timelines.ts";

/** Turns a bone, or two that make a joint, so that they reach for another one. */
export class IkConstraint {
  readonly pose: IkPose;
  /** Its bones follow from what it makes of their values. */
  readonly placesBones = false;

  constructor(
    readonly data: IkData,
    readonly bones: readonly Bone[],
    readonly target: Bone,
  ) {
    const { mix, bendPositive, stretch, compress } = data;
    this.pose = { mix, bendPositive, stretch, compress };
  }

  reset(): void {
    const { mix, bendPositive, stretch, compress } = this.data;
    Object.assign(this.pose, { mix, bendPositive, stretch, compress });
  }

  /** Bends the bones; whoever calls it places them anew. */
  apply(): void {
    const [first, second] = this.bones;
    if (this.pose.mix === 0 || !first) return;
    const [x, y] = this.#wayToTarget(first);
    const distance = Math.hypot(x, y);
    if (second) this.#bend(first, second, Math.atan2(y, x), distance);
    else this.#aim(first, Math.atan2(y, x), distance);
  }

  /** From the bone's start to the target, as its parent sees it. */
  #wayToTarget(bone: Bone): [number, number] {
    const { parent } = bone;
    if (!parent || bone.data.inherit === "onlyTranslation")
      return [this.target.worldX - bone.worldX, this.target.worldY - bone.worldY];
    const { a, b, c, d } = parent;
    const x = this.target.worldX - bone.worldX;
    const y = this.target.worldY - bone.worldY;
    const area = a * d - b * c || 1;
    return [(x * d - y * b) / area, (y * a - x * c) / area];
  }

  #turn(bone: Bone, radians: number): void {
    bone.posed.rotation += shortestTurn(toDegrees(radians) - bone.posed.rotation) * this.pose.mix;
  }

  #aim(bone: Bone, angle: number, distance: number): void {
    const { mix, stretch, compress } = this.pose;
    this.#turn(bone, angle - toRadians(bone.posed.shearX) + (bone.posed.scaleX < 0 ? Math.PI : 0));
    const length = Math.abs(bone.data.length * bone.posed.scaleX);
    if (length > 0 && (distance > length ? stretch : compress)) bone.posed.scaleX *= 1 + (distance / length - 1) * mix;
  }

  /**
   * The law of cosines gives the joint's angles. A mirrored first bone turns the other way what hangs on it, and points
   * backwards where its length is mirrored.
   */
  #bend(first: Bone, second: Bone, angle: number, distance: number): void {
    const { mix, bendPositive, stretch } = this.pose;
    const bend = bendPositive ? 1 : -1;
    const [scaleX, scaleY] = [first.posed.scaleX, first.posed.scaleY];
    const joint = [second.posed.x * scaleX, second.posed.y * scaleY] as const;
    const upper = Math.hypot(...joint);
    const lower = Math.abs(second.data.length * second.posed.scaleX * scaleX);
    const isMirrored = scaleX * scaleY < 0;
    const isBackward = scaleX * second.posed.scaleX < 0;
    const reach = upper + lower;
    let atStart = 0;
    let atJoint = 0;
    if (upper > 0 && lower > 0 && distance < reach) {
      const cosine = (near: number, other: number, far: number) =>
        clamp((near * near + other * other - far * far) / (2 * near * other || 1), -1, 1);
      atStart = Math.acos(cosine(upper, distance, lower));
      atJoint = Math.PI - Math.acos(cosine(upper, lower, distance));
    }
    const upperAngle = angle - atStart * bend;
    const lowerAngle = upperAngle + atJoint * bend;
    const firstRotation = upperAngle - Math.atan2(joint[1], joint[0]);
    const secondRotation = (lowerAngle - firstRotation - (isBackward ? Math.PI : 0)) * (isMirrored ? -1 : 1);
    this.#turn(first, firstRotation);
    this.#turn(second, secondRotation);
    if (stretch && reach > 0 && distance > reach) first.posed.scaleX *= 1 + (distance / reach - 1) * mix;
  }
}
