/*
 * Draws tiny pictures as rows of characters, fills them and compares what comes back as
 * characters, or the raw bytes where shades matter. Reader and writer share one table of colours,
 * so a picture survives the round trip only in those three.
 */
import { expect, it } from "vitest";
import { fillEverywhere, floodFill } from "./flood-fill.ts";

const colors: Record<string, number[]> = { ".": [0, 0, 0, 0], "#": [9, 9, 9, 255], o: [255, 0, 0, 255] };

function read(...rows: string[]): ImageData {
  const data = new Uint8ClampedArray(
    rows
      .join("")
      .split("")
      .flatMap((each) => colors[each]!),
  );
  // A plain object will do, as the fills read nothing but these three fields.
  return { data, width: rows[0]!.length, height: rows.length } as ImageData;
}
function write({ data, width, height }: ImageData): string[] {
  // A colour outside the table finds no key, and `join` turns that into nothing: the row comes out
  // shorter and the comparison fails.
  const name = (i: number) =>
    Object.keys(colors).find((key) => colors[key]!.every((byte, k) => byte === data[i * 4 + k]));
  return Array.from({ length: height }, (_, y) =>
    Array.from({ length: width }, (_, x) => name(y * width + x)).join(""),
  );
}

const maze = ["..#...", ".##.#.", "....#.", "###.#.", "...#.."];
const red = [255, 0, 0, 255] as const;

it("fills what is connected, round every corner and not across one", () => {
  const image = read(...maze);
  expect(floodFill(image, image, 0, 0, red)).toBe(true);
  // The three places at the lower left touch the region only at a corner, so they stay.
  expect(write(image)).toEqual(["oo#ooo", "o##o#o", "oooo#o", "###o#o", "...#oo"]);
  // Every pixel of the region is red already, so nothing changes.
  expect(floodFill(image, image, 0, 0, red)).toBe(false);
  expect(floodFill(image, image, -1, 0, red)).toBe(false);
});

it("finds the region alone, also in the colour that it has", () => {
  const region = read("......", "......", "......", "......", "......");
  floodFill(read(...maze), region, 0, 4, red);
  expect(write(region)).toEqual(["......", "......", "......", "......", "ooo..."]);
  const black = read("...", "...");
  // The fill compares with the output, which is still empty, so black is painted although the
  // source has it.
  floodFill(read("##.", ".#."), black, 0, 0, [9, 9, 9, 255]);
  expect(write(black)).toEqual(["##.", ".#."]);
});

it("takes a gradient with its noise for one region, and stops at an edge", () => {
  const width = 60;
  const data = new Uint8ClampedArray(width * 2 * 4).fill(255);
  // From dark to light in each row, and from there on dark again.
  const lightness = (i: number) => (i < 50 ? 40 + i * 4 + (i % 3) : 40);
  for (let i = 0; i < width * 2; i++) data.fill(lightness(i % width), i * 4, i * 4 + 3);
  const image = { data, width, height: 2 } as ImageData;
  floodFill(image, image, 20, 1, red);
  const isRed = Array.from({ length: width * 2 }, (_, i) => data[i * 4] === 255 && data[i * 4 + 1] === 0);
  expect(isRed.lastIndexOf(true, width - 1)).toBe(49);
  expect(isRed.filter(Boolean)).toHaveLength(100);
});

it("takes the grain of a photo with it, and no dots", () => {
  const data = new Uint8ClampedArray(7 * 3 * 4).fill(100);
  // 15 away from its surroundings: too much for a neighbour, but within the 24 allowed for grain.
  // The other pixel is 60 away.
  data.fill(115, 8 * 4, 8 * 4 + 3);
  data.fill(160, 12 * 4, 12 * 4 + 3);
  const image = { data, width: 7, height: 3 } as ImageData;
  floodFill(image, image, 0, 0, red);
  expect([8, 12].map((place) => data[place * 4])).toEqual([255, 160]);
});

it("paints every pixel of a colour", () => {
  const image = read(...maze);
  fillEverywhere(image, image, 2, 0, red);
  expect(write(image)).toEqual(maze.map((row) => row.replaceAll("#", "o")));
});
