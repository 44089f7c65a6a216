/*
 * Plays whole rooms in memory: several windows, each a LiveRoom with a log of its events, meet
 * over one MemoryNetwork while the tests move a fake clock. A test opens windows, acts on one,
 * lets time pass with `soon` or a longer step, and compares names, events and states. Some tests
 * reach below LiveRoom into the network's endpoints, to send raw messages or break one end of a
 * connection. The network is replaced before each test, so windows must be made inside a test.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { ServiceEvents } from "../events.ts";
import { MemoryNetwork } from "../network/memory.ts";
import { LiveRoom } from "./live-room.ts";
import { generatePeerId } from "./peer-ids.ts";

// The pause between rooms, the limit on a try and the waits between tries are timers; on a real
// clock these tests would take minutes or longer.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

let network: MemoryNetwork;
beforeEach(() => {
  network = new MemoryNetwork();
});

/**
 * Exact comparisons of `log` see nothing but these. A host also emits "room-created" and
 * "user-joined", yet its log can stay empty.
 */
const watched = [
  "connected-to-host",
  "awaiting-approval",
  "join-approved",
  "join-denied",
  "join-request-received",
  "join-request-cancelled",
  "user-left",
  "kicked-from-room",
  "connection-failed",
  "disconnected",
] satisfies (keyof ServiceEvents)[];

/** A window's room, and the names of its events so far. */
class Window extends LiveRoom {
  readonly log: string[] = [];
  constructor() {
    super(network);
    for (const event of watched) this.on(event, () => void this.log.push(event));
  }
  get names(): string[] {
    return this.getConnectedUsers().map(({ username }) => username);
  }
}

/**
 * Longer than the 100 ms pause between rooms, shorter than the second after which a lost client
 * tries again.
 */
const soon = () => vi.advanceTimersByTimeAsync(150);

/**
 * The promise of `connectToRoom` tells that the window can be found, not that it has joined, so
 * joining gets time instead. A refusal would be an unhandled rejection here; tests that expect one
 * call `connectToRoom` themselves.
 */
async function open(username: string, isHost = false, privacy: "public" | "private" = "public"): Promise<Window> {
  const window = new Window();
  void window.connectToRoom("Cool-Cat-123", username, isHost, privacy);
  await soon();
  return window;
}

test("everybody meets in a public room, whatever way its code is written", async () => {
  const host = await open("Ada", true);
  const bo = await open("Bo");
  const cy = new Window();
  void cy.connectToRoom("coolcat123", "Cy");
  await soon();
  expect(bo.log).toEqual(["connected-to-host", "awaiting-approval", "join-approved", "connected-to-host"]);
  // A public room approves straight from "user-join" and skips `#ask`, so the host is not told of
  // a request.
  expect(host.log).toEqual([]);
  for (const window of [host, bo, cy]) expect(window.names).toEqual(["Ada", "Bo", "Cy"]);

  bo.changeUsername("Bob");
  await soon();
  for (const window of [host, bo, cy]) expect(window.names).toEqual(["Ada", "Bob", "Cy"]);
  bo.disconnect();
  await soon();
  for (const window of [host, cy]) expect(window.names).toEqual(["Ada", "Cy"]);
  expect(host.log).toEqual(["user-left"]);
  // The host sends the others a fresh "users-list" when somebody goes; "user-left" is its own
  // event.
  expect(cy.log).not.toContain("user-left");
});

test("everybody has a name of his own", async () => {
  const host = await open("Ada", true);
  for (const name of ["ada", " A\u200Bda ", "\u200B", "Bo"]) await open(name);
  // The zero-width space survives `trim` but does not count in `looks`: the second newcomer reads
  // as "ada", finds "ada" and "ada2" used and becomes number 3. The third has nothing visible left
  // and becomes "User".
  expect(host.names).toEqual(["Ada", "ada 2", "A\u200Bda 3", "User", "Bo"]);
  const last = await open("Cy");
  last.changeUsername("ADA");
  await soon();
  expect(host.names.at(-1)).toBe("ADA 4");
  expect(last.names.at(-1)).toBe("ADA 4");
  host.changeUsername("Bo");
  await soon();
  for (const { names } of [host, last]) expect(names[0]).toBe("Bo 2");
});

