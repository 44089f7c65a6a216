import { expect, test } from "vitest";
import { type Form, figureAtlas, figureSkeleton } from "../../testing/skeleton-figure.ts";
import type { SkeletonFile } from "./file.ts";
import { AnimationState, AnimationStateData, readAtlas, readSkeleton, Skeleton } from "./index.ts";

const read = (form: Form, change: (file: any) => void = () => {}) => {
  const file = figureSkeleton(form) as SkeletonFile;
  change(file);
  return new Skeleton(readSkeleton(file, readAtlas(figureAtlas(form, "figure.png"))));
};

/** Plays an animation up to a time, and tells what was heard of it. */
function pose(skeleton: Skeleton, animation: string, time: number, loop = false) {
  const state = new AnimationState(new AnimationStateData(skeleton.data));
  const heard: string[] = [];
  state.addListener({
    start: () => heard.push("start"),
    complete: () => heard.push("complete"),
    event: (_, { name, int }) => heard.push(`${name} ${int}`),
  });
  state.setAnimation(0, animation, loop);
  state.update(time);
  state.apply(skeleton);
  skeleton.updateWorldTransform();
  return heard;
}

const cornersOf = (skeleton: Skeleton, name: string): number[] => {
  const slot = skeleton.findSlot(name)!;
  const { corners } = slot.attachment!;
  return [...skeleton.placeCorners(slot, corners).slice(0, corners.count * 2)];
};

const near = (values: number[], expected: number[]) => {
  expect(values).toHaveLength(expected.length);
  values.forEach((value, i) => {
    expect(Math.abs(value - expected[i]!), `${value} at ${i}, not ${expected[i]}`).toBeLessThan(0.01);
  });
};

test.each<Form>(["newer", "older"])("a pose is as computed by hand, from the %s form", (form) => {
  const skeleton = read(form);
  // At half of the time the thigh has gone half of its 60 degrees, the shin on its even curve half of 90.
  pose(skeleton, "kick", 0.25);
  const shin = skeleton.findBone("near shin")!;
  near([shin.worldX, shin.worldY], [20, 45.359]);
  // The foot's two corners: 40 along the shin, which points to -105 degrees, and 12 to each side.
  near(cornersOf(skeleton, "near leg").slice(-4), [-1.944, 9.828, 21.238, 3.616]);
  // On the curve's quarter, 22.65625 per cent of the time have brought 15.625 per cent of the way.
  pose(skeleton, "kick", 0.5 * 0.2265625);
  near([shin.rotation], [-90 * 0.15625]);
});

test("both forms say the same, and so does the oldest", () => {
  const oldest = () =>
    read("older", (file) => {
      // Angles of 0 are left out, and curves are lists.
      const text = JSON.stringify(file.animations)
        .replace(/"angle":-?0,?/g, "")
        .replace(/"curve":([\d.]+),"c2":([\d.]+),"c3":([\d.]+),"c4":([\d.]+)/g, '"curve":[$1,$2,$3,$4]')
        .replaceAll(",}", "}");
      file.animations = JSON.parse(text);
    });
  for (const [animation, time] of [
    ["walk", 0.13],
    ["walk", 0.8],
    ["nod", 0.2],
  ] as const) {
    const [newer, ...others] = [read("newer"), read("older"), oldest()].map((skeleton) => {
      pose(skeleton, animation, time);
      return skeleton.slots.flatMap(({ data }) => cornersOf(skeleton, data.name));
    });
    for (const other of others) near(newer!, other);
  }
});

test("events and ends are heard once each, however long a frame is", () => {
  const skeleton = read("newer");
  expect(pose(skeleton, "walk", 1.6, true)).toEqual(["start", "step 1", "step 2", "complete", "step 1", "step 2"]);
  expect(pose(skeleton, "kick", 3)).toEqual(["start", "complete"]);
  // Shorter than can be counted.
  const flicker = read("newer", (file) => (file.animations.flicker = { events: [{ name: "step", time: 1e-9 }] }));
  expect(pose(flicker, "flicker", 0.1, true).length).toBeLessThan(500);
});

