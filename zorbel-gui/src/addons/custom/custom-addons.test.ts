// @vitest-environment fresh-jsdom
import "fake-indexeddb/auto";
import { beforeEach, expect, it, vi } from "vitest";
import { packArchive } from "#runtime/serialise/pack.ts";
import { CustomAddonsDB, customAddonsDB } from "./custom-addons-db.ts";
import { installAddon } from "./install-addon.ts";
import { type PackedFile, readFolder, readZip } from "./read-package.ts";

/** A folder with these files. */
const folder = (name: string, files: Record<string, string | object>) => {
  // The folder's name goes in front, because `readFolder` takes the first part of the first path
  // as the name and cuts it off again: `my-lamp/img/a.png` is kept as `img/a.png`.
  const packed: PackedFile[] = Object.entries(files).map(([path, content]) => ({
    path: `${name}/${path}`,
    // Strings go in as they are, so `"{"` makes a broken `addon.json`; other values become JSON.
    read: async () => new Blob([typeof content === "string" ? content : JSON.stringify(content)]),
  }));
  return readFolder(packed);
};
/**
 * `replace` is the user's answer, used only when the id is already taken.
 */
const install = async (name: string, files: Record<string, string | object>, replace = true) =>
  installAddon(await folder(name, files), () => replace);
const manifest = { name: "Lamp", description: "Glows" };

beforeEach(async () => {
  // Emptying the list is enough to start without addons, since the shared `customAddonsDB` looks
  // it up here and the tests can change it from outside. The database itself is not emptied.
  localStorage.clear();
  vi.spyOn(console, "error").mockImplementation(() => {});
});

it("takes a folder with a manifest, by the files' kinds", async () => {
  const files = {
    "addon.json": { ...manifest, enabledByDefault: false, credits: ["Ann", { name: "Bo" }] },
    "lamp.js": "on()",
    "img/a.png": "x",
    "a.txt": "",
  };
  // The result is the manifest's name, while the id `my-lamp` comes from the folder.
  expect(await install("my-lamp", files)).toBe("Lamp");
  const addon = (await customAddonsDB.getAddon("my-lamp"))!;
  // `a.txt` is left out by its ending and `addon.json` is kept apart from the files. The picture
  // becomes a data URL.
  expect(addon.files).toEqual({ "lamp.js": "on()", "img/a.png": `data:image/png;base64,${btoa("x")}` });
  // A credit that is mere text, like "Ann", is dropped, and missing lists are filled in.
  expect(addon.manifest).toMatchObject({
    tags: ["custom"],
    credits: [{ name: "Bo" }],
    settings: [],
    enabledByDefault: false,
  });
});

it("makes a manifest for a folder without one", async () => {
  await install("My Addon!", { "userscript.js": "1", "style.css": "a{}" });
  // The id is the name in small letters, with a hyphen for each character other than a-z, 0-9 and
  // the hyphen: the space and the "!" both become one.
  expect(customAddonsDB.getAllManifests()["my-addon-"]).toMatchObject({
    name: "My Addon!",
    description: "Custom addon: My Addon!",
    userscripts: [{ url: "userscript.js" }],
    userstyles: [{ url: "style.css" }],
    enabledByDefault: true,
  });
});

/**
 * Incomplete by itself, for a select needs `potentialValues`; the rows below change one thing
 * each.
 */
