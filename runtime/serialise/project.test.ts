/*
 * Loads projects and sprites into real virtual machines and looks at what comes out, either in the
 * running targets or in the JSON of a new save. Most tests open a machine of their own, load a
 * small record, and compare names, ids, order or values with what was given. The cases run from
 * unchanged round trips through damaged input, extensions and progress reports to sprites that
 * move between projects. Where outside scripts or the user's consent matter, the security manager
 * or the loader is replaced first, so that no test needs a network.
 */
import { describe, expect, test, vi } from "vitest";
import { monitorIdFor } from "../blocks/catalog.ts";
import { AssetType, defaultProjectArchive, ZorbelStorage } from "../storage/index.ts";
import { VirtualMachine } from "../vm.ts";
import { openArchive } from "./archive.ts";
import type { StoredProject, StoredTarget } from "./stored.ts";

const bytes = (text: string) => new TextEncoder().encode(text);

/**
 * Each call gives a machine with a storage of its own, so that one test can save in the first and
 * load in the second.
 */
function openMachine(): VirtualMachine {
  const vm = new VirtualMachine();
  vm.attachStorage(new ZorbelStorage());
  return vm;
}

const save = async (vm: VirtualMachine) => new Uint8Array(await vm.saveProjectZb3("arraybuffer"));

/**
 * Goes through the archive reader instead of `toJSON`, so that the tests see what was really
 * written to the file.
 */
async function readJson(archive: Uint8Array): Promise<StoredProject> {
  const text = await (await openArchive(archive)).read("project.json");
  return JSON.parse(new TextDecoder().decode(text!));
}

/**
 * The least that serves as a stage here. Tests spread it or pass it as it stands, so a load that
 * wrote into it would carry over into later tests.
 */
const stage: StoredTarget = { isStage: true, name: "Stage", costumes: [], sounds: [] };

/** Scripts with every form of slot, odd ids, and much that we do not know. */
const oddities: StoredProject = {
  targets: [
    {
      ...stage,
      variables: { v: ["score", "7"], cloud: ["☁ best", 3, true], __proto__x: ["odd", true] },
      lists: { l: ["items", ["a", 2, false]] },
      broadcasts: { m: "go" },
      pinned: { by: "another program" },
    },
    {
      id: "sprite-id",
      isStage: false,
      name: "Pip",
      costumes: [
        {
          assetId: "0".repeat(32),
          name: "lost",
          dataFormat: "png",
          md5ext: `${"0".repeat(32)}.png`,
          bitmapResolution: 2,
        },
      ],
      sounds: [],
      blocks: {
        top: {
          opcode: "event_whenflagclicked",
          next: "say",
          parent: null,
          inputs: {},
          fields: {},
          shadow: false,
          topLevel: true,
          x: 12.5,
          y: -3,
          comment: "c",
        },
        say: {
          opcode: "looks_say",
          next: "foreign",
          parent: "top",
          inputs: { MESSAGE: [3, [12, "score", "v"], [10, "Hello!"]] },
          fields: {},
        },
        foreign: {
          opcode: "galaxy_warpTo",
          next: null,
          parent: "say",
          inputs: { SPEED: [1, [4, 9]], SUBSTACK: [2, null] },
          fields: { MODE: ["fast", null] },
          mutation: { tagName: "mutation", children: [], depth: "3" },
          frozen: true,
        },
        loose: [13, "items", "l", 40, 50],
      } as StoredTarget["blocks"],
      comments: {
        c: { blockId: "top", x: 1, y: 2, width: 100, height: 80, minimized: false, text: " a\nb ", tint: "red" },
      },
      x: 10,
      y: 20,
      layerOrder: 1,
    },
  ],
  monitors: [
    {
      id: "v",
      opcode: "data_variable",
      params: { VARIABLE: "score" },
      mode: "slider",
      visible: true,
      x: 5,
      y: 6,
      value: 7,
    },
  ],
  extensions: ["galaxy"],
  tags: ["kept"],
  meta: { semver: "3.0.0" },
};

