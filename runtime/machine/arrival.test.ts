/*
 * Checks what sprites and scripts bring along into a project: variables, comments and the
 * addresses of extensions. Projects are built as plain records, opened in a machine, and changed
 * through calls such as addSprite, shareBlocksToTarget and the function that deleteSprite returns.
 * The results are then read from the targets or from the saved JSON. Several tests open the same
 * players record, so none may change it. Two tests let another project load in the middle of such
 * a call, to see that the late arrival is dropped.
 */
import { describe, expect, test, vi } from "vitest";
import type { BlockRecord } from "../model/records.ts";
import type { Target } from "../model/target.ts";
import { dropExtension, noExtensions, setExtensions } from "../serialise/extensions.ts";
import { type Block, buildProject, change, set, variableId } from "../testing/build.ts";
import { openProject } from "../testing/run.ts";
import type { VirtualMachine } from "../vm.ts";

const flag: Block = ["event_whenflagclicked"];

/** Ant counts and sends a message; Bee counts when it hears it. Each has notes of its own. */
const players = buildProject({
  Ant: {
    scripts: [[flag, change("score"), change("mine"), ["event_broadcast", { BROADCAST_INPUT: "go" }]]],
    variables: { mine: 0 },
  },
  Bee: {
    scripts: [
      [["event_whenbroadcastreceived", { BROADCAST_OPTION: "go" }], change("score"), set("mine", 7)],
      [flag, ["data_addtolist", { LIST: "log", ITEM: "bee" }]],
    ],
    variables: { mine: 0 },
  },
});

const sprite = (vm: VirtualMachine, name: string) => vm.runtime.getSpriteTargetByName(name)!;
/**
 * Looks up by name, because ids may change on the way into another project. The result is
 * undefined when the target has no such variable.
 */
const valueIn = (target: Target, name: string) =>
  Object.values(target.variables).find((variable) => variable.name === name)?.value;

describe("sprites that come from another project one by one", () => {
  const byFile = async (from: VirtualMachine, to: VirtualMachine, name: string) => {
    await to.addSprite(await (await from.exportSprite(sprite(from, name).id)).arrayBuffer());
  };
  // The sprite is made empty first, so whatever variables it ends up with must have come with the
  // blocks. The round trip through JSON leaves the script nothing but plain data.
  const byScript = async (from: VirtualMachine, to: VirtualMachine, name: string) => {
    await to.addSprite({ name, isStage: false, costumes: [], sounds: [] });
    const script = from.exportStandaloneBlocks(Object.values(sprite(from, name).blocks._blocks));
    await to.shareBlocksToTarget(JSON.parse(JSON.stringify(script)), sprite(to, name).id);
  };

  test.each([
    ["as files", byFile],
    ["as scripts", byScript],
  ])("%s go on sharing what was for all sprites, and keep what was their own", async (_way, bring) => {
    const { vm: from } = await openProject(players);
    // Here the id that "score" has there stands for something else, and there is a "score" already.
    const elsewhere = buildProject({ Cat: { scripts: [[flag, set("lives", 3)]] } }) as { targets: any[] };
    // The id of "score" now belongs to "lives", and "score" has the id "other". Matching by id
    // alone would count in "lives"; matching by name finds the 10 that is there.
    elsewhere.targets[0].variables = { [variableId("score")]: ["lives", 0], other: ["score", 10] };
    const run = await openProject(elsewhere);
    await bring(from, run.vm, "Ant");
    await bring(from, run.vm, "Bee");
    run.vm.greenFlag();
    // One step may not be enough: Bee's counting script starts from the message that Ant's script
    // sends.
    for (let i = 0; i < 5; i++) await run.step();
    const stage = run.vm.runtime.getTargetForStage()!;
    // "score" starts at 10 and gets one from Ant and one from Bee, which makes 12. "lives" is the
    // text "3" because Cat's own script set it. The message "go" is kept among the stage's
    // variables too, with its name as value.
    expect(["score", "lives", "log", "go"].map((name) => valueIn(stage, name))).toEqual([12, "3", ["bee"], "go"]);
    // Both sprites have a "mine": Ant's goes from 0 to 1, Bee's is set to 7. A shared one could
    // not hold both values.
    expect(["Ant", "Bee"].map((name) => valueIn(sprite(run.vm, name), "mine"))).toEqual([1, "7"]);
    // The one variable is "mine". A copy of "score", "log" or "go" in the sprite would hide that
    // it no longer shares them.
    expect(Object.keys(sprite(run.vm, "Bee").variables)).toHaveLength(1);
  });
});

