/*
 * Two virtual machines share a simulated room here, and the tests check that what is done on one
 * stage shows on the other as it should. Before each test a new room is built that Ada enters
 * first and Bo second, under a faked clock. A test then changes one machine, lets time go by with
 * `room.pass`, and compares the two. Ada's window stands for the host and Bo's for a guest. Delays
 * and cuts of the simulated network bring about changes that cross or are missed.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { dropExtension } from "#runtime/serialise/extensions.ts";
import { SpriteDrag } from "#runtime/stage/sprite-drag.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { savedProject } from "../testing/saved-project.ts";
import { SimulatedRoom, type SimulatedWindow } from "../testing/simulated-room.ts";

// Set up ahead of the hook that builds the room, so that timers started there already run on the
// faked clock. `void` keeps the hook from returning anything, since vitest gives a meaning to what
// `beforeEach` returns.
beforeEach(() => void vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date", "performance"] }));
afterEach(() => void vi.useRealTimers());

let room: SimulatedRoom;
let windows: [SimulatedWindow, SimulatedWindow];
let ada: VirtualMachine;
let bo: VirtualMachine;
// The entries are awaited one after the other, so Ada is there first and `windows[0]` is hers. The
// second that passes afterwards lets the joining settle before a test starts to count messages.
beforeEach(async () => {
  room = new SimulatedRoom();
  windows = [await room.until(room.enter("Ada")), await room.until(room.enter("Bo"))];
  await room.pass(1000);
  [ada, bo] = windows.map(({ machine }) => machine) as [VirtualMachine, VirtualMachine];
});

/**
 * Looked up anew at each call, so a test gets the sprite that is there now, also after it was
 * deleted and restored.
 */
const cat = (vm: VirtualMachine) => vm.runtime.getSpriteTargetByName("Cat")!;

test("a dragged sprite follows 30 times a second, and nothing comes back to the one who drags it", async () => {
  // Spied on before the drag begins. Bo applies the positions that he receives, and must not
  // publish them again as changes of his own.
  const sent = vi.spyOn(windows[1].edits, "publish");
  const seen = new Set<number>();
  // A set keeps the order in which values were first added. The comparison with a sorted copy
  // below relies on this to show that the sprite did not jump back.
  bo.runtime.on("TARGET_VISUAL_CHANGE", (target) => seen.add(target.x));
  ada.startDrag(cat(ada).id);
  // 61 steps of 8 ms take 488 ms. At 30 updates a second that makes about 15 positions, hence the
  // bounds of 12 and 20; sending each step would give about 60.
  for (let x = 0; x <= 60; x++) {
    ada.postSpriteInfo({ x, force: true });
    await room.pass(8);
  }
  // The last step may fall between two updates, so there must be time for the position 60 to
  // follow.
  await room.pass(50);
  expect(cat(bo).x).toBe(60);
  expect(seen.size).toBeGreaterThan(12);
  expect(seen.size).toBeLessThan(20);
  expect([...seen]).toEqual([...seen].sort((a, b) => a - b));
  expect(sent).not.toHaveBeenCalled();
});

test("the others see a sprite move that is hidden while its picture is dragged", async () => {
  const dragged = cat(ada);
  const size = { width: 480, height: 360 };
  // Just enough of a renderer for the drag to cut out a picture; the native size equals the canvas
  // size, so one pixel of the pointer is one step on the stage.
  const renderer = {
    draw() {},
    extractDrawableScreenSpace: () => ({ imageData: { width: 1, height: 1 }, x: 0, y: 0, width: 9, height: 9 }),
    getNativeSize: () => [480, 360],
  };
  // Leads from drawable 7, which the drag is given below, to the cat.
  ada.getTargetIdForDrawableId = () => dragged.id;
  const dragCanvas = { getContext: () => ({ putImageData() {} }), style: {} };
  const from = { x: 240, y: 180 };
  const drag = SpriteDrag.begin({ vm: ada, renderer, dragCanvas, drawableId: 7, from, canvasSize: size } as never)!;
  // From 240 to 290 is 50 to the right, the difference that is expected next.
  drag.move({ x: 290, y: 180 }, size);
  await room.pass(3000);
  // While the picture is dragged, Ada's own sprite is hidden and its x lags 50 behind what Bo
  // sees. After the drop both are visible and the difference is 0.
  expect([dragged.visible, cat(bo).visible, cat(bo).x - dragged.x]).toEqual([false, true, 50]);
  drag.end(null, size);
  await room.pass(3000);
  expect([dragged.visible, cat(bo).visible, cat(bo).x - dragged.x]).toEqual([true, true, 0]);
});

