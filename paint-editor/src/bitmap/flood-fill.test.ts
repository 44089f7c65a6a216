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
  return { data, width: rows[0]!.length, height: rows.length } as ImageData;
}
function write({ data, width, height }: ImageData): string[] {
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
  expect(write(image)).toEqual(["oo#ooo", "o##o#o", "oooo#o", "###o#o", "...#oo"]);
  expect(floodFill(image, image, 0, 0, red)).toBe(false);
  expect(floodFill(image, image, -1, 0, red)).toBe(false);
});

it("finds the region alone, also in the colour that it has", () => {
  const region = read("......", "......", "......", "......", "......");
  floodFill(read(...maze), region, 0, 4, red);
  expect(write(region)).toEqual(["......", "......", "......", "......", "ooo..."]);
  const black = read("...", "...");
  floodFill(read("##.", ".#."), black, 0, 0, [9, 9, 9, 255]);
  expect(write(black)).toEqual(["##.", ".#."]);
});

it("paints every pixel of a colour", () => {
  const image = read(...maze);
  fillEverywhere(image, image, 2, 0, red);
  expect(write(image)).toEqual(maze.map((row) => row.replaceAll("#", "o")));
});
