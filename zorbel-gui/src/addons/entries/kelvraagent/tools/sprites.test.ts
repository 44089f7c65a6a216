// @vitest-environment fresh-jsdom
import "#distribution/testing/addresses.ts";
import { beforeEach, expect, test } from "vitest";
import { takeAsset } from "#runtime/serialise/index.ts";
import { ZorbelStorage } from "#runtime/storage/index.ts";
import { buildProject } from "#runtime/testing/build.ts";
import { assetHooks } from "../../../../lib/editor-hooks/assets.ts";
import { call, cat, open, patch, pathOfDrawing, read, run } from "../testing/open-tools.ts";

// Opens a new project before each test, so sprites, costumes and storage changed by one test do
// not reach the next; the expectations below count on a stage and a sprite called Cat.
beforeEach(() => open());

test("a photo is drawn on without anybody reading its bytes", async () => {
  const [costume] = cat().getCostumes();
  const bytes = new Uint8Array(300_000).fill(7);
  const storage = new ZorbelStorage();
  run.vm.attachStorage(storage);
  takeAsset(costume!, storage.createAsset(storage.AssetType.ImageBitmap, "png", bytes, null, true));
  // At two pixels per unit, 200 by 100 pixels must appear in the text as width 100 and height 50.
  Object.assign(costume!, { size: [200, 100], bitmapResolution: 2 });
  const path = await pathOfDrawing();
  const text = await read(path);
  expect(text).toContain('width="100" height="50"');
  expect(text).toContain("data:image/png;photo-1,293kB");
  expect(text.length).toBeLessThan(500);
  const result = await patch(`*** Update File: ${path}`, "@@", "-</svg>", '+<rect width="5" height="5"/>', "+</svg>");
  expect(result.success).toBe(true);
  const drawn = cat().getCostumes()[0]!.asset!.decodeText();
  expect(drawn).toContain("<rect");
  expect(drawn).toContain(`data:image/png;base64,${Buffer.from(bytes).toString("base64")}`);
});

// Half the width and height counts from where the viewBox begins: -50 plus half of 100 gives 0.
// With a percentage for a width the viewBox decides, and without one 100% gives 50. An empty
// drawing falls back to 0, 0.
test.each([
  ['width="100%" height="100%" viewBox="0 0 40 20"', [20, 10]],
  ['viewBox="-50 -50 100 100"', [0, 0]],
  ['width="40" height="20"', [20, 10]],
  ['width="100%" height="50px"', [50, 25]],
  ["", [0, 0]],
])("a drawing with %s turns about its middle, if it has one", async (size, centre) => {
  run.vm.attachStorage(new ZorbelStorage());
  const { rotationCenterX, rotationCenterY } = await call("createSpriteWithSvg", { svg: `<svg ${size}></svg>` });
  expect([rotationCenterX, rotationCenterY]).toEqual(centre);
});

// Names match regardless of case and outer blanks. An unknown name falls back to Cat, while an
// unknown id yields an empty list.
test.each([
  [{}, ["Stage", "Cat"]],
  [{ targetName: " stage" }, ["Stage"]],
  [{ targetName: "Dog" }, ["Cat"]],
  [{ targetId: "gone" }, []],
])("costumes are listed for %j", async (given, names) => {
  const { targets } = await call("listCostumes", given);
  expect(targets.map(({ targetName }: { targetName: string }) => targetName)).toEqual(names);
});

test("a new sprite gets the name that it is asked for, or is not made", async () => {
  run.vm.attachStorage(new ZorbelStorage());
  const make = (name: string) => call("createSpriteWithSvg", { name, svg: "<svg></svg>" });
  // A sprite may share the stage's name, because the search for clashes skips the stage; hence two
  // targets called Stage at the end.
  expect(await make("Stage")).toMatchObject({ success: true, name: "Stage" });
  expect(await make("_mouse_")).toMatchObject({ success: false, error: expect.stringContaining('"_mouse_2"') });
  // The trailing number is dropped before comparing, so "cat 2" clashes with Cat.
  expect(await make("cat 2")).toMatchObject({ success: false, existingTargetName: "Cat" });
  expect(run.vm.runtime.targets.map((target) => target.getName())).toEqual(["Stage", "Cat", "Stage"]);
});

test.each([
  ["createSpriteWithSvg", { removedUnexpectedTargets: [] }],
  ["addCostumeWithSvg", {}],
  ["batchAddCostumesWithSvg", { rolledBack: true }],
])("%s answers what keeps it from making a picture", async (name, more) => {
  run.vm.attachStorage(new ZorbelStorage());
  // The markup is valid, so the error arises only once the picture is being stored, past the
  // argument checks.
  run.vm.runtime.storage!.createAsset = () => {
    throw new Error("No room.");
  };
  const svg = "<svg></svg>";
  // The same arguments serve the three tools: two read svg, the batch one reads costumes.
  expect(await call(name, { svg, costumes: [{ svg }] })).toEqual({ success: false, error: "No room.", ...more });
});

test("the first drawing on an empty costume stands in the middle of its sprite", async () => {
  run.vm.attachStorage(new ZorbelStorage());
  // The path is taken once and used for the three drawings, so it must still lead to the same
  // costume after its content was replaced.
  const path = await pathOfDrawing();
  const draw = (size: string) => patch(`*** Update File: ${path}`, `<svg ${size}><rect width="9" height="9"/></svg>`);
  const centred = (x: number, y: number) => [{ rotationCenterX: x, rotationCenterY: y }];
  expect((await draw('width="100" height="60"')).syncResults).toMatchObject(centred(50, 30));
  // Later ones stay where it was, also when their coordinates begin elsewhere.
  expect((await draw('width="200" height="60"')).syncResults).toMatchObject(centred(50, 30));
  // The kept point lies 50 right of and 30 below the top left corner; with a corner at -50, -30
  // its coordinates become 0, 0.
  expect((await draw('viewBox="-50 -30 100 60"')).syncResults).toMatchObject(centred(0, 0));
});

test("sprites are told apart by their paths, and only a named one is deleted", async () => {
  await open(buildProject({ "a/b": {}, "a-b": {}, "a-b.1": {} }));
  run.vm.runtime.targets[1]!.id = "x:/?";
  const files: { kind: string; path: string }[] = await call("listFiles");
  const paths = files.filter(({ kind }) => kind === "target").map(({ path }) => path);
  // Both "a/b" and "a-b" would become a-b, so they get numbers; 1 is already taken by the sprite
  // really called "a-b.1", which leaves 2 and 3.
  expect(paths).toEqual(["/stage.js", "/sprites/a-b.2.js", "/sprites/a-b.3.js", "/sprites/a-b.1.js"]);
  // A path that carries a sprite's id instead of its number is also understood, even with
  // characters that do not suit a path.
  expect(await call("readFile", { path: "/sprites/a-b.x:/?.js" })).toMatchObject({ path: paths[1] });
  for (const targetName of [undefined, " "]) {
    expect(await call("deleteSprite", { targetName })).toMatchObject({ success: false });
  }
  // This hook never calls for the deletion to go on, so the sprite stays and the tool must report
  // a failure; removing the hook lets the same call succeed.
  const stopRefusing = assetHooks.deleteSprite.add("question", () => {});
  expect(await call("deleteSprite", { targetName: "A-B" })).toMatchObject({ success: false });
  stopRefusing();
  expect(await call("deleteSprite", { targetName: "A-B" })).toMatchObject({ success: true });
  expect(run.vm.runtime.targets).toHaveLength(3);
});
