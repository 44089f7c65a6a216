/*
 * Pins down the names that sprites, scripts, costumes and sounds get as files and folders, since a
 * changed rule would move files that are already committed.
 */
import { expect, it } from "vitest";
import { assetFileName, folderNameOf, sanitizeRepoName, scriptFileName } from "./names.ts";

it.each([
  ["a/b:c", "a-b-c"],
  ["  two \n words ", "two words"],
  ["v1.2...", "v1.2"],
  [".hidden", ".hidden"],
  ["...", "unnamed"],
  [" \t", "unnamed"],
  [undefined, "unnamed"],
  ["a\0b", "a-b"],
  ["猫", "猫"],
])("%j is the file %j", (name, expected) => {
  expect(sanitizeRepoName(name)).toBe(expected);
});

// Each cat takes 4 bytes, so 50 of them fill the 200 allowed. The names differ only in the part
// cut off, and the number made from the whole name separates them.
it("cuts names that no file system takes, and still tells them apart", () => {
  const [one, other] = ["🐈", "🐕"].map((last) => sanitizeRepoName("🐈".repeat(63) + last));
  expect(one).toMatch(/^🐈{50}-[0-9a-f]+$/u);
  expect(one).not.toBe(other);
});

// Invisible letters are ignored for the check but stay in the name. "giraffe" passes because it
// lacks `~` and a digit.
it.each([
  ["project.zb3", "project.zb3-sprite"],
  [".gitignore", ".gitignore-sprite"],
  [".GIT", ".GIT-sprite"],
  [".git.", ".git-sprite"],
  [".gitmodules", ".gitmodules-sprite"],
  [".g\u200cit", ".g\u200cit-sprite"],
  ["git~1", "git~1-sprite"],
  ["giraffe", "giraffe"],
  ["project", "project"],
])("the sprite %j has the folder %j", (name, expected) => {
  expect(folderNameOf(name)).toBe(expected);
});

it("tells scripts apart by a number made of their ids", () => {
  // For "abc", (97 * 31 + 98) * 31 + 99 = 96354, which is 17862 in hexadecimal.
  expect(["abc", "a/b:c", ""].map(scriptFileName)).toEqual(["abc-17862.xml", "a-b-c-56dbc9d.xml", "unnamed-0.xml"]);
});

it("gives costumes and sounds the ending of the first format that is known", () => {
  expect(assetFileName("...", "x.svg", undefined)).toBe("unnamed.svg");
  expect(assetFileName("pop", "x.mp3", undefined, "wav")).toBe("pop.wav");
  expect(assetFileName("pop", undefined)).toBe("pop");
});
