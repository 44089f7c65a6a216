// A walking figure of our own in both forms of skeleton files, which say the same in other words.

export type Form = "newer" | "older";

/** The handles of a curve that starts and ends gently, in shares of the way. */
const GENTLE = [0.25, 0, 0.75, 1] as const;

/**
 * A place on the page in pixels, counted from the top left. Width and height are those of the
 * upright picture, even if it is turned: the arm, 16 by 56 at (110, 2), covers 56 across and 16
 * down. It ends at y 18, which leaves room for the leg at y 22.
 */
interface Region {
  name: string;
  x: number;
  y: number;
  width: number;
  height: number;
  isTurned?: boolean;
  /** Empty edges that were cut off on all sides. */
  edge?: number;
}

/** The page of the atlas, and where each picture is on it. */
export const figurePage: { size: number; regions: Region[] } = {
  size: 256,
  regions: [
    { name: "head", x: 2, y: 2, width: 56, height: 56, edge: 4 },
    { name: "body", x: 62, y: 2, width: 44, height: 64 },
    { name: "arm", x: 110, y: 2, width: 16, height: 56, isTurned: true },
    { name: "leg", x: 110, y: 22, width: 24, height: 80 },
  ],
};

export function figureAtlas(form: Form, picture: string): string {
  const { size, regions } = figurePage;
  const lines = regions.flatMap(({ name, x, y, width, height, isTurned = false, edge = 0 }) => {
    // The size with its empty edges put back. For the head this is 56 + 2 × 4 = 64 both ways,
    // which must agree with the 64 by 64 in `figureSkeleton`.
    const whole = [width + 2 * edge, height + 2 * edge].join(", ");
    return form === "newer"
      ? [
          name,
          `bounds: ${x}, ${y}, ${width}, ${height}`,
          ...(edge ? [`offsets: ${edge}, ${edge}, ${whole}`] : []),
          ...(isTurned ? ["rotate: 90"] : []),
        ]
      : [
          name,
          `  rotate: ${isTurned}`,
          `  xy: ${x}, ${y}`,
          `  size: ${width}, ${height}`,
          `  orig: ${whole}`,
          `  offset: ${edge}, ${edge}`,
          "  index: -1",
        ];
  });
  return ["", picture, `size: ${size}, ${size}`, "filter: Linear, Linear", ...lines, ""].join("\n");
}

/**
 * A missing time means 0. `isGentle` shapes the way from this key to the next one, so on a last
 * key it has no effect.
 */
interface Key {
  time?: number;
  value: number | [x: number, y: number];
  isGentle?: boolean;
}

/** Writes keys of a rotation or of two values. */
function writeKeys(form: Form, keys: Key[]): object[] {
  return keys.map(({ time = 0, value, isGentle }, index) => {
    const values = [value].flat();
    const next = keys[index + 1];
    const [x1, y1, x2, y2] = GENTLE;
    const goals = next ? [next.value].flat() : [];
    // The older form gives the handles as shares of the way, the newer one as real times and
    // values, four numbers for each value. From 28 at 0 to -28 at 0.5 seconds, the newer curve is
    // 0.125, 28, 0.375, -28.
    const curve =
      form === "older"
        ? { curve: x1, c2: y1, c3: x2, c4: y2 }
        : {
            curve: values.flatMap((from, i) => {
              const at = (share: number) => time + share * ((next?.time ?? 0) - time);
              const height = (share: number) => from + share * (goals[i]! - from);
              return [at(x1), height(y1), at(x2), height(y2)];
            }),
          };
    const written =
      values.length === 2 ? { x: values[0], y: values[1] } : { [form === "older" ? "angle" : "value"]: values[0] };
    // A time of 0 is left out. The curve needs a next key: without one, the newer form would have
    // computed NaN from the missing goal.
    return { ...(time && { time }), ...written, ...(isGentle && next && curve) };
  });
}

const ROWS = 8;

