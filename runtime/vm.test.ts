/*
 * Drives a VirtualMachine through its methods and block events, then compares names, fields,
 * monitors and the written project with what is expected. Before each test a new machine loads a
 * small project with the sprites Pip and Bo; a test that needs other contents opens its own. The
 * helpers look sprites up by name in the shared `vm` at the moment of the call, so they follow a
 * renamed sprite only under its new name. Several tests of undo keep the project's JSON from
 * before a change and expect the same text afterwards, which covers blocks, values and monitors at
 * once.
 */
import { beforeEach, describe, expect, test, vi } from "vitest";
import { deleteVariable } from "./model/deleted-variables.ts";
import type { BlockRecord } from "./model/records.ts";
import { ZorbelStorage } from "./storage/index.ts";
import { type Block, buildProject, drawingId, get, set, variableId } from "./testing/build.ts";
import { VirtualMachine } from "./vm.ts";

/**
 * The size matters to the costume tests: 10 by 20 gives the expected `size` and, at half the
 * width, the rotation center 5.
 */
const svg = '<svg xmlns="http://www.w3.org/2000/svg" width="10" height="20"/>';
const flag: Block = ["event_whenflagclicked"];

let vm: VirtualMachine;

/**
 * Replaces the shared machine, so nothing of an earlier project stays. The drawing is put into the
 * storage under `drawingId` and the storage is attached before the load, which can then look there
 * for costume files.
 */
async function open(project: unknown): Promise<void> {
  vm = new VirtualMachine();
  const storage = new ZorbelStorage();
  storage.createAsset(storage.AssetType.ImageVector, "svg", svg, drawingId);
  vm.attachStorage(storage);
  await vm.loadProject(project);
}

/**
 * Clones are left out, and the order is that of the runtime's targets, so the same list also tells
 * positions.
 */
const names = () => vm.runtime.targets.filter((target) => target.isOriginal).map((target) => target.getName());
/**
 * The `!` hides a missing sprite from the type checker only: an unknown name gives undefined, and
 * the test then fails where the result is used.
 */
const target = (name: string) => vm.runtime.targets.find((each) => each.getName() === name)!;
const costumes = (name: string) =>
  target(name)
    .getCostumes()
    .map((costume) => costume.name);
/**
 * Reads just the first field of each block, which is enough for menus and for blocks with a single
 * field. The values come in the order in which the sprite holds its blocks.
 */
const fieldsOf = (name: string, opcode: string) =>
  Object.values(target(name).blocks._blocks)
    .filter((block) => block.opcode === opcode)
    .map((block) => Object.values(block.fields)[0]!.value);

beforeEach(async () => {
  // This script refers to Pip twice by name and to a costume by name. Renames elsewhere must reach
  // these fields, and the tests read them back with `fieldsOf`.
  const follower: Block[] = [
    flag,
    ["motion_goto", { TO: "Pip" }],
    ["looks_switchcostumeto", { COSTUME: "two" }],
    ["sensing_of", { OBJECT: "Pip", PROPERTY: "x position" }],
  ];
  // `score` ends up on the stage, while `mine` and `notes` are Pip's own. The tests on variables
  // depend on that difference.
  await open(
    buildProject({
      Pip: { scripts: [[flag, set("score", 5)]], variables: { mine: 3 }, lists: { notes: [1, 2] } },
      Bo: { scripts: [follower] },
    }),
  );
});

test("whoever loads a project that was written without optimization knows all blocks by their ids", async () => {
  const ids = () => vm.runtime.targets.flatMap(({ blocks }) => Object.keys(blocks._blocks));
  // Block events go to the chosen sprite, so Bo is chosen before the new block is sent.
  vm.setEditingTarget(target("Bo").id);
  vm.blockListener({
    type: "create",
    xml: '<block type="looks_say" id="say"><value name="MESSAGE"><shadow type="text" id="typed"/></value></block>',
  });
  // The lists are compared in order, so the blocks must also come back in the same sequence. The
  // short ids `say` and `typed` show that ids given from outside are kept too.
  const before = ids();
  await vm.loadProject(vm.toJSON(undefined, { allowOptimization: false }));
  expect(ids()).toEqual(before);
});

