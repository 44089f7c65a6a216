/*
 * Several simulated windows edit one project over a simulated network, and all copies must end
 * with the same sprites, costumes and sounds. A test lets people enter through `meet`, edits
 * through their virtual machines or publishes a raw event, lets time go by with `room.pass` and
 * then compares. Whoever enters first is the host, whose order of edits counts for all. Delays
 * make edits cross, cut connections make somebody miss them, and a replaced `send` or handler
 * loses messages or leaves requests unanswered.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { decodeWav, encodeWav } from "#runtime/audio/index.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { AddonHooks } from "../../lib/addon-hooks.ts";
import { RestorePointStore } from "../../lib/restore-points/store.ts";
import type { AssetEvent } from "../messages.ts";
import { savedProject } from "../testing/saved-project.ts";
import { SimulatedRoom, type SimulatedWindow } from "../testing/simulated-room.ts";

// Nothing but these four is faked, so promises go on settling by themselves. The 15 seconds that
// `files.ts` waits for a file are a `setTimeout` and take no real time here.
beforeEach(() => void vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date", "performance"] }));
afterEach(() => void vi.useRealTimers());

/**
 * The text stands in an XML comment: it changes the file, and with it the name made from its
 * content, but not what is seen. Tests look for it in the decoded file.
 */
const drawing = (text: string) => `<svg xmlns="http://www.w3.org/2000/svg" width="10" height="10"><!--${text}--></svg>`;

/**
 * People enter one after the other, so place 0 of `windows` and `machines` is the host. The second
 * at the end lets the joining settle before a test interferes.
 */
async function meet(...names: string[]) {
  const room = new SimulatedRoom();
  const windows: SimulatedWindow[] = [];
  for (const name of names) windows.push(await room.until(room.enter(name)));
  await room.pass(1000);
  return { room, windows, machines: windows.map(({ machine }) => machine) };
}

/**
 * Looks the name up anew at each call. The `!` is for the compiler alone: a sprite that is gone
 * gives `undefined`.
 */
const sprite = (vm: VirtualMachine, name: string) => vm.runtime.getSpriteTargetByName(name)!;
const costumesOf = (vm: VirtualMachine, name: string) =>
  sprite(vm, name)
    .getCostumes()
    .map((costume) => costume.name);

async function addDrawing(vm: VirtualMachine, spriteName: string, text: string, name = "new") {
  const storage = vm.storage!;
  const asset = storage.createAsset(storage.AssetType.ImageVector, "svg", drawing(text), null, true);
  await vm.addCostume(`${asset.assetId}.svg`, { name, asset }, sprite(vm, spriteName).id);
}

test("what one does to sprites and costumes happens everywhere at once, and leads nobody away", async () => {
  const { room, machines } = await meet("Ada", "Bo", "Cy");
  const [ada, bo, cy] = machines as [VirtualMachine, VirtualMachine, VirtualMachine];
  bo.setEditingTarget(sprite(bo, "Pip").id);
  cy.setEditingTarget(sprite(cy, "Cat").id);
  const restore = ada.deleteSprite(sprite(ada, "Bo").id);
  await addDrawing(bo, "Pip", "hat", "hat");
  // Without a target it is the sprite being edited: Pip for Bo, Cat for Cy. Pip had three
  // costumes, so the new hat is at place 3.
  bo.renameCostume(3, "hood");
  cy.duplicateCostume(0);
  await room.pass(80);
  expect(sprite(cy, "Bo")).toBeUndefined();
  expect(costumesOf(ada, "Pip")).toEqual(["one", "two", "three", "hood"]);
  await restore();
  ada.renameSprite(sprite(ada, "Bo").id, "Bob");
  await room.pass(80);
  for (const vm of [bo, cy]) expect(savedProject(vm)).toEqual(savedProject(ada));
  expect([bo, cy].map((vm) => vm.editingTarget!.getName())).toEqual(["Pip", "Cat"]);
});

test("a sprite that came while somebody was away is saved as by the others, with what only its library knows", async () => {
  const { room, windows, machines } = await meet("Ada", "Bo");
  const [ada, bo] = machines as [VirtualMachine, VirtualMachine];
  // Bo is off the network when Owl is made and comes back by himself within the 20 seconds, so he
  // gets it by catching up.
  room.network.cut(windows[1]!.id!);
  await ada.addSprite({ name: "Owl", isStage: false, costumes: [], sounds: [], blocks: {}, tags: ["animals"] });
  await room.pass(20_000);
  expect(JSON.parse(bo.toJSON()).targets.at(-1)).toMatchObject({ name: "Owl", tags: ["animals"] });
  expect(savedProject(bo)).toEqual(savedProject(ada));
});

