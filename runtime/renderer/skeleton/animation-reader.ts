/*
 * Turns the file form of one animation into an `Animation` that `AnimationState` can play.
 * `readAnimation` looks up the slot, bone, skin or constraint that each part of the file names and
 * hands its keys to the reader for that part. Those readers make rows of values, and `readKeys`
 * joins the rows with times and curves, while changes without a curve go through `jumps`. The
 * order in which timelines are gathered is the order in which they are later applied.
 */
import type { Animation, BonePose, FiredEvent, IkPose, PathPose, SkeletonData, SkinData, SlotData } from "./data.ts";
import type { AnimationFile, KeyFile, TimelinesFile, TransformMixFile } from "./file.ts";
import { Keys, type Way } from "./keys.ts";
import { colorOf, found, noteLeftOut, transformMixOf } from "./reading.ts";
import {
  AttachmentTimeline,
  BoneTimeline,
  ColorTimeline,
  DeformTimeline,
  IkTimeline,
  OrderTimeline,
  PathTimeline,
  shortestTurn,
  type Timeline,
  TransformTimeline,
} from "./timelines.ts";

/** What the timelines of a bone change, and the names of their values with what stands for absent ones. */
const boneTimelines = new Map<string, { parts: (keyof BonePose)[]; names: string[]; absent: number }>([
  ["rotate", { parts: ["rotation"], names: ["value"], absent: 0 }],
  ["translate", { parts: ["x", "y"], names: ["x", "y"], absent: 0 }],
  ["translatex", { parts: ["x"], names: ["value"], absent: 0 }],
  ["translatey", { parts: ["y"], names: ["value"], absent: 0 }],
  ["scale", { parts: ["scaleX", "scaleY"], names: ["x", "y"], absent: 1 }],
  ["scalex", { parts: ["scaleX"], names: ["value"], absent: 1 }],
  ["scaley", { parts: ["scaleY"], names: ["value"], absent: 1 }],
  ["shear", { parts: ["shearX", "shearY"], names: ["x", "y"], absent: 0 }],
  ["shearx", { parts: ["shearX"], names: ["value"], absent: 0 }],
  ["sheary", { parts: ["shearY"], names: ["value"], absent: 0 }],
]);

/** `color` is the older name of `rgba`. */
const colorTimelines = new Map<string, number[]>([
  ["rgba", [0, 1, 2, 3]],
  ["color", [0, 1, 2, 3]],
  ["rgb", [0, 1, 2]],
  ["alpha", [3]],
]);

const timesOf = (keys: readonly KeyFile[]): number[] => keys.map(({ time = 0 }) => time);

/**
 * Makes one way per key, which describes the stretch from that key to the next. `values` must have
 * one row per key, since both are read by the same index.
 */
function readKeys(keys: readonly KeyFile[], values: readonly (readonly number[])[]): Keys {
  const times = timesOf(keys);
  const ways = keys.map(({ curve, c2 = 0, c3 = 1, c4 = 1 }, index): Way => {
    // A curve needs four numbers for each value, so a "translate" key with x and y needs eight. A
    // shorter list counts as no curve.
    if (Array.isArray(curve)) return curve.length < values[index]!.length * 4 ? null : curve;
    if (typeof curve !== "number") return curve ?? null;
    // The older handles are shares of the way to the next key, the same for all values.
    const next = values[index + 1];
    // The last key has nothing to lead to, so its handles could not be worked out.
    if (!next) return null;
    const share = (from: number, to: number, part: number) => from + (to - from) * part;
    // Shares become times and values. From 10 at 0 s to 30 at 2 s, the handles 0.25, 0, 0.75, 1
    // give 0.5, 10, 1.5, 30. With several values their groups of four follow one another in one
    // flat list.
    return values[index]!.flatMap((value, i) => [
      share(times[index]!, times[index + 1]!, curve),
      share(value, next[i]!, c2),
      share(times[index]!, times[index + 1]!, c3),
      share(value, next[i]!, c4),
    ]);
  });
  return new Keys(times, values, ways);
}

/** Keys that only jump. */
const jumps = (keys: readonly KeyFile[]) => new Keys(timesOf(keys), [], []);

/**
 * Makes one timeline for each known kind. An unknown kind is noted and skipped, so the rest of the
 * bone still moves.
 */