describe("a saved project", () => {
  // The comparison is between two saves, not with the given data: the first load may bring a
  // project into another form, but from then on nothing may change.
  test.each([
    ["the default project", defaultProjectArchive],
    ["a project full of unknown things", oddities],
  ])("%s is the same bytes after another load", async (_name, data) => {
    const vm = openMachine();
    await vm.loadProject(data);
    const first = await save(vm);
    const second = openMachine();
    await second.loadProject(first);
    // Equal bytes ask for more than equal JSON: the order of members, the order of files and the
    // packing have to agree as well.
    expect(Buffer.from(await save(second)).equals(Buffer.from(first))).toBe(true);
    expect((await openArchive(first)).names[0]).toBe("project.json");
  });

  test("keeps ids, values, unknown members and the names of missing assets", async () => {
    const vm = openMachine();
    await vm.loadProject(oddities);
    const saved = await readJson(await save(vm));
    const sprite = saved.targets[1]!;
    const given = oddities.targets[1]!;
    expect(saved).toMatchObject({ tags: ["kept"], extensions: ["galaxy"] });
    expect(saved.targets[0]).toMatchObject(oddities.targets[0]!.variables ? { pinned: { by: "another program" } } : {});
    expect(saved.targets[0]!.variables).toEqual(oddities.targets[0]!.variables);
    expect(sprite).toMatchObject({ id: "sprite-id", x: 10, y: 20 });
    expect(sprite.comments).toEqual(given.comments);
    expect(sprite.costumes[0]).toMatchObject(given.costumes[0]!);
    // `toMatchObject` does not look at the order of keys, so the order of the blocks is compared
    // by itself.
    expect(Object.keys(sprite.blocks!)).toEqual(["top", "say", "foreign", "loose"]);
    expect(sprite.blocks).toMatchObject(given.blocks!);
  });
});

// The record calls the monitor just "volume", while the palette looks for an id made from the
// opcode and the target. The load has to put the second in place of the first.
test("the stage's volume is shown by its block in the palette after a load, too", async () => {
  const vm = openMachine();
  const monitor = { id: "volume", opcode: "sound_volume", params: {}, mode: "default", visible: true };
  await vm.loadProject({ targets: [stage], monitors: [monitor], meta: {} });
  // The record gives the stage no id, so the id can only be asked for after the load.
  const { id } = vm.runtime.getTargetForStage()!;
  expect([...vm.runtime.getMonitorState().keys()]).toEqual([monitorIdFor("sound_volume", id)]);
});

test("what an extension leaves in variables and in its storage never keeps a project from being saved", async () => {
  const vm = openMachine();
  const lists = { l: ["all", []] } as unknown as StoredTarget["lists"];
  await vm.loadProject({ targets: [{ ...stage, variables: { v: ["x", 0] }, lists }], meta: {} });
  const { v, l } = vm.runtime.getTargetForStage()!.variables;
  const ring: Record<string, unknown> = {};
  // A ring makes `JSON.stringify` throw, and so does the bigint below; one such value would be
  // enough to stop the whole save.
  ring.self = ring;
  v!.value = ring as never;
  // The casts get past the types, as an extension's script could. Symbols, functions and NaN would
  // not throw in plain JSON but would turn into null without a word.
  l!.value = [10n, Symbol("s"), () => 1, ring, { kept: 1 }, null, Number.NaN] as never;
  Object.assign(vm.runtime.extensionStorage, { one: ring, two: { kept: 2 } });
  const saved = await readJson(await save(vm));
  const [{ variables }] = saved.targets as [StoredTarget];
  // A scalar variable that cannot be written is kept as its text, so the variable itself is not
  // lost.
  expect(variables).toEqual({ v: ["x", "[object Object]"] });
  // Entries are judged one by one: the plain record and null stay as they are, the others become
  // text, and the list keeps its length of seven.
  const list = ["10", "Symbol(s)", "() => 1", "[object Object]", { kept: 1 }, null, "NaN"];
  expect(saved.targets[0]!.lists).toEqual({ l: ["all", list] });
  // In the storage of extensions the member that cannot be written is left out, and its neighbour
  // stays.
  expect(saved.extensionStorage).toEqual({ two: { kept: 2 } });
});

