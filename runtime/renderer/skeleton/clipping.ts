/** Corners as x, y, u, v one after the other. */
export type Polygon = number[];

/**
 * Twice the signed area of the triangle a, b, (x, y): positive left of the way from a to b, 0 on
 * its line. From (0, 0) to (4, 0), the point (1, 2) gives 8.
 */
const side = (ax: number, ay: number, bx: number, by: number, x: number, y: number) =>
  (bx - ax) * (y - ay) - (by - ay) * (x - ax);

/** Cuts a polygon without holes into triangles, all counter-clockwise; given and made as x, y, x, y ... */
export function triangulate(outline: ArrayLike<number>, count: number): number[][] {
  const corners = Array.from({ length: count }, (_, i) => [outline[i * 2]!, outline[i * 2 + 1]!] as const);
  let area = 0;
  corners.forEach(([x, y], i) => {
    const [nextX, nextY] = corners[(i + 1) % count]!;
    area += x * nextY - nextX * y;
  });
  // A negative sum means clockwise; the ear test below and the inside test in `clip` both need
  // counter-clockwise corners.
  if (area < 0) corners.reverse();
  const triangles: number[][] = [];
  while (corners.length > 2) {
    const { length } = corners;
    const ear = corners.findIndex((tip, i) => {
      const before = corners[(i + length - 1) % length]!;
      const after = corners[(i + 1) % length]!;
      // A tip that bends inward or lies straight cannot be cut off.
      if (side(...before, ...tip, ...after) <= 0) return false;
      return !corners.some(
        (corner) =>
          corner !== before &&
          corner !== tip &&
          corner !== after &&
          side(...before, ...tip, ...corner) >= 0 &&
          side(...tip, ...after, ...corner) >= 0 &&
          side(...after, ...before, ...corner) >= 0,
      );
    });
    // Without an ear, corner 0 goes, so each round removes one corner and the loop ends.
    const at = Math.max(ear, 0);
    const triangle = [(at + length - 1) % length, at, (at + 1) % length].flatMap((i) => [...corners[i]!]);
    // Without an ear, what is left has no area.
    if (ear >= 0) triangles.push(triangle);
    corners.splice(at, 1);
  }
  return triangles;
}

/** What of a polygon lies within a triangle. */
export function clip(polygon: Polygon, triangle: readonly number[]): Polygon {
  let rest = polygon;
  // Each edge cuts what the edges before it left, keeping its left side.
  for (let i = 0; i < 6 && rest.length > 0; i += 2) {
    const [ax, ay] = [triangle[i]!, triangle[i + 1]!];
    const [bx, by] = [triangle[(i + 2) % 6]!, triangle[(i + 3) % 6]!];
    const kept: Polygon = [];
    for (let at = 0; at < rest.length; at += 4) {
      const next = (at + 4) % rest.length;
      const here = side(ax, ay, bx, by, rest[at]!, rest[at + 1]!);
      const there = side(ax, ay, bx, by, rest[next]!, rest[next + 1]!);
      if (here >= 0) kept.push(rest[at]!, rest[at + 1]!, rest[at + 2]!, rest[at + 3]!);
      // Ends on the same side have no crossing; past here the divisor below cannot be 0.
      if (here >= 0 === there >= 0) continue;
      // With 6 here and -2 there, the crossing lies at 6 / 8 = 0.75 of the way; u and v are
      // blended alike.
      const share = here / (here - there);
      for (let k = 0; k < 4; k++) kept.push(rest[at + k]! + (rest[next + k]! - rest[at + k]!) * share);
    }
    rest = kept;
  }
  return rest;
}
