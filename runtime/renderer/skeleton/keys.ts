/** The way from one key to the next: straight, a jump at the end, or handles as x1, y1, x2, y2 for each value. */
export type Way = null | "stepped" | readonly number[];

const bezier = (t: number, from: number, first: number, second: number, to: number): number => {
  const rest = 1 - t;
  return rest * rest * rest * from + 3 * rest * rest * t * first + 3 * rest * t * t * second + t * t * t * to;
};

/** Where a curve is at a time, on its way from 0 to 1. Time only goes forward on it, so halving finds the place. */
function placeAt(time: number, start: number, x1: number, x2: number, end: number): number {
  let low = 0;
  let high = 1;
  for (let i = 0; i < 24; i++) {
    const middle = (low + high) / 2;
    if (bezier(middle, start, x1, x2, end) < time) low = middle;
    else high = middle;
  }
  return (low + high) / 2;
}

/** Values that change over time, given at some points of it. */
export class Keys {
  constructor(
    readonly times: readonly number[],
    /** For each point in time, as many as there are. */
    readonly values: readonly (readonly number[])[],
    readonly ways: readonly Way[],
  ) {}

  get end(): number {
    return this.times.at(-1) ?? 0;
  }

  /** The last key that has come by then; -1 before the first. */
  indexAt(time: number): number {
    let low = 0;
    let high = this.times.length;
    while (low < high) {
      const middle = (low + high) >> 1;
      if (this.times[middle]! <= time) low = middle + 1;
      else high = middle;
    }
    return low - 1;
  }

  /** The value `component` at a time, not before the first key. */
  valueAt(index: number, time: number, component: number): number {
    const start = this.values[index]![component]!;
    const way = this.ways[index];
    if (way === "stepped" || index === this.times.length - 1) return start;
    const end = this.values[index + 1]![component]!;
    const startTime = this.times[index]!;
    const endTime = this.times[index + 1]!;
    if (!way) return start + ((end - start) * (time - startTime)) / (endTime - startTime);
    const at = component * 4;
    const place = placeAt(time, startTime, way[at]!, way[at + 2]!, endTime);
    return bezier(place, start, way[at + 1]!, way[at + 3]!, end);
  }
}
