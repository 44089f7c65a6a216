/*
 * Runs `placed` on each form in which a sprite can arrive and checks that the same form comes out.
 */
import { expect, test } from "vitest";
import { placed } from "./placement.ts";

const place = { x: 100, y: 50 };
const bytes = new Uint8Array([80, 75]);

// The x decides for the pair: a y of 0 beside an x of -7 is still replaced. Bytes and unreadable
// text come back as they were.
test.each([
  ["a drawn sprite", { name: "a", x: 36, y: 28 }, false, { name: "a", ...place }],
  ["one of the library", '{"x":-7,"y":0,"tags":[]}', false, '{"x":100,"y":50,"tags":[]}'],
  ["one of the library that keeps its place", '{"x":-7,"y":0,"tags":[]}', true, '{"x":-7,"y":0,"tags":[]}'],
  ["a drawn sprite beside those", { x: 36, y: 28 }, true, place],
  ["one of the second version", { zorbelX: 5, zorbelY: 0 }, false, { zorbelX: 100, zorbelY: 50 }],
  ["a file", bytes, false, bytes],
  ["a damaged text", "{", false, "{"],
])("%s", (_name, sprite, keepsLibraryPlaces, expected) => {
  expect(placed(sprite, place, keepsLibraryPlaces)).toEqual(expected);
});
