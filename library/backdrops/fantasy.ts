/*
 * Builds the backdrops of imagined places, from a castle to islands in the air, as a table of
 * functions that each return one layered drawing. Small builders above the table make towers,
 * merlons, flags, toadstools and bare trees from a foot point and a size, and scenes with special
 * pieces define further builders inside their own function. Those pieces are then placed by fixed
 * numbers, from the back of the picture to the front, so moving a line within layers changes what
 * hides what. Much of the placing relies on numbers that agree between neighbouring calls, such as
 * a flag's foot and the tip of the roof below it.
 */
import type { Drawing } from "../figures/drawing.ts";
import { blob, ellipse, pathFrom, polygon } from "../figures/geometry.ts";
import { bar, joints, pane } from "./buildings.ts";
import { bush, cloud, flowers, peak, rock, sky, stars, sun, tree, tufts } from "./nature.ts";
import {
  box,
  darker,
  dice,
  disc,
  face,
  ground,
  hills,
  layers,
  lighter,
  lit,
  type Part,
  shape,
  times,
  union,
} from "./scene.ts";

/** A round tower with a pointed roof. */
const turret = (x: number, y: number, w: number, h: number, wall: string, roof: string): Drawing =>
  layers(
    box(wall, x - w / 2, y - h, x + w / 2, y),
    box(darker(wall, 5), x + w * 0.2, y - h, x + w / 2, y),
    box(lighter(wall, 3), x - w * 0.6, y - h - 5, x + w * 0.6, y - h + 3, 1),
    face(roof, [x - w * 0.62, y - h - 4], [x, y - h - w * 1.35], [x + w * 0.62, y - h - 4]),
    face(darker(roof, 6), [x + w * 0.1, y - h - 4], [x, y - h - w * 1.35], [x + w * 0.62, y - h - 4]),
    shape(
      "#5d6b8c",
      pathFrom(
        `M${x - w * 0.13} ${y - h * 0.62}V${y - h * 0.76}Q${x} ${y - h * 0.86} ${x + w * 0.13} ${y - h * 0.76}V${y - h * 0.62}Z`,
      ),
    ),
  );

/**
 * Here y is the top of the wall, and each block reaches one unit below it so that no seam shows.
 * Blocks and gaps are about one size wide each, which gives the count: from 196 to 288 with size
 * 8, 92 / 16 is rounded down to 5, plus one makes 6 blocks.
 */
const battlements = (left: number, right: number, y: number, size: number, wall: string): Part =>
  times(Math.floor((right - left) / (size * 2)) + 1, (i) => {
    // The step is stretched so that the last block ends exactly at right: (92 - 8) / 5 = 16.8 puts
    // the sixth block at 280 to 288. On a wall narrower than two sizes the count is one, and
    // Math.max keeps the divisor from being 0, which would turn x into NaN.
    const x = left + i * ((right - left - size) / Math.max(1, Math.floor((right - left) / (size * 2))));
    return box(wall, x, y - size, x + size, y + 1);
  });

/**
 * The pole starts one unit below y to overlap what it stands on, and its size is fixed. In the
 * castle, y has to match the roof tip, which a turret puts at y - h - 1.35 * w: for the left rear
 * tower 232 - 92 - 40.5 = 99.5, hence the flag at 100.
 */
const pennant = (x: number, y: number, colour: string): Drawing =>
  layers(bar("#7b6f78", x, y + 1, x, y - 18, 1.4), shape(colour, polygon([x, y - 18], [x + 14, y - 14], [x, y - 9])));