test("what somebody has done in a sprite or costume while he was away is kept when others have deleted it", async () => {
  const { room, windows, machines } = await meet("Ada", "Bo");
  const [ada, bo] = machines as [VirtualMachine, VirtualMachine];
  /** All drawings of each restore point. */
  const kept: string[] = [];
  // Nothing reaches the real store. Each restore point leaves one string in `kept`, the joined
  // texts of the costumes of all targets.
  vi.spyOn(RestorePointStore, "removeExtraneousRestorePoints").mockResolvedValue();
  vi.spyOn(RestorePointStore, "createRestorePoint").mockImplementation(async ({ runtime }) => {
    const costumes = runtime.targets.flatMap((target) => target.getCostumes());
    kept.push(costumes.map(({ asset }) => asset!.decodeText()).join());
  });
  AddonHooks.appStateStore = { getState: () => ({ zorbelGui: { projectTitle: "Cats" } }), dispatch() {} } as never;
  // The store and the spies outlive a test. This runs also when the test fails, so the next ones
  // do not meet them.
  onTestFinished(() => {
    AddonHooks.appStateStore = null;
    vi.restoreAllMocks();
  });
  const leave = () => room.network.cut(windows[1]!.id!);
  leave();
  // Ada deletes the sprite in which Bo draws unseen. Once he is back, his project is the same as
  // hers, so the whiskers are left in a restore point alone.
  ada.deleteSprite(sprite(ada, "Cat").id);
  await addDrawing(bo, "Cat", "whiskers");
  await room.pass(20_000);
  leave();
  ada.deleteCostume(1, sprite(ada, "Pip").id);
  bo.updateSvg(1, drawing("hat"), 5, 5, sprite(bo, "Pip").id);
  await room.pass(20_000);
  expect(savedProject(bo)).toEqual(savedProject(ada));
  // Exactly two, in this order: one for each time that Bo was away.
  expect(kept).toEqual([expect.stringContaining("whiskers"), expect.stringContaining("hat")]);
});

test("additions at the same moment end in the host's order with the same names, and keep their pictures", async () => {
  const { room, machines } = await meet("Ada", "Bo", "Cy");
  // Messages take 40 ms and no time passes between the additions, so nobody knows of the others'
  // when he makes his own.
  room.network.delay = () => 40;
  for (const [i, vm] of machines.entries()) {
    await addDrawing(vm, "Cat", `of ${i}`);
    await vm.addSprite({ name: "Dog", isStage: false, costumes: [], sounds: [], blocks: {} });
  }
  // Before copies of the project are compared for the first time.
  await room.pass(200);
  const [host, ...guests] = machines.map(savedProject);
  for (const guest of guests) expect(guest).toEqual(host);
  const [ada] = machines as [VirtualMachine];
  expect(costumesOf(ada, "Cat")).toEqual(["one", "two", "three", "new", "new2", "new3"]);
  // The three costumes of the start share one file and each addition has its own: 1 + 3 = 4. Fewer
  // would mean a lost picture.
  expect(
    new Set(
      sprite(ada, "Cat")
        .getCostumes()
        .map(({ assetId }) => assetId),
    ).size,
  ).toBe(4);
});

test("a newcomer follows who calls a costume by the name that it had before he came", async () => {
  const { room, windows, machines } = await meet("Ada", "Bo");
  const [ada, bo] = machines as [VirtualMachine, VirtualMachine];
  room.network.cut(windows[1]!.id!);
  // For Bo, who is cut off, one, two, three becomes two, three, one. Ada meanwhile calls the first
  // one hat. What Bo tells when he is back still speaks of "one", a name that Cy has never had in
  // his copy.
  bo.reorderCostume(sprite(bo, "Pip").id, 0, 2);
  ada.renameCostume(0, "hat", sprite(ada, "Pip").id);
  const newcomer = await room.until(room.enter("Cy"));
  // Nothing is put right afterwards.
  newcomer.handle("state-digest", () => {});
  await room.pass(5000);
  for (const vm of [ada, newcomer.machine]) expect(costumesOf(vm, "Pip")).toEqual(["two", "three", "hat"]);
});