test("scripts move the sprites of those who only watch; what a person does counts for all", async () => {
  // Emits the start event without running a script; the calls of `setXY` below play the part of
  // the script.
  const run = (vm: VirtualMachine) => vm.runtime.emit("PROJECT_RUN_START");
  run(ada);
  cat(ada).setXY(50, 0);
  await room.pass(50);
  // Bo has not started the project himself, so he merely watches and follows.
  expect(cat(bo).x).toBe(50);
  run(bo);
  cat(ada).setXY(70, 0);
  await room.pass(50);
  // Now he runs it too, and Ada's move to 70 stays with her.
  expect(cat(bo).x).toBe(50);
  // `postSpriteInfo` names no sprite and acts on the one being edited, so the cat must be chosen
  // first.
  ada.setEditingTarget(cat(ada).id);
  ada.postSpriteInfo({ y: 20 });
  await room.pass(50);
  // The person changed y alone, so Bo keeps his x of 50 although Ada's is 70.
  expect([cat(bo).x, cat(bo).y]).toEqual([50, 20]);
});

test("a guest whose scripts move a sprite all the time gets what he missed without a connection", async () => {
  // Longer than the 30 ms between two moves below, so the next move comes before the last one has
  // even arrived.
  room.network.delay = () => 60;
  bo.runtime.emit("PROJECT_RUN_START");
  bo.runtime.threads = [{ updateMonitor: false }] as never;
  // One round is 200 moves of 30 ms, or 6 seconds, which leaves time to connect again during the
  // second round.
  const play = async () => {
    for (let x = 0; x < 200; x++) {
      cat(bo).setXY(x, 0);
      await room.pass(30);
    }
  };
  await play();
  room.network.cut(windows[1].id!);
  // Happens right after the cut, so Bo can learn of it only once he is back.
  ada.deleteSprite(ada.runtime.getSpriteTargetByName("Pip")!.id);
  await play();
  // "Bo" is also the name of a sprite in the project. Of the targets just Pip is missing, and the
  // cat keeps the last x of Bo's own loop.
  expect(bo.runtime.targets.map((target) => target.getName())).toEqual(["Stage", "Bo", "Cat"]);
  expect(cat(bo).x).toBe(199);
});

test("a guest who comes back while the host's project runs sees what has moved meanwhile", async () => {
  ada.runtime.emit("PROJECT_RUN_START");
  ada.runtime.threads = [{ updateMonitor: false }] as never;
  const stages = [ada, bo].map((vm) => vm.runtime.getTargetForStage()!);
  // Guards the test itself: without a second costume the backdrop could not change.
  expect(stages[0]!.getCostumes().length).toBeGreaterThan(1);
  // The cut comes before the changes, so Bo gets them by what he is told on his return and not as
  // they happen.
  room.network.cut(windows[1].id!);
  stages[0]!.setCostume(1);
  cat(ada).setXY(70, 30);
  await room.pass(5000);
  expect(stages.map(({ currentCostume }) => currentCostume)).toEqual([1, 1]);
  expect([cat(bo).x, cat(bo).y]).toEqual([70, 30]);
  // When he has run something himself, nothing pulls his sprites back.
  bo.runtime.emit("PROJECT_RUN_START");
  cat(bo).setXY(0, 0);
  await room.pass(100);
  bo.runtime.emit("PROJECT_RUN_STOP");
  await room.pass(5000);
  // Neither takes over the other's position: Ada stays at 70, and Bo stays at 0 even after his
  // project has stopped.
  expect([cat(ada).x, cat(bo).x]).toEqual([70, 0]);
});

