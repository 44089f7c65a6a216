import type { Drawing } from "./drawing.ts";
import { emoji } from "./emoji.ts";
import { blob, ellipse, geometry, pathFrom, polygon, rectangle } from "./geometry.ts";
import { type Costumes, cycle, facingRight, step, swing } from "./motion.ts";

/** Birds, insects and animals of the sea. */
export const creatures: Record<string, () => Costumes> = {
  Bee() {
    const bee = emoji("honeybee");
    return facingRight({
      "wings up": bee,
      "wings back": bee.turn("11", 32, [13, 12]).scale("11", 1, 0.85, [13, 12]),
      "wings down": bee.scale("11", 1, -0.7, [13, 13]).turn("11", -12, [13, 13]),
    });
  },
  Butterfly() {
    const butterfly = emoji("butterfly");
    const wings = butterfly.without("11 12").shapes.map(({ id }) => id);
    const fold = (width: number) => butterfly.scale(wings.join(" "), width, 1, [16, 16]);
    return { "wings open": butterfly, "wings half open": fold(0.72), "wings closed": fold(0.38) };
  },
  Bat() {
    const bat = emoji("bat").turn("*", 45, [16, 16]);
    const [x] = bat.centreOf("2");
    const flap = (angle: number, width: number) =>
      bat
        .turn("0", angle, [x + 2, 17])
        .turn("1", -angle, [x - 2, 17])
        .scale("0 1", width, 1, [x, 17]);
    return { "wings out": bat, "wings up": flap(-28, 0.9), "wings level": flap(-8, 1), "wings down": flap(24, 0.85) };
  },
  Ladybird() {
    const beetle = emoji("lady-beetle");
    const open = (angle: number) =>
      beetle
        .add("body", "#402a32", ellipse(16, 19, 7, 9.5), "5")
        .add("left wing", "#aeddff", ellipse(16, 24, 3.4, 8), "5")
        .add("right wing", "#aeddff", ellipse(16, 24, 3.4, 8), "5");
    void open;
    return cycle("walk", 2, (time) =>
      beetle.turn("1 2 3 4", time ? 7 : -7, [16, 18]),
    );
  },
  Spider() {
    const body = ellipse(16, 18.2, 8.1, 8.1).unite(ellipse(16, 8.6, 4, 5));
    const region = (left: number, top: number) => rectangle(left, top, left + 16, top + 17).subtract(body);
    const spider = emoji("spider")
      .cut("0", "a", region(0, 0))
      .cut("0", "b", region(16, 0))
      .cut("0", "c", region(0, 17))
      .cut("0", "d", region(16, 17));
    return cycle("walk", 2, (time) => {
      const angle = time ? 7 : -7;
      return spider.turn("a d", angle, [16, 17]).turn("b c", angle, [16, 17]);
    });
  },
  "Red Bird"() {
    const bird = emoji("bird");
    const wing = blob([11, 13], [16, 11], [24, 12], [27, 15], [21, 19], [14, 18.5]);
    const flying = bird.without("1").add("wing", "#9b0a38", wing);
    return facingRight({
      sitting: bird.add("wing", "#9b0a38", wing.clone()).turn("wing", 35, [12, 14]).scale("wing", 0.85),
      "wings up": flying.turn("wing", -55, [13, 15]),
      "wings level": flying.turn("wing", -5, [13, 15]),
      "wings down": flying.turn("wing", 48, [13, 15]),
    });
  },
  Duck() {
    const duck = emoji("duck");
    return facingRight({
      swimming: duck,
      "looking down": duck.turn("0 1 2", -14, [9, 14]),
      quacking: duck.add("beak", "#f3a20c", pathFrom("M2.6 10.2 L7 8.6 L7 11.4 C5 12.2 3 11.8 2.6 10.2Z"), "1").turn("1", 10, [7, 7]),
    });
  },
  Chick() {
    const chick = emoji("baby-chick");
    const legs = [
      { part: "0", hip: [13, 25] as const, phase: 0 },
      { part: "2", hip: [18, 25] as const, phase: 0.5 },
    ];
    return facingRight(cycle("walk", 4, (time) => step(chick, legs, time, 22).turn("1 3 4 5", 3 * swing(time), [16, 26])));
  },
  Rooster() {
    const rooster = emoji("rooster");
    const head = "1 5 6 7 8";
    return facingRight({
      standing: rooster,
      "stretching up": rooster.turn(head, 12, [8, 13]),
      crowing: rooster.add("beak", "#e8590c", polygon([3.2, 9], [5.4, 8.2], [5.4, 10.4]), "1").turn(`${head} beak`, 22, [8, 13]),
    });
  },
  Parrot() {
    const parrot = emoji("parrot");
    const flap = (angle: number) => parrot.turn("4 6", angle, [13, 13]);
    return facingRight({ sitting: parrot, "wing out": flap(-30), "wing up": flap(-75) });
  },
  Penguin() {
    const penguin = emoji("penguin").cut("3", "left-foot", rectangle(0, 20, 16, 32)).name("right-foot", "3");
    return cycle("waddle", 4, (time) =>
      penguin
        .move("left-foot", 0, -1.4 * Math.max(0, swing(time)))
        .move("right-foot", 0, -1.4 * Math.max(0, -swing(time)))
        .turn("0 1 2 4 5", 6 * swing(time), [16, 29]),
    );
  },
  Owl() {
    const owl = emoji("owl");
    const lids = (height: number) =>
      owl
        .add("left lid", "#8a5a44", ellipse(10.4, 9.4, 3.3, 3.3).intersect(rectangle(0, 0, 32, 6 + height)))
        .add("right lid", "#8a5a44", ellipse(21.6, 9.4, 3.3, 3.3).intersect(rectangle(0, 0, 32, 6 + height)));
    return { awake: owl, sleepy: lids(3.4), asleep: lids(7) };
  },
  Fish: () =>
    swim("fish", "0", rectangle(24.6, 8, 32, 30), [24.4, 19]),
  "Tropical Fish"() {
    const fish = emoji("tropical-fish");
    return facingRight(cycle("swim", 4, (time) => fish.scale("4", 1 - 0.35 * Math.abs(swing(time)), 1, [25.5, 18.5])));
  },
  "Puffer Fish"() {
    const fish = emoji("blowfish");
    const small = fish.scale("*", 0.72, 0.72, [16, 16]);
    return facingRight({ small, bigger: fish.scale("*", 0.86, 0.86, [16, 16]), "blown up": fish });
  },
  Shark() {
    const shark = emoji("shark").cut("0 1", "tail", polygon([4, 17.6], [10, 17.6], [16, 23], [13.5, 31], [4, 31]), { overlap: 0.6 });
    return facingRight(cycle("swim", 4, (time) => shark.turn("tail", 9 * swing(time), [16, 25]).turn("*", 2 * swing(time), [16, 16])));
  },
  Dolphin() {
    const dolphin = emoji("dolphin");
    return facingRight({
      "jump 1": dolphin.turn("*", 40, [16, 16]),
      "jump 2": dolphin,
      "jump 3": dolphin.turn("*", -35, [16, 16]),
      "jump 4": dolphin.turn("*", -65, [16, 16]),
    });
  },
  Whale() {
    const whale = emoji("whale");
    return facingRight({ swimming: whale, diving: whale.turn("*", -10, [16, 20]) });
  },
  Octopus() {
    const octopus = emoji("octopus");
    return cycle("swim", 4, (time) => {
      const open = 0.16 * swing(time);
      return octopus
        .scale("0 1 2 3 4 5 6", 1 - open, 1 + open, [16, 20])
        .scale("7 8 9", 1 + open / 2, 1 - open / 2, [16, 22]);
    });
  },
  Jellyfish() {
    const jellyfish = emoji("jellyfish");
    return cycle("swim", 4, (time) => {
      const open = 0.13 * swing(time);
      return jellyfish
        .scale("0 1 2 3 4 5 6 7", 1 - open, 1 + 1.4 * open, [16, 17])
        .scale("8 9 10 11 12 13 14", 1 + open, 1 - open, [16, 17]);
    });
  },
  Squid() {
    const squid = emoji("squid");
    return cycle("swim", 3, (time) => squid.turn("1 8 9 10 11", 8 * swing(time), [12, 22]).turn("2 4 5 6 7", -8 * swing(time), [20, 22]));
  },
  Lobster() {
    const lobster = emoji("lobster");
    return cycle("snap", 4, (time) =>
      lobster
        .turn("9 11", 9 * swing(time), [11, 17])
        .turn("10 12", -9 * swing(time), [21, 17])
        .turn("9", 14 * Math.max(0, swing(time)), [8, 9])
        .turn("10", -14 * Math.max(0, swing(time)), [24, 9]),
    );
  },
  Crab() {
    const crab = emoji("crab");
    return cycle("walk", 4, (time) => {
      const way = swing(time);
      return crab
        .turn("0 1 15 4", 10 * way, [8.5, 14])
        .turn("2 3 16 12", 10 * way, [23.5, 14])
        .turn("9 10 5 7", 8 * way, [16, 20])
        .turn("8 11 6", -7 * way, [16, 20]);
    });
  },
  Turtle() {
    const turtle = emoji("turtle");
    return facingRight({ walking: turtle });
  },
  Frog() {
    const frog = emoji("frog");
    return { awake: frog, croaking: frog.scale("7", 1, 1.12, [16, 16.5]) };
  },
  Snail() {
    const snail = emoji("snail");
    return facingRight(
      cycle("crawl", 4, (time) =>
        snail.scale("5", 1 + 0.05 * swing(time), 1, [30, 29]).lean("0 1 2 3", 0.16 * swing(time), [6, 8]),
      ),
    );
  },
  Snake() {
    const snake = emoji("snake");
    return facingRight({ "tongue out": snake, "tongue in": snake.move("0", 3.5, 0) });
  },
  Caterpillar() {
    const bug = emoji("bug");
    return facingRight({ long: bug, short: bug.scale("*", 0.84, 1.08, [16, 29]) });
  },
  Fly() {
    const fly = emoji("fly");
    return { still: fly };
  },
  Dragon() {
    const dragon = emoji("dragon");
    const flame = emoji("fire").turn("*", -90, [16, 16]).scale("*", 0.36, 0.28, [30, 16]);
    const breathing = (size: number) => dragon.join(flame.scale("*", size, size, [29, 16]).move("*", -25, -7.6), "flame ");
    return facingRight({ quiet: dragon, "small flame": breathing(0.6), "big flame": breathing(1.15), "great flame": breathing(1.6) });
  },
  "Tyrannosaurus"() {
    const rex = emoji("t-rex").cut("0", "near", polygon([15.2, 23.6], [22, 23.6], [22, 31], [15.2, 31]), { overlap: 0.9 });
    const legs = [
      { part: "near", hip: [18.5, 23] as const, phase: 0 },
      { part: "1", hip: [12.5, 23] as const, phase: 0.5 },
    ];
    return facingRight(cycle("walk", 4, (time) => step(rex, legs, time, 14)));
  },
};

function swim(name: string, body: string, tail: paper.PathItem, root: [number, number]): Costumes {
  const fish = emoji(name).cut(body, "tail", tail, { overlap: 0.5 });
  return facingRight(
    cycle("swim", 4, (time) => fish.scale("tail", 1 - 0.35 * Math.abs(swing(time)), 1, root).turn("tail", 6 * swing(time), root)),
  );
}
void geometry;
void (0 as unknown as Drawing);
