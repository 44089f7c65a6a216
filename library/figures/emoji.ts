import { createRequire } from "node:module";
import { Drawing, type Shape } from "./drawing.ts";
import { ellipse, geometry, pathFrom, rectangle } from "./geometry.ts";

const { icons } = createRequire(import.meta.url)("@iconify-json/fluent-emoji-flat/icons.json") as {
  icons: Record<string, { body: string }>;
};

type Attributes = Record<string, string>;

/**
 * A drawing of the emoji set, 32 units wide and high. The set joins all shapes of one colour into one path; here each
 * is a shape of its own, named by its number, so that an eye or a wing can be moved alone.
 */
export function emoji(name: string): Drawing {
  const icon = icons[name];
  if (!icon) throw new Error(`The emoji set has no "${name}"`);
  const unsupported = /<(?!\/|(g|path|circle|ellipse|rect)\b)\w+|clip-path|stroke="/.exec(icon.body);
  if (unsupported) throw new Error(`"${name}" uses ${unsupported[0]}`);

  const shapes: Omit<Shape, "id">[] = [];
  for (const [, tag, text] of icon.body.matchAll(/<(\w+)([^>]*)>/g)) {
    const attributes: Attributes = Object.fromEntries(
      [...text!.matchAll(/([\w-]+)="([^"]*)"/g)].map(([, key, value]) => [key!, value!]),
    );
    if (tag === "g") continue;
    const { fill = "#000000", opacity } = attributes;
    for (const path of separate(outline(tag!, attributes))) {
      shapes.push({ fill, path, ...(opacity && { opacity: Number(opacity) }) });
    }
  }
  return new Drawing(shapes.map((shape, i) => ({ id: String(i), ...shape })));
}

function outline(tag: string, attributes: Attributes): paper.PathItem {
  const number = (key: string) => Number(attributes[key] ?? 0);
  const make: Record<string, () => paper.PathItem> = {
    path: () => pathFrom(attributes.d!, attributes["fill-rule"] === "evenodd" ? "evenodd" : "nonzero"),
    circle: () => ellipse(number("cx"), number("cy"), number("r")),
    ellipse: () => ellipse(number("cx"), number("cy"), number("rx"), number("ry")),
    rect: () => {
      const [x, y] = [number("x"), number("y")];
      return rectangle(x, y, x + number("width"), y + number("height"), number("rx"));
    },
  };
  const path = make[tag]!();
  const transform = attributes.transform;
  if (transform) {
    const turn = /^rotate\(([-\d.]+) ([-\d.]+) ([-\d.]+)\)$/.exec(transform);
    if (!turn) throw new Error(`Unknown transformation ${transform}`);
    path.rotate(Number(turn[1]), new geometry.Point(Number(turn[2]), Number(turn[3])));
  }
  return path;
}

/** The islands of a path, each with its holes. */
function separate(path: paper.PathItem): paper.PathItem[] {
  if (!(path instanceof geometry.CompoundPath)) return [path];
  const rings = (path.children as paper.Path[])
    .filter((ring) => Math.abs(ring.area) > 1e-3)
    .sort((a, b) => Math.abs(b.area) - Math.abs(a.area));
  const islands: { ring: paper.Path; holes: paper.Path[] }[] = [];
  for (const ring of rings) {
    // The smallest island around it was found last.
    const around = islands.findLast((island) => island.ring.contains(ring.interiorPoint));
    const isHole =
      around &&
      !around.holes.some((hole) => hole.contains(ring.interiorPoint)) &&
      (path.fillRule === "evenodd" || ring.clockwise !== around.ring.clockwise);
    if (isHole) around.holes.push(ring);
    else islands.push({ ring, holes: [] });
  }
  // In the order of the path, which is mostly the order of drawing.
  islands.sort((a, b) => a.ring.index - b.ring.index);
  return islands.map(({ ring, holes }) => {
    if (holes.length === 0) return ring.clone({ insert: false });
    const island = new geometry.CompoundPath({ children: [ring, ...holes].map((one) => one.clone({ insert: false })) });
    island.fillRule = path.fillRule;
    return island;
  });
}
