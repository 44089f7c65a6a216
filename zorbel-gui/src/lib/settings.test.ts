// @vitest-environment jsdom
import { beforeEach, describe, expect, it, vi } from "vitest";
import {
  type EditorBackground,
  getEditorBackgroundStyle,
  getStoredEditorBackground,
  normalizeEditorBackground,
  setStoredEditorBackground,
} from "./editor-background/editor-background.ts";
import { readInterval } from "./restore-points/interval.ts";
import { GUIStorage } from "./storage/gui-storage.ts";
import { getStoredBlockFlyoutWidth, getStoredCustomUI, getStoredToolboxLayout } from "./stored-settings.ts";

beforeEach(() => {
  // Without this, a value stored by one row or test would be read by the next.
  localStorage.clear();
  vi.spyOn(console, "error").mockImplementation(() => {});
  vi.spyOn(console, "debug").mockImplementation(() => {});
});

describe("stored settings", () => {
  // Each row gives a key, the stored text, the reader and its result; null leaves the key unset. A
  // missing pq:customUI means true, but "TRUE" does not, as letter case matters. A width that is
  // no number yields the fallback of 250, and broken JSON yields null. An interval of 0 is kept as
  // it is, while the addon that disables restore points gives -1.
  it.each<[string, string | null, () => unknown, unknown]>([
    ["pq:customUI", null, getStoredCustomUI, true],
    ["pq:customUI", "TRUE", getStoredCustomUI, false],
    ["pq:blockFlyoutWidth", "300", getStoredBlockFlyoutWidth, 300],
    ["pq:blockFlyoutWidth", "wide", () => getStoredBlockFlyoutWidth(250), 250],
    ["pq:toolboxLayout", "{", getStoredToolboxLayout, null],
    ["pq:restore-point-interval", "0", readInterval, 0],
    ["pq:restore-point-interval", "", readInterval, 300_000],
    ["pq:addons", '{"pq-disable-restore-points":{"enabled":true}}', readInterval, -1],
  ])("%s holding %j", (key, stored, read, expected) => {
    if (stored !== null) localStorage.setItem(key, stored);
    expect(read()).toBe(expected);
  });
});

describe("the editor background", () => {
  const empty: EditorBackground = { image: null, imageStorage: null, blur: 0, target: "blocks" };

  // The second value names only what differs from the empty background. The text "55" becomes a
  // number and is cut to 40, -3 is raised to 0, and an unknown target falls back to "blocks". A
  // picture that comes without a storage is taken as inline.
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
    // The blob address comes back as null, while the kind of storage and the blur survive. Such an
    // address would mean nothing after the page has closed.
    setStoredEditorBackground({ ...empty, image: "blob:x", imageStorage: "indexeddb", blur: 3 });
    expect(getStoredEditorBackground()).toEqual({ ...empty, imageStorage: "indexeddb", blur: 3 });
  });

  it("cannot break out of its style", () => {
    // The picture's address holds a quote and a backslash. Each must gain a backslash of its own,
    // or the quote would end the url early.
    const style = getEditorBackgroundStyle({ image: 'a"\\b' });
    expect(style["--pq-editor-background-image"]).toBe(String.raw`url("a\"\\b")`);
  });
});

describe("the default project", () => {
  const load = async (storage: GUIStorage) => (await storage.load(storage.AssetType.Project, "0", "json"))?.data;

  it("can be replaced by the user's own, in other windows too", async () => {
    const storage = new GUIStorage();
    const builtIn = await load(storage);
    // PK are the first two bytes of a zip archive, so the project that ships is packed although it
    // is asked for as json.
    expect(String.fromCharCode(...builtIn!.slice(0, 2))).toBe("PK");
    storage.setCustomDefaultProject(new Uint8Array([1, 2, 3]));
    expect(await load(storage)).toEqual(new Uint8Array([1, 2, 3]));
    // A new storage reads local storage in its constructor, which is how another window comes to
    // the same project.
    expect(await load(new GUIStorage())).toEqual(new Uint8Array([1, 2, 3]));
    storage.removeCustomDefaultProject();
    expect(await load(storage)).toEqual(builtIn);
  });

  it("stays when the new one cannot be kept, and the caller hears of it", async () => {
    const storage = new GUIStorage();
    storage.setCustomDefaultProject(new Uint8Array([1]));
    // Replaced on the prototype, since a property set on localStorage itself would become a stored
    // item.
    const full = vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
      throw new Error("full");
    });
    // The write fails before the cache is renewed, so the project kept earlier goes on being
    // served.
    expect(() => storage.setCustomDefaultProject(new Uint8Array([2]))).toThrow("full");
    full.mockRestore();
    expect(await load(storage)).toEqual(new Uint8Array([1]));
  });
});