/** A leg whose corners near the knee hang on both of its bones. */
function leg(thigh: number) {
  const uvs: number[] = [];
  const vertices: number[] = [];
  const triangles: number[] = [];
  for (let row = 0; row <= ROWS; row++) {
    for (const u of [0, 1]) {
      const v = row / ROWS;
      uvs.push(u, v);
      const [along, across] = [v * 80, (u - 0.5) * 24];
      // The shin's share of the weight: 0 down to 25 along the leg, 1 from 55 on, and 0.5 at the
      // knee at 40.
      const shin = Math.min(1, Math.max(0, (along - 25) / 30));
      // The same point as seen from each bone, hence 40 less along the shin, which starts at the
      // knee. `thigh + 1` relies on each shin following its thigh in the list of bones. Bones
      // without weight are dropped.
      const bones = [
        [thigh, along, across, 1 - shin],
        [thigh + 1, along - 40, across, shin],
      ].filter(([, , , weight]) => weight! > 0);
      // Each corner starts with its number of bones, then has four numbers for each bone. A corner
      // at the top takes 5 numbers, one at the knee 9.
      vertices.push(bones.length, ...bones.flat());
    }
    const at = row * 2;
    if (row < ROWS) triangles.push(at, at + 1, at + 2, at + 2, at + 1, at + 3);
  }
  return { type: "mesh", path: "leg", uvs, vertices, triangles, hull: 2 * ROWS + 2, width: 24, height: 80 };
}

/** Its feet stand on the ground below the origin of "root". "walk" takes a second, "kick" and "nod" half of one. */
export function figureSkeleton(form: Form): object {
  const limb = (name: string) => [
    { name: `${name} thigh`, parent: "hip", rotation: -90, length: 40 },
    { name: `${name} shin`, parent: `${name} thigh`, x: 40, length: 40 },
  ];
  const arm = { path: "arm", x: 24, rotation: 90, width: 16, height: 56 };
  // Slots by name, each with its attachments. The 2 and 4 are the positions of the thighs in
  // `bones` below, counted from 0, so a bone added before them shifts both.
  const skin = {
    "far arm": { arm },
    "far leg": { leg: leg(2) },
    "near leg": { leg: leg(4) },
    body: { body: { y: 28, width: 44, height: 64 } },
    head: { head: { y: 24, width: 64, height: 64 } },
    "near arm": { arm },
  };
  // Ends at the angle it began with, so that the walk repeats without a jump. The opposite sign
  // puts the other limb half a cycle behind.
  const swing = (angle: number): Key[] => [
    { value: angle, isGentle: true },
    { time: 0.5, value: -angle, isGentle: true },
    { time: 1, value: angle },
  ];
  const rotate = (keys: Key[]) => ({ rotate: writeKeys(form, keys) });
  const bend = (early: number, late: number): Key[] => [
    { value: 0, isGentle: true },
    { time: 0.25, value: early, isGentle: true },
    { time: 0.5, value: 0, isGentle: true },
    { time: 0.75, value: late, isGentle: true },
    { time: 1, value: 0 },
  ];
  // Skips the x and y of the two corners in the top row, then moves both corners of the next row
  // by 12 across the leg. This holds as long as those rows hang on one bone each.
  const stretched = { offset: 4, vertices: [0, 12, 0, 12] };
  const deform = [{}, { time: 0.25, ...stretched }, { time: 0.5 }];
  return {
    skeleton: { spine: form === "newer" ? "4.1.24" : "3.8.99", width: 64, height: 200 },
    bones: [
      { name: "root" },
      { name: "hip", parent: "root", y: 80 },
      ...limb("far"),
      ...limb("near"),
      { name: "chest", parent: "hip", length: 60 },
      { name: "neck", parent: "chest", y: 58 },
      { name: "far shoulder", parent: "chest", x: -4, y: 50, rotation: -90, length: 50 },
      { name: "near shoulder", parent: "chest", x: 4, y: 50, rotation: -90, length: 50 },
    ],
    slots: [
      { name: "far arm", bone: "far shoulder", attachment: "arm", color: "c0c0c0ff" },
      { name: "far leg", bone: "far thigh", attachment: "leg", color: "c0c0c0ff" },
      { name: "near leg", bone: "near thigh", attachment: "leg" },
      { name: "body", bone: "chest", attachment: "body" },
      { name: "head", bone: "neck", attachment: "head" },
      { name: "near arm", bone: "near shoulder", attachment: "arm" },
    ],
    skins: form === "newer" ? [{ name: "default", attachments: skin }] : { default: skin },
    events: { step: { int: 1 } },
    animations: {
      walk: {
        bones: {
          "near thigh": rotate(swing(28)),
          "far thigh": rotate(swing(-28)),
          "near shin": rotate(bend(-4, -50)),
          "far shin": rotate(bend(-50, -4)),
          "near shoulder": rotate(swing(-30)),
          "far shoulder": rotate(swing(30)),
          hip: {
            translate: writeKeys(form, [
              { value: [0, -4] },
              { time: 0.25, value: [0, 0] },
              { time: 0.5, value: [0, -4] },
              { time: 0.75, value: [0, 0] },
              { time: 1, value: [0, -4] },
            ]),
          },
        },
        events: [{ name: "step" }, { time: 0.5, name: "step", int: 2 }],
      },
      kick: {
        bones: {
          "near thigh": rotate([{ value: 0 }, { time: 0.5, value: 60 }]),
          "near shin": rotate([
            { value: 0, isGentle: true },
            { time: 0.5, value: -90 },
          ]),
        },
      },
      nod: {
        bones: { neck: rotate([{ value: 0 }, { time: 0.25, value: -20 }, { time: 0.5, value: 0 }]) },
        ...(form === "newer"
          ? { attachments: { default: { "far leg": { leg: { deform } } } } }
          : { deform: { default: { "far leg": { leg: deform } } } }),
      },
    },
  };
}

