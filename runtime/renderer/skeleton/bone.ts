import { toRadians } from "../../util/numbers.ts";
import type { BoneData, BonePose } from "./data.ts";

/** Two axes and a place: (x, y) lies at (a x + b y + worldX, c x + d y + worldY). */
export interface Frame {
  a: number;
  b: number;
  c: number;
  d: number;
  worldX: number;
  worldY: number;
}

export class Bone implements BonePose, Frame {
  rotation = 0;
  x = 0;
  y = 0;
  scaleX = 1;
  scaleY = 1;
  shearX = 0;
  shearY = 0;

  a = 1;
  b = 0;
  c = 0;
  d = 1;
  worldX = 0;
  worldY = 0;

  /** What constraints make of rotation and length, anew in each pose. */
  bentRotation = 0;
  stretchedX = 1;

  constructor(
    readonly data: BoneData,
    readonly parent: Bone | null,
  ) {
    this.setToSetupPose();
  }

  get name(): string {
    return this.data.name;
  }

  setToSetupPose(): void {
    const { rotation, x, y, scaleX, scaleY, shearX, shearY } = this.data;
    Object.assign(this, { rotation, x, y, scaleX, scaleY, shearX, shearY });
  }

  /** Places the bone in the skeleton after its parent. */
  place(): void {
    const { parent, shearX, shearY, scaleY } = this;
    const xAngle = toRadians(this.bentRotation + shearX);
    const yAngle = toRadians(this.bentRotation + 90 + shearY);
    const ownA = Math.cos(xAngle) * this.stretchedX;
    const ownC = Math.sin(xAngle) * this.stretchedX;
    const ownB = Math.cos(yAngle) * scaleY;
    const ownD = Math.sin(yAngle) * scaleY;
    if (!parent) {
      this.a = ownA;
      this.b = ownB;
      this.c = ownC;
      this.d = ownD;
      this.worldX = this.x;
      this.worldY = this.y;
      return;
    }
    this.worldX = parent.a * this.x + parent.b * this.y + parent.worldX;
    this.worldY = parent.c * this.x + parent.d * this.y + parent.worldY;
    const [a, b, c, d] = this.#inherited(parent);
    this.a = a * ownA + b * ownC;
    this.b = a * ownB + b * ownD;
    this.c = c * ownA + d * ownC;
    this.d = c * ownB + d * ownD;
  }

  /** The axes that it takes over from its parent. */
  #inherited({ a, b, c, d }: Bone): readonly [number, number, number, number] {
    const { inherit } = this.data;
    if (inherit === "normal") return [a, b, c, d];
    if (inherit === "onlyTranslation") return [1, 0, 0, 1];
    const isReflected = a * d - b * c < 0;
    if (inherit === "noRotationOrReflection") {
      // The parent's stretch stays where it is in the world; its turn is taken back.
      const length = Math.hypot(a, c) || 1;
      const across = Math.abs(a * d - b * c) / length;
      const cos = a / length;
      const sin = c / length;
      const mixed = (length - across) * cos * sin;
      return [length * cos * cos + across * sin * sin, mixed, mixed, length * sin * sin + across * cos * cos];
    }
    // It points to where it would with the scale, and is as long and wide as without.
    const own = toRadians(this.bentRotation);
    const x = a * Math.cos(own) + b * Math.sin(own);
    const y = c * Math.cos(own) + d * Math.sin(own);
    const flip = isReflected && inherit === "noScale" ? -1 : 1;
    const turn = Math.atan2(y, x) - own * flip;
    return [Math.cos(turn), -Math.sin(turn) * flip, Math.sin(turn), Math.cos(turn) * flip];
  }
}