describe("sprites", () => {
  test("added and renamed ones keep names apart, and menus follow", async () => {
    const record = JSON.parse(vm.toJSON(target("Pip").id));
    // `addSprite` takes the record as text here and as an object on the next line.
    await vm.addSprite(JSON.stringify(record));
    await vm.addSprite({ ...record, name: "_mouse_" });
    // "Pip" is in use, so its number goes up from an assumed 1 to "Pip2". "_mouse_" gets a number
    // although no sprite has that name, because menus use it for the mouse pointer.
    expect(names()).toEqual(["Stage", "Pip", "Bo", "Pip2", "_mouse_2"]);
    expect(vm.editingTarget?.getName()).toBe("_mouse_2");
    // A name of nothing but white space, the wide ideographic space included, is refused. The next
    // line still finds the sprite as "Pip", which proves it.
    vm.renameSprite(target("Pip").id, " \u3000");
    vm.renameSprite(target("Pip").id, "Bo");
    expect(names()[1]).toBe("Bo2");
    // Both menus in Bo named "Pip". They must hold the name that was really given, "Bo2", and not
    // the "Bo" that was asked for.
    expect(fieldsOf("Bo", "motion_goto_menu")).toEqual(["Bo2"]);
    expect(fieldsOf("Bo", "sensing_of_object_menu")).toEqual(["Bo2"]);
  });

  test("a deleted one comes back as it was", async () => {
    const pip = target("Pip");
    // Gives the sprite a visible monitor, so that the deletion has one to take away and the
    // restoring one to bring back.
    vm.runtime.monitors.setVisible("data_variable", { VARIABLE: "mine" }, variableId("mine"), pip, true);
    const before = vm.toJSON();
    const restore = vm.deleteSprite(pip.id);
    expect(names()).toEqual(["Stage", "Bo"]);
    expect(vm.runtime.getMonitorState().size).toBe(0);
    await restore();
    // The second call must do nothing; a second Pip would make the JSON below differ.
    await restore();
    expect(vm.toJSON()).toBe(before);
    // The stage cannot be deleted. The call still returns a function that can be run, and the
    // count stays at three.
    await vm.deleteSprite(target("Stage").id)();
    expect(names()).toHaveLength(3);
  });

  test("one that comes back knows the others by their new names", async () => {
    const read: Block = ["sensing_of", { OBJECT: "Pip", PROPERTY: "mine" }];
    await open(
      buildProject({ Pip: { variables: { mine: 3 } }, Bo: { scripts: [[["motion_goto", { TO: "Pip" }], read]] } }),
    );
    // Bo must be gone before the renames below: its blocks are then out of reach, and the new
    // names can enter them only when it is restored.
    const restore = vm.deleteSprite(target("Bo").id);
    vm.renameSprite(target("Pip").id, "Folder//Pip");
    target("Folder//Pip").renameVariable(variableId("mine"), "ours");
    await restore();
    expect(fieldsOf("Bo", "motion_goto_menu")).toEqual(["Folder//Pip"]);
    expect(fieldsOf("Bo", "sensing_of")).toEqual(["ours"]);
  });

  test("one that comes back uses the variables that are there by then", async () => {
    // `stage` stays valid through the whole test, as only Pip is deleted and restored. The three
    // rounds differ in what happens to the variable meanwhile: renamed, exchanged for one of the
    // same name, and deleted in favor of another.
    const [stage, id] = [target("Stage"), variableId("score")];
    const restoreFirst = vm.deleteSprite(target("Pip").id);
    stage.renameVariable(id, "points");
    await restoreFirst();
    expect(fieldsOf("Pip", "data_setvariableto")).toEqual(["points"]);
    const restoreAgain = vm.deleteSprite(target("Pip").id);
    // The id from the deleted sprite's blocks is gone now, but a variable with the same name,
    // "points", exists under the id "another". The restored blocks must take that one instead of
    // creating the old one again.
    stage.deleteVariable(id);
    stage.createVariable("another", "points");
    await restoreAgain();
    expect(Object.keys(stage.variables)).toEqual(["another"]);
    const restoreLast = vm.deleteSprite(target("Pip").id);
    stage.createVariable("total", "total");
    // The last argument names the variable that takes the place of the deleted one. Pip's blocks
    // knew "another", so on return they have to follow this to "total".
    deleteVariable("another", stage, undefined, "total");
    await restoreLast();
    expect(Object.keys(stage.variables)).toEqual(["total"]);
    expect(fieldsOf("Pip", "data_setvariableto")).toEqual(["total"]);
  });

  test("a duplicate shares nothing with its original", async () => {
    await vm.duplicateSprite(target("Pip").id);
    const copy = vm.editingTarget!;
    // The copy has become the chosen sprite. Pushing into its list in place would also change
    // Pip's list if both held the same array; the renamed costume tests the same for costume
    // records.
    copy.lookupVariableByNameAndType("notes", "list")!.value.push(3);
    copy.renameCostume(0, "other");
    const pip = target("Pip");
    expect(copy.getName()).toBe("Pip2");
    expect(pip.lookupVariableByNameAndType("notes", "list")!.value).toEqual([1, 2]);
    expect(costumes("Pip")).toEqual(["one", "two", "three"]);
    // Blocks need ids of their own as well, so the two sets of ids may not overlap.
    const ids = Object.keys(pip.blocks._blocks);
    expect(Object.keys(copy.blocks._blocks).filter((id) => ids.includes(id))).toEqual([]);
  });

  test("positions count originals, and the stage stays first", () => {
    target("Pip").makeClone();
    // Moving from 1 to 2 puts Pip behind Bo. The stage at 0 may not move, and in the third call
    // Pip is last already, so position 9 beyond the end changes nothing and gives false.
    expect([vm.reorderTarget(1, 2), vm.reorderTarget(0, 2), vm.reorderTarget(2, 9)]).toEqual([true, false, false]);
    expect(names()).toEqual(["Stage", "Bo", "Pip"]);
    // Position 0 belongs to the stage, so Pip lands at 1, which is still a move and gives true.
    expect(vm.reorderTarget(2, 0)).toBe(true);
    expect(names()).toEqual(["Stage", "Pip", "Bo"]);
  });

  test("what is written while a clone is chosen stays with the sprite", () => {
    const pip = target("Pip");
    const clone = pip.makeClone()!;
    // `makeClone` alone does not enter the clone in the runtime, so this is done here before the
    // clone is chosen by its id.
    vm.runtime.addTarget(clone);
    vm.setEditingTarget(clone.id);
    vm.runtime.removeTarget(clone);
    // When the clone is gone, the original has to be the chosen one, or later edits would go to a
    // target that no longer exists.
    expect(vm.editingTarget).toBe(pip);
  });

  test("while one is dragged, only the user moves it", () => {
    const bo = target("Bo");
    vm.startDrag(bo.id);
    // A script's move without force is ignored during the drag, whereas the forced one below gets
    // through with its fraction. After `stopDrag` the same `setXY` works again, so x becomes 1.
    bo.setXY(1, 1);
    vm.postSpriteInfo({ x: 500.5, y: -3, force: true });
    expect([bo.x, bo.y]).toEqual([500.5, -3]);
    vm.stopDrag(bo.id);
    bo.setXY(1, 1);
    expect([bo.x, vm.editingTarget]).toEqual([1, bo]);
  });
});

