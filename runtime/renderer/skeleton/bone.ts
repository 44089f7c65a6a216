import { toDegrees, toRadians } from "../../util/numbers.ts";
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

  /** The values as constraints change them, anew in each pose. */
  readonly posed: BonePose = { rotation: 0, x: 0, y: 0, scaleX: 1, scaleY: 1, shearX: 0, shearY: 0 };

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

  /** Constraints begin with the bone's own values. */
  resetPose(): void {
    const { rotation, x, y, scaleX, scaleY, shearX, shearY, posed } = this;
    posed.rotation = rotation;
    posed.x = x;
    posed.y = y;
    posed.scaleX = scaleX;
    posed.scaleY = scaleY;
    posed.shearX = shearX;
    posed.shearY = shearY;
  }

  /** Finds the values that lead to where the bone was put, for when it is placed again. */
  adoptFrame(): void {
    const { parent, posed } = this;
    const { a, b, c, d, worldX, worldY } = parent ?? { a: 1, b: 0, c: 0, d: 1, worldX: 0, worldY: 0 };
    const area = a * d - b * c;
    const { inherit } = this.data;
    if (area === 0 || (inherit !== "normal" && inherit !== "onlyTranslation")) return;
    const toParent = (x: number, y: number) => [(x * d - y * b) / area, (y * a - x * c) / area] as const;
    [posed.x, posed.y] = toParent(this.worldX - worldX, this.worldY - worldY);
    const isOwn = inherit === "onlyTranslation";
    const [xAxisX, xAxisY] = isOwn ? [this.a, this.c] : toParent(this.a, this.c);
    const [yAxisX, yAxisY] = isOwn ? [this.b, this.d] : toParent(this.b, this.d);
    posed.rotation = toDegrees(Math.atan2(xAxisY, xAxisX));
    posed.scaleX = Math.hypot(xAxisX, xAxisY);
    posed.scaleY = Math.hypot(yAxisX, yAxisY);
    posed.shearX = 0;
    posed.shearY = toDegrees(Math.atan2(yAxisY, yAxisX)) - 90 - posed.rotation;
  }

  /** Places the bone in the skeleton after its parent. */
  place(): void {
    const { parent } = this;
    const { rotation, x, y, scaleX, scaleY, shearX, shearY } = this.posed;
    const xAngle = toRadians(rotation + shearX);
    const yAngle = toRadians(rotation + 90 + shearY);
    const ownA = Math.cos(xAngle) * scaleX;
    const ownC = Math.sin(xAngle) * scaleX;
    const ownB = Math.cos(yAngle) * scaleY;
    const ownD = Math.sin(yAngle) * scaleY;
    if (!parent) {
      this.a = ownA;
      this.b = ownB;
      this.c = ownC;
      this.d = ownD;
      this.worldX = x;
      this.worldY = y;
      return;
    }
    this.worldX = parent.a * x + parent.b * y + parent.worldX;
    this.worldY = parent.c * x + parent.d * y + parent.worldY;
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
    const own = toRadians(this.posed.rotation);
    const x = a * Math.cos(own) + b * Math.sin(own);
    const y = c * Math.cos(own) + d * Math.sin(own);
    const flip = isReflected && inherit === "noScale" ? -1 : 1;
    const turn = Math.atan2(y, x) - own * flip;
    return [Math.cos(turn), -Math.sin(turn) * flip, Math.sin(turn), Math.cos(turn) * flip];
  }
}