/** It glows in the dark. */
const toadstool = (x: number, y: number, size: number, cap: string): Drawing =>
  layers(
    shape(cap, ellipse(x, y - size * 0.7, size * 0.9), 0.16),
    shape(
      "#f2e6d8",
      pathFrom(
        `M${x - size * 0.13} ${y - size * 0.6}C${x - size * 0.1} ${y - size * 0.3} ${x - size * 0.2} ${y - size * 0.1} ${x - size * 0.18} ${y}H${x + size * 0.18}C${x + size * 0.2} ${y - size * 0.1} ${x + size * 0.1} ${y - size * 0.3} ${x + size * 0.13} ${y - size * 0.6}Z`,
      ),
    ),
    shape(
      cap,
      pathFrom(
        `M${x - size * 0.5} ${y - size * 0.5}C${x - size * 0.48} ${y - size * 1.15} ${x + size * 0.48} ${y - size * 1.15} ${x + size * 0.5} ${y - size * 0.5}Q${x} ${y - size * 0.62} ${x - size * 0.5} ${y - size * 0.5}Z`,
      ),
    ),
    [
      [-0.22, 0.74, 0.07],
      [0.06, 0.88, 0.08],
      [0.27, 0.68, 0.06],
    ].map(([dx, up, r]) => disc("#fff6ea", x + dx! * size, y - up! * size, r! * size)),
  );

/** A bare tree with crooked branches. */
const bareTree = (x: number, y: number, size: number, colour: string): Drawing => {
  // Points are fractions of the tree's size measured from its foot, with negative y upwards; a and
  // b are the widths at the start and the end, also as fractions.
  const branch = (x1: number, y1: number, x2: number, y2: number, a: number, b: number) => {
    // For the tree at 78, 300 with size 150, the trunk's points become [78, 303] and [81, 225].
    const [p, q] = [
      [x + x1 * size, y + y1 * size],
      [x + x2 * size, y + y2 * size],
    ];
    // The corners go round the outline so that the sides don't cross. Width is measured along x
    // and not across the branch, so a slanting branch comes out thinner than its number, and a
    // level one would have no thickness at all. The trunk above is 24 wide at the foot and 15 at
    // its upper end.
    return polygon(
      [p[0]! - (a * size) / 2, p[1]!],
      [q[0]! - (b * size) / 2, q[1]!],
      [q[0]! + (b * size) / 2, q[1]!],
      [p[0]! + (a * size) / 2, p[1]!],
    );
  };
  // Branches begin on or slightly inside the one they grow from: the trunk ends at -0.5 and its
  // continuation starts at -0.48. This overlap, joined by union, gives a single silhouette without
  // gaps at the forks. The highest twigs end at -1, so size is the height of the tree.
  return shape(
    colour,
    union(
      branch(0, 0.02, 0.02, -0.5, 0.16, 0.1),
      branch(0.02, -0.48, -0.04, -0.86, 0.1, 0.03),
      branch(0.02, -0.5, 0.24, -0.78, 0.08, 0.03),
      branch(0.24, -0.77, 0.42, -0.84, 0.05, 0.01),
      branch(0.24, -0.77, 0.26, -1, 0.04, 0.01),
      branch(0.01, -0.36, -0.24, -0.6, 0.08, 0.03),
      branch(-0.24, -0.58, -0.42, -0.62, 0.05, 0.01),
      branch(-0.24, -0.58, -0.28, -0.84, 0.04, 0.01),
      branch(-0.03, -0.8, -0.14, -1, 0.04, 0.01),
    ),
  );
};

/**
 * Looking up a name that isn't in the table gives undefined, so a caller must use the exact key.
 * In "Throne Hall", stones are 57 wide on a step of 60, and odd rows shift left by half a step.
 * Nine per row are needed because of that shift: in an odd row the eighth ends at 447, and the
 * ninth runs from 450 past the right edge at 480.
 */