test("a script by the name that a variable here once had leaves that variable alone", async () => {
  const { vm } = await openProject(buildProject({ Cat: { scripts: [[flag, set("score", 1)]] } }));
  // Copied before the rename, so that the field still pairs the name "score" with the id that is
  // called "points" afterwards.
  const script = structuredClone(Object.values(sprite(vm, "Cat").blocks._blocks));
  const stage = vm.runtime.getTargetForStage()!;
  const { id } = stage.lookupVariableByNameAndType("score")!;
  stage.renameVariable(id, "points");
  for (const target of [stage, sprite(vm, "Cat")]) {
    await vm.shareBlocksToTarget(structuredClone(script), target.id);
    // Cat has a setter of its own from the start; the last one in the map is the one that has just
    // arrived.
    const { fields } = Object.values(target.blocks._blocks).findLast(({ opcode }) => opcode === "data_setvariableto")!;
    expect([fields.VARIABLE!.value, fields.VARIABLE!.id === id]).toEqual(["score", false]);
  }
  // Two arrivals add one variable: the script that goes to Cat finds the "score" that was made for
  // the stage.
  expect(Object.values(stage.variables).map(({ name }) => name)).toEqual(["points", "score"]);
});

test("a loop that was given no variable brings none along", async () => {
  const { vm } = await openProject(
    buildProject({ Ant: { scripts: [[["control_for_each", { VARIABLE: "" }]]] }, Bee: {} }),
  );
  await vm.shareBlocksToTarget(Object.values(sprite(vm, "Ant").blocks._blocks), sprite(vm, "Bee").id);
  expect(Object.keys(sprite(vm, "Bee").blocks._blocks)).toHaveLength(1);
  // An empty name must not become a variable without a name, neither in the sprite nor on the
  // stage.
  expect(vm.runtime.targets.flatMap(({ variables }) => Object.values(variables))).toEqual([]);
});

test("scripts that come to the stage one by one share a copy of the sprite's own variable, under a name of its own", async () => {
  const { vm } = await openProject(players);
  const stage = vm.runtime.getTargetForStage()!;
  const bee = sprite(vm, "Bee");
  // Differs from the 0 in the project, so that the check below tells the present value from the
  // initial one.
  bee.lookupVariableByNameAndType("mine")!.value = 5;
  const script = () => vm.exportStandaloneBlocks(Object.values(bee.blocks._blocks));
  // The second round names no source sprite and still has to end up at the copy that the first one
  // made.
  for (const source of [bee.id, undefined]) await vm.shareBlocksToTarget(script(), stage.id, source);
  const names = Object.values(stage.variables).map(({ name }) => name);
  expect(names.filter((name) => name.includes("mine"))).toEqual(["Stage: mine"]);
  expect(valueIn(stage, "Stage: mine")).toBe(5);
  const setters = Object.values(stage.blocks._blocks).filter(({ opcode }) => opcode === "data_setvariableto");
  // Bee has one setter and its scripts came twice, so there are two, and both must name the same
  // copy.
  expect(setters.map(({ fields }) => fields.VARIABLE!.value)).toEqual(["Stage: mine", "Stage: mine"]);
});

test("a sprite that is added again shares nothing with its twin, nor with the record it came from", async () => {
  const { vm } = await openProject(buildProject({}));
  const { targets } = players as { targets: Record<string, any>[] };
  // The spread copies one level deep: the blocks are still those of players, so adding the record
  // must not write into them.
  const record: Record<string, any> = { ...targets[1], lists: { l: ["items", ["first"]] }, comments: {} };
  const [top] = Object.keys(record.blocks);
  record.comments = { c: { blockId: top, x: 0, y: 0, width: 9, height: 9, minimized: false, text: "note" } };
  await vm.addSprite(record);
  await vm.addSprite(record);
  const [ant, twin] = [sprite(vm, "Ant"), sprite(vm, "Ant2")];
  // Changes the array in place. Were it shared, "second" would turn up in the twin or in the
  // record as well.
  valueIn(ant, "items").push("second");
  expect([valueIn(twin, "items"), record.lists.l[1]]).toEqual([["first"], ["first"]]);

  const idsOf = ({ variables, comments, blocks }: Target) =>
    [variables, comments, blocks._blocks].flatMap((map) => Object.keys(map));
  // Without equal counts, a twin that lost its blocks or comments would pass the next check,
  // having no ids to clash.
  expect(idsOf(twin)).toHaveLength(idsOf(ant).length);
  expect(idsOf(twin).filter((id) => idsOf(ant).includes(id))).toEqual([]);
  // Ids have to differ between the twins, so they are cut out before the XML is compared. What
  // remains covers blocks, fields and comments.
  const shapeOf = (target: Target) => target.blocks.toXML(target.comments).replaceAll(/\bid="[^"]*"/g, "");
  expect(shapeOf(twin)).toBe(shapeOf(ant));
});