test("a backdrop that somebody has chosen under its old name shows for all while the host's project runs", async () => {
  const { machine: cy, id } = await room.until(room.enter("Cy"));
  await room.pass(1000);
  ada.runtime.emit("PROJECT_RUN_START");
  ada.runtime.threads = [{ updateMonitor: false }] as never;
  const stages = [ada, bo, cy].map((vm) => vm.runtime.getTargetForStage()!);
  // Everybody shows backdrop 1 first, so that choosing 0 later is a real change.
  stages[0]!.setCostume(1);
  await room.pass(100);
  // Set before the cut, so that Cy cannot come back at once and makes the choice while away.
  room.network.isDown = true;
  room.network.cut(id!);
  stages[2]!.setCostume(0);
  await room.pass(3500);
  room.network.isDown = false;
  // He is back before Cy, and knows only what it is called now.
  room.network.cut(windows[1].id!);
  // Renamed while Cy's choice of this costume is still waiting to be told, so the choice has to be
  // matched to a costume with another name.
  ada.renameCostume(0, "Sky", stages[0]!.id);
  await room.pass(12_000);
  expect(stages.map(({ currentCostume }) => currentCostume)).toEqual([0, 0, 0]);
});

test("fonts, monitors and the stage size are the same for all", async () => {
  ada.runtime.fontManager.addSystemFont("Comic", "cursive");
  bo.setStageSize(640, 360);
  bo.runtime.monitors.setVisible("motion_xposition", {}, "x", cat(bo), true);
  // Monitors are set directly here, so the change is announced by hand.
  bo.runtime.emitProjectChanged();
  await room.pass(100);
  expect(bo.runtime.fontManager.getFonts()).toEqual(ada.runtime.fontManager.getFonts());
  expect([ada.runtime.stageWidth, ada.runtime.stageHeight]).toEqual([640, 360]);
  expect(ada.runtime.getMonitorState().get("x")).toMatchObject({ spriteName: "Cat", visible: true });
  ada.runtime.fontManager.deleteFont(0);
  await room.pass(100);
  expect(bo.runtime.fontManager.getFonts()).toEqual([]);
});

test("a value shown of a sprite that somebody else deletes goes with it, and comes back with it", async () => {
  // With 40 ms on the way, Bo shows the value before he hears of the deletion, and Ada deletes
  // before she hears of the value.
  room.network.delay = () => 40;
  const show = (vm: VirtualMachine) => {
    vm.runtime.monitors.setVisible("motion_direction", {}, "direction", cat(vm), true);
    vm.runtime.emitProjectChanged();
  };
  // Gives undefined where there is no such monitor, so it shows absence as well.
  const shown = () => [ada, bo].map((vm) => vm.runtime.getMonitorState().get("direction")?.spriteName);
  show(bo);
  const restore = ada.deleteSprite(cat(ada).id);
  await room.pass(2000);
  expect(shown()).toEqual([undefined, undefined]);
  await restore();
  show(ada);
  // Enough for one trip of 40 ms, but not for an answer, which would take 80.
  await room.pass(60);
  expect(shown()).toEqual(["Cat", "Cat"]);
});

test("a variable that had to get another name is called so on the stage too", async () => {
  room.network.delay = () => 40;
  // Both create "coins" under different ids before either hears of the other, so the names clash.
  for (const vm of [ada, bo]) {
    const varId = vm === ada ? "hers" : "his";
    cat(vm).blocks.blocklyListen({ type: "var_create", varId, varName: "coins", varType: "" });
    // The monitor holds the variable's name in its parameters, so a new name has to reach it there
    // too.
    vm.runtime.monitors.setVisible("data_variable", { VARIABLE: "coins" }, varId, null, true);
    vm.runtime.emitProjectChanged();
  }
  await room.pass(1000);
  for (const vm of [ada, bo]) {
    // As in every frame.
    vm.runtime.monitors.refresh();
    const shown = vm.runtime.getMonitorState();
    expect([shown.get("hers")!.params, shown.get("his")!.params]).toEqual([
      { VARIABLE: "coins" },
      { VARIABLE: "coins2" },
    ]);
  }
});

