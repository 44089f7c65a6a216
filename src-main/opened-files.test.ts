/*
 * Checks how `parseOpenedFile` sorts a text into local file, web address or platform project, and
 * which schemes it refuses. The address module is imported first, so it has run before the parser
 * is loaded.
 */
import "#distribution/testing/addresses.ts";
import { expect, test } from "vitest";
import { parseOpenedFile } from "./opened-files.ts";

// Percent signs are decoded in addresses but kept in plain paths, hence `%41.zb`. In the last row
// `%2f` hides the `..` from the URL parser; it shows only after decoding, so no shipped sample is
// matched and the address stays a `url`.
test.each([
  ["game.zb3", { type: "file", name: "game.zb3", path: "/home/me/game.zb3" }],
  ["../a b/%41.zb", { type: "file", name: "%41.zb", path: "/home/a b/%41.zb" }],
  ["file:///tmp/my%20game.zb3", { type: "file", name: "my game.zb3", path: "/tmp/my game.zb3" }],
  ["https://site.example/files/my%20game.zb3?x=1#y", { type: "url", name: "my game.zb3" }],
  ["HTTP://site.example", { type: "url", name: "site.example" }],
  ["https://zorbel.example/projects/123/", { type: "platform", projectId: "123" }],
  ["https://zorbel.example/projects/123/remix", { type: "url", name: "remix" }],
  ["https://extensions.kelvra.example/samples/..%2f..%2fpackage.json", { type: "url" }],
])("%s", (text, expected) => {
  const file = parseOpenedFile(text, "/home/me");
  expect(file).toMatchObject(expected);
  // The id is random, so only its form can be checked: 16 bytes give 32 hex digits.
  expect(file.id).toMatch(/^[0-9a-f]{32}$/);
});

test("other schemes are refused", () => {
  // A string given to `toThrow` needs to be only a part of the message, here the scheme at its
  // end.
  expect(() => parseOpenedFile("javascript:alert(1)", "/")).toThrow("javascript:");
  expect(() => parseOpenedFile("data:,x", "/")).toThrow("data:");
});