test("a private room asks; who waits gives and gets nothing", async () => {
  const host = await open("Ada", true, "private");
  const taken = vi.fn();
  host.handle("cursor-chat", taken);
  const bo = await open("Bo");
  const heard = vi.fn();
  bo.handle("cursor-chat", heard);
  expect(host.getPendingJoinRequests()).toEqual([{ id: bo.id, username: "Bo" }]);
  // Goes down the wire past Bo's own LiveRoom and names the host as sender. The host goes by the
  // connection, and Bo is not in `members` yet.
  network.endpoints
    .get(bo.id!)!
    .connections.values()
    .next()
    .value!.send({
      type: "cursor-chat",
      payload: { text: "Hi" },
      sender: host.id,
    });
  host.send("cursor-chat", { text: "secret" });
  await soon();
  expect([taken.mock.calls, heard.mock.calls, host.names]).toEqual([[], [], ["Ada"]]);

  // The host ignores "username-change" from somebody who is not a member, and approval takes the
  // name from the request. So the new name has to reach the waiting request first.
  bo.changeUsername("Bob");
  await soon();
  host.approveJoinRequest(bo.id!);
  await soon();
  expect(bo.names).toEqual(["Ada", "Bob"]);

  const cy = await open("Cy");
  host.denyJoinRequest(cy.id!);
  const di = await open("Di");
  di.cancelJoinRequest();
  // Long enough for a client that wrongly tried again to show up in the logs.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(cy.log).toEqual(["connected-to-host", "awaiting-approval", "join-denied", "disconnected"]);
  expect(host.log.slice(-2)).toEqual(["join-request-received", "join-request-cancelled"]);
  expect(host.getPendingJoinRequests()).toEqual([]);
  expect(host.names).toEqual(["Ada", "Bob"]);
});

test("a kicked member stays away", async () => {
  const host = await open("Ada", true);
  const bo = await open("Bo");
  const cy = await open("Cy");
  host.kickUser(bo.id!);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(bo.log.slice(-2)).toEqual(["disconnected", "kicked-from-room"]);
  expect(bo.getState()).toBe("IDLE");
  for (const window of [host, cy]) expect(window.names).toEqual(["Ada", "Cy"]);
});

test("the host passes messages on under their sender's real name, to members only", async () => {
  const host = await open("Ada", true);
  const bo = await open("Bo");
  const cy = await open("Cy");
  const heard: unknown[] = [];
  const listen = (name: string, window: Window) =>
    window.handle("cursor-chat", ({ text, sender }) => {
      if (text === "broken") throw new Error("Can't use that.");
      heard.push([name, text, sender]);
    });
  listen("Ada", host);
  listen("Bo", bo);
  listen("Cy", cy);
  const wire = network.endpoints.get(bo.id!)!.connections.values().next().value!;
  // Among these, "constructor" must not pass as a type merely because objects inherit it, and the
  // renaming fails because its id is not Bo's. "broken" makes the host's handler throw, which
  // counts as not taken, so it is not forwarded.
  const foreign: unknown[] = [
    null,
    "cursor-chat",
    { type: "constructor", payload: {}, sender: bo.id },
    { type: "cursor-chat", payload: [], sender: bo.id },
    { type: "cursor-chat", payload: { text: "broken" }, sender: bo.id },
    { type: "users-list", payload: { users: [] }, sender: host.id },
    { type: "kick-user", payload: { targetId: cy.id }, sender: host.id },
    { type: "username-change", payload: { id: cy.id, username: "Nobody" }, sender: cy.id },
    { type: "cursor-chat", payload: { text: "Hi", sender: cy.id }, sender: cy.id },
  ];
  for (const value of foreign) wire.send(value as object);
  await soon();
  // The host overwrites both claimed senders with Bo's id. Bo hears nothing, as forwarding leaves
  // out the sender.
  expect(heard).toEqual([
    ["Ada", "Hi", bo.id],
    ["Cy", "Hi", bo.id],
  ]);
  expect(host.names).toEqual(["Ada", "Bo", "Cy"]);
});

test("a client that lost its connection comes back, also after minutes without a network", async () => {
  const host = await open("Ada", true);
  const bo = await open("Bo");
  const before = bo.id;
  network.cut(before!);
  // Losing the host does not end membership at once; only the link is gone.
  expect([bo.isMember, bo.isConnectedToHostPeer()]).toEqual([true, false]);
  network.isDown = true;
  await vi.advanceTimersByTimeAsync(1000);
  expect(bo.getState()).toBe("CONNECTING");
  await vi.advanceTimersByTimeAsync(300_000);
  network.isDown = false;
  expect(bo.log.at(-1)).toBe("connection-failed");
  await vi.advanceTimersByTimeAsync(17_000);
  expect(bo.isConnectedToHostPeer()).toBe(true);
  // An id for a client contains the time and a random part, so a new one differs.
  expect(bo.id).not.toBe(before);
  for (const window of [host, bo]) expect(window.names).toEqual(["Ada", "Bo"]);
  network.cut(bo.id!);
  network.isDown = true;
  await vi.advanceTimersByTimeAsync(3_600_000);
  expect([bo.log.at(-2), bo.isMember]).toEqual(["disconnected", false]);
});

