/*
 * Draws bones towards a target bone, by shares that are kept in `pose` and may change between two
 * calls of `apply`. The local kind works on the `posed` values. The other kind changes the axes
 * and the place in the world, and then has each bone adopt its new frame. In both, relative means
 * that the target's values are added to what the bone has, while otherwise the bone approaches
 * them.
 */
import { toDegrees, toRadians } from "../../util/numbers.ts";
import type { Bone, Frame } from "./bone.ts";
import type { TransformData, TransformMix } from "./data.ts";
import { shortestTurn } from "./timelines.ts";

const angleOf = (y: number, x: number) => toDegrees(Math.atan2(y, x));
/** How far the second axis is from standing upright on the first. */
const shearOf = ({ a, b, c, d }: Frame) => shortestTurn(angleOf(d, b) - angleOf(c, a) - 90);

/** Bones that take on the place, turn, size and shear of another one, each by a share. */
export class TransformConstraint {
  readonly pose: TransformMix;
  /** Only in the local kind do the bones follow from their values. */
  readonly placesBones: boolean;

  constructor(
    readonly data: TransformData,
    readonly bones: readonly Bone[],
    readonly target: Bone,
  ) {
    // A copy, because timelines write into the pose, and `reset` needs the mix of the data
    // unchanged.
    this.pose = { ...data.mix };
    this.placesBones = !data.isLocal;
  }

  reset(): void {
    Object.assign(this.pose, this.data.mix);
  }

  apply(): void {
    if (Object.values(this.pose).every((share) => share === 0)) return;
    if (this.data.isLocal) {
      for (const bone of this.bones) this.#takeValues(bone);
      return;
    }
    for (const bone of this.bones) this.#takeFrame(bone);
    // Adopting waits until the whole list has been moved, so that no frame in it still changes
    // afterwards.
    for (const bone of this.bones) bone.adoptFrame();
  }

  #takeValues({ posed }: Bone): void {
    const { offset, isRelative } = this.data;
    const mix = this.pose;
    const source = this.target.posed;
    for (const part of ["rotation", "x", "y", "shearY"] as const) {
      // With the target at 350 degrees, the bone at 10, no offset and a mix of 0.5, the way is
      // 340, or 20 back, and the bone ends at 0. The relative kind adds half of 350 instead and
      // does not shorten the turn.
      const way = source[part] + offset[part] - (isRelative ? 0 : posed[part]);
      posed[part] += (part === "rotation" && !isRelative ? shortestTurn(way) : way) * mix[part];
    }
    for (const part of ["scaleX", "scaleY"] as const) {
      // Scales are relative to 1: a source of 1.5 with a mix of 0.5 and no offset multiplies by
      // 1.25.
      if (isRelative) posed[part] *= (source[part] - 1 + offset[part]) * mix[part] + 1;
      else posed[part] += (source[part] + offset[part] - posed[part]) * mix[part];
    }
  }

  #takeFrame(bone: Bone): void {
    const { offset, isRelative } = this.data;
    const { target, pose: mix } = this;
    // A negative determinant means that the target's axes are mirrored. Turns run the other way
    // there, so the offsets of rotation change their sign.
    const isMirrored = target.a * target.d - target.b * target.c < 0;
    if (mix.rotation !== 0) {
      const goal = angleOf(target.c, target.a) + offset.rotation * (isMirrored ? -1 : 1);
      const turn = toRadians(shortestTurn(isRelative ? goal : goal - angleOf(bone.c, bone.a)) * mix.rotation);
      const [cos, sin] = [Math.cos(turn), Math.sin(turn)];
      // The old values are read out first, since `a` and `b` are overwritten before `c` and `d`
      // are worked out from them.
      const { a, b, c, d } = bone;
      bone.a = cos * a - sin * c;
      bone.b = cos * b - sin * d;
      bone.c = sin * a + cos * c;
      bone.d = sin * b + cos * d;
    }
    // The offset is counted along the target's axes, so it turns and grows with the target.
    const x = target.a * offset.x + target.b * offset.y + target.worldX;
    const y = target.c * offset.x + target.d * offset.y + target.worldY;
    bone.worldX += (isRelative ? x : x - bone.worldX) * mix.x;
    bone.worldY += (isRelative ? y : y - bone.worldY) * mix.y;
    // Gives a factor for an axis. From a length of 2 towards 3 with a share of 0.5 it is 1.25,
    // which makes 2.5. An axis without length keeps the factor 1, as nothing can be divided by 0.
    const stretch = (own: number, other: number, added: number, share: number) =>
      isRelative ? (other - 1 + added) * share + 1 : own === 0 ? 1 : 1 + ((other - own + added) * share) / own;
    const along = stretch(Math.hypot(bone.a, bone.c), Math.hypot(target.a, target.c), offset.scaleX, mix.scaleX);
    const across = stretch(Math.hypot(bone.b, bone.d), Math.hypot(target.b, target.d), offset.scaleY, mix.scaleY);
    bone.a *= along;
    bone.c *= along;
    bone.b *= across;
    bone.d *= across;
    if (mix.shearY === 0) return;
    const shear = shearOf(target) + offset.shearY - (isRelative ? 0 : shearOf(bone));
    // Only the second axis turns, and it keeps its length. A target sheared by 20 degrees and an
    // upright bone give 10 degrees at a mix of 0.5.
    const upright = toRadians(angleOf(bone.d, bone.b) + shortestTurn(shear) * mix.shearY);
    const height = Math.hypot(bone.b, bone.d);
    bone.b = Math.cos(upright) * height;
    bone.d = Math.sin(upright) * height;
  }
}