test("a font that a guest brings along is there for all", async () => {
  const asset = bo.storage!.createAsset(bo.storage!.AssetType.Font, "ttf", new Uint8Array([0, 1, 0, 0, 5]), null, true);
  bo.runtime.fontManager.addCustomFont("Comic", "cursive", asset);
  await room.pass(3000);
  for (const vm of [ada, bo]) {
    const [font] = vm.runtime.fontManager.getStoredFonts();
    // Comparing the bytes shows that the file itself has arrived, not just the name of the font.
    expect([font?.name, font?.asset?.data]).toEqual(["Comic", asset.data]);
  }
});

test("an extension from elsewhere is asked about once, and a project keeps the way to it when it is refused", async () => {
  const url = "https://example.com/galaxy.js";
  const ask = vi.fn(() => false);
  bo.securityManager.canLoadExtensionFromProject = ask;
  // Publishes the message alone, without loading anything on Ada's machine.
  const tell = () =>
    windows[0].edits.publish("extension-load", { extensionId: "galaxy", extensionURL: url, timestamp: 0 });
  tell();
  tell();
  ada.extensionManager.loadExtensionIdSync("pen");
  await room.pass(100);
  // Told twice, asked once; and "pen", which has no address, is loaded without a question.
  expect(ask.mock.calls).toEqual([[url]]);
  expect(bo.extensionManager.isExtensionLoaded("pen")).toBe(true);
  // The block uses the refused extension, so the saved project needs its address although Bo has
  // not loaded it.
  const block = { id: "warp", opcode: "galaxy_warp", inputs: {}, fields: {}, next: null, parent: null };
  cat(bo).blocks.createBlock({ ...block, topLevel: true, shadow: false });
  expect(JSON.parse(bo.toJSON()).extensionURLs).toEqual({ galaxy: url });
});

test("an extension stays when somebody begins to use it while another one takes it away", async () => {
  room.network.delay = () => 40;
  const both = [ada, bo];
  // Two rounds with the parts swapped, so that host and guest are each once the one who removes.
  for (const [user, remover] of [both, both.toReversed()] as [VirtualMachine, VirtualMachine][]) {
    ada.extensionManager.loadExtensionIdSync("pen");
    await room.pass(200);
    // No time passes between this and the new block, so neither side knows what the other is
    // doing.
    dropExtension(remover.runtime, "pen");
    cat(user).blocks.blocklyListen({ type: "create", xml: '<block type="pen_penDown" id="line"/>' });
    await room.pass(500);
    expect(both.map((vm) => vm.extensionManager.isExtensionLoaded("pen"))).toEqual([true, true]);
    // Takes the block away again, so that the extension is unused when the next round begins.
    cat(user).blocks.blocklyListen({ type: "delete", blockId: "line", ids: ["line"] });
    await room.pass(200);
  }
});

test("an extension that somebody refused and then loads himself is told of, and so is a newer version", async () => {
  // The text goes into the source and so into the address: two texts give two addresses for the
  // same id "clock", as two versions would have.
  const address = (text: string) => {
    const blocks = `[{ opcode: "tell", blockType: "reporter", text: "${text}" }]`;
    const source = `Zorbel.extensions.register({ getInfo: () => ({ id: "clock", name: "Clock", blocks: ${blocks} }) })`;
    return `data:application/javascript,${encodeURIComponent(source)}`;
  };
  const [old, newer] = [address("time"), address("time of day")];
  // One mock serves both machines, so its calls are counted together.
  const ask = vi.fn(() => false);
  for (const vm of [ada, bo]) {
    vm.securityManager.canLoadExtensionFromProject = ask;
    vm.securityManager.getSandboxMode = () => "unsandboxed";
  }
  windows[0].edits.publish("extension-load", { extensionId: "clock", extensionURL: old, timestamp: 0 });
  await room.pass(100);
  expect(ask).toHaveBeenCalledTimes(1);
  ask.mockReturnValue(true);
  for (const url of [old, newer]) {
    await room.until(bo.extensionManager.loadExtensionURL(url));
    await room.pass(100);
    expect([ada, bo].map((vm) => vm.extensionManager.getExtensionURLs())).toEqual([{ clock: url }, { clock: url }]);
  }
  // One question for the refusal, then one more for each of the two loads.
  expect(ask.mock.calls).toEqual([[old], [old], [newer]]);
});