describe("costumes and sounds", () => {
  test("edits keep the worn costume worn, names apart and menus right", async () => {
    const bo = target("Bo");
    vm.setEditingTarget(bo.id);
    bo.setCostume(1);
    // An endless position means the end of the list: one, two, three becomes one, three, two. The
    // worn index has to move from 1 to 2 for "two" to stay worn.
    expect(vm.reorderCostume(bo.id, 1, Number.POSITIVE_INFINITY)).toBe(true);
    expect(bo.getCurrentCostume()!.name).toBe("two");
    // "one" is in use, so the costume becomes "one2", and the menu in Bo's script that said "two"
    // must say the same.
    vm.renameCostume(2, "one");
    expect(costumes("Bo")).toEqual(["one", "three", "one2"]);
    expect(fieldsOf("Bo", "looks_costume")).toEqual(["one2"]);
    const restore = vm.deleteCostume(2);
    // The deleted costume was worn and stood last at 2, so the index drops to 1, the new last one.
    // Restoring brings back both its place and its being worn.
    expect([costumes("Bo"), bo.currentCostume]).toEqual([["one", "three"], 1]);
    await restore();
    expect([costumes("Bo"), bo.currentCostume]).toEqual([["one", "three", "one2"], 2]);
    // Three costumes and three deletions: the last call must be refused, because a sprite keeps at
    // least one costume.
    vm.deleteCostume(0);
    vm.deleteCostume(0);
    vm.deleteCostume(0);
    expect(costumes("Bo")).toEqual(["one2"]);
  });

  test("the frames of an animation join the list together", async () => {
    const bo = target("Bo");
    const before = costumes("Bo");
    const storage = vm.storage!;
    const frames = ["run", "run2", "run3"].map((name) => {
      // The comment with the name makes the content of each frame different, and with it the asset
      // id, which is made from the content.
      const asset = storage.createAsset(storage.AssetType.ImageVector, "svg", `${svg}<!--${name}-->`, null, true);
      return { name, asset, md5ext: `${asset.assetId}.svg` };
    });
    const seen = new Set<number>();
    // Notes how many costumes there are at each update. A single number, the full count, in `seen`
    // proves that no listener was told of a half-added animation.
    const look = () => seen.add(bo.getCostumes().length);
    vm.on("targetsUpdate", look);
    await vm.addCostumes(frames, bo.id);
    vm.off("targetsUpdate", look);
    expect(costumes("Bo")).toEqual([...before, "run", "run2", "run3"]);
    expect([...seen]).toEqual([before.length + 3]);
    // The last frame is worn, and it is the very object that was passed in, not a copy.
    expect(bo.getCurrentCostume()).toBe(frames[2]);
  });

  test("a costume without a file is none", async () => {
    const before = costumes("Bo");
    // With neither a file name nor an asset there is nothing to load. The promise must reject with
    // the costume's name in the message, before anything joins the list.
    await expect(vm.addCostume(undefined!, { name: "ghost" }, target("Bo").id)).rejects.toThrow("ghost");
    expect(costumes("Bo")).toEqual(before);
  });

  test("new pictures are stored under the name of their content", async () => {
    const bo = target("Bo");
    vm.setEditingTarget(bo.id);
    const storage = vm.storage!;
    const asset = storage.createAsset(storage.AssetType.ImageVector, "svg", svg, null, true);
    const record = { name: "one", asset };
    await vm.addCostume(`${asset.assetId}.svg`, record);
    // The record passed in is completed in place: its name is made free, and the size and center
    // are taken from the SVG.
    expect(record).toMatchObject({ name: "one2", assetId: asset.assetId, size: [10, 20], rotationCenterX: 5 });
    expect(bo.getCurrentCostume()).toBe(record);
    // Bo had three costumes, so the new one has index 3. One added space is enough to change the
    // content and therefore the asset id.
    vm.updateSvg(3, `${svg} `, 1, 2);
    const costume = bo.getCurrentCostume()!;
    expect(costume.assetId).not.toBe(asset.assetId);
    expect([vm.getCostume(3), costume.rotationCenterX]).toEqual([`${svg} `, 1]);
    // Two pixels of four bytes each, red, green, blue and opacity, for a picture 2 wide and 1
    // high.
    const data = Uint8ClampedArray.of(255, 0, 0, 1, 0, 9, 0, 255);
    await vm.updateBitmap(3, { width: 2, height: 1, data }, 1, 0.5);
    // `costume` was fetched before the bitmap was written, so this also shows that the edit
    // changes the same record and turns it from SVG into PNG.
    expect(costume).toMatchObject({ dataFormat: "png", bitmapResolution: 2, size: [2, 1] });
    expect(vm.getCostume(3)).toMatch(/^data:image\/png;base64,/);
    // "one2" is free among Pip's costumes and needs no further number there.
    await vm.shareCostumeToTarget(3, target("Pip").id);
    expect(costumes("Pip")).toEqual(["one", "two", "three", "one2"]);
    await expect(vm.shareCostumeToTarget(3, "nobody")).rejects.toThrow();
  });

  test("sounds are added, copied, deleted and brought back", async () => {
    vm.setEditingTarget(target("Bo").id);
    const storage = vm.storage!;
    const { assetId } = storage.createAsset(storage.AssetType.Sound, "wav", new Uint8Array(44), null, true);
    await vm.addSound({ name: "pop", md5: `${assetId}.wav`, rate: 8000, sampleCount: 0 });
    await vm.duplicateSound(0);
    // The copy was named "pop2", so after the deletion it stands alone. Restoring puts "pop" back
    // in front of it rather than at the end.
    const restore = vm.deleteSound(0);
    expect(
      target("Bo")
        .getSounds()
        .map(({ name }) => name),
    ).toEqual(["pop2"]);
    await restore();
    expect(
      target("Bo")
        .getSounds()
        .map(({ name }) => name),
    ).toEqual(["pop", "pop2"]);
  });

  test("the samples of a deleted sound go with it, and come back with it", async () => {
    const bo = target("Bo");
    const sound = (await vm.addSound({ name: "pop", rate: 8000, sampleCount: 0 }, bo.id))!;
    // An empty object is enough for a player, because the test compares its identity alone.
    const player = {} as never;
    const soundPlayers = { [sound.soundId]: player };
    bo.sprite.soundBank = { soundPlayers } as never;
    const restore = vm.deleteSound(bo.getSounds().indexOf(sound), bo.id);
    // The entry leaves the bank at the moment of deletion, without waiting for anything.
    expect(soundPlayers).toEqual({});
    await restore();
    expect(soundPlayers[sound.soundId]).toBe(player);
  });

  test("copies of a sound have the edit in them that is still being worked out", async () => {
    const [bo, pip] = [target("Bo"), target("Pip")];
    vm.setEditingTarget(bo.id);
    const { assetId } = vm.storage!.createAsset(vm.storage!.AssetType.Sound, "wav", new Uint8Array(44), null, true);
    await vm.addSound({ name: "pop", md5: `${assetId}.wav`, rate: 8000, sampleCount: 0 });
    const buffer = { sampleRate: 8000, length: 0, numberOfChannels: 1, getChannelData: () => new Float32Array() };
    // `then` puts the edit off, so `updateSoundBuffer` has not yet run when the copies are asked
    // for below. Registering the promise in `pendingEdits` is what makes the copying wait for it.
    const edit = Promise.resolve().then(() => vm.updateSoundBuffer(0, buffer as never, Uint8Array.of(1), bo.id));
    vm.pendingEdits.add(edit);
    await Promise.all([vm.duplicateSound(0), vm.shareSoundToTarget(0, pip.id)]);
    const copies = [bo.getSounds()[1], pip.getSounds().at(-1)];
    // The edited file is the single byte 1. A copy taken too early would have the 44 zero bytes
    // instead.
    expect(copies.map((sound) => sound?.asset?.data)).toEqual([Uint8Array.of(1), Uint8Array.of(1)]);
  });
});

