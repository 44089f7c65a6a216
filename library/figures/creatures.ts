/*
 * Makes the animated costumes of animals and a few fairy-tale beings, as records from costume name
 * to drawing. Most entries load an emoji, pick out its parts by id and turn, scale, move or warp
 * them; the frog's body and the whole shark are drawn by hand. For regular movements, cycle calls
 * a pose function with a time and a frame number, and swing turns that time into a movement to and
 * fro. Many entries go through facingRight last, so their pivots refer to the picture before that
 * step. Poses start again from the same base drawing, which relies on drawing methods returning a
 * new one.
 */
import { Drawing } from "./drawing.ts";
import { emoji } from "./emoji.ts";
import { blob, ellipse, geometry, pathFrom, polygon, rectangle } from "./geometry.ts";
import { type Costumes, cycle, facingRight, step, swing } from "./motion.ts";

/** Fish swim by turning the tail to us and away again. */
function swim(fish: Drawing, tail: string, root: [number, number]): Costumes {
  // The absolute value narrows the tail on both strokes, while the turn keeps its sign: at swing 1
  // or -1 it is 65% wide and turned by 6 or -6 degrees. Both use the root, so the tail stays
  // attached to the body.
  return facingRight(
    cycle("swimming", 4, (time) =>
      fish.scale(tail, 1 - 0.35 * Math.abs(swing(time)), 1, root).turn(tail, 6 * swing(time), root),
    ),
  );
}

/** The set has only a frog's head. */
function sittingFrog(): Drawing {
  const [green, dark] = ["#00d26a", "#00b85d"];
  // Drawn at the origin and used twice: moved into place as the hind foot, and shrunk to 62% as
  // the hand.
  const foot =
    "M0 3.4C0 1.4 1.6 0 3.6 0H6C8 0 9.6 1.4 9.6 3.4C9.6 4.6 7.2 4.6 6.8 3.4C6.6 4.8 3 4.8 2.8 3.4C2.4 4.6 0 4.6 0 3.4Z";
  const half = new Drawing()
    .add("thigh", dark, ellipse(6.4, 36, 5.6, 5.6))
    .add("foot", "#008463", foot)
    .move("foot", 0.6, 38.6);
  // Separate from the leg half because it is joined after torso and belly and so lies in front of
  // them.
  const arm = new Drawing()
    .add("arm", dark, rectangle(9.4, 29, 12.8, 41, 1.6))
    .add("hand", "#008463", foot)
    .scale("hand", 0.62)
    .move("hand", 6.3, 38.6);
  // Flips about x = 16, the middle of the 32-wide picture: a thigh centred at 6.4 gets its twin at
  // 25.6.
  const mirrored = (side: Drawing) => side.scale("*", -1, 1, [16, 0]);
  // The order of joining is the order of stacking, with the head last so that it covers the top of
  // the torso. It keeps its emoji ids, which the blinking costume needs to remove parts 3 and 4.
  return half
    .join(mirrored(half))
    .add("torso", green, ellipse(16, 33, 8.6, 9))
    .add("belly", "#fcd53f", ellipse(16, 34, 5.4, 7.2))
    .join(arm)
    .join(mirrored(arm))
    .join(emoji("frog"));
}

