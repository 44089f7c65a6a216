/*
 * Checks how typed layer text becomes a place among four sprites, or null.
 */
import { expect, it } from "vitest";
import { placeOfLayer } from "./sprite-layers.ts";

it.each([
  ["3", 2],
  ["2.9", 1],
  ["-1", 0],
  ["99", 3],
  ["", null],
  ["front", null],
])("layer %j of four is place %j", (text, place) => {
  expect(placeOfLayer(text, 4)).toBe(place);
});