describe("edits of the code area", () => {
  // Reduces each block to its links, so that a comparison shows the structure and nothing else.
  const shape = (blocks: Record<string, BlockRecord>) =>
    Object.values(blocks).map(({ id, parent, next, inputs }) => [id, parent, next, inputs.MESSAGE]);

  test("move blocks between stacks and slots, and covered shadows show again", () => {
    const { blocks } = vm.editingTarget!;
    blocks.clear();
    const listen = (event: object) => vm.blockListener(event as never);
    const say = `<block type="looks_say" id="say" x="3" y="4"><value name="MESSAGE"><shadow type="text" id="text"><field name="TEXT">a &lt; b</field></shadow></value></block>`;
    listen({ type: "create", xml: say });
    listen({ type: "create", xml: '<block type="sensing_answer" id="answer"/>' });
    // The reporter covers the slot's shadow: `block` points to "answer", while `shadow` keeps
    // "text", which stays a child of "say".
    listen({ type: "move", blockId: "answer", newParentId: "say", newInputName: "MESSAGE" });
    expect(shape(blocks._blocks)).toEqual([
      ["say", null, null, { name: "MESSAGE", block: "answer", shadow: "text" }],
      ["text", "say", null, undefined],
      ["answer", "say", null, undefined],
    ]);
    expect(blocks._scripts).toEqual(["say"]);
    // The position comes as text here and must be stored as the numbers 10 and 20. With the
    // reporter gone, "text" fills the slot again, as checked below.
    listen({ type: "move", blockId: "answer", newCoordinate: "10,20" });
    listen({ type: "create", xml: '<block type="looks_show" id="show"/>' });
    listen({ type: "move", blockId: "show", newParentId: "say" });
    listen({ type: "change", blockId: "text", element: "field", name: "TEXT", newValue: '"&\n' });
    expect(blocks.getBlock("say")).toMatchObject({ next: "show", inputs: { MESSAGE: { block: "text" } } });
    expect(blocks.getBlock("answer")).toMatchObject({ topLevel: true, x: 10, y: 20 });
    // Deleting a block takes along what hangs on it, the shadow "text" and the following "show".
    // "answer" was pulled out before and therefore stays.
    listen({ type: "delete", blockId: "say" });
    expect(Object.keys(blocks._blocks)).toEqual(["answer"]);
  });

  test("a custom block that loses an input keeps nothing of it", () => {
    const { blocks } = vm.editingTarget!;
    blocks.clear();
    // The ids are JSON with double quotes inside, hence the single quotes around the attribute.
    const mutation = (ids: string[]) => `<mutation proccode="hop" argumentids='${JSON.stringify(ids)}'/>`;
    const slots = ["a", "b"].map((id) => `<value name="${id}"><shadow type="text" id="text ${id}"/></value>`);
    const xml = `<block type="procedures_call" id="call">${mutation(["a", "b"])}${slots.join("")}</block>`;
    vm.blockListener({ type: "create", xml } as never);
    vm.blockListener({ type: "change", blockId: "call", element: "mutation", newValue: mutation(["b"]) } as never);
    // Input "a" must go together with its shadow "text a"; otherwise a block would remain whose
    // parent has no slot for it.
    expect(Object.keys(blocks._blocks)).toEqual(["call", "text b"]);
    expect(Object.keys(blocks.getBlock("call")!.inputs)).toEqual(["b"]);
  });

  test("blocks come out of XML as they went in", () => {
    const bo = target("Bo");
    const [top] = bo.blocks._scripts;
    // The text has a line break, angle brackets and double quotes, which XML would lose or misread
    // unless they are escaped.
    bo.createComment("c", top!, 'a\n<b> "c"', 1, 2, 100, 50, true);
    const xml = bo.blocks.toXML(bo.comments);
    // Files write the id of a field that needs none as null.
    const blocksOf = () =>
      JSON.parse(JSON.stringify(bo.blocks._blocks, (name, value) => (name === "id" ? (value ?? undefined) : value)));
    const before = blocksOf();
    // Blocks and comments are both emptied, so whatever is found later can come from the XML
    // alone.
    bo.blocks.clear();
    bo.comments = {};
    bo.blocks.blocklyListen({ type: "create", xml });
    expect(blocksOf()).toEqual(before);
    expect(bo.comments.c).toMatchObject({ blockId: top, text: 'a\n<b> "c"', minimized: true });
    expect(bo.blocks.toXML(bo.comments)).toBe(xml);
  });

  test("a variable moves between sprite and stage as the same one, with its monitor, unless others would lose it", async () => {
    // Bo asks the stage for "score" by name. Such a reader does not prevent the move, because its
    // menu can be pointed at the new owner.
    const read: Block = ["looks_think", { MESSAGE: ["sensing_of", { OBJECT: "_stage_", PROPERTY: "score" }] }];
    await open(buildProject({ Pip: { scripts: [[flag, set("score", 5)]] }, Bo: { scripts: [[flag, read]] } }));
    vm.setEditingTarget(target("Pip").id);
    const [id, stage, pip, bo] = [variableId("score"), target("Stage"), target("Pip"), target("Bo")];
    const score = stage.variables[id]!;
    score.value = 42;
    // `mode` and `x` are set to recognizable values, so that a monitor made anew in place of the
    // old one would be noticed.
    vm.runtime.requestAddMonitor({ id, opcode: "data_variable", params: { VARIABLE: "score" }, mode: "large", x: 9 });
    const before = vm.toJSON();

    // Local means the chosen sprite, Pip. The variable must move as the same object, so that its
    // value 42 and whatever refers to it go along.
    vm.blockListener({ type: "var_move", varId: id, isLocal: true });
    expect(stage.variables[id]).toBeUndefined();
    expect(pip.variables[id]).toBe(score);
    const monitor = () => vm.runtime.getMonitorState().get(id)!.toObject();
    expect(monitor()).toMatchObject({ targetId: pip.id, spriteName: "Pip", mode: "large", x: 9 });
    expect(fieldsOf("Bo", "sensing_of_object_menu")).toEqual(["Pip"]);
    vm.blockListener({ type: "var_move", varId: id, isLocal: false });
    expect(vm.toJSON()).toBe(before);

    // Gives Bo a block that uses the variable directly. Once "score" belonged to Pip, that block
    // could no longer reach it, so the next move is refused.
    bo.blocks.blocklyListen({
      type: "create",
      xml: `<block type="data_variable" id="uses"><field name="VARIABLE" id="${id}">score</field></block>`,
    });
    vm.blockListener({ type: "var_move", varId: id, isLocal: true });
    expect(stage.variables[id]).toBe(score);
    // The variable is on the stage already, so the only change here is that it becomes a cloud
    // variable.
    vm.blockListener({ type: "var_move", varId: id, isLocal: false, isCloud: true });
    expect(score.isCloud).toBe(true);
  });

  test("a variable for all sprites is renamed everywhere, and deleted with its blocks everywhere until that is undone", async () => {
    const score = set("score", 5);
    const say: Block = ["looks_say", { MESSAGE: ["operator_join", { STRING1: get("score"), STRING2: "!" }] }];
    const read: Block = ["looks_think", { MESSAGE: ["sensing_of", { OBJECT: "_stage_", PROPERTY: "score" }] }];
    // The deleted blocks stand at every kind of place: at the head of Bo's script, twice in a row
    // inside a loop, and as a reporter within another block.
    const repeat: Block = ["control_repeat", { TIMES: 3, SUBSTACK: [score, score, ["looks_show"]] }];
    await open(buildProject({ Pip: { scripts: [[flag, score]] }, Bo: { scripts: [[score, say, repeat, read]] } }));
    vm.setEditingTarget(target("Pip").id);
    const [id, { blocks }] = [variableId("score"), target("Bo")];
    vm.blockListener({ type: "var_rename", varId: id, oldName: "score", newName: "points" });
    expect(fieldsOf("Bo", "sensing_of")).toEqual(["points"]);
    // Null as the target means a variable of the stage.
    vm.setVariableValue(null, id, 42);
    vm.runtime.requestAddMonitor({
      id,
      opcode: "data_variable",
      params: { VARIABLE: "points" },
      mode: "large",
      x: 9,
      y: 9,
    });

    const before = vm.toJSON();
    vm.blockListener({ type: "var_delete", varId: id });
    const opcodes = (start: string | null): string[] =>
      start === null ? [] : [blocks.getBlock(start)!.opcode, ...opcodes(blocks.getNextBlock(start))];
    const [top] = blocks.getScripts();
    // The head was deleted, so "looks_say" has to become the top of the script instead of being
    // lost with it.
    expect(opcodes(top!)).toEqual(["looks_say", "control_repeat", "looks_think"]);
    // Both neighbors in the loop are gone, and the loop's branch must now begin with the block
    // after them.
    expect(opcodes(blocks.getBranch(blocks.getNextBlock(top!)!))).toEqual(["looks_show"]);
    // A field with an id points to a variable. None may remain, which also covers the reporter
    // inside the join.
    expect(
      Object.values(blocks._blocks).flatMap(({ fields }) => Object.values(fields).filter((field) => field.id)),
    ).toEqual([]);

    // Creating a variable with the id of a deleted one counts as the undo, and brings back its
    // value, blocks and monitor.
    vm.blockListener({ type: "var_create", varId: id, varName: "points", varType: "" });
    expect(vm.toJSON()).toBe(before);

    // Also into scripts on which somebody has worked meanwhile.
    vm.blockListener({ type: "var_delete", varId: id });
    // Writes a script as opcodes, with the inputs in brackets and the following block after a
    // space, for example "looks_say(operator_join(data_variable(),text()))".
    const written = (start: string): string => {
      const { inputs, next, opcode } = blocks.getBlock(start)!;
      const inside = Object.values(inputs).map(({ block }) => (block ? written(block) : ""));
      return `${opcode}(${inside})${next ? ` ${written(next)}` : ""}`;
    };
    // Without the deleted head, "looks_say" is the top and is moved to 50, 70. The head that
    // returns has to take over this place, not the one it had before.
    blocks.blocklyListen({ type: "move", blockId: top!, newCoordinate: { x: 50, y: 70 } });
    blocks.blocklyListen({ type: "create", xml: '<block type="looks_hide" id="hide"/>' });
    blocks.blocklyListen({ type: "move", blockId: "hide", newParentId: blocks.getNextBlock(top!)! });
    vm.blockListener({ type: "var_create", varId: id, varName: "points", varType: "" });
    const [, script] = blocks.getScripts();
    expect(blocks.getBlock(script!)).toMatchObject({ x: 50, y: 70 });
    expect(written(script!)).toBe(
      "data_setvariableto(text()) looks_say(operator_join(data_variable(),text())) " +
        "control_repeat(math_whole_number(),data_setvariableto(text()) data_setvariableto(text()) looks_show()) looks_hide()",
    );
  });

  test("a field that is given a deleted variable takes the one in its place, or keeps its own", () => {
    const [score, stage, { blocks }] = [variableId("score"), target("Stage"), target("Pip")];
    const { id: blockId } = Object.values(blocks._blocks).find(({ opcode }) => opcode === "data_setvariableto")!;
    // Changes the field as the editor does and returns what it then holds, so that both the id and
    // the shown name can be checked.
    const choose = (newValue: string) => {
      blocks.blocklyListen({ type: "change", element: "field", blockId, name: "VARIABLE", newValue });
      return blocks.getBlock(blockId)!.fields.VARIABLE;
    };
    for (const name of ["old", "new"]) stage.createVariable(name, name);
    // Nothing was named to replace "old", so the field keeps "score". In the second round "new"
    // was named, and the field takes that.
    deleteVariable("old", stage);
    expect(choose("old")).toMatchObject({ id: score, value: "score" });
    stage.createVariable("old", "old");
    deleteVariable("old", stage, undefined, "new");
    expect(choose("old")).toMatchObject({ id: "new", value: "new" });
  });

  // Two variables may have one id as long as one is the sprite's own. Pip's is found first by
  // Pip's blocks, so events about the stage's must leave them alone.
  test("a sprite's own variable keeps its id and its blocks, whatever happens to others of that id", async () => {
    vm.setEditingTarget(target("Pip").id);
    const id = variableId("mine");
    target("Pip").blocks.blocklyListen({
      type: "create",
      xml: `<block type="data_variable" id="reads"><field name="VARIABLE" id="${id}">mine</field></block>`,
    });
    vm.setEditingTarget(target("Bo").id);
    // Bo is chosen, yet the id already belongs to Pip, so no second variable may be created on the
    // stage.
    vm.blockListener({ type: "var_create", varId: id, varName: "mine", varType: "" });
    expect(target("Stage").variables[id]).toBeUndefined();
    // As files from before hold it.
    target("Stage").createVariable(id, "mine");
    vm.blockListener({ type: "var_rename", varId: id, oldName: "mine", newName: "ours" });
    vm.blockListener({ type: "var_delete", varId: id });
    expect(target("Pip").blocks.getBlock("reads")?.fields.VARIABLE).toMatchObject({ id, value: "mine" });
  });

  test("a script given to another sprite finds its variables by name", async () => {
    const pip = target("Pip");
    const payload = vm.exportStandaloneBlocks(Object.values(pip.blocks._blocks));
    // Going through text and back imitates a payload that has been stored or sent, and cuts any
    // tie to Pip's own objects.
    await vm.shareBlocksToTarget(JSON.parse(JSON.stringify(payload)), target("Bo").id);
    const shared = Object.values(target("Bo").blocks._blocks).find(({ opcode }) => opcode === "data_setvariableto")!;
    expect(shared.fields.VARIABLE).toMatchObject({ value: "score", id: variableId("score") });
    // The shared block has a new id, or the same id would stand for blocks in two sprites.
    expect(pip.blocks.getBlock(shared.id)).toBeUndefined();
  });

  test("a script from elsewhere brings an extension only when the security manager allows it", async () => {
    // Replaced, so that nothing is really loaded even if the refusal below did not work.
    const load = vi.spyOn(vm.extensionManager, "loadExtensionURL").mockResolvedValue();
    const asked = vi.fn((_url: string) => false);
    vm.securityManager.canLoadExtensionFromProject = asked;
    // The part of the opcode before the underscore, "galaxy", is the key under which the payload
    // gives the address.
    const block = { id: "w", opcode: "galaxy_warpTo", inputs: {}, fields: {}, next: null, parent: null };
    const blocks = [{ ...block, topLevel: true, shadow: false }] as BlockRecord[];
    const url = "https://example.com/galaxy.js";
    await vm.shareBlocksToTarget({ blocks, extensionURLs: { galaxy: url } }, target("Bo").id);
    expect(asked).toHaveBeenCalledWith(url, expect.anything());
    expect(load).not.toHaveBeenCalled();
  });
});