export const fantasy: Record<string, () => Drawing> = {
  Castle: () => {
    // Walls take their tints from this colour through darker and lighter, so changing it recolours
    // the whole masonry in step.
    const wall = "#d9d3dd";
    const roof = "#c0736f";
    // The rear towers come first, then the keep, the long wall over their lower parts, and last
    // the front towers that cover the wall's ends. Each battlements call repeats the left, right
    // and top of its box, 196, 288, 112 and 146, 340, 176, and must change with it. The path
    // starts at 238 with the gate's own width, 222 to 264, so the two meet without a step.
    return layers(
      sky("#a9d4ef", "#dcecf3", "#fbf1e3"),
      cloud(84, 58, 78),
      cloud(404, 74, 66, "#ffffff", 0.9),
      peak(70, 240, 120, 130, "#bccfdf", "#f5f8fb"),
      peak(430, 240, 130, 146, "#bccfdf", "#f5f8fb"),
      hills("#b5dbb9", 224, 14, 2, 9),
      ground("#9fd09d", [-10, 260], [80, 250], [170, 226], [240, 216], [320, 228], [400, 252], [490, 258]),
      turret(168, 232, 30, 92, wall, roof),
      turret(316, 232, 30, 92, wall, roof),
      box(darker(wall, 3), 196, 112, 288, 230),
      battlements(196, 288, 112, 8, darker(wall, 3)),
      turret(242, 114, 34, 40, lighter(wall, 3), "#7c8fb5"),
      pennant(242, 28, "#e7b25c"),
      pennant(168, 100, "#7c8fb5"),
      pennant(316, 100, "#7c8fb5"),
      box(wall, 146, 176, 340, 236),
      battlements(146, 340, 176, 9, wall),
      turret(142, 242, 34, 84, lighter(wall, 2), roof),
      turret(344, 242, 34, 84, lighter(wall, 2), roof),
      [216, 242, 268].map((x) => pane(x - 5, 138, 10, 16, "#8fb4d0", "#f2eef3", false)),
      shape("#8a6450", pathFrom("M222 238V204C222 186 264 186 264 204V238Z")),
      times(4, (i) => bar("#75533f", 228 + i * 10, 238, 228 + i * 10, 194, 1.4)),
      shape("#eadfc4", pathFrom("M222 238H264C262 262 300 286 330 360H170C200 300 226 270 222 238Z")),
      tree(52, 288, 104, "#74b783"),
      tree(436, 290, 112, "#6cb07c"),
      bush(100, 292, 40, "#84c392"),
      bush(384, 294, 44, "#84c392"),
      tufts(12, 306, 350, "#86bf86", 4),
      flowers(10, 304, 350, ["#ffffff", "#f7b8c6", "#f7da85"], 9),
    );
  },
  "Throne Hall": () =>
    layers(
      box("#cfc3d3", 0, 0, 480, 262),
      times(6, (row) =>
        times(9, (i) =>
          box("#c6b9cb", i * 60 - (row % 2) * 30, row * 44, i * 60 - (row % 2) * 30 + 57, row * 44 + 41, 1),
        ),
      ),
      // Tall windows.
      [96, 330].map((x) => [
        shape("#f1e9f0", pathFrom(`M${x - 5} 190V92C${x - 5} 46 ${x + 59} 46 ${x + 59} 92V190Z`)),
        shape(["#a9d4ef", "#f3ecdc"], pathFrom(`M${x} 185V94C${x} 54 ${x + 54} 54 ${x + 54} 94V185Z`)),
        bar("#f1e9f0", x + 27, 62, x + 27, 186, 3),
        bar("#f1e9f0", x, 112, x + 54, 112, 3),
        bar("#f1e9f0", x, 148, x + 54, 148, 3),
      ]),
      // Columns and banners.
      [24, 184, 276, 436].map((x) => [
        box("#e5dce6", x, 30, x + 20, 262),
        box("#d5c9d8", x + 14, 30, x + 20, 262),
        box("#efe8f0", x - 5, 22, x + 25, 34, 2),
        box("#efe8f0", x - 5, 250, x + 25, 264, 2),
      ]),
      [58, 402].map((x) => [
        shape("#b5596a", polygon([x, 56], [x + 20, 56], [x + 20, 168], [x + 10, 154], [x, 168])),
        disc("#f0c46c", x + 10, 96, 6),
      ]),
      box("#b9a08b", 0, 262, 480, 360),
      joints("#ac937e", 13, { y: 262, step: 42 }, { y: 360, step: 68 }),
      box("#ac937e", 0, 300, 480, 301.4),
      // Steps, carpet and throne.
      box("#d8ccd9", 168, 246, 312, 262),
      box("#c9bccb", 152, 260, 328, 274),
      shape("#b5596a", pathFrom("M216 246H264V274L300 360H180L216 274Z")),
      shape("#e3b765", pathFrom("M216 246H220V274L188 360H180L216 274ZM260 246H264V274L300 360H292L260 274Z")),
      shape("#d9a550", pathFrom("M212 246V160C212 140 226 134 240 122C254 134 268 140 268 160V246Z")),
      shape("#a94c5e", pathFrom("M220 222V166C220 152 230 148 240 140C250 148 260 152 260 166V222Z")),
      box("#d9a550", 206, 200, 214, 246, 2),
      box("#d9a550", 266, 200, 274, 246, 2),
      box("#a94c5e", 214, 216, 266, 230, 2),
      disc("#f4d68c", 240, 134, 4.4),
    ),
  "Enchanted Forest": () => {
    // One roll serves the tall columns and later the glowing dots, and it is made anew on each
    // call of the scene. A column takes three numbers and a dot two, so an extra draw among the
    // columns uses up one the dots would have had.
    const roll = dice(8);
    // The hills darken towards the viewer, and the toadstools stand between the last two of them.
    // The dots come last so that no hill or trunk covers them.
    return layers(
      sky("#2c2c63", "#4f4a8c", "#8a6fa8"),
      stars(50, 7, 130),
      sun(352, 70, 22, "#f7f0dc", "#cfc3ee"),
      times(12, (i) => {
        // Columns are 44 apart and shift by at most 10 either way, so neighbours stay at least 24
        // apart; as a column is 18 wide at its foot, they never touch. Trunk and crown share this
        // x, which is why it is drawn once.
        const x = i * 44 + roll(-10, 10);
        return [
          shape("#5a5291", polygon([x, 300], [x + 4, 0], [x + 14, 0], [x + 18, 300])),
          shape("#5f5899", ellipse(x + 9, roll(0, 60), roll(34, 52), 30), 0.8),
        ];
      }),
      hills("#4d4a85", 268, 12, 3, 5),
      [
        [36, 30],
        [410, 36],
      ].map(([x, w]) => [
        shape(
          "#33345f",
          pathFrom(
            `M${x! - w! * 0.9} 330C${x! - w! * 0.3} 290 ${x! - w! * 0.4} 120 ${x! - w! * 0.7} -10H${x! + w! * 0.7}C${x! + w! * 0.3} 120 ${x! + w! * 0.4} 290 ${x! + w!} 330Z`,
          ),
        ),
      ]),
      shape("#3d3e70", pathFrom("M-10 -10H170C150 40 110 34 88 52C60 74 40 46 -10 66Z")),
      shape("#3d3e70", pathFrom("M490 -10H330C340 30 372 30 396 50C424 70 450 50 490 70Z")),
      hills("#3c4275", 306, 8, 3, 9),
      toadstool(116, 318, 44, "#7fd6d0"),
      toadstool(144, 322, 26, "#e79ac2"),
      toadstool(342, 316, 38, "#e79ac2"),
      toadstool(322, 322, 22, "#7fd6d0"),
      hills("#343a68", 332, 5, 4, 3),
      times(22, () => {
        // Both numbers are drawn before the shapes because the halo and the core need the same
        // centre. The limits keep the dots 20 from the sides and out of the upper sky.
        const [x, y] = [roll(20, 460), roll(110, 310)];
        // The faint halo, about three times as wide as the core, has to come first or it would
        // veil the bright point.
        return [shape("#fdf2b0", ellipse(x, y, 4.6), 0.18), disc("#fdf6cc", x, y, 1.5)];
      }),
    );
  },
  "Candy Land": () => {
    // The head is centred one size above the foot with a radius of 0.4, so the whole is 1.4 sizes
    // tall. The stick runs up to 0.7, a little past the head's lower rim at 0.6, and the head
    // hides its end. One white swirl is turned six times by 60 degrees about the head's centre;
    // its arc has the head's radius, so it follows the rim, and another pivot would throw the
    // swirls off it.
    const lollipop = (x: number, y: number, size: number, colour: string): Drawing =>
      layers(
        box("#fffaf2", x - size * 0.05, y - size * 0.7, x + size * 0.05, y),
        disc(colour, x, y - size, size * 0.4),
        times(6, (i) =>
          shape(
            "#ffffff",
            pathFrom(
              `M${x} ${y - size}Q${x + size * 0.16} ${y - size * 1.26} ${x + size * 0.06} ${y - size * 1.4}A${size * 0.4} ${size * 0.4} 0 0 1 ${x + size * 0.24} ${y - size * 1.32}Q${x + size * 0.26} ${y - size * 1.16} ${x} ${y - size}Z`,
            ),
            0.75,
          ).turn("*", i * 60, [x, y - size]),
        ),
      );
    // The foot point is the tip of the wafer, and the rim lies 0.62 sizes above it. The ice comes
    // second, and its smaller balls hang below the rim to hide the straight edge. For the cone at
    // 60, 262 with size 84, the rim is at about 210 and the ice ends near 171.
    const cone = (x: number, y: number, size: number, ice: string): Drawing =>
      layers(
        face("#e2b27d", [x - size * 0.26, y - size * 0.62], [x + size * 0.26, y - size * 0.62], [x, y]),
        shape(
          ice,
          union(
            ellipse(x, y - size * 0.78, size * 0.3),
            ellipse(x - size * 0.15, y - size * 0.64, size * 0.15),
            ellipse(x + size * 0.15, y - size * 0.64, size * 0.15),
            ellipse(x, y - size * 0.62, size * 0.14),
          ),
        ),
      );
    // The sprinkles look scattered but involve no chance. Their x grows by 26 while i * 17 % 30
    // gives the drop, so the first four lie at 318, 335, 322 and 339. As 17 and 30 share no
    // factor, all 18 heights differ. Each is also turned 47 degrees further than the one before.
    return layers(
      sky("#f8cfe0", "#fde6e4", "#fff6e6"),
      cloud(90, 62, 88, "#ffffff"),
      cloud(372, 50, 74, "#fff3f8"),
      hills("#f3bfd3", 214, 26, 2, 4),
      hills("#c9e8dc", 240, 16, 3, 6),
      cone(60, 262, 84, "#f4a9c0"),
      cone(428, 262, 92, "#b9a5e0"),
      lollipop(130, 274, 72, "#ec8fa9"),
      lollipop(362, 272, 80, "#8fcfc4"),
      lollipop(166, 278, 48, "#f2c46f"),
      shape("#fbe9cf", pathFrom("M-10 290C120 262 340 268 490 288V330H-10Z")),
      ground("#f7d3de", [-10, 306], [150, 294], [330, 304], [490, 296]),
      ground("#fbe1e6", [-10, 334], [150, 326], [330, 338], [490, 328]),
      times(18, (i) =>
        box(
          ["#ec8fa9", "#8fcfc4", "#f2c46f", "#b9a5e0"][i % 4]!,
          14 + i * 26,
          318 + ((i * 17) % 30),
          22 + i * 26,
          321 + ((i * 17) % 30),
          1.5,
        ).turn("*", i * 47),
      ),
    );
  },
  "Haunted House": () =>
    layers(
      sky("#26264f", "#54467c", "#b07a8c", "#e6a98d"),
      stars(40, 3, 130),
      sun(350, 80, 34, "#fbeecb", "#f1d7c0"),
      cloud(330, 104, 70, "#54467c", 0.55),
      cloud(90, 60, 80, "#3a3364", 0.6),
      hills("#4a3c66", 252, 16, 3, 4),
      ground("#3a3156", [-10, 290], [120, 272], [240, 256], [360, 270], [490, 288]),
      // The house on its hill.
      box("#2b2545", 180, 150, 292, 262),
      face("#221d3a", [168, 152], [204, 96], [268, 96], [304, 152]),
      box("#2b2545", 258, 96, 306, 262),
      face("#221d3a", [250, 98], [282, 34], [314, 98]),
      box("#221d3a", 196, 84, 208, 116),
      [
        [194, 168],
        [228, 168],
        [274, 116],
        [274, 170],
      ].map(([x, y]) => [
        shape("#f5c66b", pathFrom(`M${x} ${y! + 26}V${y! + 8}Q${x! + 8} ${y! - 4} ${x! + 16} ${y! + 8}V${y! + 26}Z`)),
        bar("#221d3a", x! + 8, y!, x! + 8, y! + 26, 1.8),
        bar("#221d3a", x!, y! + 14, x! + 16, y! + 14, 1.8),
      ]),
      shape("#f0b25f", pathFrom("M212 262V226Q226 210 240 226V262Z")),
      shape("#3a2d4f", pathFrom("M215 262V228Q226 215 237 228V262Z")),
      bareTree(78, 300, 150, "#251f3d"),
      bareTree(424, 302, 128, "#2b2545"),
      ground("#2e2749", [-10, 306], [160, 292], [330, 300], [490, 304]),
      [130, 352, 386].map((x, i) => [
        shape(
          "#6f6788",
          pathFrom(
            `M${x - 9} ${314 + i * 3}V${294 + i * 3}Q${x} ${282 + i * 3} ${x + 9} ${294 + i * 3}V${314 + i * 3}Z`,
          ),
        ),
      ]),
      // Bats before the moon.
      [
        [330, 62, 1],
        [372, 92, 0.7],
        [300, 44, 0.6],
      ].map(([x, y, k]) =>
        shape(
          "#2b2545",
          pathFrom(
            `M${x} ${y}Q${x! - 5 * k!} ${y! - 6 * k!} ${x! - 13 * k!} ${y! - 4 * k!}Q${x! - 8 * k!} ${y!} ${x! - 7 * k!} ${y! + 4 * k!}Q${x! - 3 * k!} ${y! + 1 * k!} ${x} ${y! + 5 * k!}Q${x! + 3 * k!} ${y! + 1 * k!} ${x! + 7 * k!} ${y! + 4 * k!}Q${x! + 8 * k!} ${y!} ${x! + 13 * k!} ${y! - 4 * k!}Q${x! + 5 * k!} ${y! - 6 * k!} ${x} ${y}Z`,
          ),
        ),
      ),
      hills("#241e3c", 338, 5, 4, 7),
    ),
  "Crystal Cave": () => {
    // Each row gives a blade's sideways offset, its height as a fraction of size, and its own
    // tilt, to which lean is added: with -8 the tilts become -24, 10 and -8. The upright blade is
    // last so that it stands in front of the other two.
    const crystal = (x: number, y: number, size: number, colour: string, lean: number): Drawing =>
      layers(
        shape(colour, ellipse(x, y - size * 0.4, size * 0.7), 0.12),
        [
          [-0.2, 0.62, -16],
          [0.22, 0.54, 18],
          [0, 1, 0],
        ].map(([dx, h, turn]) => {
          // Here w is half the blade's width. The darker right face and the lighter left face meet
          // along cx, which makes the ridge. With size 84 on 302, the middle blade has w of about
          // 10.9, its tip at 218 and its shoulders near 235.5. Turning about [cx, y] keeps the
          // middle of the foot in place while the tip swings.
          const [cx, w, top] = [x + dx! * size, size * 0.13, y - size * h!];
          return layers(
            face(darker(colour, 8), [cx, top], [cx + w, top + w * 1.6], [cx + w, y], [cx, y]),
            face(lighter(colour, 6), [cx, top], [cx - w, top + w * 1.6], [cx - w, y], [cx, y]),
          ).turn("*", turn! + lean, [cx, y]);
        }),
      );
    // Three hollows, each smaller and lighter than the last, give the cave its depth; all run down
    // to 330, where the ground covers their lower ends. A hanging stone has a centre, a length and
    // half its width: [30, 120, 26] spans 4 to 56 at the roof, narrows to about 22 to 38 at y = 72
    // and ends at 120. The stones start at -4, so their flat tops stay out of sight.
    return layers(
      box(["#3a3560", "#4d4577"], 0, 0, 480, 360),
      shape("#5a5088", blob([70, 330], [60, 180], [130, 84], [250, 62], [366, 90], [420, 190], [414, 330])),
      shape("#6d609c", blob([130, 330], [124, 210], [180, 130], [256, 114], [330, 140], [362, 216], [356, 330])),
      shape("#8a7bb8", blob([196, 330], [190, 240], [222, 184], [258, 176], [292, 196], [306, 250], [300, 330])),
      // Stone hangs from the roof.
      [
        [30, 120, 26],
        [76, 76, 18],
        [122, 50, 14],
        [176, 34, 12],
        [318, 40, 13],
        [372, 64, 18],
        [418, 100, 22],
        [456, 140, 26],
      ].map(([x, h, w]) =>
        lit(
          "#2f2a50",
          "#39335e",
          polygon([x! - w!, -4], [x! + w!, -4], [x! + w! * 0.3, h! * 0.6], [x!, h!], [x! - w! * 0.3, h! * 0.6]),
          w! * 0.4,
          0,
        ),
      ),
      ground("#4a4274", [-10, 300], [110, 288], [240, 296], [370, 286], [490, 298]),
      crystal(84, 302, 84, "#7fd0d8", -8),
      crystal(398, 300, 96, "#d79ad0", 8),
      crystal(340, 298, 40, "#8fb5ee", 4),
      crystal(142, 300, 38, "#a9e0b8", -6),
      ground("#3d3764", [-10, 320], [150, 312], [330, 322], [490, 314]),
      rock(214, 330, 30, "#5c5486"),
      rock(286, 338, 20, "#655c90"),
    );
  },
  "Floating Islands": () => {
    // The width w sets every other measure, and y is the level of the flat rock top. The green cap
    // is drawn second and reaches 0.02 of w beyond the rock on both sides, hiding that straight
    // edge. For w = 130 on 210, the rock's lowest point lies at 264.6.
    const island = (x: number, y: number, w: number, top: string): Drawing =>
      layers(
        lit(
          "#a98a76",
          "#bb9c86",
          polygon(
            [x - w * 0.5, y],
            [x - w * 0.36, y + w * 0.16],
            [x - w * 0.24, y + w * 0.2],
            [x - w * 0.1, y + w * 0.42],
            [x + w * 0.04, y + w * 0.3],
            [x + w * 0.16, y + w * 0.34],
            [x + w * 0.34, y + w * 0.14],
            [x + w * 0.5, y],
          ),
          w * 0.06,
          w * 0.02,
        ),
        shape(
          top,
          blob(
            [x - w * 0.52, y + 2],
            [x - w * 0.4, y - w * 0.06],
            [x - w * 0.1, y - w * 0.09],
            [x + w * 0.25, y - w * 0.07],
            [x + w * 0.52, y + 2],
            [x + w * 0.3, y + w * 0.06],
            [x, y + w * 0.05],
            [x - w * 0.3, y + w * 0.07],
          ),
        ),
      );
    // Trees and bushes follow their island, with feet a few units above its y so that they stand
    // within the green cap. The waterfall starts at the second island's level and runs to 318, but
    // the large island drawn later covers its lower end, so the water seems to land there. The
    // tufts are squeezed to 0.55 about x = 290: 0 would move to 130.5 and 480 to 394.5, both
    // within that island's span of 105 to 435.
    return layers(
      sky("#8fc9ec", "#cde8f3", "#fbe9dc"),
      sun(410, 64, 22, "#fff5d6"),
      cloud(330, 150, 100, "#ffffff", 0.7),
      cloud(60, 110, 80, "#ffffff", 0.7),
      island(396, 188, 96, "#9fd3a3"),
      tree(404, 184, 58, "#79bd8a"),
      island(92, 210, 130, "#94cc98"),
      tree(62, 206, 76, "#74b885"),
      bush(112, 206, 30, "#86c595"),
      shape("#a9dcee", pathFrom("M140 210H152C156 240 150 280 154 318H142C144 280 140 240 140 210Z"), 0.8),
      island(256, 132, 70, "#a9d9ab"),
      bush(252, 128, 22, "#8ccb9b"),
      cloud(230, 262, 130, "#ffffff", 0.85),
      island(270, 302, 330, "#8bc78f"),
      tufts(9, 294, 306, "#76b37b", 4).scale("*", 0.55, 1, [290, 300]),
      tree(388, 298, 84, "#6db27e"),
      cloud(40, 340, 140, "#ffffff", 0.9),
      cloud(440, 352, 130, "#ffffff", 0.9),
    );
  },
};
