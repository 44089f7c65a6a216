/*
 * Checks what a file's name proposes and how sizes are written.
 */
import { expect, it } from "vitest";
import { describeFontFile, formatFontSize } from "./font-file.ts";

it.each([
  ["my.font.ttf", "my", "ttf"],
  ["Font.woff2", "Font", "woff2"],
  ["Font.zip", "Font", "ttf"],
  ["plain", "plain", "ttf"],
  [".otf", "", "otf"],
])("the file %s proposes the name %j and the format %s", (file, name, format) => {
  expect(describeFontFile(file)).toEqual({ name, format });
});

// 999,999 is still below the limit for MB, so rounding gives 1000.00KB.
it.each([
  [1500, "1.50KB"],
  [999_999, "1000.00KB"],
  [2_500_000, "2.50MB"],
])("%d bytes are %s", (bytes, text) => expect(formatFontSize(bytes)).toBe(text));