test("monitors show new values, also while nothing runs, and keep what an update leaves out", () => {
  const updates = vi.fn();
  vm.on("MONITORS_UPDATE", updates);
  const id = variableId("score");
  vm.flyoutBlockListener({ type: "create", xml: `<block type="data_variable" id="${id}"/>` });
  vm.monitorBlockListener({
    type: "create",
    xml: `<block type="data_variable" id="${id}"><field name="VARIABLE" id="${id}">score</field></block>`,
  });
  // Ticking the box in the palette makes the monitor visible; the value set next must reach it
  // without a running script.
  vm.runtime.monitorBlocks.changeBlock({ id, element: "checkbox", value: true });
  vm.setVariableValue(null, id, true);
  expect(vm.runtime.getMonitorState().get(id)).toMatchObject({
    value: "true",
    visible: true,
    params: { VARIABLE: "score" },
  });
  // The new monitor and its new value are told in one update instead of two.
  expect(updates).toHaveBeenCalledTimes(1);
  expect(vm.requestUpdateMonitor({ id, x: 5, y: null })).toBe(true);
  // An unknown id changes nothing and gives false, where the call before found its monitor and
  // gave true.
  expect(vm.requestUpdateMonitor({ id: "none", x: 5 })).toBe(false);
  // From a file of another program.
  vm.requestUpdateMonitor({ id, y: "6" as never });
  // The text "6" is not accepted as a position, so y stays null. The value was in neither update
  // and is still there.
  expect(vm.runtime.getMonitorState().get(id)).toMatchObject({ x: 5, y: null, value: "true" });
});

