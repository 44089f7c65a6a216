/*
 * Plays sessions between simulated windows in one room and checks what guests end up with when the
 * host's project is replaced, sent again, delayed or damaged on its way. Timers stand still until
 * a test lets time pass, so the lengths given to `pass` have to exceed the pauses of the sender
 * and the receiver, and a changed pause there can break a test here. Most checks compare a log of
 * events with the expected order, so it matters when a test begins to listen.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { buildProject } from "#runtime/testing/build.ts";
import type { ServiceEvents } from "../events.ts";
import { savedProject } from "../testing/saved-project.ts";
import { SimulatedRoom, SimulatedWindow } from "../testing/simulated-room.ts";

// The sender spaces its copies by `performance.now()`, so that clock has to move together with the
// timers.
beforeEach(() => void vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date", "performance"] }));
afterEach(() => void vi.useRealTimers());

let room: SimulatedRoom;
/**
 * The extra second lets the first copy of the project arrive, so a listener added afterwards does
 * not see that delivery. Tests that need to see it, or to disturb it, call `room.enter`
 * themselves.
 */
async function enter(username: string): Promise<SimulatedWindow> {
  const window = await room.until(room.enter(username));
  await room.pass(1000);
  return window;
}
beforeEach(() => {
  room = new SimulatedRoom();
});

/**
 * Returns the live array, which goes on growing. Tests empty it with `splice(0)` before the next
 * step.
 */
function listen(window: SimulatedWindow, ...events: (keyof ServiceEvents)[]): string[] {
  const log: string[] = [];
  for (const event of events) window.on(event, () => void log.push(event));
  return log;
}
const names = ({ machine }: SimulatedWindow) => machine.runtime.targets.map((target) => target.getName());

test("another project of the host's replaces that of all guests, and a guest's own one gives way", async () => {
  const [host, guest] = [await enter("Ada"), await enter("Bo")];
  const log = listen(guest, "host-loading-start", "host-loading-complete", "project-synced");
  const isNoEdit: boolean[] = [];
  for (const window of [host, guest]) {
    window.machine.runtime.on("PROJECT_LOADED", () => void isNoEdit.push(window.shouldSuppressEvents()));
  }
  await room.until(host.machine.loadProject(buildProject({ Fox: {} })));
  await room.pass(2000);
  // Host and guest both hold back edits while a project is being loaded, and the host no longer
  // does so afterwards.
  expect([...isNoEdit, host.shouldSuppressEvents()]).toEqual([true, true, false]);
  expect(log).toEqual(["host-loading-start", "host-loading-complete", "project-synced"]);
  expect(names(guest)).toEqual(["Stage", "Fox"]);

  // The guest's load empties his `room.project`, so his request names no project and the host
  // answers with a full copy instead of `project-kept`. The request waits 2000 ms, and the host
  // may hold it until 5000 ms after the guest's last copy, which 10 seconds cover.
  await room.until(guest.machine.loadProject(buildProject({ Owl: {} })));
  await room.pass(10_000);
  expect([names(host), names(guest)]).toEqual([
    ["Stage", "Fox"],
    ["Stage", "Fox"],
  ]);

  // A file that is none changes nothing, also right behind another one.
  const last = host.machine.loadProject(buildProject({ Ape: {} }));
  await expect(room.until(host.machine.loadProject("no project"))).rejects.toThrow();
  await last;
  await room.pass(2000);
  // The log still holds the events of the earlier loads, so the last three are compared.
  expect(log.slice(-3)).toEqual(["host-loading-start", "host-loading-complete", "project-synced"]);
  expect(names(guest)).toEqual(["Stage", "Ape"]);
});

test("whoever opens a room of the same name after its host has gone brings a project of his own", async () => {
  const [host, guest] = [await enter("Ada"), await enter("Bo")];
  const log = listen(guest, "project-synced");
  room.network.cut(host.id!);
  host.disconnect();
  const next = new SimulatedWindow(room.network);
  await next.start(buildProject({ Fox: {} }));
  // The guest still has the former host's project, whose id differs from that of the new one. His
  // request therefore leads to a whole copy and not to `project-kept`.
  await room.until(next.connectToRoom("Cool-Cat-123", "Cy", true));
  await room.pass(10_000);
  // Whole: only then the editor keeps what its user had before.
  expect([log, names(guest)]).toEqual([["project-synced"], ["Stage", "Fox"]]);
});