test("who draws in a costume that somebody else moves away goes on in the same one", async () => {
  const { room, machines } = await meet("Ada", "Bo");
  const [ada, bo] = machines as [VirtualMachine, VirtualMachine];
  room.network.delay = () => 40;
  // Ada's list goes from one, two, three to one, three, two and then to three, two. Bo has seen
  // none of it: his place 1 counts in the old list and means two.
  ada.reorderCostume(sprite(ada, "Cat").id, 1, 2);
  ada.deleteCostume(0, sprite(ada, "Cat").id);
  bo.updateSvg(1, drawing("mine"), 5, 5, sprite(bo, "Cat").id);
  await room.pass(200);
  for (const vm of machines) {
    const drawn = sprite(vm, "Cat")
      .getCostumes()
      .filter(({ asset }) => asset!.decodeText().includes("mine"));
    expect(drawn.map(({ name }) => name)).toEqual(["two"]);
  }
});

test("what two people have deleted at the same moment comes back once, though both undo it", async () => {
  const { room, machines } = await meet("Ada", "Bo");
  room.network.delay = () => 40;
  // Both delete two before hearing of each other, and each gets a function that brings it back.
  // The second call comes when the first has reached both, and must not add another.
  const restores = machines.map((vm) => vm.deleteCostume(1, sprite(vm, "Cat").id));
  await room.pass(200);
  for (const restore of restores) {
    await restore();
    await room.pass(200);
  }
  for (const vm of machines) expect(costumesOf(vm, "Cat")).toEqual(["one", "two", "three"]);
});

test("what two do at once with one of several copies leaves the other copies alone", async () => {
  const { room, machines } = await meet("Ada", "Bo");
  const [ada, bo] = machines as [VirtualMachine, VirtualMachine];
  room.network.delay = () => 40;
  // All three show the same picture.
  for (const vm of machines) vm.deleteCostume(1, sprite(vm, "Cat").id);
  await room.pass(200);
  for (const vm of machines) expect(costumesOf(vm, "Cat")).toEqual(["one", "three"]);
  // Both call theirs "one2".
  for (const vm of machines) await vm.duplicateCostume(0, sprite(vm, "Cat").id);
  // Both lists read one, one2, three now. Place 1 is each one's own copy. Place 2 is three for
  // both, which Ada deletes while Bo draws on it, so "gone" must turn up nowhere.
  bo.updateSvg(1, drawing("mine"), 5, 5, sprite(bo, "Cat").id);
  ada.deleteCostume(2, sprite(ada, "Cat").id);
  bo.updateSvg(2, drawing("gone"), 5, 5, sprite(bo, "Cat").id);
  await room.pass(200);
  for (const vm of machines) {
    const drawn = sprite(vm, "Cat")
      .getCostumes()
      .map(({ name, asset }) => [name, /mine|gone/.exec(asset!.decodeText())?.[0]]);
    // The host's copy keeps one2 and Bo's becomes one3. Both went in right behind one, Bo's later,
    // so his stands in front of hers.
    expect(drawn).toEqual([
      ["one", undefined],
      ["one3", "mine"],
      ["one2", undefined],
    ]);
  }
});

/**
 * Each call replaces the whole picture, so `shapes` must also list what is to stay. The names take
 * the place of path data and serve as marks. `centre` is not in the text: moving alone leaves the
 * file the same.
 */
function paint(vm: VirtualMachine, shapes: string[], centre = 5) {
  const paths = shapes.map((name) => `<path d="${name}"/>`).join("");
  const text = `<svg width="9" height="9"><g transform="translate(0,0) scale(1)">${paths}</g></svg>`;
  vm.updateSvg(0, text, centre, centre, sprite(vm, "Cat").id);
}

test("strokes that two people draw in one costume at the same moment are all kept", async () => {
  const { room, machines } = await meet("Ada", "Bo");
  // Longer than the 100 ms between Bo's two strokes, but short enough for the body to reach both
  // within the first 400.
  room.network.delay = () => 150;
  paint(machines[0]!, ["body"]);
  await room.pass(400);
  // Both send a whole picture with their own stroke on the common body. Taking the later one as it
  // is would lose the other's.
  for (const [i, vm] of machines.entries()) paint(vm, ["body", `stroke${i}`]);
  // The next one follows before he sees the other's.
  await room.pass(100);
  paint(machines[1]!, ["body", "stroke1", "stroke2"]);
  await room.pass(1000);
  for (const vm of machines) {
    const text = sprite(vm, "Cat").getCostumes()[0]!.asset!.decodeText();
    expect([...text.matchAll(/d="(\w+)"/g)].map(([, name]) => name).sort()).toEqual([
      "body",
      "stroke0",
      "stroke1",
      "stroke2",
    ]);
  }
});

