/*
 * Checks that colour texts come out as hexadecimal, and that the numbers of the picker lead back
 * to the colour they came from.
 */
import { expect, test } from "vitest";
import { alphaToHex, colorToPickerHsv, normalizeHexColor, pickerHsvToHex } from "./convert.ts";

test.each([
  ["#ABC", "#aabbcc"],
  ["#abcd", "#aabbccdd"],
  ["#aabbccff", "#aabbcc"],
  ["#aabbccd", "#aabbcc"],
  ["red", "#ff0000"],
  ["rgba(0, 128, 0, 0.5)", "#00800080"],
  ["no colour", "#00000000"],
  ["", "#00000000"],
])("%j is written as %s", (text, hex) => {
  // Half opacity is 0.5 * 255 = 127.5, rounded to 128, hence the `80` at the end of the green.
  expect(normalizeHexColor(text)).toBe(hex);
});

test("the sliders of the picker show a colour, and make it again", () => {
  expect(colorToPickerHsv("#ff000080")).toEqual([0, 100, 100, 128 / 255]);
  // Black says nothing about its saturation: the next brighter colour should be a full one.
  expect(colorToPickerHsv("black")).toEqual([0, 100, 0, 1]);
  const [hue, saturation, brightness, alpha] = colorToPickerHsv("#3a7f12c0");
  expect(pickerHsvToHex(hue, saturation, brightness) + alphaToHex(alpha)).toBe("#3a7f12c0");
});