/** Draws the page of the atlas and gives its address. Uses nothing from outside, so that it can be sent to any page. */
export function drawFigure({ size, regions }: typeof figurePage): string {
  const canvas = document.createElement("canvas");
  canvas.width = canvas.height = size;
  const context = canvas.getContext("2d")!;
  // These call `fill`, which is declared further down. That works because none of them runs before
  // the loop at the end.
  const looks: Record<string, (width: number, height: number) => void> = {
    // Ignores its size: the paths are drawn for 56 by 56, so another size in `figurePage` needs
    // new paths here.
    head: () => {
      fill("#f2b27a", "M28 1 A27 27 0 1 1 27.9 1z");
      fill("#5b3a21", "M2 24 Q6 0 28 1 Q50 0 54 24 Q40 10 2 24z");
      fill("#222222", "M38 26h5v8h-5z M20 26h5v8h-5z M24 42q10 6 20 0v3q-10 6 -20 0z");
    },
    body: (width, height) => {
      fill("#2f7ed8", `M8 0H${width - 8}Q${width} 0 ${width} 10V${height}H0V10Q0 0 8 0z`);
      fill("#ffffff", `M0 26H${width}V36H0z`);
    },
    arm: (width, height) => {
      fill(
        "#f2b27a",
        `M0 8Q0 0 ${width / 2} 0T${width} 8V${height - 6}Q${width} ${height} ${width / 2} ${height}T0 ${height - 6}z`,
      );
      fill("#2f7ed8", `M0 8Q0 0 ${width / 2} 0T${width} 8V24H0z`);
    },
    leg: (width, height) => {
      fill("#35475c", `M0 0H${width}V${height}H0z`);
      fill("#ffcc33", `M${width / 2 - 2} 0h4V${height}h-4z`);
      fill("#a33c2e", `M0 ${height - 12}H${width}V${height}H0z`);
    },
  };
  const fill = (color: string, path: string) => {
    context.fillStyle = color;
    context.fill(new Path2D(path));
  };
  // Each picture is drawn from its own (0, 0), and each transform replaces the last. For the
  // turned arm, (0, 0) lands on (110, 18) and (16, 56) on (166, 2).
  for (const { name, x, y, width, height, isTurned } of regions) {
    // Turned pictures lie on their left side.
    if (isTurned) context.setTransform(0, -1, 1, 0, x, y + width);
    else context.setTransform(1, 0, 0, 1, x, y);
    // Throws for a region whose name has no entry in `looks`.
    looks[name]!(width, height);
  }
  return canvas.toDataURL();
}

/** Addresses of the figure's files, for `setSkeleton`. */
export function figureFiles(form: Form, picture: string): [atlas: string, json: string] {
  // Encoding keeps the line breaks of the atlas, which a bare address would lose.
  const address = (text: string) => `data:text/plain,${encodeURIComponent(text)}`;
  return [address(figureAtlas(form, picture)), address(JSON.stringify(figureSkeleton(form)))];
}