describe("bad input", () => {
  // An archive has its directory at the end, so cutting off the tail takes away the list of its
  // files.
  const damaged = defaultProjectArchive.slice(0, 9000);
  test.each<[string, unknown, RegExp]>([
    ["an empty file", new Uint8Array(), /empty/],
    ["half an archive", damaged, /damaged/],
    ["a text", bytes("hello"), /no project/],
    ["JSON that is no project", "[1, 2]", /validationError/],
    ["a record without sprites", { meta: {} }, /validationError/],
    ["a file of the first generation", bytes("ZorbelV02\0\0\0"), /oldest project format/],
  ])("%s gives a readable error and leaves the open project alone", async (_name, data, message) => {
    const vm = openMachine();
    await vm.loadProject(defaultProjectArchive);
    // The text is taken after a good load and compared after the failed one. A load that cleared
    // the machine before it had checked the new data would fail here.
    const before = vm.toJSON();
    await expect(vm.loadProject(data)).rejects.toThrow(message);
    expect(vm.toJSON()).toBe(before);
  });

  test("small damages are repaired", async () => {
    // Strict JSON allows neither the bare NaN nor the zero character after the last brace, so this
    // also tries the lenient parser. The stage comes second on purpose.
    const text = `{"targets": [
      {"isStage": false, "name": 7, "costumes": null, "sounds": [null], "variables": {"v": ["x", null], "w": "lost"}, "lists": {"l": ["items", {}]}},
      {"isStage": true, "name": "Stage", "costumes": [], "sounds": [], "blocks": {"a": 5}, "volume": NaN}
    ], "monitors": {}, "meta": null}\u0000`;
    const vm = openMachine();
    await vm.loadProject(text);
    const [first, second] = vm.runtime.targets;
    // The stage has been moved to the front, and the sprite with the number for a name follows it.
    expect(first!.isStage).toBe(true);
    expect(second!.getName()).toBe("7");
    // With null for its costumes the sprite still gets one.
    expect(second!.getCostumes()).toHaveLength(1);
    // The null value becomes 0. The entry that was only a string becomes a variable named after
    // its id, "w", and the record in place of a list's items becomes an empty list.
    expect(Object.values(second!.variables).map(({ name, value }) => [name, value])).toEqual([
      ["x", 0],
      ["w", 0],
      ["items", []],
    ]);
  });

  test("twins in it are told apart", async () => {
    const twin = { ...stage, isStage: false, id: "one", name: "Pip" };
    const vm = openMachine();
    // The stage and both sprites share an id and a name, and the sprites are even the same object.
    await vm.loadProject({ targets: [{ ...stage, id: "one", name: "Pip" }, twin, twin], meta: {} });
    const { targets } = vm.runtime;
    // The stage's name does not count against the sprites: the first keeps "Pip" and only the
    // second gets a number. The ids must differ among all three.
    expect(targets.map((target) => target.getName())).toEqual(["Pip", "Pip", "Pip2"]);
    expect(new Set(targets.map(({ id }) => id)).size).toBe(3);
  });

  test("ids that are numbers leave the sprites in their order", async () => {
    // The ids go down on purpose, and one is a string, so that sorting by them would show.
    const ids = [3, "2", 1].map((id) => ({ ...stage, isStage: false, id: id as string, name: `Sprite ${id}` }));
    const vm = openMachine();
    await vm.loadProject({ targets: [stage, ...ids], meta: {} });
    // An object lists keys that look like whole numbers first and in rising order. Had the ids
    // stayed 3, 2 and 1, the values would come out as Sprite 1, 2, 3; the given order holds only
    // if the load replaced them.
    const byId = Object.fromEntries(vm.runtime.targets.slice(1).map((target) => [target.id, target.getName()]));
    expect(Object.values(byId)).toEqual(["Sprite 3", "Sprite 2", "Sprite 1"]);
  });

  test("a project of another program waits for the user's word, and for nobody when nobody listens", async () => {
    const vm = openMachine();
    const project = { targets: [stage], meta: { platform: { name: "Another Program", url: "https://example.com/" } } };
    // Nobody listens yet, so this load has to finish without an answer.
    await vm.loadProject(project);
    // The function given to a promise runs at once, so the listener is in place before the second
    // load begins.
    const proceed = new Promise<() => void>((resolve) => {
      vm.runtime.on("PLATFORM_MISMATCH", (platform, goOn) => {
        expect(platform.name).toBe("Another Program");
        resolve(goOn);
      });
    });
    const isLoaded = vi.fn();
    const load = vm.loadProject(project).then(isLoaded);
    const goOn = await proceed;
    // The question has been asked, but the load must stay open until `goOn` is called.
    expect(isLoaded).not.toHaveBeenCalled();
    goOn();
    await load;
  });

  test("blocks that refer to missing ones or to themselves are cut apart and stay", async () => {
    const block = (next: string | null, parent: string | null, more = {}) => ({
      opcode: "motion_movesteps",
      next,
      parent,
      ...more,
    });
    // Here a and b follow each other in a ring, as do d and e. c names a successor and a parent
    // that do not exist. g leads to nothing although h calls it its parent, and i stands before
    // the h that it hangs from. f has a missing block in its input and a plain value beneath.
    const blocks = {
      a: block("b", null),
      b: block("a", "a"),
      c: block("nobody", "gone"),
      d: block("e", "e"),
      e: block("d", "d"),
      f: block(null, null, { inputs: { STEPS: [3, "missing", [4, "5"]] } }),
      g: block("missing", null),
      i: block(null, "h"),
      h: block("i", "g"),
    };
    const vm = openMachine();
    await vm.loadProject({ targets: [{ ...stage, blocks }], meta: {} });
    const { _blocks, _scripts } = vm.runtime.targets[0]!.blocks;
    // Each ring is cut at its first block, so a and d begin scripts. h begins one too, since g
    // does not lead to it, while i stays below h.
    expect(_scripts).toEqual(["a", "c", "d", "f", "g", "h"]);
    // More blocks than the given ones are allowed, because the value in the input of f becomes a
    // block as well.
    expect(Object.keys(_blocks)).toEqual(expect.arrayContaining(Object.keys(blocks)));
    for (const start of Object.keys(blocks)) {
      const seen = new Set<string>();
      // Follows `next` from each block to the end. A ring left whole would meet an id twice, and a
      // link to a missing block would throw.
      for (let id: string | null = start; id !== null; id = _blocks[id]!.next) {
        expect(seen.has(id)).toBe(false);
        seen.add(id);
      }
    }
    const input = _blocks.f!.inputs.STEPS!;
    // With the upper block missing, the value beneath takes its place in the input, so the 5 is
    // not lost.
    expect(_blocks[input.block!]?.fields.NUM?.value).toBe("5");
  });

  test("an extension from an address runs only when the security manager allows it", async () => {
    const vm = openMachine();
    // The loader always fails here, which keeps the test off the network and shows that a project
    // opens even without its extension.
    const load = vi.spyOn(vm.extensionManager, "loadExtensionURL").mockRejectedValue(new Error("not reachable"));
    const url = "https://example.com/galaxy.js";
    const project = { ...oddities, extensionURLs: { galaxy: url } };
    vm.securityManager.canLoadExtensionFromProject = () => false;
    await vm.loadProject(project);
    expect(load).not.toHaveBeenCalled();
    // The answer may also come as a promise; the first one was a plain value.
    vm.securityManager.canLoadExtensionFromProject = async () => true;
    await vm.loadProject(project);
    // The spy counts over both loads, so a single call means that the refused one never reached
    // the loader.
    expect(load).toHaveBeenCalledExactlyOnceWith(url, expect.anything());
    // Its blocks and its address stay in the file, though it could not be loaded.
    const saved = await readJson(await save(vm));
    expect(saved.extensionURLs).toEqual({ galaxy: url });
    expect(saved.targets[1]!.blocks!.foreign).toMatchObject({ opcode: "galaxy_warpTo" });
  });
});