test("an extension that the host takes away while a guest joins does not come back", async () => {
  const host = await enter("Ada");
  const { extensionManager } = host.machine;
  extensionManager.loadExtensionIdSync("pen");
  // The guest's copy of the project has been taken.
  host.on("project-sync-upload-progress", () => extensionManager.removeExtension("pen"));
  // The copy still lists the pen among `loadedExtensions`, so the guest would keep it if the
  // removal got lost. It reaches him as an edit, because `#copy` adds him to `withProject` before
  // the first chunk goes out, and it waits behind the copy in the guest's order.
  const guest = await enter("Bo");
  for (const { machine } of [host, guest]) expect(machine.extensionManager.isExtensionLoaded("pen")).toBe(false);
});

test("a guest keeps the extensions that he has brought along, and the host gets them with blocks that use them", async () => {
  const host = await enter("Ada");
  const guest = new SimulatedWindow(room.network);
  await guest.start(buildProject({ Fox: {} }));
  const own = ["pen", "translate", "makeymakey"];
  for (const id of own) guest.machine.extensionManager.loadExtensionIdSync(id);
  await room.until(guest.connectToRoom("Cool-Cat-123", "Bo"));
  await room.pass(2000);
  host.machine.extensionManager.loadExtensionIdSync("music");
  await room.pass(2000);
  const palettes = [host, guest].map(({ machine }) => machine.runtime._blockInfo.map(({ id }) => id));
  // Joining alone does not tell the host of the guest's extensions. The music comes to the guest
  // as a later edit and goes behind his own.
  expect(palettes).toEqual([["music"], [...own, "music"]]);
  // Three ways to use an extension follow, one for each: a block in an existing sprite, a block
  // inside a new sprite and a monitor.
  guest.machine.editingTarget!.blocks.blocklyListen({ type: "create", xml: '<block type="pen_penDown" id="pen"/>' });
  const { targets } = buildProject({ Owl: { scripts: [[["translate_getTranslate"]]] } }) as { targets: object[] };
  // The first target of a built project is its stage, so the sprite is at index 1.
  await room.until(guest.machine.addSprite(JSON.stringify(targets[1])));
  const shown = { opcode: "makeymakey_pressed", params: {}, mode: "default", visible: true } as const;
  guest.machine.runtime.monitors.add({ id: "pressed", ...shown });
  guest.machine.runtime.emitProjectChanged();
  await room.pass(2000);
  for (const id of own) expect(host.machine.extensionManager.isExtensionLoaded(id), id).toBe(true);
});

test("the host's project counts as saved when a guest joins it", async () => {
  const host = await enter("Ada");
  host.machine.setStageSize(640, 400);
  await room.pass(1000);
  const changed = vi.fn();
  // Added after the change of the stage size has settled, so that what is counted comes from the
  // guest's arrival.
  host.machine.on("PROJECT_CHANGED", changed);
  const { runtime } = (await enter("Bo")).machine;
  expect([runtime.stageWidth, runtime.stageHeight, changed.mock.calls]).toEqual([640, 400, []]);
});

test("scripts of the page can have the project sent again", async () => {
  const host = await enter("Ada");
  // With nobody else in the room there is nothing to send, and that counts as success.
  expect(await room.until(host.sendProjectSync())).toBe(true);
  const guest = await enter("Bo");
  const log = listen(guest, "project-synced");
  expect(await room.until(host.sendProjectSync(guest.id!))).toBe(true);
  // A guest has no right to hand out the project, so the answer is false.
  expect(await room.until(guest.sendProjectSync())).toBe(false);
  await room.pass(1000);
  guest.requestProjectSync();
  await room.pass(10_000);
  // One copy was sent by the host and one was asked for by the guest.
  expect(log.splice(0)).toEqual(["project-synced", "project-synced"]);
  expect(savedProject(guest.machine)).toEqual(savedProject(host.machine));
  // What comes before it was asked for does not come again.
  guest.requestProjectSync();
  // The guest's request is still in its pause of 2000 ms. The announcement of the host's copy
  // clears that timer, so one copy arrives and not two.
  await room.until(host.sendProjectSync());
  await room.pass(10_000);
  expect(log).toEqual(["project-synced"]);
  // Whoever loses his connection on the way goes on with the project that he has.
  guest.once("project-sync-download-start", () => room.network.cut(guest.id!));
  // On return `handleApproval` drops the half-received copy, lifts the lock and names the project
  // that the guest has, which the host can confirm without sending it again.
  guest.requestProjectSync();
  await room.pass(20_000);
  expect(guest.getState()).toBe("CONNECTED");
});