function readBone(bone: number, file: TimelinesFile): Timeline[] {
  const timelines: Timeline[] = [];
  for (const [kind, keys] of Object.entries(file)) {
    const timeline = boneTimelines.get(kind);
    if (!timeline) {
      noteLeftOut(`animations of "${kind}"`);
      continue;
    }
    const { parts, names, absent } = timeline;
    // Values missing from a key are filled in by kind: a "scale" key with only x 2 becomes [2, 1],
    // a "translate" key with only x 2 becomes [2, 0].
    const values = keys.map((key) => names.map((name) => Number(key[name] ?? absent)));
    if (kind === "rotate") {
      // Older files turn by the shorter way from key to key.
      let last = 0;
      // Angles are added up rather than kept within one turn: 170 followed by -170 becomes 170 and
      // 190, so the bone turns by 20 and not back by 340. Keys without `angle` keep the row read
      // from `value`.
      for (const [index, { angle }] of keys.entries()) {
        if (angle === undefined) continue;
        last += shortestTurn(Number(angle) - last);
        values[index] = [last];
      }
    }
    timelines.push(new BoneTimeline(bone, parts, readKeys(keys, values)));
  }
  return timelines;
}

function readSlot(slot: number, file: TimelinesFile): Timeline[] {
  const timelines: Timeline[] = [];
  for (const [kind, keys] of Object.entries(file)) {
    const parts = colorTimelines.get(kind);
    if (kind === "attachment") {
      // A key without a name becomes null, which stands for no attachment.
      const names = keys.map(({ name }) => (name as string | undefined) ?? null);
      timelines.push(new AttachmentTimeline(slot, names, jumps(keys)));
    } else if (parts) {
      // Each row must be as long as `parts`, so "rgb" drops the opacity from its colour. "alpha"
      // has a plain number instead, 1 when absent.
      const values = keys.map(({ color, value }) =>
        kind === "alpha" ? [Number(value ?? 1)] : colorOf(color as string).slice(0, parts.length),
      );
      timelines.push(new ColorTimeline(slot, parts, readKeys(keys, values)));
    } else noteLeftOut(`animations of "${kind}"`);
  }
  return timelines;
}

function readDeform(slot: SlotData, skin: SkinData, name: string, keys: KeyFile[]): Timeline[] {
  const attachment = skin.attachments.get(slot)?.get(name);
  // Shapes that are never seen are not read.
  if (!attachment) return [];
  const { bones, places, count } = attachment.corners;
  // With bones, `places` holds three numbers per entry, of which two can be moved: 12 places need
  // 8 offsets. Without bones each corner has an x and a y.
  const length = bones ? (places.length / 3) * 2 : count * 2;
  // A key lists only the stretch that differs, starting at `offset`; the rest stays 0. With length
  // 8, offset 4 and vertices 1, 2 this gives 0, 0, 0, 0, 1, 2, 0, 0.
  const offsets = keys.map(({ offset = 0, vertices = [] }) => {
    const added = new Float32Array(length);
    added.set((vertices as number[]).slice(0, length), offset as number);
    return added;
  });
  // Each way begins anew: what counts is how far it is gone.
  const ways = keys.map((key, index) => readKeys([key, { time: keys[index + 1]?.time }], [[0], [1]]));
  return [new DeformTimeline(slot.index, attachment, skin, offsets, ways, jumps(keys))];
}

/** `offsets` say how many places some slots go to the front; all others keep their order. */
function readOrder(keys: KeyFile[], data: SkeletonData): Timeline {
  // Each order lists slot indices by drawing place. With four slots and slot 0 moved by 2, place 2
  // is taken first and the others fill in around it: 1, 2, 0, 3. A key without offsets gives the
  // slots' own order.
  const orders = keys.map(({ offsets = [] }) => {
    // Filled with undefined and not left with holes, because the `in` test below must find every
    // valid place.
    const order: (number | undefined)[] = data.slots.map(() => undefined);
    const moved = new Set<number>();
    for (const { slot, offset } of offsets as { slot: string; offset: number }[]) {
      const { index } = found(data.findSlot(slot), "slot", slot);
      if (!(index + offset in order) || order[index + offset] !== undefined)
        throw new Error(`the slot "${slot}" has no place in the drawing order`);
      order[index + offset] = index;
      moved.add(index);
    }
    const others = data.slots.map(({ index }) => index).filter((index) => !moved.has(index));
    return order.map((index) => index ?? others.shift()!);
  });
  return new OrderTimeline(orders, jumps(keys));
}

function readIk(name: string, keys: KeyFile[], data: SkeletonData): Timeline {
  // An unknown name gives -1, so the entry handed to `found` on the next line is undefined.
  const constraint = data.ik.findIndex((each) => each.name === name);
  found(data.ik[constraint], "constraint", name);
  const poses = keys.map(({ mix = 1, bendPositive = true, stretch = false, compress = false }) => {
    return { mix, bendPositive, stretch, compress } as IkPose;
  });
  // Only `mix` gets values and curves; the three switches travel in `poses`.
  const values = poses.map(({ mix }) => [mix]);
  return new IkTimeline(constraint, poses, readKeys(keys, values));
}

