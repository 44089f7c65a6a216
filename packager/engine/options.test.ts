import { expect, test } from "vitest";
import { Packager } from "./packager.ts";

test.each([
  ["My Game 2.zb3", "my-game", "My Game 2"],
  ["2048.zb3", "packaged-project", "2048"],
  ["Two  Words", "two--words", "Two  Words"],
  ["my.game.zb3", "my", "my.game"],
  [".zb3", "packaged-project", "Packaged Project"],
  ["", "packaged-project", "Packaged Project"],
])("%s is packaged as %s, titled %s", (file, name, title) => {
  expect(Packager.getDefaultPackageNameFromFileName(file)).toBe(name);
  expect(Packager.getWindowTitleFromFileName(file)).toBe(title);
});

test("options that run foreign code are unsafe", () => {
  const { DEFAULT_OPTIONS, usesUnsafeOptions } = Packager;
  const withChange = (change: (options: Packager["options"]) => void) => {
    const options = DEFAULT_OPTIONS();
    change(options);
    return usesUnsafeOptions(options);
  };
  expect(withChange((options) => options.extensions.push("https://example.com/a.js"))).toBe(true);
  expect(withChange(({ cloudVariables }) => Object.assign(cloudVariables, { unsafeCloudBehaviors: true }))).toBe(true);
  expect(withChange(({ custom }) => Object.assign(custom, { js: "1" }))).toBe(true);
  // The changes above were made to records of their own.
  expect(withChange((options) => Object.assign(options, { target: "zip", turbo: true }))).toBe(false);
});