test("a sprite does not come into the project that was opened while the user was asked about its extension", async () => {
  const { vm } = await openProject(buildProject({}));
  // Answers only after another project has been loaded, so addSprite goes on in a machine whose
  // targets have been replaced.
  vm.securityManager.canLoadExtensionFromProject = vi.fn(async () => {
    await vm.loadProject(buildProject({ Cat: {} }));
    return false;
  });
  const blocks = { a: { opcode: "galaxy_warp", next: null, parent: null, topLevel: true, inputs: {}, fields: {} } };
  const extensionURLs = { galaxy: "https://example.com/galaxy.js" };
  await vm.addSprite({ isStage: false, name: "Pip", costumes: [], sounds: [], blocks, extensionURLs });
  // Shows that the question was really asked; otherwise Pip could be missing for some other
  // reason.
  expect(vm.securityManager.canLoadExtensionFromProject).toHaveBeenCalledOnce();
  expect(vm.runtime.targets.map((target) => target.getName())).toEqual(["Stage", "Cat"]);
});

test("a copy that is still being made does not come into the project that is opened meanwhile", async () => {
  const { vm } = await openProject(players);
  // The load joins the set in which updateBitmap keeps its unfinished edits. A copy that waits for
  // these goes on when Ant's project is already gone.
  vm.pendingEdits.add(vm.loadProject(buildProject({ Cat: {} })));
  await vm.duplicateSprite(sprite(vm, "Ant").id);
  expect(vm.runtime.targets.map((target) => target.getName())).toEqual(["Stage", "Cat"]);
});

test("dragged scripts bring their comments along, at the same distance", async () => {
  const { vm } = await openProject(buildProject({ Ant: { scripts: [[flag, ["looks_show"]]] }, Bee: {} }));
  const { blocks, comments } = sprite(vm, "Ant");
  const [id] = blocks.getScripts();
  const { next } = blocks.getBlock(id!)!;
  blocks.blocklyListen({ type: "move", blockId: id!, newCoordinate: { x: 40, y: 60 } });
  // The angle brackets show whether the text survives the XML that the drag hands over.
  const note = { text: "<why>", width: 150, height: 90, minimized: true };
  blocks.blocklyListen({ type: "comment_create", commentId: "note", blockId: next!, xy: "240,100", ...note });
  // The link runs both ways: the comment names its block, and here the block gets the id of its
  // comment.
  blocks.update(next!, { comment: "note" });
  const dropped: BlockRecord[][] = [];
  vm.on("BLOCK_DRAG_END", (script) => dropped.push(script));
  blocks.blocklyListen({ type: "drag_end", blockId: id!, outside: true, xml: blocks.blockToXML(id!, comments) });
  const item = JSON.parse(JSON.stringify(vm.exportStandaloneBlocks(dropped[0]!))) as BlockRecord[];
  // Moves the top block as a drop elsewhere would. The comment's own position is left alone, so it
  // has to be worked out on arrival.
  Object.assign(item.find(({ topLevel }) => topLevel)!, { x: 1000, y: 2000 });
  const bee = sprite(vm, "Bee");
  for (const script of [item, dropped[0]!]) await vm.shareBlocksToTarget(script, bee.id);
  const places = Object.values(bee.comments).map(({ x, y, blockId, ...rest }) => {
    expect(rest).toMatchObject(note);
    // The comment must hang on the new block, and that block must name the comment by its new id.
    expect(bee.blocks.getBlock(blockId!)).toMatchObject({ opcode: "looks_show", comment: rest.id });
    return [x, y];
  });
  // The script stood at 40, 60 and its comment at 240, 100, which is 200 to the right and 40 down.
  // With the top block at 1000, 2000 that gives 1200, 2040; the script that was not moved keeps
  // 240, 100.
  expect(places).toEqual([
    [1200, 2040],
    [240, 100],
  ]);
  expect(vm.toJSON()).not.toContain("carriedComment");
});