test("a monitor of a file only reads, whatever block it names", async () => {
  const { monitors } = vm.runtime;
  const pip = target("Pip");
  // The real primitive is wrapped so that its calls are counted. A monitor on a command block
  // would otherwise hide the sprite at each refresh.
  vm.runtime._primitives.looks_hide = vi.fn(vm.runtime._primitives.looks_hide);
  for (const opcode of ["looks_hide", "motion_xposition"]) monitors.setVisible(opcode, {}, opcode, pip, true);
  monitors.refresh();
  expect(monitors.state.get("motion_xposition")!.value).toBe(pip.x);
  expect(vm.runtime._primitives.looks_hide).not.toHaveBeenCalled();
});

test("a click in the palette runs its block once, also when another project has been opened", async () => {
  // Both containers hear the same events and so hold a block with the same id. A click must still
  // start one thread, not one for each container.
  const tell = (event: object) => {
    vm.flyoutBlockListener(event as never);
    vm.monitorBlockListener(event as never);
  };
  tell({ type: "create", xml: '<block type="looks_hide" id="looks_hide"/>' });
  // The palette's blocks do not belong to the project, so the click below has to find its block
  // after the load too.
  await vm.loadProject(buildProject({ Zoe: { scripts: [] } }));
  tell({ type: "ui", element: "stackClick", blockId: "looks_hide" });
  expect(vm.runtime.threads).toHaveLength(1);
});