test("a client that is back before the host has noticed its loss keeps its name", async () => {
  const host = await open("Ada", true);
  const bo = await open("Bo");
  const [here] = network.endpoints.get(bo.id!)!.connections;
  const there = here!.other!;
  // Separates the two ends, so that closing Bo's does not reach the host.
  here!.other = null;
  here!.end();
  await vi.advanceTimersByTimeAsync(1500);
  // The old Bo still holds the name under his former id.
  expect(host.names).toEqual(["Ada", "Bo", "Bo 2"]);
  // Now the host drops the old id, `#giveNamesBack` finds "Bo" free again, and the new list goes
  // to everybody left.
  there.end();
  await soon();
  for (const window of [host, bo]) expect(window.names).toEqual(["Ada", "Bo"]);
});

test("after the host has gone, clients try five times and leave", async () => {
  const host = await open("Ada", true);
  const bo = await open("Bo");
  const failures: number[] = [];
  host.disconnect();
  const start = Date.now();
  bo.on("connection-failed", ({ error }) => {
    expect(error).toBe('Could not connect to host. Room "Cool-Cat-123" may not exist or host may be offline.');
    failures.push(Math.round((Date.now() - start) / 1000));
  });
  await vi.advanceTimersByTimeAsync(120_000);
  // Waits of 1, 2, 4, 8 and 16 seconds, added up.
  expect(failures).toEqual([1, 3, 7, 15, 31]);
  expect([bo.log.at(-2), bo.isMember]).toEqual(["disconnected", false]);
});

test("a connection that cannot even be opened is not tried again", async () => {
  const bo = new Window();
  // Hides the helper `open` in this test. Taken off its object, the method needs `call` to get its
  // `this` back.
  const { open } = network;
  network.open = (id) => {
    const endpoint = open.call(network, id);
    endpoint.connect = () => {
      throw new SyntaxError("This address of a relay is none.");
    };
    return endpoint;
  };
  const failed = vi.fn();
  bo.on("connection-failed", failed);
  void bo.connectToRoom("Cool-Cat-123", "Bo");
  await vi.advanceTimersByTimeAsync(60_000);
  expect(failed.mock.calls).toEqual([
    [{ error: 'Failed to connect to room "Cool-Cat-123". Please check the room name.' }],
  ]);
  expect([bo.getState(), network.endpoints.size]).toEqual(["IDLE", 0]);
});

test("connecting fails at once when the server refuses, and can be tried again or cancelled", async () => {
  const host = await open("Ada", true);
  const rival = new Window();
  const taken = rival.connectToRoom("cool cat 123", "Bo", true);
  await expect(rival.connectToRoom("cool cat 123", "Bo")).rejects.toThrow("Already connecting to a room");
  // The expectation has to be attached before the clock moves, or the rejection would find nobody
  // listening.
  await Promise.all([expect(taken).rejects.toThrow("is taken"), soon()]);
  expect(rival.getState()).toBe("ERROR");
  // Cleaning up the refused rival must not remove Ada's endpoint, which has the same id.
  expect(network.endpoints.has(generatePeerId("cool cat 123", true))).toBe(true);

  const cancelled = rival.connectToRoom("cool cat 123", "Bo");
  rival.disconnect();
  expect(rival.getState()).toBe("IDLE");
  // Starts before the cancelled call has run its `catch`. That one sees that `#giveUp` is no
  // longer its own and leaves this attempt alone.
  void rival.connectToRoom("cool cat 123", "Bo");
  await Promise.all([expect(cancelled).rejects.toThrow("cancelled"), soon()]);
  expect(host.names).toEqual(["Ada", "Bo"]);
});

test("only the host changes who may come in", async () => {
  const host = await open("Ada", true);
  const bo = await open("Bo");
  expect(() => bo.changeRoomPrivacy("private")).toThrow("Only the host can change room privacy");
  // The cast gets past the compiler, so that the check at run time is reached.
  expect(() => host.changeRoomPrivacy("hidden" as "public")).toThrow('must be either "public" or "private"');
  host.changeRoomPrivacy("private");
  await soon();
  expect(bo.getRoomPrivacy()).toBe("private");
});
