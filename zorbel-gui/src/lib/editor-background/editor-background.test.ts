// @vitest-environment fresh-jsdom
import { describe, expect, it } from "vitest";
import {
  type EditorBackground,
  getEditorBackgroundStyle,
  getStoredEditorBackground,
  normalizeEditorBackground,
  setStoredEditorBackground,
} from "./editor-background.ts";

// Checks how a stored background is made complete and kept in range, what of it reaches local
// storage, and how its address is quoted for CSS.
describe("the editor background", () => {
  const empty: EditorBackground = { image: null, imageStorage: null, blur: 0, target: "blocks" };

  // The text "55" becomes a number and is cut to 40; -3 rises to 0, and the unknown target falls
  // back to "blocks".
  it.each<[unknown, Partial<EditorBackground>]>([
    [null, {}],
    [{ blur: "55" }, { blur: 40 }],
    [{ blur: -3, target: "roof" }, {}],
    [{ image: "data:x" }, { image: "data:x", imageStorage: "inline" }],
    [{ image: "", imageStorage: "inline" }, {}],
    [{ imageStorage: "indexeddb" }, { imageStorage: "indexeddb" }],
  ])("made of %j", (value, expected) => {
    expect(normalizeEditorBackground(value)).toEqual({ ...empty, ...expected });
  });

  it("leaves a picture of the database out of local storage", () => {
    setStoredEditorBackground({ ...empty, image: "blob:x", imageStorage: "indexeddb", blur: 3 });
    expect(getStoredEditorBackground()).toEqual({ ...empty, imageStorage: "indexeddb", blur: 3 });
  });

  it("cannot break out of its style", () => {
    // Without the backslashes the quote after the a would end the address, and the rest would be
    // read as CSS.
    const style = getEditorBackgroundStyle({ image: 'a"\\b' });
    expect(style["--pq-editor-background-image"]).toBe(String.raw`url("a\"\\b")`);
  });
});