/** The set's shark is curled up in a leap. */
function swimmingShark(): Drawing {
  const back = pathFrom(
    "M1.2 15.4C3.4 11 9 8.2 15 8.2C20 8.2 23.8 10.6 26.4 13C27.4 10.4 29 7.8 31 6.4C31.4 9.8 30.4 13 29 15C30.4 16.8 31.2 19 30.8 21.4C28.6 20.6 26.8 19 25.8 17C22.6 19.2 18.6 21.4 14 21.4C8.6 21.4 5.4 20.8 3.4 18.8C2 17.8 .8 16.6 1.2 15.4Z",
  );
  // Everything under a wavy line near y = 16.5, as far as x = 26. Cutting the body's outline with
  // it gives a belly that follows the edge exactly and leaves the tail grey.
  const below = pathFrom("M0 16.6C4 17 7 16 11 16.4C16 17 21 17.4 26 16.6V30H0Z");
  return new Drawing()
    .add("back", "#9b9b9b", back)
    .add("back", "#9b9b9b", "M12.4 9.2C13.8 5.8 16.2 3.2 19.4 2.4C19 5 19.2 7.6 20.4 10Z")
    .add("belly", "#d3d3d3", back.intersect(below))
    .add("mouth", "#636363", "M3.2 18.4C5 18.6 7 18.2 8.2 17L8.8 17.6C7.6 19 5.4 19.5 3.8 19.2Z")
    .add("gill", "#636363", rectangle(10.6, 12, 11.4, 15.4, 0.4))
    .add("gill", "#636363", rectangle(12.2, 12, 13, 15.4, 0.4))
    .add("eye", "#212121", ellipse(6.6, 13.2, 0.95))
    .add("fin", "#848484", "M11.4 17C12.6 21 14 24.6 17.8 27C18.8 23.6 18 19.8 15.8 16.8Z");
}