test("scripts of the page can tell the others of a change", async () => {
  const [host, guest] = [await enter("Ada"), await enter("Bo")];
  // A type that nobody handles must not disturb the messages after it.
  guest.sendMessage("unheard-of" as "cursor-leave", {});
  guest.sendMessage("extension-load", { extensionId: "pen", isBuiltin: true, timestamp: 0 });
  const comment = { type: "comment_create", commentId: "note", text: "Hi", xy: { x: 1, y: 2 }, width: null };
  guest.sendMessage("block-event", { event: comment, targetName: "Stage", targetId: null });
  const [pip, cat] = ["Pip", "Cat"].map((name) => host.machine.runtime.getSpriteTargetByName(name)!);
  // Without an id the target has to be found by its name.
  const named = { targetId: null, isStage: false };
  const [id] = pip!.blocks.getScripts();
  guest.sendMessage("block-event", { event: { type: "delete", id }, targetName: "Pip", ...named });
  const svg = '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>';
  const drawing = {
    costumeIndex: 1,
    costumeName: "my draft",
    isVector: true,
    svg,
    rotationCenterX: 1,
    rotationCenterY: 2,
  };
  guest.sendMessage("asset-event", { kind: "costume-update-during-edit", targetName: "Cat", ...named, ...drawing });
  // Directions are kept between -180 and 180, so 270 becomes 270 - 360 = -90.
  const turned = { targetName: "Cat", changedProps: { direction: 270 }, timestamp: 0 };
  guest.sendMessage("sprite-info-changed", turned);
  await room.pass(10);
  expect(host.machine.runtime.getTargetForStage()!.comments.note).toMatchObject({
    text: "Hi",
    x: 1,
    y: 2,
    height: 100,
  });
  expect(pip!.blocks.getBlock(id!)).toBeUndefined();
  expect(cat!.getCostumes()[1]!.asset!.decodeText()).toBe(svg);
  expect(cat!.direction).toBe(-90);
  const updates = [{ targetId: cat!.id, x: 5, y: 6 }];
  const moved = { type: "targets-update", payload: { updates, timestamp: 0 } };
  // The message names the guest as its sender but comes over another peer, so it is ignored and x
  // stays 0. The same message over the guest's own peer moves the sprite to 5.
  host.handleMessage({ ...moved, sender: guest.id }, { peer: "nobody" });
  await room.pass(10);
  expect(cat!.x).toBe(0);
  host.handleMessage({ ...moved, sender: guest.id }, { peer: guest.id! });
  await room.pass(10);
  expect(cat!.x).toBe(5);
  // Gives the guest the same move, so that both windows agree in the comparison at the end.
  guest.handleMessage({ ...moved, sender: host.id }, { peer: host.id! });
  await room.pass(10);
  expect(guest.machine.runtime.getTargetById(cat!.id)!.x).toBe(5);
  await room.pass(1000);
  expect(host.machine.extensionManager.isExtensionLoaded("pen")).toBe(true);
  expect(host.debugTargetStates()).toEqual(guest.debugTargetStates());
});

test("a newcomer waits while the host is asked about the project that he opens", async () => {
  const host = await enter("Ada");
  const { securityManager } = host.machine.extensionManager;
  securityManager.canLoadExtensionFromProject = () => new Promise((answer) => setTimeout(() => answer(false), 300_000));
  const project = {
    ...buildProject({ Fox: {} }),
    extensions: ["far"],
    extensionURLs: { far: "https://example.com/far.js" },
  };
  // Not awaited, because the load does not end before the question is answered after 300 seconds.
  void host.machine.loadProject(project);
  const guest = await enter("Bo");
  const log = listen(guest, "host-loading-start", "host-loading-complete", "sync-failed", "project-synced");
  await room.pass(310_000);
  // The guest's patience of 30 seconds runs out about ten times meanwhile, but is renewed as long
  // as the host is loading, so there is no `sync-failed`. The start is missing because it came
  // before the log began.
  expect(log).toEqual(["host-loading-complete", "project-synced"]);
  expect(names(guest)).toEqual(["Stage", "Fox"]);
});