test("the progress of a load begins at nothing and never goes back", async () => {
  const vm = openMachine();
  const heard: number[] = [];
  vm.on("ASSET_PROGRESS", (finished, total) => heard.push(finished / total));
  const costume = { name: "lost", assetId: "0".repeat(32), dataFormat: "svg" };
  // One costume on the stage and two on each of two sprites make five assets, so each finished one
  // adds 0.2. They count singly although they all share one id.
  const sprite = { ...stage, isStage: false, costumes: [costume, costume] };
  await vm.loadProject({ targets: [{ ...stage, costumes: [costume] }, sprite, sprite] });
  // The first report comes with nothing finished and the full total known; a total that grew
  // during the load would make the fraction fall back.
  expect(heard).toEqual([0, 0.2, 0.4, 0.6, 0.8, 1]);
  // What begins to show the next one's progress reads this.
  expect(vm.runtime.totalAssetRequests).toBe(0);
});

test("a project gets its own version of an extension, and one question for each script", async () => {
  const vm = openMachine();
  vm.securityManager.getSandboxMode = () => "unsandboxed";
  const allow = vi.fn((_url: string) => true);
  vm.securityManager.canLoadExtensionFromProject = allow;
  // Builds a project whose two extensions come from one script, with `text` on their blocks to
  // tell the versions apart. The ids stay the same, so only the address changes.
  const version = (text: string) => {
    const register = (id: string) =>
      `Zorbel.extensions.register({ getInfo: () => ({ id: "${id}", blocks: [{ opcode: "a", text: "${text}" }] }) });`;
    const url = `data:text/javascript,${register("one")}${register("two")}`;
    return { targets: [stage], extensions: ["one", "two"], extensionURLs: { one: url, two: url }, meta: {} };
  };
  const texts = () => vm.runtime._blockInfo.map(({ blocks }) => blocks[0]!.info.text);
  for (const text of ["old", "old", "new"]) {
    await vm.loadProject(version(text));
    // The third round shows that the new script takes the place of the old one under the same ids.
    expect(texts()).toEqual([text, text]);
    expect(JSON.parse(vm.toJSON()).extensionURLs).toEqual(version(text).extensionURLs);
  }
  // Three loads with two addresses each ask only twice: both extensions share a script, and the
  // second "old" needs no new question.
  expect(allow).toHaveBeenCalledTimes(2);
  allow.mockReturnValue(false);
  await vm.loadProject(version("refused"));
  // After a refusal the blocks of the project before must be gone as well, while the addresses
  // stay for the next save.
  expect(texts()).toEqual([]);
  expect(JSON.parse(vm.toJSON()).extensionURLs).toEqual(version("refused").extensionURLs);
});