test("fonts that come and go change the project, so that it is saved", () => {
  const handleChange = vi.fn();
  vm.on("PROJECT_CHANGED", handleChange);
  vm.runtime.fontManager.addSystemFont("Note", "serif");
  vm.runtime.fontManager.deleteFont(0);
  expect(handleChange).toHaveBeenCalledTimes(2);
});

test("a project brings its settings and takes them away again", async () => {
  const settings = () => ({ ...vm.runtime._generateAllProjectOptions(), compiler: vm.runtime.compilerOptions });
  // Set before `initial` is taken, as it is the user's choice and not the project's: loading a
  // project without settings must leave it on.
  vm.setCompilerOptions({ warpTimer: true });
  const initial = settings();
  vm.setFramerate(60);
  vm.setOpsPerFrame(Number.MAX_VALUE);
  vm.setInterpolation(true);
  vm.setTurboMode(true);
  vm.setRuntimeOptions({ maxClones: Number.POSITIVE_INFINITY, fencing: false });
  // The width is rounded to 640. In the next call 0 is no valid width and leaves it so, while 360
  // becomes the height.
  vm.setStageSize(640.4, Number.NaN);
  vm.setStageSize(0, 360);
  // Puts the settings into the project itself; without this the JSON would not carry them to the
  // last load.
  vm.storeProjectOptions();
  const stored = settings();
  const project = vm.toJSON();
  expect(stored).toMatchObject({ width: 640, height: 360, opsPerFrame: 1000 });
  await vm.loadProject(buildProject({}));
  // The empty project has no settings of its own, so those of the previous project must not
  // linger.
  expect(settings()).toEqual(initial);
  await vm.loadProject(project);
  expect(settings()).toEqual(stored);
});

test("loads run one after another, and one that fails changes nothing", async () => {
  // Not awaited, so that the second load is asked for while this one is still going on.
  const first = vm.loadProject(buildProject({ One: {} }));
  const broken = vm.loadProject("{ no project");
  await expect(broken).rejects.toThrow();
  await first;
  // The failed load came last, yet the sprites of the first are there: the text is rejected before
  // the open project is cleared.
  expect(names()).toEqual(["Stage", "One"]);
  await vm.loadProject(buildProject({ Two: { scripts: [[flag, set("a", get("a"))]] } }));
  expect(names()).toEqual(["Stage", "Two"]);
});