test("nobody waits long for a guest that does not load the project", async () => {
  const host = await enter("Ada");
  // Nobody was there to get this one.
  await room.until(host.machine.loadProject(buildProject({ Owl: {} })));
  await room.pass(1000);
  const log = listen(host, "project-sync-wait", "session-ready");
  const guest = await room.until(room.enter("Bo"));
  // Has to be replaced before the copy arrives, so this guest comes in without the extra second of
  // `enter`.
  guest.machine.loadProject = () => new Promise(() => {});
  // The wait ends 1000 + 10,000 ms after the copy was sent, within these 12 seconds.
  await room.pass(12_000);
  // A newcomer does not keep the host from working.
  expect(log.splice(0)).toEqual(["session-ready"]);
  await room.until(host.machine.loadProject(buildProject({ Fox: {} })));
  // The copy goes out 500 ms after the load and the cover follows 1000 ms later, so it shows at
  // about 1500 ms. This time the copy is for all, hence `project-sync-wait`.
  await room.pass(2000);
  expect(log).toEqual(["project-sync-wait"]);
  await room.pass(10_000);
  expect(log).toEqual(["project-sync-wait", "session-ready"]);
});

test("a guest asks again for a project that did not arrive whole", async () => {
  const host = await enter("Ada");
  const { send } = host;
  let spoilt = 0;
  host.send = (type, payload, target) => {
    // Drops the first chunk alone: `spoilt` is 0 then and at least 1 for later ones, so the second
    // copy arrives whole.
    if (type !== "project-stream-data" || spoilt++ > 0) send.call(host, type, payload, target);
  };
  const guest = await room.until(room.enter("Bo"));
  const log = listen(guest, "sync-failed", "project-synced");
  await room.pass(20_000);
  expect(log).toEqual(["sync-failed", "project-synced"]);
  expect(savedProject(guest.machine)).toEqual(savedProject(host.machine));
});

test("a guest who loses his network while he waits for the project stays in the room", async () => {
  const [host, guest] = [await enter("Ada"), await enter("Bo")];
  const log = listen(guest, "sync-failed");
  room.network.delay = () => 100;
  guest.requestProjectSync();
  // The request leaves after 2000 ms and takes 100 ms, so at 2050 ms it is still on its way when
  // the connection breaks.
  await room.pass(2050);
  room.network.cut(guest.id!);
  room.network.isDown = true;
  // Six times the guest's patience. Without a connection its timer ends silently, so these minutes
  // use up none of his tries.
  await room.pass(180_000);
  room.network.isDown = false;
  host.machine.renameSprite(host.machine.runtime.targets[1]!.id, "Fox");
  await room.pass(20_000);
  expect([log, names(guest)]).toEqual([[], names(host)]);
});

test("a project that the host cannot save at first comes later", async () => {
  const [host, guest] = [await enter("Ada"), await enter("Bo")];
  const log = listen(host, "sync-failed", "session-ready");
  // Fails once. `#copy` throws before it clears the wishes, so the guest's wish is still there for
  // the next try.
  vi.spyOn(host.machine, "saveProjectZb3DontZip").mockImplementationOnce(() => {
    throw new Error("Too large");
  });
  await room.until(host.machine.loadProject(buildProject({ Fox: {} })));
  await room.pass(5000);
  expect([log, names(guest)]).toEqual([["sync-failed"], ["Stage", "Pip", "Bo", "Cat"]]);
  // The first try comes 500 ms after the load and the next one 15 seconds later, at about 15,500
  // ms of the 20,000 that have passed by then.
  await room.pass(15_000);
  expect([log, names(guest)]).toEqual([
    ["sync-failed", "session-ready"],
    ["Stage", "Fox"],
  ]);
});