test("a picture that one moves stays there when another draws on it meanwhile, though its file is the same", async () => {
  const { room, machines } = await meet("Ada", "Bo");
  room.network.delay = () => 150;
  paint(machines[0]!, ["body"]);
  await room.pass(400);
  // Ada changes the centre from 5 to 8 and leaves the file alone. Bo changes the file and sends
  // the 5 that he knows. That is no change of his, so 8 must stay.
  paint(machines[0]!, ["body"], 8);
  paint(machines[1]!, ["body", "stroke"]);
  await room.pass(1000);
  for (const vm of machines) {
    const { asset, rotationCenterX } = sprite(vm, "Cat").getCostumes()[0]!;
    expect([asset!.decodeText().includes("stroke"), rotationCenterX]).toEqual([true, 8]);
  }
});

// Plain objects such as the one with the appliers inherit `constructor`, and arrays have a
// `length`, so neither may be looked up just as it comes. `../a.svg` does not fit `isFileName`,
// and an object whose `toString` is null throws when made into text.
test.each<[string, unknown]>([
  ["an unknown kind", { kind: "constructor" }],
  ["a sprite without a record", { kind: "sprite-create", targetId: "x", jsonData: null }],
  [
    "a sprite that is another stage",
    { kind: "sprite-create", targetId: "x", jsonData: { name: "Stage", isStage: true } },
  ],
  ["a costume without a name", { kind: "costume-add", targetName: "Cat", costume: { md5: "a.svg" }, assetData: [1] }],
  ["a file that leads elsewhere", { kind: "costume-add", targetName: "Cat", costume: { name: "x", md5: "../a.svg" } }],
  ["a place that is no number", { kind: "costume-rename", targetName: "Cat", index: "length", newName: "hat" }],
  ["an endless place", { kind: "costume-reorder", targetName: "Cat", index: 0, newIndex: Number.POSITIVE_INFINITY }],
  ["a name that is none", { kind: "sprite-rename", targetName: "Cat", newName: { toString: null } }],
  [
    "no drawing",
    { kind: "costume-update-bitmap", targetName: "Cat", costumeIndex: 0, bitmapData: "https://a.test/x.png" },
  ],
])("a member that sends %s changes nothing for the others", async (_what, event) => {
  const { room, windows } = await meet("Ada", "Bo");
  const [ada, bo] = windows as [SimulatedWindow, SimulatedWindow];
  bo.edits.publish("asset-event", event as AssetEvent);
  await room.pass(100);
  expect(ada.machine.runtime.targets.filter(({ isStage }) => isStage)).toHaveLength(1);
  expect(costumesOf(ada.machine, "Cat")).toEqual(["one", "two", "three"]);
  // The room goes on.
  ada.machine.renameSprite(sprite(ada.machine, "Cat").id, "Tom");
  await room.pass(100);
  expect(sprite(bo.machine, "Tom")).toBeDefined();
});

test("a member who never sends the file that he tells of holds up nobody", async () => {
  const { room, windows, machines } = await meet("Ada", "Bo", "Cy");
  const [, bo, cy] = windows as [SimulatedWindow, SimulatedWindow, SimulatedWindow];
  // Bo stays silent when asked. His event below names a file in the form that `isFileName`
  // accepts, but does not bring it.
  bo.handle("file-request", () => {});
  const costume = { name: "hat", md5: "hat.svg" };
  bo.edits.publish("asset-event", { kind: "costume-add", targetName: "Cat", costume, assetData: null } as AssetEvent);
  cy.machine.renameSprite(sprite(cy.machine, "Pip").id, "Tom");
  // Far less than the 15 seconds that a file may be waited for. Cy's renaming comes after Bo's
  // event, so it shows that the host went on without the file.
  await room.pass(100);
  expect(sprite(machines[0]!, "Tom")).toBeDefined();
  expect(costumesOf(machines[0]!, "Cat")).toEqual(["one", "two", "three", "hat"]);
});

