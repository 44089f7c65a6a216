import { toRadians } from "../../util/numbers.ts";
import type { Bone } from "./bone.ts";
import type { PathAttachment, PathData, PathPose } from "./data.ts";
import type { Skeleton, Slot } from "./skeleton.ts";
import { shortestTurn } from "./timelines.ts";

/** Each curve of a path is followed in so many straight steps. */
const STEPS = 32;

interface Place {
  x: number;
  y: number;
  /** In radians. */
  direction: number;
}

/** A path as it lies now: a line with many corners, on which places are found by their distance from its start. */
class Line {
  readonly #x: number[] = [];
  readonly #y: number[] = [];
  readonly #distances: number[] = [0];

  /** Each of the path's knots comes with the handle before it and the one after. */
  constructor(
    places: ArrayLike<number>,
    knots: number,
    readonly isClosed: boolean,
  ) {
    const curves = isClosed ? knots : knots - 1;
    const point = (index: number, part: number) => places[(index % (knots * 3)) * 2 + part]!;
    for (let curve = 0; curve < curves; curve++) {
      const first = curve * 3 + 1;
      for (let step = curve === 0 ? 0 : 1; step <= STEPS; step++) {
        const t = step / STEPS;
        const weights = [(1 - t) ** 3, 3 * (1 - t) ** 2 * t, 3 * (1 - t) * t ** 2, t ** 3];
        const at = (part: number) => weights.reduce((sum, weight, i) => sum + weight * point(first + i, part), 0);
        this.#add(at(0), at(1));
      }
    }
  }

  #add(x: number, y: number): void {
    const last = this.#x.length - 1;
    if (last >= 0) this.#distances.push(this.length + Math.hypot(x - this.#x[last]!, y - this.#y[last]!));
    this.#x.push(x);
    this.#y.push(y);
  }

  get length(): number {
    return this.#distances.at(-1)!;
  }

  /** Beyond its ends, an open path goes straight on. */
  at(distance: number): Place {
    const { length } = this;
    if (this.isClosed && length > 0) distance = ((distance % length) + length) % length;
    let low = 0;
    let high = this.#distances.length - 1;
    while (high - low > 1) {
      const middle = (low + high) >> 1;
      if (this.#distances[middle]! <= distance) low = middle;
      else high = middle;
    }
    const [x, y] = [this.#x[low]!, this.#y[low]!];
    const direction = Math.atan2(this.#y[high]! - y, this.#x[high]! - x);
    const rest = distance - this.#distances[low]!;
    return { x: x + Math.cos(direction) * rest, y: y + Math.sin(direction) * rest, direction };
  }
}

/** Bones that lie along a path, one after the other. */
export class PathConstraint {
  readonly pose: PathPose;
  readonly placesBones = true;

  constructor(
    readonly data: PathData,
    readonly bones: readonly Bone[],
    readonly target: Slot,
    readonly skeleton: Skeleton,
  ) {
    this.pose = { ...data.pose };
  }

  reset(): void {
    Object.assign(this.pose, this.data.pose);
  }

  apply(): void {
    const { attachment } = this.target;
    const { mixRotate, mixX, mixY } = this.pose;
    // A curve needs two knots.
    if (attachment?.type !== "path" || attachment.corners.count < 6 || (mixRotate === 0 && mixX === 0 && mixY === 0))
      return;
    const places = this.#placesOn(attachment);
    const { rotateMode, rotation } = this.data;
    const isChain = rotateMode !== "tangent";
    // In a chain, each bone starts where the one before ends, though that may leave the path a little.
    let { x, y } = places[0]!;
    for (const [i, bone] of this.bones.entries()) {
      const next = places[i + 1]!;
      bone.worldX += (x - bone.worldX) * mixX;
      bone.worldY += (y - bone.worldY) * mixY;
      const [wayX, wayY] = [next.x - x, next.y - y];
      const length = bone.data.length * Math.hypot(bone.a, bone.c);
      if (rotateMode === "chainScale" && length > 0) {
        const stretch = 1 + (Math.hypot(wayX, wayY) / length - 1) * mixRotate;
        bone.a *= stretch;
        bone.c *= stretch;
      }
      if (mixRotate > 0) {
        const direction = isChain && (wayX || wayY) ? Math.atan2(wayY, wayX) : places[i]!.direction;
        this.#turn(bone, direction + toRadians(rotation));
      }
      const isConnected = isChain && rotation === 0;
      x = isConnected ? bone.worldX + bone.a * bone.data.length : next.x;
      y = isConnected ? bone.worldY + bone.c * bone.data.length : next.y;
    }
    for (const bone of this.bones) bone.adoptFrame();
  }

  #turn(bone: Bone, direction: number): void {
    const { a, b, c, d } = bone;
    const way = ((direction - Math.atan2(c, a)) * 180) / Math.PI;
    const turn = toRadians(shortestTurn(way) * this.pose.mixRotate);
    const [cos, sin] = [Math.cos(turn), Math.sin(turn)];
    bone.a = cos * a - sin * c;
    bone.b = cos * b - sin * d;
    bone.c = sin * a + cos * c;
    bone.d = sin * b + cos * d;
  }

  /** For each bone its start, and the end of the last one. */
  #placesOn({ corners, isClosed }: PathAttachment): Place[] {
    const { positionMode, spacingMode } = this.data;
    const { position, spacing } = this.pose;
    const line = new Line(this.skeleton.placeCorners(this.target, corners), corners.count / 3, isClosed);
    const lengths = this.bones.map((bone) => bone.data.length * Math.hypot(bone.a, bone.c));
    const whole = lengths.reduce((sum, length) => sum + length, 0) || 1;
    let distance = positionMode === "percent" ? position * line.length : position;
    const places = [line.at(distance)];
    for (const length of lengths) {
      distance += {
        length: Math.max(0, length + spacing),
        fixed: spacing,
        percent: spacing * line.length,
        proportional: (length / whole) * spacing * line.length,
      }[spacingMode];
      places.push(line.at(distance));
    }
    return places;
  }
}
