/*
 * Merges small drawings and paintings with a common base and checks what is left of either side.
 * Shapes are known by the name in their path's `d`, so a merged text can be read back as a list of
 * names. Paintings are rows of digits that are turned into pixels and back again.
 */
import { expect, test } from "vitest";
import { type Bitmap, mergeBitmaps } from "./bitmap.ts";
import { type Drawing, mergeDrawings } from "./vector.ts";

/** A drawing as the paint editor writes it, whose left edge is there; the art board's centre is at 240. */
const draw = (left: number, shapes: string[], definitions = ""): Drawing => ({
  text:
    `<svg xmlns="http://www.w3.org/2000/svg" version="1.1" width="50" height="40" viewBox="0 0 50 40">` +
    `${definitions && `<defs>${definitions}</defs>`}<g transform="translate(${-left},-10) scale(0.5)" fill="none">` +
    `${shapes.join("")}</g></svg>`,
  centreX: 240 - left,
  centreY: 170,
});
const shape = (name: string) => `<path d="${name}"/>`;
/**
 * Names come in the order of the text, so the expected lists check which shape lies above which as
 * well.
 */
const namesIn = ({ text }: Drawing) => [...text.matchAll(/d="(\w+)"/g)].map(([, name]) => name);
const [body, eye, hat, tail] = ["body", "eye", "hat", "tail"].map(shape) as [string, string, string, string];

test.each<[string, string[], string[], string[], string[]]>([
  ["what both have added", [body], [body, eye], [body, hat], ["body", "hat", "eye"]],
  ["what one has taken away", [body, eye], [body, eye, hat], [body], ["body", "hat"]],
  ["a background in another colour", [body, eye], [body, eye, hat], [shape("green"), eye], ["green", "eye", "hat"]],
  ["a group", [body], [`<g>${eye}<g>${tail}</g></g>`, body], [body, hat], ["eye", "tail", "body", "hat"]],
])("two drawings keep %s", (_what, base, theirs, mine, expected) => {
  // In the first row `hat` stands on `body`, so it goes in directly after it and comes before
  // `eye`.
  expect(namesIn(mergeDrawings(draw(10, base), draw(10, theirs), draw(10, mine))!)).toEqual(expected);
});

test("shapes stay where they are drawn, and keep their own gradients", () => {
  const gradient = (colour: string) => `<linearGradient id="g"><stop stop-color="${colour}"/></linearGradient>`;
  const filled = (name: string) => `<path d="${name}" fill="url(#g)"/>`;
  const base = draw(10, [body]);
  const merged = mergeDrawings(
    base,
    draw(10, [body, filled("one")], gradient("red")),
    draw(-20, [body, filled("two")], gradient("blue")),
  )!;
  // The frames reach from 10 to 60 and from -20 to 30; together that is -20 to 60, so 80 wide.
  expect(merged.text).toContain(`width="80" height="40"`);
  expect(merged.text).toContain("translate(20,-10)");
  // The centre was 230 from a left edge at 10, and that edge has moved to -20: 230 + 10 + 20 =
  // 260.
  expect(merged.centreX).toBe(260);
  const colourOf = (name: string) => {
    // Both gradients are called `g`, and the second becomes `g-2` in the merge, so the id has to
    // be looked up in the merged text.
    const id = new RegExp(`d="${name}" fill="url\\(#([^)]+)`).exec(merged.text)![1];
    return new RegExp(`id="${id}"><stop stop-color="(\\w+)`).exec(merged.text)![1];
  };
  expect([colourOf("one"), colourOf("two")]).toEqual(["red", "blue"]);
  expect(mergeDrawings(base, { ...base, text: "<svg/>" }, base)).toBeNull();
});

test("two paintings keep the strokes of both", () => {
  /** One row, a digit for each pixel; 0 is transparent. */
  const paint = (row: string, centreX: number): Bitmap => {
    // One 32-bit number is one pixel, and the image sees the same memory as four bytes each.
    const pixels = Uint32Array.from(row, Number);
    return { image: { width: row.length, height: 1, data: new Uint8ClampedArray(pixels.buffer) }, centreX, centreY: 0 };
  };
  // Lined up by their centres, the rows cover -2 to 2. The 2 comes from the first painting, the 0
  // from what the second has erased at the centre, and the 3 from the second.
  const { image, centreX } = mergeBitmaps(paint("111", 1), paint("2111", 2), paint("1013", 1));
  expect([[...new Uint32Array(image.data.buffer)].join(""), centreX]).toEqual(["21013", 2]);
});