test("a picture that was lost on its way to the host comes from whoever has it", async () => {
  const { room, machines } = await meet("Ada", "Bo", "Cy");
  const [ada, bo, cy] = machines as [VirtualMachine, VirtualMachine, VirtualMachine];
  await addDrawing(bo, "Cat", "hat");
  await room.pass(200);
  const hatOf = (vm: VirtualMachine) => sprite(vm, "Cat").getCostumes()[3]!;
  // Both now hold the default picture under the old record, and Bo alone still has the hat.
  for (const vm of [ada, cy]) hatOf(vm).asset = vm.storage!.getDefaultAsset(vm.storage!.AssetType.ImageVector);
  ada.renameSprite(sprite(ada, "Pip").id, "Tom");
  await room.pass(5000);
  for (const vm of [ada, cy]) expect(hatOf(vm).asset!.decodeText()).toContain("hat");
});

test("a sprite that comes without its picture gets it from its owner, and never loses it there", async () => {
  const { room, windows, machines } = await meet("Ada", "Bo");
  const [ada, bo] = machines as [VirtualMachine, VirtualMachine];
  const { send } = windows[1]!;
  windows[1]!.send = (type, payload, ...rest) =>
    send.call(windows[1], type, "costumesData" in payload ? { ...payload, costumesData: [null] } : payload, ...rest);
  const asset = bo.storage!.createAsset(bo.storage!.AssetType.ImageVector, "svg", drawing("fur"), null, true);
  const record = { name: "fox", asset, assetId: asset.assetId, md5ext: `${asset.assetId}.svg`, dataFormat: "svg" };
  await bo.addSprite({ name: "Fox", isStage: false, costumes: [record], sounds: [], blocks: {} });
  await room.pass(100);
  expect(sprite(ada, "Fox")).toBeDefined();
  await room.pass(5000);
  // Bo is among them: a default picture that Ada had meanwhile must not come back over his own.
  for (const vm of machines) expect(sprite(vm, "Fox").getCostumes()[0]!.asset!.decodeText()).toContain("fur");
});

test("a file that a former host owes does not hold up the next room", async () => {
  const { room, windows } = await meet("Ada", "Bo");
  const [ada, bo] = windows as [SimulatedWindow, SimulatedWindow];
  // Bo asks the host for the missing file, which is Ada. He would wait up to 15 seconds for it,
  // and the edits behind it would wait as well.
  ada.handle("file-request", () => {});
  const costume = { name: "hat", md5: "hat.svg" };
  ada.edits.publish("asset-event", { kind: "costume-add", targetName: "Cat", costume, assetData: null } as AssetEvent);
  await room.pass(100);
  // Leaving settles what is still asked for with null, so Bo's own room starts without that wait.
  bo.disconnect();
  await room.until(bo.connectToRoom("Own-Room-456", "Bo", true));
  const cy = await room.until(room.enter("Cy", "Own-Room-456"));
  await room.pass(1000);
  expect(sprite(cy.machine, "Cat")).toBeDefined();
});

test("a sound that was lost on its way comes as it is packed", async () => {
  const { room, windows, machines } = await meet("Ada", "Bo");
  const [ada, bo] = machines as [VirtualMachine, VirtualMachine];
  const { send } = windows[0]!;
  // Ada's asset events vanish and everything else goes out, so the sound has to reach Bo in
  // another way.
  windows[0]!.send = (type, ...rest) => type !== "asset-event" && send.call(windows[0], type, ...rest);
  const asset = ada.storage!.createAsset(ada.storage!.AssetType.Sound, "wav", new Uint8Array(50), null, true);
  const record = { name: "bark", asset, assetId: asset.assetId, dataFormat: "wav", md5: `${asset.assetId}.wav` };
  const sound = { ...record, md5ext: record.md5, format: "adpcm", rate: 8000, sampleCount: 8 };
  await ada.addSound(sound, sprite(ada, "Cat").id);
  await room.pass(3000);
  expect(sprite(bo, "Cat").getSounds()).toMatchObject([{ name: "bark", format: "adpcm" }]);
});

