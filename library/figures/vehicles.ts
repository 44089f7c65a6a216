import { emoji } from "./emoji.ts";
import { ellipse, pathFrom, polygon, rectangle } from "./geometry.ts";
import { type Costumes, cycle, facingRight, swing } from "./motion.ts";

/** The body rocks on its springs, and little clouds come out behind. */
function drive(name: string, wheels: string, exhaust: [number, number] | null, lights?: { part: string; on: string }): Costumes {
  const car = emoji(name);
  const body = car
    .without(wheels)
    .shapes.map(({ id }) => id)
    .join(" ");
  return facingRight(
    cycle("drive", 2, (_, i) => {
      let drawing = car.move(body, 0, i ? -0.45 : 0);
      if (lights && i) drawing = drawing.paint(lights.part, lights.on);
      if (!exhaust) return drawing;
      const [x, y] = exhaust;
      const cloud = (left: number, up: number, size: number) => ellipse(x + left, y - up, size);
      return i
        ? drawing.add("smoke", "#d3d3d3", cloud(1.4, 0.2, 0.9)).add("smoke", "#e6e6e6", cloud(3.6, 1.1, 1.3))
        : drawing.add("smoke", "#d3d3d3", cloud(0.9, 0, 0.7)).add("smoke", "#e6e6e6", cloud(2.6, 0.6, 1.1));
    }),
  );
}

export const vehicles: Record<string, () => Costumes> = {
  Car: () => drive("automobile", "8 9", [31, 25]),
  Taxi: () => drive("taxi", "0", null),
  "Police Car": () => drive("police-car", "6 7", [31, 25], { part: "9", on: "#5092ff" }),
  "Fire Engine": () => drive("fire-engine", "8 9", [31, 25], { part: "5", on: "#5092ff" }),
  Ambulance: () => drive("ambulance", "6 7", [31, 25], { part: "13", on: "#f8312f" }),
  Bus: () => drive("bus", "12 13", [31, 25]),
  Tractor: () => drive("tractor", "6 7", null),
  "Racing Car": () => drive("racing-car", "11 12", [31, 26]),
  Train() {
    const train = emoji("locomotive");
    const wheels = ["9 12", "10", "11"];
    return facingRight(
      cycle("drive", 3, (time, i) => {
        const rod = train.move("13", 0.9 * swing(time), 0.5 * swing(time + 0.25));
        void wheels;
        return rod
          .add("steam", "#e6e6e6", ellipse(13 + i, 1 - i, 1.6 + 0.4 * i))
          .add("steam", "#d3d3d3", ellipse(16.5 + 1.6 * i, -1.4 - 1.2 * i, 2.2 + 0.5 * i));
      }),
    );
  },
  Helicopter() {
    const helicopter = emoji("helicopter").cut("0", "rotor", rectangle(2, 5, 24, 8.2));
    return facingRight({
      "fly 1": helicopter,
      "fly 2": helicopter.scale("rotor", 0.55, 1, [12.5, 7]),
      "fly 3": helicopter.scale("rotor", 0.2, 1, [12.5, 7]),
    });
  },
  Airplane() {
    const airplane = emoji("small-airplane").turn("*", 45, [16, 16]);
    const [x, y] = airplane.centreOf("4");
    return { "fly 1": airplane, "fly 2": airplane.scale("4", 1, 0.6, [x, y]), "fly 3": airplane.scale("4", 1, 0.2, [x, y]) };
  },
  Rocket() {
    const rocket = emoji("rocket").turn("*", 45, [16, 16]).without("4");
    const flame = (length: number) =>
      rocket
        .add("flame", "#ff822d", pathFrom(`M4 12.4C${4 - length} 12 ${2 - 2 * length} 15 ${1 - 2 * length} 16C${2 - 2 * length} 17 ${4 - length} 20 4 19.6Z`), "0")
        .add("flame", "#ffde3b", pathFrom(`M4 14C${3 - length / 2} 14 ${2 - length} 15.4 ${1.4 - length} 16C${2 - length} 16.6 ${3 - length / 2} 18 4 18Z`), "0");
    return { "fly 1": flame(2.4), "fly 2": flame(3.6), "engine off": rocket };
  },
  "Flying Saucer"() {
    const saucer = emoji("flying-saucer").turn("*", -15, [16, 16]);
    const lights = ["5", "6", "7", "8", "9"];
    const lit = (odd: number) =>
      lights.reduce((drawing, light, i) => drawing.paint(light, i % 2 === odd ? "#fcd53f" : "#f70a8d"), saucer);
    return { "fly 1": lit(0).without("1"), "fly 2": lit(1).without("1"), "beam of light": lit(0) };
  },
  "Sailing Boat"() {
    const boat = emoji("sailboat");
    return cycle("sail", 4, (time) => boat.turn("0 1 2 3 5", 4 * swing(time), [16, 24]).move("4", 0.5 * swing(time + 0.25), 0));
  },
  "Big Wheel"() {
    const wheel = emoji("ferris-wheel");
    const cabins = [
      ["5", "13"],
      ["10", "18"],
      ["12", "20"],
      ["8", "16"],
      ["6", "14"],
      ["7", "15"],
      ["11", "19"],
      ["9", "17"],
    ] as const;
    return cycle("turn", 3, (time) => {
      const turned = wheel.turn("1 2 3 4", 45 * time, [16.05, 13.7]);
      return cabins.reduce((drawing, [low, high]) => {
        const [x, y] = drawing.centreOf(`${low} ${high}`);
        const angle = (45 * time * Math.PI) / 180;
        const [left, up] = [x - 16.05, y - 13.7];
        return drawing.move(
          `${low} ${high}`,
          left * Math.cos(angle) - up * Math.sin(angle) - left,
          left * Math.sin(angle) + up * Math.cos(angle) - up,
        );
      }, turned);
    });
  },
};