function readTransform(name: string, keys: KeyFile[], data: SkeletonData): Timeline {
  const constraint = data.transforms.findIndex((each) => each.name === name);
  found(data.transforms[constraint], "constraint", name);
  const parts = ["rotation", "x", "y", "scaleX", "scaleY", "shearY"] as const;
  // The values must stand in the same order as `parts`, as they are matched by position.
  const values = keys.map((key) => {
    const mix = transformMixOf(key as TransformMixFile);
    return parts.map((part) => mix[part]);
  });
  return new TransformTimeline(constraint, parts, readKeys(keys, values));
}

/** What a path's timelines change. */
const pathTimelines = new Map<string, (keyof PathPose)[]>([
  ["position", ["position"]],
  ["spacing", ["spacing"]],
  ["mix", ["mixRotate", "mixX", "mixY"]],
]);

/**
 * Unlike bones and slots, a kind that is not in `pathTimelines` is passed over without a note.
 */
function readPath(name: string, file: TimelinesFile, data: SkeletonData): Timeline[] {
  const constraint = data.paths.findIndex((each) => each.name === name);
  found(data.paths[constraint], "constraint", name);
  return Object.entries(file).flatMap(([kind, keys]) => {
    const parts = pathTimelines.get(kind);
    if (!parts) return [];
    const values = keys.map((key) => {
      const { rotation, x, y } = transformMixOf(key as TransformMixFile);
      // Older files repeat the kind as the value's name.
      return kind === "mix" ? [rotation, x, y] : [Number(key.value ?? key[kind] ?? 0)];
    });
    return new PathTimeline(constraint, parts, readKeys(keys, values));
  });
}

function readEvents(keys: KeyFile[], data: SkeletonData): FiredEvent[] {
  return keys.map(({ time = 0, name, ...own }) => {
    const event = found(data.findEvent(String(name)), "event", String(name));
    // A key overrides only what it states: one with just `int` keeps the event's own `float` and
    // `string`.
    const { int = event.int, float = event.float, string = event.string } = own as Partial<FiredEvent>;
    return { data: event, name: event.name, time, int, float, string };
  });
}

export function readAnimation(name: string, file: AnimationFile, data: SkeletonData): Animation {
  const timelines: Timeline[] = [];
  // Slots first: what a mesh is deformed by depends on the mesh that shows.
  for (const [slot, each] of Object.entries(file.slots ?? {}))
    timelines.push(...readSlot(found(data.findSlot(slot), "slot", slot).index, each));
  for (const [bone, each] of Object.entries(file.bones ?? {}))
    timelines.push(...readBone(found(data.findBone(bone), "bone", bone).index, each));
  for (const [constraint, keys] of Object.entries(file.ik ?? {})) timelines.push(readIk(constraint, keys, data));
  for (const [constraint, keys] of Object.entries(file.transform ?? {}))
    timelines.push(readTransform(constraint, keys, data));
  // The newer form wraps the keys in an object by kind, the older one gives the list directly.
  // Both are nested by skin, slot and attachment, so one loop reads them.
  const deformed: Record<string, Record<string, Record<string, TimelinesFile | KeyFile[]>>> = file.attachments ??
  file.deform ??
  {};
  for (const [skinName, slots] of Object.entries(deformed)) {
    const skin = found(data.findSkin(skinName), "skin", skinName);
    for (const [slotName, attachments] of Object.entries(slots)) {
      const slot = found(data.findSlot(slotName), "slot", slotName);
      for (const [attachment, each] of Object.entries(attachments)) {
        const keys = Array.isArray(each) ? each : each.deform;
        if (keys) timelines.push(...readDeform(slot, skin, attachment, keys));
      }
    }
  }
  const order = file.drawOrder ?? file.draworder;
  if (order) timelines.push(readOrder(order, data));
  for (const [constraint, each] of Object.entries(file.path ?? file.paths ?? {}))
    timelines.push(...readPath(constraint, each, data));
  const events = readEvents(file.events ?? [], data);
  // The duration is the latest timeline end or event, or 0 with neither: ends at 0.8 and 1.2 with
  // an event at 1.5 give 1.5. `AnimationState` uses `changes` to see what the next animation takes
  // over while mixing.
  return {
    name,
    duration: Math.max(0, ...timelines.map(({ end }) => end), ...events.map(({ time }) => time)),
    timelines,
    changes: new Set(timelines.map(({ changes }) => changes)),
    events,
  };
}
