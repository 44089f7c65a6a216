/*
 * Runs `wrapText` over a table of texts at a width of 10, measured in graphemes, so that a family
 * emoji of several code points counts as one.
 */
import { expect, test } from "vitest";
import { wrapText } from "./wrap-text.ts";

test.each([
  ["short", ["short"]],
  ["one two three four", ["one two", "three four"]],
  ["a verylongwordindeed b", ["a", "verylongwo", "rdindeed b"]],
  ["first\nsecond\n\nlast", ["first", "second", "", "last"]],
  // No line begins with a closing mark.
  ["今天我们一起画一只大，大猫", ["今天我们一起画一只", "大，大猫"]],
  ["👨‍👩‍👧👨‍👩‍👧", ["👨‍👩‍👧👨‍👩‍👧"]],
  ["", [""]],
])("%j", (text, lines) => {
  const letters = new Intl.Segmenter();
  expect(wrapText(text, 10, (part) => [...letters.segment(part)].length)).toEqual(lines);
});