export const things: Record<string, () => Costumes> = {
  Coin() {
    const coin = emoji("coin").without("2 3 4");
    const face = coin.add("star", "#fcd53f", emoji("star").scale("0", 0.42, 0.42, [16, 16]).shapes[0]!.path);
    return { "turn 1": face, "turn 2": face.scale("*", 0.7, 1, [16, 16]), "turn 3": face.scale("*", 0.2, 1, [16, 16]), "turn 4": face.scale("*", -0.7, 1, [16, 16]) };
  },
  Heart() {
    const heart = emoji("red-heart");
    return { "beat 1": heart, "beat 2": heart.scale("*", 1.12, 1.12, [16, 16]), "beat 3": heart.scale("*", 0.95, 0.95, [16, 16]) };
  },
  Star() {
    const star = emoji("star");
    return { "twinkle 1": star, "twinkle 2": star.turn("*", 9, [16, 16.5]).paint("0", "#ffe66b"), "twinkle 3": star.turn("*", 18, [16, 16.5]).scale("*", 0.92, 0.92, [16, 16.5]) };
  },
  Sun() {
    const sun = emoji("sun-with-face");
    return cycle("shine", 3, (time) => sun.turn("0", 30 * time, [16, 16]));
  },
  Fire() {
    const fire = emoji("fire");
    return {
      "burn 1": fire,
      "burn 2": fire.lean("0", 0.12, [16, 29]).scale("1", 0.9, 1.12, [16, 28]),
      "burn 3": fire.scale("0", -1, 0.94, [16, 29]).lean("1", 0.1, [16, 28]),
    };
  },
  Candle() {
    const candle = emoji("candle");
    return { "burn 1": candle, "burn 2": candle.lean("3 4", 0.2, [16, 11]), "burn 3": candle.lean("3 4", -0.2, [16, 11]), out: candle.without("3 4") };
  },
  Bell() {
    const bell = emoji("bell");
    return cycle("ring", 4, (time) => bell.turn("*", 14 * swing(time), [16, 3]).turn("0", 8 * swing(time), [16, 10]));
  },
  "Alarm Clock"() {
    const clock = emoji("alarm-clock");
    return { quiet: clock, "ring 1": clock.turn("1 2 3 4 5 6", -6, [16, 28]), "ring 2": clock.turn("1 2 3 4 5 6", 6, [16, 28]) };
  },
  Drum() {
    const drum = emoji("drum");
    return { "beat 1": drum.turn("13 15", -14, [2, 2]), "beat 2": drum.turn("14 16", 14, [30, 2]) };
  },
  Maracas() {
    const maracas = emoji("maracas");
    return cycle("shake", 2, (_, i) => maracas.turn("*", i ? 9 : -9, [16, 28]));
  },
  Guitar() {
    const guitar = emoji("guitar");
    return { "play 1": guitar, "play 2": guitar.turn("*", 5, [12, 22]) };
  },
  Balloon() {
    const balloon = emoji("balloon");
    const colour = (fill: string, knot: string, shine: string) => balloon.paint("2", fill).paint("1 3", knot).paint("4", shine);
    return {
      red: balloon,
      blue: colour("#00a6ed", "#0074ba", "#83cbff"),
      green: colour("#00d26a", "#008463", "#86f3ba"),
      yellow: colour("#fcd53f", "#f9a23c", "#fff478"),
      burst: emoji("collision").scale("*", 0.9),
    };
  },
  Bomb() {
    const bomb = emoji("bomb");
    const burst = emoji("collision");
    return {
      "burn 1": bomb,
      "burn 2": bomb.turn("0", 22).scale("0", 1.25),
      "explosion 1": burst.scale("*", 0.7),
      "explosion 2": burst.scale("*", 1.15),
    };
  },
  Egg() {
    const chick = emoji("hatching-chick");
    const egg = emoji("egg").paint("0", "#e6e6e6");
    const crack = pathFrom("M6 17L10.5 14L13.5 18L17 13.4L20 17.6L23 14.4L26.4 17.4L26.2 18.6L23 16L20 19.6L17 15.4L13.6 20L10.4 15.8L5.9 18.8Z");
    return { egg, cracked: egg.add("crack", "#9b9b9b", crack.intersect(egg.shapes[0]!.path)), hatching: chick };
  },
  "Light Bulb"() {
    const bulb = emoji("light-bulb");
    return { on: bulb, off: bulb.paint("2", "#b4acbc").paint("5", "#d3d3d3").paint("1", "#636363") };
  },
  Door() {
    const door = emoji("door");
    const dark = rectangle(8, 2, 24, 30, 1.5);
    const open = door.scale("0 1 2 3 4", 0.36, 1, [8, 16]).lean("0 1 2 3 4", 0);
    return { closed: door, open: open.add("way", "#321b41", dark, "0") };
  },
  "Magic Wand"() {
    const wand = emoji("magic-wand");
    return { still: wand };
  },
  "Crystal Ball"() {
    const ball = emoji("crystal-ball");
    return cycle("glow", 3, (_, i) => ["2", "3", "4"].reduce((drawing, star, j) => drawing.scale(star, i === j ? 1.35 : 0.8), ball));
  },
  Ghost() {
    const ghost = emoji("ghost").without("4").add("eye", "#321b41", ellipse(12.3, 8.7, 1.6, 1.6));
    return cycle("float", 4, (time) => ghost.lean("*", 0.07 * swing(time), [16, 29]).move("*", 0, -0.8 * swing(time + 0.25)));
  },
  "Space Monster"() {
    const monster = emoji("alien-monster");
    return { "march 1": monster, "march 2": monster.move("1", 2.6, -1).move("2", -2.6, -1).move("0", 1.2, 1).move("3", -1.2, 1) };
  },
  Pumpkin() {
    const pumpkin = emoji("jack-o-lantern");
    return { dark: pumpkin, "glow 1": pumpkin.paint("1 2 3 4", "#fcd53f"), "glow 2": pumpkin.paint("1 2 3 4", "#ffb02e") };
  },
  Volcano() {
    const volcano = emoji("volcano");
    const sparks = (up: number) =>
      [
        [11, 5],
        [16, 2],
        [21, 5.5],
      ].reduce((drawing, [x, y], i) => drawing.add("spark", i % 2 ? "#fcd53f" : "#ff6723", ellipse(x! + (x! - 16) * up, y! - 3 * up, 1.3)), volcano.without("0 1 2 6"));
    return { smoking: volcano, "eruption 1": sparks(0.3), "eruption 2": sparks(1.1) };
  },
  "Mirror Ball"() {
    return { still: emoji("mirror-ball") };
  },
};
void polygon;