/** Birds, insects and animals of the sea, and what has tails or wings like them. */
export const creatures: Record<string, () => Costumes> = {
  Bat() {
    // The whole bat is turned first, so the pivots further down belong to the turned picture.
    const bat = emoji("bat").turn("*", 45, [16, 16]);
    // The middle of part 2 is the axis. The two wings get opposite angles and hinges 2 to either
    // side of it, which keeps them mirror images.
    const [x] = bat.centreOf("2");
    const flap = (angle: number, width: number) =>
      bat
        .turn("0", angle, [x + 2, 17])
        .turn("1", -angle, [x - 2, 17])
        .scale("0 1", width, 1, [x, 17]);
    return { "flying 1": bat, "flying 2": flap(-28, 0.9), "flying 3": flap(-8, 1), "flying 4": flap(24, 0.85) };
  },
  Bee() {
    const bee = emoji("honeybee");
    // The negative height in the third costume flips the wing over the line y = 13: a point at y =
    // 3 comes out at 20, before the small turn.
    return facingRight({
      "flying 1": bee,
      "flying 2": bee.turn("11", 32, [13, 12]).scale("11", 1, 0.85, [13, 12]),
      "flying 3": bee.scale("11", 1, -0.7, [13, 13]).turn("11", -12, [13, 13]),
    });
  },
  Beetle() {
    const beetle = emoji("beetle");
    // Two sets of three legs turn against each other, and the second frame swaps their directions.
    return cycle("walking", 2, (_, i) =>
      beetle.turn("1 4 6", i ? 6 : -6, [16, 17]).turn("2 3 5", i ? -6 : 6, [16, 17]),
    );
  },
  Butterfly() {
    const butterfly = emoji("butterfly");
    // Everything but parts 11 and 12 counts as wing and is narrowed towards x = 16, while those
    // two keep their width.
    const wings = butterfly.without("11 12").shapes.map(({ id }) => id);
    const fold = (width: number) => butterfly.scale(wings.join(" "), width, 1, [16, 16]);
    return {
      "flying 1": butterfly,
      "flying 2": fold(0.72),
      "flying 3": fold(0.38),
      "flying 4": fold(0.72).scale("*", 1, 0.98),
    };
  },
  Caterpillar() {
    const caterpillar = emoji("bug");
    // Pulls the ends towards x = 16 and lifts the back in half a sine wave between x = 12 and 30.
    // At size 1.8 the left edge moves from 0 to 1.8 and the highest point, at x = 21, rises by
    // 2.88. The maximum with 0 stops the rest from sinking.
    const hump = (size: number) =>
      caterpillar.warp("*", (x, y) => [
        x + (size * (16 - x)) / 16,
        y - 1.6 * size * Math.max(0, Math.sin(((x - 12) / 18) * Math.PI)),
      ]);
    return facingRight({
      "crawling 1": caterpillar,
      "crawling 2": hump(0.9),
      "crawling 3": hump(1.8),
      "crawling 4": hump(0.8),
    });
  },
  Chick() {
    const chick = emoji("baby-chick");
    // The phases are half a cycle apart, so the legs take turns.
    const legs = [
      { parts: "0", left: 0, right: 32, hip: 25, phase: 0 },
      { parts: "2", left: 0, right: 32, hip: 25, phase: 0.5 },
    ];
    return facingRight(
      cycle("walking", 4, (time) => step(chick, legs, time, 22).turn("1 3 4 5", 3 * swing(time), [16, 26])),
    );
  },
  Crab() {
    const crab = emoji("crab");
    return cycle("walking", 4, (time) => {
      // Both sides get the same sign, so the upper groups sway together instead of mirroring each
      // other. The two lower groups turn against one another.
      const way = swing(time);
      return crab
        .turn("0 1 15 4", 10 * way, [8.5, 14])
        .turn("2 3 16 12", 10 * way, [23.5, 14])
        .turn("9 10 5 7", 8 * way, [16, 20])
        .turn("8 11 6", -7 * way, [16, 20]);
    });
  },
  Dolphin() {
    const dolphin = emoji("dolphin");
    return facingRight({
      "jumping 1": dolphin.turn("*", 40, [16, 16]),
      "jumping 2": dolphin,
      "jumping 3": dolphin.turn("*", -35, [16, 16]),
      "jumping 4": dolphin.turn("*", -65, [16, 16]),
    });
  },
  Dragon() {
    const dragon = emoji("dragon");
    const flame = emoji("fire").turn("*", 90, [16, 16]);
    // Scaling about (29, 16) and then moving puts that point at (4.6, 8.6) for every size, so the
    // flame grows out of one spot. The prefix keeps its part ids apart from the dragon's.
    const breathing = (length: number, width: number) =>
      dragon.join(flame.scale("*", length, width, [29, 16]).move("*", -24.4, -7.4), "flame-");
    return facingRight({
      quiet: dragon,
      "breathing fire 1": breathing(0.22, 0.13),
      "breathing fire 2": breathing(0.42, 0.26),
      "breathing fire 3": breathing(0.58, 0.36),
    });
  },
  Duck() {
    const duck = emoji("duck");
    const beak = pathFrom("M2.6 10.2L7 8.6V11.4C5 12.2 3 11.8 2.6 10.2Z");
    // The extra beak goes beneath part 1, which then tilts to uncover it.
    return facingRight({
      swimming: duck,
      nodding: duck.turn("0 1 2", -14, [9, 14]),
      quacking: duck.add("beak", "#f3a20c", beak, "1").turn("1", 10, [7, 7]),
    });
  },
  Fairy() {
    const fairy = emoji("woman-fairy-medium-dark");
    return cycle("flying", 4, (time) =>
      fairy
        .scale("0 1 2 3 4", 0.88 + 0.14 * swing(time + 0.25), 1, [16.1, 11])
        .scale("17", 1 + 0.2 * swing(time))
        .move("*", 0, 0.5 * swing(time)),
    );
  },
  // Body and tail are one shape in this emoji, so the tail is cut off at x = 24.6. The overlap
  // keeps a gap from opening when it turns.
  Fish: () => swim(emoji("fish").cut("0", "tail", rectangle(24.6, 8, 32, 30), { overlap: 0.5 }), "tail", [24.4, 19]),
  Fly() {
    const fly = emoji("fly");
    return cycle("flying", 2, (_, i) => (i ? fly.turn("6 8", 11, [14, 11]).turn("7 9", -11, [18, 11]) : fly));
  },
  Frog() {
    const frog = sittingFrog();
    // The lids sit at 9.5 and 22.5, which is why the second lid line is the first one moved by 13.
    const lid = (x: number) => ellipse(x, 8.5, 3.7);
    const line = pathFrom("M6.4 9.4C8 11 11 11 12.6 9.4L13 10.2C11 12.2 8 12.2 6 10.2Z");
    const tongue = pathFrom("M13 19.4C15 18.9 17 18.9 19 19.4V25C19 26.7 17.7 28 16 28S13 26.7 13 25Z");
    return {
      awake: frog,
      blinking: frog
        .without("3 4")
        .add("lid", "#00b85d", lid(9.5))
        .add("lid", "#00b85d", lid(22.5))
        .add("line", "#1c1c1c", line)
        .add("line-right", "#1c1c1c", line)
        .move("line-right", 13, 0),
      "tongue out": frog.add("tongue", "#f92f60", tongue),
    };
  },
  Jellyfish() {
    const jellyfish = emoji("jellyfish");
    return cycle("swimming", 4, (time) => {
      // The two groups work against each other: at swing 1 the upper one is 87% wide and about
      // 118% tall, the lower one 113% wide and 87% tall.
      const open = 0.13 * swing(time);
      return jellyfish
        .scale("0 1 2 3 4 5 6 7", 1 - open, 1 + 1.4 * open, [16, 17])
        .scale("8 9 10 11 12 13 14", 1 + open, 1 - open, [16, 17]);
    });
  },
  Ladybug() {
    // Parts 7 and 12 reach across the middle. Their right halves become a part of their own, so
    // that each half can follow its own wing case.
    const beetle = emoji("lady-beetle").cut("7 12", "right-spots", rectangle(16, 5, 32, 32));
    // Back and thin wings are slipped in beneath part 5, out of sight until the cases swing apart.
    const open = (angle: number, wing: number) =>
      beetle
        .add("back", "#402a32", ellipse(16, 19, 7.6, 10), "5")
        .add("left-wing", "#aeddff", ellipse(14.6, 21, 3.2, 9), "5")
        .add("right-wing", "#aeddff", ellipse(17.4, 21, 3.2, 9), "5")
        .turn("left-wing", wing, [15, 12])
        .turn("right-wing", -wing, [17, 12])
        .turn("5 7 8 9 12", angle, [15, 9.5])
        .turn("6 10 11 right-spots", -angle, [17, 9.5]);
    return { sitting: beetle, "flying 1": open(42, 22), "flying 2": open(50, 34) };
  },
  Lobster() {
    const lobster = emoji("lobster");
    return cycle("snapping", 4, (time) => {
      // The claws close during one half of the cycle and rest in the other. They turn about their
      // own joints before the arms carry them along, because those pivots are given for the
      // resting picture; at swing 1, part 9 turns 14 and then 9 degrees.
      const shut = 14 * Math.max(0, swing(time));
      return lobster
        .turn("9", shut, [8, 9])
        .turn("10", -shut, [24, 9])
        .turn("9 11", 9 * swing(time), [11, 17])
        .turn("10 12", -9 * swing(time), [21, 17]);
    });
  },
  Mermaid() {
    const mermaid = emoji("woman-merpeople-medium-light");
    return cycle("swimming", 4, (time) =>
      mermaid.warp("0", (x, y) => {
        // Nothing above y = 18 moves. The effect grows evenly to full strength at y = 30, so y =
        // 24 gets half of it, and the later swing for y makes the tail trace a loop.
        const depth = Math.max(0, y - 18) / 12;
        return [x + 2.4 * depth * swing(time), y + 1.2 * depth * swing(time + 0.2)];
      }),
    );
  },
  Octopus() {
    const octopus = emoji("octopus");
    return cycle("swimming", 4, (time) => {
      const open = 0.16 * swing(time);
      return octopus
        .scale("0 1 2 3 4 5 6", 1 - open, 1 + open, [16, 20])
        .scale("7 8 9", 1 + open / 2, 1 - open / 2, [16, 22]);
    });
  },
  Owl() {
    const owl = emoji("owl");
    const lids = (height: number) => {
      // The eyes span y = 6.1 to 12.7. A height of 3.4 covers them down to 9.4, exactly half, and
      // 7 reaches 13 and shuts them.
      const cover = rectangle(0, 0, 32, 6 + height);
      return owl
        .add("lid", "#8a5a44", ellipse(10.4, 9.4, 3.3).intersect(cover))
        .add("lid", "#8a5a44", ellipse(21.6, 9.4, 3.3).intersect(cover));
    };
    return { awake: owl, sleepy: lids(3.4), asleep: lids(7) };
  },
  Parrot() {
    // Its raised wing would show a gap in its back.
    const parrot = emoji("parrot").add("back", "#f70a8d", polygon([17.8, 13.4], [14, 19.6], [20.4, 23]), "4");
    // The wing turns about its shoulder, and the patch added beneath part 4 stays where it is.
    const flap = (angle: number) => parrot.turn("4 6", angle, [13, 13]);
    return facingRight({ sitting: parrot, "flapping 1": flap(-30), "flapping 2": flap(-75) });
  },
  Penguin() {
    // Both feet are one part, so the left one is cut out and the remainder renamed. Each foot then
    // lifts in its own half of the cycle.
    const penguin = emoji("penguin")
      .cut("3", "left-foot", rectangle(0, 20, 16, 32))
      .name("right-foot", "3");
    return cycle("waddling", 4, (time) =>
      penguin
        .move("left-foot", 0, -Math.max(0, swing(time)))
        .move("right-foot", 0, -Math.max(0, -swing(time)))
        .turn("0 1 2 4 5", 5 * swing(time), [16, 27])
        .move("0 1 2 4 5", 0, -0.8 * Math.abs(swing(time))),
    );
  },
  "Puffer Fish"() {
    const fish = emoji("blowfish");
    const blownUp = (size: number) => fish.scale("*", size, size, [16, 16]);
    return facingRight({ small: blownUp(0.72), bigger: blownUp(0.86), "blown up": fish });
  },
  "Red Bird"() {
    const bird = emoji("bird");
    const colour = "#9b0a38";
    const wing = blob([14, 13.5], [18, 11.5], [25, 12.5], [28, 15.5], [23, 19], [16.5, 18.5]);
    // The flying poses drop part 1 and use the drawn wing instead; the sitting pose keeps both.
    const flying = (angle: number) => bird.without("1").add("wing", colour, wing).turn("wing", angle, [16, 15.5]);
    return facingRight({
      sitting: bird.add("wing", colour, wing).turn("wing", 30, [15, 14]).scale("wing", 0.85),
      "flying 1": flying(-55),
      "flying 2": flying(-5),
      "flying 3": flying(48),
    });
  },
  Rooster() {
    const rooster = emoji("rooster");
    const head = "1 5 6 7 8";
    const beak = polygon([3.2, 9], [5.4, 8.2], [5.4, 10.4]);
    // When crowing, the lower beak has to turn together with the head parts, or it would be left
    // behind.
    return facingRight({
      standing: rooster,
      stretching: rooster.turn(head, 12, [8, 13]),
      crowing: rooster.add("beak", "#e8590c", beak, "1").turn(`${head} beak`, 22, [8, 13]),
    });
  },
  Scorpion() {
    const scorpion = emoji("scorpion");
    return cycle("walking", 2, (_, i) =>
      scorpion
        .turn("1 2 3", i ? 8 : -8, [19, 14])
        .turn("4 5 6", i ? 8 : -8, [13, 14])
        .turn("0", i ? 6 : -4, [19, 5]),
    );
  },
  Shark() {
    const shark = swimmingShark();
    // The squared factor leaves everything up to x = 6 still, moves x = 18 by up to 0.6 and x = 30
    // by up to 2.4. Subtracting x / 80 delays the tail, so the wave travels backwards.
    return facingRight(
      cycle("swimming", 4, (time) =>
        // A wave runs through it, ever higher towards the tail.
        shark.warp("*", (x, y) => [x, y + 2.4 * (Math.max(0, x - 6) / 24) ** 2 * swing(time - x / 80)]),
      ),
    );
  },
  Snail() {
    const snail = emoji("snail");
    return facingRight(
      cycle("crawling", 4, (time) =>
        snail.scale("5", 1 + 0.06 * swing(time), 1, [30, 29]).lean("0 1 2 3", 0.2 * swing(time), [6, 8]),
      ),
    );
  },
  Snake() {
    const snake = emoji("snake");
    return facingRight(
      cycle("slithering", 4, (time, i) =>
        (i % 2 ? snake.move("0", 4.4, 0) : snake).warp("*", (x, y) => [x + 0.7 * swing(time - y / 20), y]),
      ),
    );
  },
  Spider() {
    const spider = emoji("spider");
    const centre = new geometry.Point(16, 17);
    // Legs that face each other move apart and together; the body between them stays.
    const walk = (degrees: number) =>
      spider.warp("0", (x, y) => {
        const point = new geometry.Point(x, y);
        const isHead = Math.abs(x - centre.x) < 4.5;
        // Points within 8.5 of the centre stay, those beyond 11.5 turn fully, and at 10 they turn
        // half as far, so the legs bend without tearing. The strip around the head is left out
        // entirely.
        const outside = isHead ? 0 : Math.min(1, Math.max(0, (point.getDistance(centre) - 8.5) / 3));
        // The comparisons come before the equality: the upper left and lower right quarters turn
        // one way, the other two the opposite way.
        const way = x < centre.x === y < centre.y ? 1 : -1;
        const turned = point.rotate(way * degrees * outside, centre);
        return [turned.x, turned.y];
      });
    return cycle("walking", 2, (_, i) => walk(i ? 6 : -6));
  },
  Squid() {
    const squid = emoji("squid");
    return cycle("swimming", 4, (time) =>
      squid
        .turn("1 8 9 10 11", 9 * swing(time), [12, 22])
        .turn("2 4 5 6 7", -9 * swing(time), [20, 22])
        .scale("*", 1, 1 + 0.03 * swing(time), [16, 30]),
    );
  },
  "Tropical Fish": () => swim(emoji("tropical-fish"), "4", [25.5, 18.5]),
  Turtle() {
    const turtle = emoji("turtle");
    const legs = [
      { parts: "0", left: 4, right: 32, hip: 26, phase: 0 },
      { parts: "1", left: 0, right: 28.2, hip: 26, phase: 0.5 },
    ];
    // After the step, points left of x = 7 and above y = 27.2 also slide to and fro. The shift
    // fades in from 0 at x = 7 to its full 0.8 at x = 5, which avoids a kink.
    const walk = cycle("walking", 4, (time) =>
      step(turtle, legs, time, 22).warp("0 3", (x, y) => [
        x < 7 && y < 27.2 ? x + 0.8 * swing(time + 0.25) * Math.min(1, (7 - x) / 2) : x,
        y,
      ]),
    );
    return facingRight({ ...walk, hiding: turtle.without("0 1 3").move("*", 0, 3) });
  },
  Tyrannosaurus() {
    const legs = [
      { parts: "0", left: 13, right: 23, hip: 24, phase: 0 },
      { parts: "1", left: 0, right: 32, hip: 24, phase: 0.5 },
    ];
    return facingRight(cycle("walking", 4, (time) => step(emoji("t-rex"), legs, time)));
  },
  Whale() {
    const whale = emoji("whale");
    const water = "#75e0fc";
    // A larger value lifts the jet and both drops by the same amount: from 0 to 1.6 the drops go
    // from y = 6.6 to 5.
    const spout = (up: number) =>
      whale
        .add(
          "water",
          water,
          pathFrom(
            "M10.4 9.6C10.4 6.6 9 5 6.6 4.8C6.4 3.4 9.6 3.2 11 5.4C12.4 3.2 15.6 3.4 15.4 4.8C13 5 11.6 6.6 11.6 9.6Z",
          ),
        )
        .move("water", 0, 1 - up)
        .add("drop", water, ellipse(5.4, 6.6 - up, 1))
        .add("drop", water, ellipse(16.6, 6.6 - up, 1));
    return facingRight({ swimming: whale, "blowing 1": spout(0), "blowing 2": spout(1.6) });
  },
};