const select = { id: "place", name: "Place", type: "select" };
// Each row has a title, the content of `addon.json` and the expected message. A string needs to be
// only a part of the message. The pattern with `^` and `$` also proves that a text in place of a
// list gives a single error, with none about its letters as scripts.
it.each([
  ["a broken manifest", "{", "Invalid JSON in addon.json: "],
  ["no object", 5, "Invalid manifest:\nManifest is missing"],
  ["a built-in id", { ...manifest, id: "find-bar" }, "Invalid addon ID: ID belongs to a built-in addon"],
  ["a short id", { ...manifest, id: "ab" }, "Invalid addon ID: ID must be between 3 and 50 characters"],
  ["a wrong id", { ...manifest, id: "My-Addon" }, "Invalid addon ID: ID must contain only"],
  ["no description", { name: "Lamp" }, 'Missing or invalid "description" field'],
  [
    "a text for a list",
    { ...manifest, userscripts: "a.js" },
    /^Invalid manifest:\nField "userscripts" must be an array$/,
  ],
  [
    "a script that is not there",
    { ...manifest, userscripts: [{ url: "b.js" }] },
    'Referenced userscript "b.js" not found',
  ],
  [
    "an unknown type",
    { ...manifest, settings: [{ ...select, type: "untranslated" }] },
    'Setting 0: invalid type "untranslated"',
  ],
  ["a choice without options", { ...manifest, settings: [select] }, 'Setting 0: missing or invalid "potentialValues"'],
  [
    "options without names",
    { ...manifest, settings: [{ ...select, potentialValues: [{ id: "a" }] }] },
    "potentialValues",
  ],
  [
    "a reserved setting",
    { ...manifest, settings: [{ ...select, id: "dirty", type: "string" }] },
    'the id "dirty" is reserved',
  ],
  [
    "a condition on what is not there",
    { ...manifest, settings: [{ ...select, type: "string", if: { addonEnabled: "moon", settings: { sun: 1 } } }] },
    /unknown addon "moon"\n.*unknown setting "sun"/,
  ],
])("refuses %s", async (_what, content, message) => {
  // The folder's name makes a valid id, so a refused id can only come from the manifest.
  const installing = install("some-addon", { "addon.json": content as object, "a.js": "1" });
  await expect(installing).rejects.toThrow(message);
  // The checks come before the first write, so a refusal leaves no record.
  expect(customAddonsDB.getAllAddonIds()).toEqual([]);
});

it("replaces an addon whole, if the user agrees", async () => {
  await install("lamp", { "addon.json": manifest, "old.js": "1", "both.js": "1" });
  await install("moon", { "moon.js": "1" });
  // This package would pass the checks; only the answer `false` stops it.
  await expect(install("lamp", { "new.js": "2" }, false)).rejects.toThrow("cancelled");
  await install("lamp", { "addon.json": manifest, "new.js": "2", "both.js": "2" });
  // A replaced addon keeps its place in the order.
  expect(customAddonsDB.getAllAddonIds()).toEqual(["lamp", "moon"]);
  // `old.js` was not in the second package and must not survive beside the new files.
  expect((await customAddonsDB.getAddon("lamp"))!.files).toEqual({ "new.js": "2", "both.js": "2" });
  // A list that still names the old file finds nothing there.
  const metadata = customAddonsDB.getMetadata();
  // The changed record counts only once it is written back to `localStorage`.
  metadata.lamp!.fileNames = ["old.js"];
  localStorage.setItem("customAddonsMetadata", JSON.stringify(metadata));
  // The files are looked up by the names in the record, so a name without a stored file gives
  // `undefined` instead of an error.
  expect((await customAddonsDB.getAddon("lamp"))!.files).toEqual({ "old.js": undefined });

  expect(await customAddonsDB.removeAddon("lamp")).toBe(true);
  expect(await customAddonsDB.removeAddon("lamp")).toBe(false);
  expect(customAddonsDB.getAllAddonIds()).toEqual(["moon"]);
});

it("leaves the former addon as it was when a file or its record cannot be stored", async () => {
  await install("lamp", { "addon.json": manifest, "a.js": "1" });
  // A function is nothing that a database takes.
  const files = { "a.js": "2", "b.js": (() => {}) as unknown as string };
  // `a.js` could be stored by itself, but it must not stay when `b.js` fails.
  await expect(customAddonsDB.saveAddon("lamp", { ...manifest, tags: [] }, files)).rejects.toThrow("Failed to store");
  // Now the database takes the file, but the record in `localStorage` fails, so the file has to be
  // put back.
  const full = vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
    throw new Error("Full");
  });
  await expect(customAddonsDB.saveAddon("lamp", manifest as never, { "a.js": "2" })).rejects.toThrow("no room");
  full.mockRestore();
  // One look covers both failures: neither "2" has replaced the "1", and the tags are still those
  // of the first installation.
  expect(await customAddonsDB.getAddon("lamp")).toMatchObject({
    manifest: { tags: ["custom"] },
    files: { "a.js": "1" },
  });
});