test("a project waits a few seconds for its extensions, and for all at the same time", async () => {
  // Set before the load starts, so that its time limit runs on the false clock and the test need
  // not wait for it.
  vi.useFakeTimers();
  const vm = openMachine();
  // This promise never settles, so only the time limit can end the wait.
  const load = vi.spyOn(vm.extensionManager, "loadExtensionURL").mockReturnValue(new Promise(() => {}));
  const urls = ["one", "two", "three"].map((id) => [id, `https://example.com/${id}.js`]);
  const project = { targets: [stage], extensions: urls.map(([id]) => id), extensionURLs: Object.fromEntries(urls) };
  const loading = vm.loadProject(project);
  // All three calls are made while none has an answer; if they were loaded in turn, the second
  // would wait for the first.
  await vi.waitFor(() => expect(load).toHaveBeenCalledTimes(3));
  await vi.advanceTimersByTimeAsync(5000);
  // The real clock comes back before the wait, since a timer set by the rest of the load would
  // stand still on the false one.
  vi.useRealTimers();
  await loading;
  expect(JSON.parse(vm.toJSON()).extensionURLs).toEqual(project.extensionURLs);
});

describe("sprites", () => {
  test("a sprite file brings scripts, costumes and sounds into another project", async () => {
    const vm = openMachine();
    await vm.loadProject(defaultProjectArchive);
    const pip = vm.runtime.targets[1]!;
    const file = new Uint8Array(await ((await vm.exportSprite(pip.id)) as Blob).arrayBuffer());
    const other = openMachine();
    await other.loadProject({ targets: [stage], meta: {} });
    await other.addSprite(file);
    // The same file goes in twice, so the second sprite needs another name and another id.
    await other.addSprite(file);
    const [, first, second] = other.runtime.targets;
    expect([first!.getName(), second!.getName()]).toEqual(["Pip", "Pip2"]);
    expect(first!.id).not.toBe(second!.id);
    // Compares names and byte counts. An asset that did not come along gives undefined and so
    // differs from the original.
    const contents = (target: typeof pip) =>
      [...target.getCostumes(), ...target.getSounds()].map(({ name, asset }) => [name, asset?.data.length]);
    expect(contents(first!)).toEqual(contents(pip));
  });

  test("a library's record brings its asset and its old place along", async () => {
    const vm = openMachine();
    await vm.loadProject({ targets: [stage], meta: {} });
    const data = bytes('<svg xmlns="http://www.w3.org/2000/svg" width="3" height="4"/>');
    // Made in a storage that the machine does not know, so the picture can reach it only through
    // the `asset` member of the record.
    const asset = new ZorbelStorage().createAsset(AssetType.ImageVector, "svg", data);
    const costume = { name: "dot", assetId: asset.assetId, dataFormat: "svg", md5ext: `${asset.assetId}.svg`, asset };
    await vm.addSprite({
      name: "Dot",
      isStage: false,
      costumes: [costume],
      sounds: [],
      zorbelX: 30,
      zorbelY: -4,
      tags: ["a"],
    });
    const dot = vm.runtime.targets[1]!;
    // The old members `zorbelX` and `zorbelY` become the sprite's place.
    expect(dot).toMatchObject({ x: 30, y: -4 });
    // The size is read from the picture itself. The record names no centre, so it falls in the
    // middle: half of the width 3 is 1.5.
    expect(dot.getCostumes()[0]).toMatchObject({ size: [3, 4], rotationCenterX: 1.5 });
  });
});
