/*
 * Checks the MD5 against Node's own, the recognition of formats by content, and how
 * `ZorbelStorage` finds, keeps and gives up assets. Small in-memory sources take the place of
 * helpers, so no test needs the network. The test of what is kept forces garbage collection,
 * because the storage holds unused assets only through weak references.
 */
import { createHash } from "node:crypto";
import { setFlagsFromString } from "node:v8";
import { runInNewContext } from "node:vm";
import { describe, expect, test } from "vitest";
import { Asset, AssetType, DataFormat, detectFormat } from "./asset.ts";
import { md5 } from "./md5.ts";
import { type AssetSource, ZorbelStorage } from "./storage.ts";

// Must come before the next line: only contexts created after the flag is set have a `gc`
// function.
setFlagsFromString("--expose-gc");
const collectGarbage: () => void = runInNewContext("gc");

test("ids are the MD5 of the content, whatever its length", () => {
  // The lengths lie around the padding limits: a rest of 55 bytes still fits one closing block, 56
  // needs two, and 119 and 120 repeat this after a full block. The last length passes `STRETCH`,
  // so `digest` yields once.
  for (const length of [0, 1, 55, 56, 63, 64, 65, 119, 120, 128, 2 ** 20 + 100]) {
    const bytes = Uint8Array.from({ length }, (_, i) => (i * 31 + 7) & 255);
    expect(md5(bytes), `${length} bytes`).toBe(createHash("md5").update(bytes).digest("hex"));
  }
});

test.each([
  ["jpg", [0xff, 0xd8, 0xff, 0xe0]],
  ["mp3", [0xff, 0xfb, 0x90, 0x00]],
  ["wav", [...Buffer.from("RIFF____WAVEfmt ")]],
  ["svg", [...Buffer.from('\ufeff<?xml version="1.0"?>\n<!-- a --><svg width="2">')]],
  ["woff2", [...Buffer.from("wOF2")]],
  [null, [...Buffer.from("<html><body>")]],
  [null, []],
])("the content tells the format %s", (format, bytes) => {
  expect(detectFormat(Uint8Array.from(bytes))).toBe(format);
});

describe("loading", () => {
  // The answer is computed inside an async function, so one that throws becomes a rejected
  // promise.
  const source = (answer: () => Asset | null): AssetSource => ({ load: async () => answer() });
  const picture = (text: string) => new Asset(AssetType.ImageVector, DataFormat.SVG, Buffer.from(text), "a");

  test("what was made or filed is found by id alone, in the format asked for", async () => {
    const storage = new ZorbelStorage();
    storage.builtinHelper._store(AssetType.Project, "JSON", "first", 0);
    storage.builtinHelper._store(AssetType.Project, "JSON", "second", 0);
    expect((await storage.load(AssetType.Project, "0", DataFormat.JSON))?.decodeText()).toBe("second");
    const made = storage.createAsset(AssetType.ImageBitmap, "PNG", [1, 2, 3]);
    expect(await storage.load(AssetType.ImageBitmap, made.assetId, DataFormat.PNG)).toBe(made);
    // Another format yields a new asset with the same bytes under another label; nothing is
    // converted.
    expect((await storage.load(AssetType.ImageBitmap, made.assetId, "jpg"))?.dataFormat).toBe("jpg");
  });

  test("what nobody uses any more is not kept, but for what was made last", async () => {
    const storage = new ZorbelStorage();
    const make = (i: number) => storage.createAsset(AssetType.Sound, "wav", new Uint8Array(1_000_000), `sound ${i}`);
    const used = make(0);
    // Another project has the same one.
    make(0);
    // With 1,000,000 bytes each and `KEPT` at 4,000,000, only the last four, 46 to 49, are still
    // held strongly afterwards.
    for (let i = 1; i < 50; i++) make(i);
    // What comes again and again counts once.
    for (let i = 0; i < 9; i++) make(49);
    const found = async () => {
      // What was asked for stays until the end of the task.
      await new Promise((resolve) => setTimeout(resolve));
      collectGarbage();
      const assets = await Promise.all(
        Array.from({ length: 50 }, (_, i) => storage.load(AssetType.Sound, `sound ${i}`)),
      );
      return assets.flatMap((asset, i) => (asset ? [i] : []));
    };
    expect(await found()).toEqual([0, ...Array.from({ length: 4 }, (_, i) => 46 + i)]);
    // The second "sound 0" was newer but has been collected, so the lookup falls back to the
    // first, which `used` keeps alive.
    expect(await storage.load(AssetType.Sound, "sound 0")).toBe(used);
  });

  test("helpers are asked by priority, and one that fails is passed over", async () => {
    const storage = new ZorbelStorage();
    storage.addHelper(source(() => picture("late")));
    storage.addHelper(
      source(() => {
        throw new Error("broken");
      }),
      10,
    );
    storage.addHelper(
      source(() => null),
      20,
    );
    // Priority 20 answers null and 10 rejects, so the source with the default 0 is reached, and
    // the failure is dropped.
    expect((await storage.load(AssetType.ImageVector, "a"))?.decodeText()).toBe("late");
  });

  test("an asset that nobody has is null, and a failure shows only when nobody had it", async () => {
    const storage = new ZorbelStorage();
    expect(await storage.load(AssetType.Sound, "missing")).toBeNull();
    const broken = source(() => {
      throw new Error("no connection");
    });
    storage.addHelper(broken);
    await expect(storage.load(AssetType.Sound, "missing")).rejects.toThrow("no connection");
    storage.removeHelper(broken);
    // The earlier rejection is not remembered: a finished request leaves `#underWay`, so this load
    // asks afresh.
    expect(await storage.load(AssetType.Sound, "missing")).toBeNull();
  });
});