it("gives addresses for texts and for the pictures themselves", async () => {
  // jsdom has no `createObjectURL`. This one shows the type and size of the blob it is given.
  Object.assign(URL, { createObjectURL: ({ type, size }: Blob) => `${type}, ${size}` });
  await install("lamp", { "lamp.js": "on()", "a.json": "{}", "a.jpg": "x" });
  // The picture has size 1, the single byte "x", so its data URL has been turned back into the
  // bytes.
  expect(await customAddonsDB.createBlobURLs("lamp")).toEqual({
    "lamp.js": "application/javascript, 4",
    "a.json": "text/plain, 2",
    "a.jpg": "image/jpeg, 1",
  });
});

it("takes a folder without anything of an addon for a mistake", async () => {
  // With no manifest and no file of a known kind, it is refused before an id is made.
  await expect(install("letters", { "aunt.txt": "Dear aunt" })).rejects.toThrow("No addon files found");
});

it("leaves damaged parts of a kept manifest out, and deletes what has lost its list of files", async () => {
  const damaged = { name: 5, description: null, tags: [null, "new"], settings: [null, { id: "x" }], credits: [{}] };
  // Written directly, since `installAddon` would refuse such a manifest. The record also has no
  // `fileNames`.
  localStorage.setItem("customAddonsMetadata", JSON.stringify({ lamp: { manifest: damaged } }));
  // Only the unusable entries go: of the tags `null` is dropped, "new" stays and "custom" is
  // added.
  expect(customAddonsDB.getAllManifests().lamp).toMatchObject({
    name: "Unnamed Addon",
    description: "",
    tags: ["new", "custom"],
    settings: [],
    credits: [],
  });
  expect(await customAddonsDB.removeAddon("lamp")).toBe(true);
  expect(customAddonsDB.getAllAddonIds()).toEqual([]);
});

it("keeps a list that cannot be read", async () => {
  localStorage.setItem("customAddonsMetadata", "{broken");
  expect(new CustomAddonsDB().getAllAddonIds()).toEqual([]);
  // Installing has to write a new list although the old one cannot be parsed.
  await install("lamp", { "addon.json": manifest });
  expect(customAddonsDB.getAllAddonIds()).toEqual(["lamp"]);
  // The broken text must still lie under some key, whichever it is, and not be overwritten by the
  // new list.
  expect(Object.values({ ...localStorage })).toContain("{broken");
});

const pack = async (files: Record<string, string>) => {
  const packed = Object.entries(files).map(([name, text]) => [name, new TextEncoder().encode(text)] as const);
  return Buffer.concat(await packArchive(packed, false));
};
const installZip = async (archive: Buffer) => {
  // `readZip` uses no more of a `File` than these two. The bytes are copied because a `Buffer` can
  // be a view of a larger `ArrayBuffer`, whose other bytes would come along.
  const file = { name: "lamp.zip", arrayBuffer: async () => new Uint8Array(archive).buffer };
  return installAddon(await readZip(file as unknown as File), () => true);
};

// In the first row only `read-me.txt` lies loose, and its kind does not count, so the first folder
// is taken and `other/b.js` stays out. In the second, `lamp.js` lies loose, so everything is taken
// with its full path.
it.each([
  [
    ["lamp/lamp.js", "lamp/img/a.svg", "other/b.js", "read-me.txt"],
    ["lamp.js", "img/a.svg"],
  ],
  // Packed without the folder around it.
  [
    ["img/a.svg", "lamp.js"],
    ["img/a.svg", "lamp.js"],
  ],
])("takes an archive without a manifest, %j", async (names, taken) => {
  await installZip(await pack(Object.fromEntries(names.map((name) => [name, "x"]))));
  expect(customAddonsDB.getMetadata().lamp!.fileNames).toEqual(taken);
});

it("refuses an archive with a damaged file, after it has read what the manifest says", async () => {
  const installDamaged = async (content: object) => {
    const archive = await pack({ "lamp.js": "on()", "addon.json": JSON.stringify(content) });
    // Turns the "o" into a "p" within the packed bytes; this works because the text stands
    // uncompressed in the archive.
    archive[archive.indexOf("on()")]! += 1;
    return installZip(archive);
  };
  // The files are read only after the manifest has passed, so the missing description is reported
  // and the damage is not.
  await expect(installDamaged({ name: "Lamp" })).rejects.toThrow('"description"');
  await expect(installDamaged(manifest)).rejects.toThrow("lamp.js is damaged");
});