test("the address of an extension that stays out goes on with sprites, scripts and projects", async () => {
  const url = "https://example.com/galaxy.js";
  // Every plain object inherits a property called "constructor", so a careless lookup by this
  // extension id would find something where no address is listed.
  const block = { opcode: "constructor_warp", next: null, parent: null, topLevel: true, inputs: {}, fields: {} };
  const target = { isStage: false, name: "Pip", costumes: [], sounds: [], blocks: { a: block } };
  const { vm } = await openProject(buildProject({}));
  const open = async (project: unknown) => {
    const { vm } = await openProject(project);
    // Refusing keeps the extension out in every project on the way, so the address has to travel
    // without it.
    vm.securityManager.canLoadExtensionFromProject = () => false;
    return vm;
  };
  const first = await open(buildProject({}));
  await first.addSprite({ ...target, extensionURLs: { constructor: url } });
  const second = await open(buildProject({}));
  await second.addSprite(await (await first.exportSprite(sprite(first, "Pip").id)).arrayBuffer());
  const script = second.exportStandaloneBlocks(Object.values(sprite(second, "Pip").blocks._blocks) as BlockRecord[]);
  vm.securityManager.canLoadExtensionFromProject = vi.fn(() => false);
  await vm.shareBlocksToTarget(script, vm.runtime.getTargetForStage()!.id);
  // The address has come through a sprite, its file and a script by now, and is still the one
  // asked about.
  expect(vm.securityManager.canLoadExtensionFromProject).toHaveBeenCalledWith(url, expect.anything());
  expect(JSON.parse(vm.toJSON()).extensionURLs).toEqual({ constructor: url });
});

test("blocks that come back after their extension was taken out find it again", async () => {
  const url = "data:application/javascript,";
  const scripts: Block[][] = [[["pen_clear"]], [["galaxy_warp"]]];
  const { vm } = await openProject({ ...buildProject({ Pip: { scripts }, Cat: {} }), extensionURLs: { galaxy: url } });
  const { extensionManager: manager, runtime } = vm;
  const pip = sprite(vm, "Pip");
  // As if the user had loaded it himself: the project only knows the address from the manager.
  setExtensions(runtime, noExtensions());
  // The manager names the address for one call only, so it has to be noted then for the blocks to
  // find it later.
  vi.spyOn(manager, "getExtensionURLs").mockReturnValueOnce({ galaxy: url });
  const restore = vm.deleteSprite(pip.id);
  for (const id of ["galaxy", "pen"]) dropExtension(runtime, id);
  // Makes sure that pen is really gone, so that finding it loaded after the restore means
  // something.
  expect(manager.isExtensionLoaded("pen")).toBe(false);
  const mayLoad = vi.fn(() => false);
  vm.securityManager.canLoadExtensionFromProject = mayLoad;
  await restore();
  expect(mayLoad).toHaveBeenCalledWith(url, expect.anything());
  expect(manager.isExtensionLoaded("pen")).toBe(true);
  expect(JSON.parse(vm.toJSON()).extensionURLs).toEqual({ galaxy: url });
  // What was refused once is not asked about again.
  await vm.deleteSprite(pip.id)();
  // One call in all: pen came back without a question, and galaxy's refusal still held at the
  // second restore.
  expect(mayLoad).toHaveBeenCalledOnce();

  dropExtension(runtime, "pen");
  vm.setEditingTarget(pip.id);
  const xml = '<block xmlns="http://www.w3.org/1999/xhtml" type="pen_stamp" id="back" x="0" y="0"></block>';
  // A block can also come back through the editor's own events. The check follows without waiting,
  // so pen must be loaded by the time this call returns.
  vm.blockListener({ type: "create", blockId: "back", ids: ["back"], xml });
  expect(manager.isExtensionLoaded("pen")).toBe(true);
});

test("the file of a stage adds a sprite", async () => {
  const { vm } = await openProject(players);
  await vm.addSprite(await (await vm.exportSprite(vm.runtime.getTargetForStage()!.id)).arrayBuffer());
  // The record in the file is that of a stage, yet it must join as a sprite: a project has one
  // stage.
  expect(vm.runtime.targets.filter(({ isStage }) => isStage)).toHaveLength(1);
  expect(vm.editingTarget?.isStage).toBe(false);
});