test("two who change a sound at the same moment hear what its file holds", async () => {
  const { room, machines } = await meet("Ada", "Bo");
  const createPlayer = (buffer: unknown) => ({
    buffer,
    setBuffer(next: unknown) {
      this.buffer = next;
    },
  });
  for (const vm of machines) {
    const decodeSoundPlayer = async ({ data }: { data: Uint8Array }) => ({ buffer: data });
    Object.assign(vm.runtime, { audioEngine: { createPlayer, decodeSoundPlayer } });
    Object.assign(sprite(vm, "Cat").sprite, { soundBank: { soundPlayers: {} } });
  }
  const [ada] = machines as [VirtualMachine];
  const asset = ada.storage!.createAsset(ada.storage!.AssetType.Sound, "wav", new Uint8Array(50), null, true);
  const bark = { name: "bark", asset, md5ext: `${asset.assetId}.wav`, rate: 8000, sampleCount: 3 };
  await ada.addSound(bark, sprite(ada, "Cat").id);
  await room.pass(1000);
  room.network.delay = () => 100;
  for (const [i, vm] of machines.entries()) {
    // Ada's bytes are all 1 and Bo's all 2. One array serves as both buffer and file.
    const data = Object.assign(new Uint8Array(50).fill(i + 1), { sampleRate: 8000 });
    vm.updateSoundBuffer(0, data as never, data, sprite(vm, "Cat").id);
  }
  await room.pass(3000);
  for (const vm of machines) {
    const { soundBank, sounds } = sprite(vm, "Cat").sprite;
    const { buffer } = soundBank!.soundPlayers[sounds[0]!.soundId]!;
    // Bo's change is the later one in the host's order and wins. The player and the file are both
    // looked at, since one could be left behind with a 1.
    expect([(buffer as unknown as Uint8Array)[0], sounds[0]!.asset!.data[0]]).toEqual([2, 2]);
  }
});

test("what two people change in different parts of a sound at the same moment is all kept", async () => {
  const { room, machines } = await meet("Ada", "Bo", "Cy");
  const [ada, bo] = machines as [VirtualMachine, VirtualMachine];
  // Eighths are exact in binary, so multiplying by 8 later gives whole numbers to compare.
  const wav = (...samples: number[]) => encodeWav(8000, [Float32Array.from(samples, (sample) => sample / 8)]);
  const asset = ada.storage!.createAsset(ada.storage!.AssetType.Sound, "wav", wav(1, 2, 3, 4, 5, 6), null, true);
  const tune = { name: "tune", asset, md5ext: `${asset.assetId}.wav`, rate: 8000, sampleCount: 6 };
  await ada.addSound(tune, sprite(ada, "Cat").id);
  await room.pass(1000);
  room.network.delay = () => 100;
  const change = (vm: VirtualMachine, ...samples: number[]) =>
    vm.updateSoundBuffer(
      0,
      { sampleRate: 8000, length: samples.length } as never,
      wav(...samples),
      sprite(vm, "Cat").id,
    );
  // One makes the end silent, the other cuts out something at the beginning.
  change(ada, 1, 2, 3, 4, 0, 0);
  change(bo, 1, 3, 4, 5, 6);
  await room.pass(3000);
  for (const vm of machines) {
    const [sound] = sprite(vm, "Cat").getSounds();
    // From 1 2 3 4 5 6, Ada makes 1 2 3 4 0 0 and Bo 1 3 4 5 6. Together the 2 is gone and the end
    // silent: 1 3 4 0 0.
    expect([...decodeWav(sound!.asset!.data).channels[0]!].map((sample) => sample * 8)).toEqual([1, 3, 4, 0, 0]);
    expect(sound!.sampleCount).toBe(5);
  }
});

test("a costume of the catalogue that a script of the page only names is there for all", async () => {
  const { room, windows, machines } = await meet("Ada", "Bo", "Cy");
  const name = "a".repeat(32);
  const storage = machines[0]!.storage!;
  // Ada's storage has the file under this name, but no costume of the project uses it yet, and
  // `Files` searches the project.
  storage.createAsset(storage.AssetType.ImageVector, "svg", drawing("fur"), name);
  const costume = { name: "fox", md5: `${name}.svg` };
  const named = { kind: "costume-add", targetName: "Cat", costume, assetData: null };
  windows[1]!.sendMessage("asset-event", named as unknown as AssetEvent);
  await room.pass(3000);
  for (const vm of machines) expect(sprite(vm, "Cat").getCostumes()[3]!.asset!.decodeText()).toContain("fur");
});