test("what somebody has done in a former room does not hold against the guests of the next one", async () => {
  const pip = bo.runtime.getSpriteTargetByName("Pip")!;
  const speed = Object.values(pip.variables).find(({ name }) => name === "speed")!.id;
  // Touches a position, a variable, a setting and a name, so that different kinds of edits are
  // covered.
  const change = (vm: VirtualMachine, value: number) => {
    cat(vm).setXY(value, value);
    vm.setVariableValue(pip.id, speed, value);
    vm.setFramerate(value);
    vm.renameCostume(0, `costume ${value}`);
  };
  for (const value of [20, 21, 22, 23]) {
    change(bo, value);
    await room.pass(100);
  }
  // No time passes before the disconnect, so this edit is still fresh when Bo leaves.
  change(bo, 24);
  windows[1].disconnect();
  await room.until(windows[1].connectToRoom("Own-Room-456", "Bo", true));
  const cy = (await room.until(room.enter("Cy", "Own-Room-456"))).machine;
  await room.pass(1000);
  // A single change by Cy has to win over the five that Bo made earlier.
  change(cy, 60);
  await room.pass(3000);
  expect(savedProject(cy)).toEqual(savedProject(bo));
  expect([cat(bo).x, bo.getVariable(pip.id, speed)!.value, bo.runtime.frameLoop.framerate]).toEqual([60, 60, 60]);
  expect(bo.editingTarget!.getCostumes()[0]!.name).toBe("costume 60");
});

test("a sprite that its owner has changed alone can be changed back in the room", async () => {
  // Leaves first, so that the next two changes are made outside any room.
  windows[0].disconnect();
  cat(ada).setVisible(false);
  cat(ada).setCostume(1);
  await room.pass(100);
  await room.until(windows[0].connectToRoom("Own-Room-456", "Ada", true));
  const cy = (await room.until(room.enter("Cy", "Own-Room-456"))).machine;
  await room.pass(1000);
  expect([cat(cy).visible, cat(cy).currentCostume]).toEqual([false, 1]);
  // Goes back to how the sprite was before; that must still count as a change for Cy.
  cat(ada).setVisible(true);
  cat(ada).setCostume(0);
  await room.pass(3000);
  expect([cat(cy).visible, cat(cy).currentCostume]).toEqual([true, 0]);
});

test("scripts of the page can have the others told again what is edited here and how it looks", async () => {
  const guest = windows[1];
  const sent = vi.spyOn(guest, "send");
  const published = vi.spyOn(guest.edits, "publish");
  const target = bo.editingTarget!;
  // Nothing has changed at this point, so whatever is sent comes from these direct calls.
  guest.onEditingTargetChange();
  guest.onTargetDeleted("gone");
  guest.syncCurrentCostume();
  await room.pass(100);
  const { id: targetId, currentCostume } = target;
  // Some payloads may have no `targetId`, hence the check; other messages may come in between, but
  // `publish` must be called exactly once.
  expect(sent.mock.calls.map(([type, payload]) => [type, "targetId" in payload && payload.targetId])).toEqual(
    expect.arrayContaining([
      ["target-switch", targetId],
      ["target-deleted", "gone"],
    ]),
  );
  expect(published.mock.calls).toEqual([["costume-change", expect.objectContaining({ targetId, currentCostume })]]);
});