test("one animation takes over from another, and the last fades out", () => {
  const skeleton = read("newer");
  const data = new AnimationStateData(skeleton.data);
  data.defaultMix = 0.2;
  const state = new AnimationState(data);
  const turned = () => {
    state.apply(skeleton);
    return ["near thigh", "neck"].map((name) => Math.round(skeleton.findBone(name)!.rotation * 100) / 100);
  };
  state.setAnimation(0, "kick");
  state.update(0.5);
  expect(turned()).toEqual([-30, 0]);
  state.setAnimation(0, "nod");
  state.update(0.1);
  // Half way: what only the old one turns is half back, what only the new one turns has half of its -8 degrees.
  expect(turned()).toEqual([-60, -4]);
  state.update(0.15);
  expect(turned()).toEqual([-90, -20]);
  state.setEmptyAnimation(0, 0.5);
  state.update(0.25);
  expect(turned()).toEqual([-90, 0]);
  state.update(0.25);
  expect(state.getCurrent(0)).toBeNull();
});

test("legs reach for a place with both bends", () => {
  for (const bendPositive of [true, false]) {
    const skeleton = read("newer", (file) => {
      file.bones.push({ name: "goal", x: 30, y: 30 });
      file.ik = [{ name: "reach", bones: ["near thigh", "near shin"], target: "goal", bendPositive }];
    });
    skeleton.updateWorldTransform();
    const { a, c, worldX, worldY } = skeleton.findBone("near shin")!;
    near([worldX + 40 * a, worldY + 40 * c], [30, 30]);
    // The knee is on one side of the way from the hip, or on the other.
    expect((worldX - 0) * -50 - (worldY - 80) * 30 > 0).toBe(bendPositive);
  }
});

test("a bone takes on half of another's place and turn, and keeps that when its parents are placed again", () => {
  const skeleton = read("newer", (file) => {
    file.bones.push({ name: "goal", x: 30, y: 30, rotation: 40 }, { name: "ahead", x: 50, y: 80 });
    const shares = { mixRotate: 0.5, mixX: 0.5, mixScaleX: 0, mixShearY: 0 };
    file.transform = [{ name: "follow", order: 0, bones: ["near shoulder"], target: "goal", ...shares }];
    file.ik = [{ name: "look", order: 1, bones: ["hip"], target: "ahead" }];
  });
  skeleton.updateWorldTransform();
  const { a, b, c, d, worldX, worldY } = skeleton.findBone("near shoulder")!;
  // From (4, 130) and -90 degrees.
  near([worldX, worldY], [17, 80]);
  const [cos, sin] = [Math.cos((-25 * Math.PI) / 180), Math.sin((-25 * Math.PI) / 180)];
  near([a, b, c, d], [cos, -sin, sin, cos]);
});

test("bones lie along a path, end to end", () => {
  const skeleton = read("newer", (file) => {
    // Straight up from (0, 0) to (0, 90), then, beyond its end, on.
    const vertices = [0, 0, 0, 0, 0, 30, 0, 60, 0, 90, 0, 90];
    file.slots.push({ name: "way", bone: "root", attachment: "way" });
    file.skins[0].attachments.way = { way: { type: "path", vertexCount: 6, vertices } };
    const bones = ["near thigh", "near shin"];
    file.path = [{ name: "climb", bones, target: "way", position: 0.5, rotateMode: "chain" }];
    file.animations.climb = { path: { climb: { position: [{ value: 0 }, { time: 1, value: 1 }] } } };
  });
  const ends = () =>
    ["near thigh", "near shin"].flatMap((name) => {
      const { a, c, worldX, worldY } = skeleton.findBone(name)!;
      return [worldX, worldY, worldX + 40 * a, worldY + 40 * c];
    });
  skeleton.updateWorldTransform();
  near(ends(), [0, 45, 0, 85, 0, 85, 0, 125]);
  pose(skeleton, "climb", 0.1);
  near(ends(), [0, 9, 0, 49, 0, 49, 0, 89]);
});

test.each<[string, (file: any) => void]>([
  ["version 2.1.27 is unknown", (file) => (file.skeleton.spine = "2.1.27")],
  ['no bone "tail"', (file) => (file.slots[0].bone = "tail")],
  ['the corners of "leg" are wrong', (file) => (file.skins[0].attachments["near leg"].leg.vertices[1] = 99)],
  ['"body" has no place', (file) => (file.animations.nod.drawOrder = [{ offsets: [{ slot: "body", offset: 9 }] }])],
  ['no picture "wing"', (file) => (file.skins[0].attachments.head.head.path = "wing")],
])("a skeleton that cannot be shown is refused: %s", (message, change) => {
  expect(() => read("newer", change)).toThrow(message);
});
