import fs from "node:fs";
import path from "node:path";
import opentype from "opentype.js";
import { Drawing } from "./drawing.ts";
import { geometry, pathFrom, withoutCrumbs } from "./geometry.ts";

const file = path.join(
  import.meta.dirname,
  "../../node_modules/@fontsource/fredoka/files/fredoka-latin-700-normal.woff",
);
const bytes = fs.readFileSync(file);
const font = opentype.parse(bytes.buffer.slice(bytes.byteOffset, bytes.byteOffset + bytes.length));

/** Face and side of each letter, in turn. */
const colours: [face: string, side: string][] = [
  ["#ff5e59", "#ca0b4a"],
  ["#ff9f2e", "#e8590c"],
  ["#fcd53f", "#f09a1a"],
  ["#4be38d", "#008463"],
  ["#26c9fc", "#0074ba"],
  ["#a17fd5", "#633589"],
  ["#ff6dc6", "#b8157c"],
];

/** A letter or digit of a toy alphabet: thick, with a darker side below and a light upper edge. */
export function letter(character: string, index: number): Drawing {
  const [face, side] = colours[index % colours.length]!;
  const front = pathFrom(font.getPath(character, 0, 0, 32).toPathData(2));
  // Shapes that the font lays over each other become one.
  const outline = withoutCrumbs(front.unite(front.clone()));
  const moved = (down: number) => {
    const copy = outline.clone();
    copy.translate(new geometry.Point(0, down));
    return copy;
  };
  const depth = [1, 2].reduce((whole, down) => whole.unite(moved(down * 1.3)), outline.clone());
  return new Drawing()
    .add("side", side, withoutCrumbs(depth))
    .add("face", face, outline)
    .add("light", "#ffffff", withoutCrumbs(outline.subtract(moved(0.9))))
    .fade("light", 0.45);
}
