import { geometry, pathFrom, withoutCrumbs } from "./geometry.ts";

/** A colour, or colours that run into each other from the top of the shape to its bottom. */
export type Paint = string | readonly string[];

/** One coloured shape. Shapes are never changed, only replaced: drawings share them. */
export interface Shape {
  id: string;
  fill: Paint;
  path: paper.PathItem;
  opacity?: number;
}

/** Names of shapes, separated by blanks; "*" stands for all. */
type Parts = string;
type Place = readonly [x: number, y: number];

/** A flat picture made of shapes from back to front. Every operation gives a new drawing. */
export class Drawing {
  constructor(readonly shapes: readonly Shape[] = []) {}

  get bounds(): paper.Rectangle {
    return this.shapes.map(({ path }) => path.bounds).reduce((all, one) => all.unite(one));
  }

  turn(parts: Parts, degrees: number, around: Place = this.centreOf(parts)): Drawing {
    return this.#change(parts, (path) => path.rotate(degrees, new geometry.Point(...around)));
  }

  move(parts: Parts, right: number, down: number): Drawing {
    return this.#change(parts, (path) => path.translate(new geometry.Point(right, down)));
  }

  scale(parts: Parts, x: number, y = x, around: Place = this.centreOf(parts)): Drawing {
    return this.#change(parts, (path) => path.scale(x, y, new geometry.Point(...around)));
  }

  /** Leans the parts over, as grass in the wind: `x` is the way to the right for each unit above `around`. */
  lean(parts: Parts, x: number, around: Place = this.centreOf(parts)): Drawing {
    return this.#change(parts, (path) => path.shear(-x, 0, new geometry.Point(...around)));
  }

  mirror(): Drawing {
    return this.scale("*", -1, 1);
  }

  /** Moves every point on its own, so that stiff shapes bend. */
  warp(parts: Parts, place: (x: number, y: number) => Place): Drawing {
    return this.#replace(parts, (shape) => ({ ...shape, path: warped(shape.path, place) }));
  }

  paint(parts: Parts, fill: Paint): Drawing {
    return this.#replace(parts, (shape) => ({ ...shape, fill }));
  }

  fade(parts: Parts, opacity: number): Drawing {
    return this.#replace(parts, (shape) => ({ ...shape, opacity }));
  }

  without(parts: Parts): Drawing {
    const gone = this.#named(parts);
    return new Drawing(this.shapes.filter((shape) => !gone.has(shape)));
  }

  only(parts: Parts): Drawing {
    const kept = this.#named(parts);
    return new Drawing(this.shapes.filter((shape) => kept.has(shape)));
  }

  /** Puts a shape in front, or directly behind the shape `behind`. */
  add(id: string, fill: Paint, path: paper.PathItem | string, behind?: string): Drawing {
    const shape = { id, fill, path: typeof path === "string" ? pathFrom(path) : path };
    const place = behind === undefined ? this.shapes.length : this.shapes.findIndex((other) => other.id === behind);
    if (place < 0) throw new Error(`The drawing has no part "${behind}"`);
    return new Drawing(this.shapes.toSpliced(place, 0, shape));
  }

  /** Joins another drawing; its shapes are then called `prefix` and their own name. */
  join(other: Drawing, prefix = ""): Drawing {
    return new Drawing([...this.shapes, ...other.shapes.map((shape) => ({ ...shape, id: prefix + shape.id }))]);
  }

  /**
   * Makes what lies in `region` a part of its own, called `id`. The new part reaches `overlap` further into the
   * rest on all sides, so that no gap opens when it turns.
   */
  cut(from: Parts, id: string, region: paper.PathItem, { overlap = 0, behind = false } = {}): Drawing {
    const { bounds } = region;
    const wide = region.clone();
    wide.scale((bounds.width + 2 * overlap) / bounds.width, (bounds.height + 2 * overlap) / bounds.height);
    const chosen = this.#named(from);
    const shapes = this.shapes.flatMap((shape) => {
      if (!chosen.has(shape)) return shape;
      const rest = { ...shape, path: withoutCrumbs(shape.path.subtract(region)) };
      const part = { ...shape, id, path: withoutCrumbs(shape.path.intersect(wide)) };
      return (behind ? [part, rest] : [rest, part]).filter(({ path }) => !path.isEmpty());
    });
    const cut = new Drawing(shapes);
    cut.#named(id);
    return cut;
  }

  /** Calls some shapes by one name, so that they can be moved together. */
  name(id: string, parts: Parts): Drawing {
    return this.#replace(parts, (shape) => ({ ...shape, id }));
  }

  toFront(parts: Parts): Drawing {
    return new Drawing([...this.without(parts).shapes, ...this.only(parts).shapes]);
  }

  toBack(parts: Parts): Drawing {
    return new Drawing([...this.only(parts).shapes, ...this.without(parts).shapes]);
  }

  has(id: string): boolean {
    return this.shapes.some((shape) => shape.id === id);
  }

  centreOf(parts: Parts): Place {
    const { x, y } = this.only(parts).bounds.center;
    return [x, y];
  }

  #named(parts: Parts): Set<Shape> {
    const ids = parts.split(" ");
    const found = new Set(this.shapes.filter(({ id }) => parts === "*" || ids.includes(id)));
    if (parts === "*") return found;
    for (const id of ids) {
      if (!this.has(id)) throw new Error(`The drawing has no part "${id}"`);
    }
    return found;
  }

  #replace(parts: Parts, change: (shape: Shape) => Shape): Drawing {
    const chosen = this.#named(parts);
    return new Drawing(this.shapes.map((shape) => (chosen.has(shape) ? change(shape) : shape)));
  }

  #change(parts: Parts, change: (path: paper.PathItem) => void): Drawing {
    return this.#replace(parts, (shape) => {
      const path = shape.path.clone();
      change(path);
      return { ...shape, path };
    });
  }
}

function warped(original: paper.PathItem, place: (x: number, y: number) => Place): paper.PathItem {
  const path = original.clone();
  const rings = (path.children ?? [path]) as paper.Path[];
  for (const ring of rings) {
    // Long edges need points between their ends to become round.
    for (const curve of [...ring.curves]) {
      const parts = Math.ceil(curve.length / 4);
      for (let left = parts; left > 1; left--) curve.divideAtTime(1 - 1 / left);
    }
    for (const { point, handleIn, handleOut } of ring.segments) {
      const moved = (handle: paper.Point) => new geometry.Point(...place(point.x + handle.x, point.y + handle.y));
      const [before, here, after] = [moved(handleIn), moved(new geometry.Point(0, 0)), moved(handleOut)];
      handleIn.set(before.x - here.x, before.y - here.y);
      handleOut.set(after.x - here.x, after.y - here.y);
      point.set(here.x, here.y);
    }
  }
  return path;
}
