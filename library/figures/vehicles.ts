/*
 * Makes the costumes of the vehicles. Most road vehicles share `drive`, which needs only the
 * emoji's name, the ids of its wheels and where the smoke comes out; the others move parts of
 * their own. Where `facingRight` is used it gets the finished costumes, so all coordinates here
 * are those of the drawing before that step.
 */
import { emoji } from "./emoji.ts";
import { ellipse, pathFrom, polygon, rectangle } from "./geometry.ts";
import { type Costumes, cycle, facingRight, swing } from "./motion.ts";

/** The body rocks on its springs, and little clouds come out behind. */
function drive(
  name: string,
  wheels: string,
  exhaust: [number, number] | null,
  lights?: { part: string; on: string },
): Costumes {
  const car = emoji(name);
  // The body is whatever remains without the wheels, joined into one list of ids for `move`.
  const body = car
    .without(wheels)
    .shapes.map(({ id }) => id)
    .join(" ");
  return facingRight(
    cycle("driving", 2, (_, i) => {
      // Only the second costume lifts the body, by 0.45, and the wheels stay on the ground.
      let drawing = car.move(body, 0, i ? -0.45 : 0);
      // The lights are on in the second costume only, so they blink as the costumes change.
      if (lights && i) drawing = drawing.paint(lights.part, lights.on);
      if (!exhaust) return drawing;
      const [x, y] = exhaust;
      // `left` is added to x and `up` taken from y. From an exhaust at [31, 25], the larger cloud
      // is at (33.6, 24.4) in the first costume and at (34.6, 23.9), grown from 1.1 to 1.3, in the
      // second.
      const cloud = (left: number, up: number, size: number) => ellipse(x + left, y - up, size);
      return i
        ? drawing.add("smoke", "#d3d3d3", cloud(1.4, 0.2, 0.9)).add("smoke", "#e6e6e6", cloud(3.6, 1.1, 1.3))
        : drawing.add("smoke", "#d3d3d3", cloud(0.9, 0, 0.7)).add("smoke", "#e6e6e6", cloud(2.6, 0.6, 1.1));
    }),
  );
}

/**
 * The numbers in strings are ids of parts and belong to that one emoji, so they have to be looked
 * up again if its drawing changes.
 */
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
    return facingRight(
      cycle("driving", 3, (time, i) => {
        // The two directions are a quarter of the cycle apart, so the rod goes round instead of to
        // and fro.
        const rod = train.move("13", 0.9 * swing(time), 0.5 * swing(time + 0.25));
        // The steam follows the number of the costume: the larger cloud goes from (16.5, -1.4)
        // with size 2.2 to (19.7, -3.8) with size 3.2, then starts small again.
        return rod
          .add("steam", "#e6e6e6", ellipse(13 + i, 1 - i, 1.6 + 0.4 * i))
          .add("steam", "#d3d3d3", ellipse(16.5 + 1.6 * i, -1.4 - 1.2 * i, 2.2 + 0.5 * i));
      }),
    );
  },
  Helicopter() {
    // The rotor is cut out of part 0 to become a part that can be narrowed on its own.
    const helicopter = emoji("helicopter").cut("0", "rotor", rectangle(2, 5, 24, 8.2));
    return facingRight({
      "flying 1": helicopter,
      "flying 2": helicopter.scale("rotor", 0.55, 1, [12.5, 7]),
      "flying 3": helicopter.scale("rotor", 0.2, 1, [12.5, 7]),
    });
  },
  Airplane() {
    const airplane = emoji("small-airplane").turn("*", 45, [16, 16]);
    // The airplane is turned already, so part 4 is squeezed along the upright of the finished
    // picture.
    return {
      "flying 1": airplane,
      "flying 2": airplane.scale("4", 1, 0.6),
      "flying 3": airplane.scale("4", 1, 0.2),
    };
  },
  Rocket() {
    const rocket = emoji("rocket").turn("*", 45, [16, 16]).without("4");
    // Both flames start at x 4 and reach further left the longer they are: at 2.4 the outer tip is
    // at 1 - 4.8 = -3.8 and the inner one at -1, at 3.6 they are at -6.2 and -2.2.
    const flame = (length: number) =>
      rocket
        .add(
          "flame",
          "#ff822d",
          pathFrom(
            `M4 12.4C${4 - length} 12 ${2 - 2 * length} 15 ${1 - 2 * length} 16C${2 - 2 * length} 17 ${4 - length} 20 4 19.6Z`,
          ),
          "0",
        )
        .add(
          "flame",
          "#ffde3b",
          pathFrom(
            `M4 14C${3 - length / 2} 14 ${2 - length} 15.4 ${1.4 - length} 16C${2 - length} 16.6 ${3 - length / 2} 18 4 18Z`,
          ),
          "0",
        );
    return { "flying 1": flame(2.4), "flying 2": flame(3.6), "engine off": rocket };
  },
  "Flying Saucer"() {
    const saucer = emoji("flying-saucer").turn("*", -15, [16, 16]).without("1");
    // `odd` is the remainder that gets yellow: 0 lights parts 5, 7 and 9, and 1 lights parts 6 and
    // 8.
    const lit = (odd: number) =>
      ["5", "6", "7", "8", "9"].reduce(
        (drawing, light, i) => drawing.paint(light, i % 2 === odd ? "#fcd53f" : "#f70a8d"),
        saucer,
      );
    // The beam starts one unit above the lower edge of part 2, so no gap shows between them.
    const [middle, bottom] = [saucer.centreOf("2")[0], saucer.only("2").bounds.bottom - 1];
    const beam = polygon(
      [middle - 4, bottom],
      [middle + 4, bottom],
      [middle + 9, bottom + 13],
      [middle - 9, bottom + 13],
    );
    return {
      "flying 1": lit(0),
      "flying 2": lit(1),
      "beam of light": lit(0).add("beam", "#fcd53f", beam, "2"),
    };
  },
  Sailboat() {
    const boat = emoji("sailboat");
    return cycle("sailing", 4, (time) =>
      boat.turn("0 1 2 3 5", 4 * swing(time), [16, 24]).move("4", 0.5 * swing(time + 0.25), 0),
    );
  },
  "Ferris Wheel"() {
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
    // Eight cabins stand 360 / 8 = 45 degrees apart, so after 45 degrees each has reached the
    // place of the next and the cycle can start over.
    return cycle("turning", 3, (time) => {
      const turned = wheel.turn("1 2 3 4", 45 * time, [16.05, 13.7]);
      // Cabins are moved along the circle but not turned, so they hang upright.
      return cabins.reduce((drawing, [low, high]) => {
        const [x, y] = drawing.centreOf(`${low} ${high}`);
        const angle = (45 * time * Math.PI) / 180;
        const [left, up] = [x - 16.05, y - 13.7];
        // The way from the old place to the turned one. At 15 degrees, a cabin 10 units right of
        // the hub moves by 10 * cos 15° - 10 = -0.34 sideways and 10 * sin 15° = 2.59 down.
        return drawing.move(
          `${low} ${high}`,
          left * Math.cos(angle) - up * Math.sin(angle) - left,
          left * Math.sin(angle) + up * Math.cos(angle) - up,
        );
      }, turned);
    });
  },
};
