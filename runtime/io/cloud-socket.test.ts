/*
 * Runs cloud providers against a local server that notes each record it receives. `join` builds a
 * provider and collects what it is told in `seen`; the tests poll that list and `server.received`,
 * since sending is throttled and connections come and go. `server` is replaced when a test
 * restarts it, so helpers read the variable anew at each call.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { WebSocket } from "ws";
import { type CloudServer, startCloudServer } from "#testing/cloud-server.ts";
import { WebSocketCloudProvider } from "./cloud-socket.ts";

let server: CloudServer;
const providers: WebSocketCloudProvider[] = [];

beforeEach(async () => {
  // The provider takes its constructor and its state constants from the global scope, so this has
  // to stand before the first `join`.
  vi.stubGlobal("WebSocket", WebSocket);
  // Lost connections are tried again at once.
  vi.spyOn(Math, "random").mockReturnValue(0);
  server = await startCloudServer();
});
afterEach(async () => {
  // Providers close before the server stops, or each would take the stop for a loss and plan
  // another connection. `splice(0)` also empties the list for the next test.
  for (const provider of providers.splice(0)) provider.requestCloseConnection();
  await server.stop();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

function join(username: string, hosts: string | string[] = server.address) {
  const seen: unknown[] = [];
  const provider = new WebSocketCloudProvider({
    hosts,
    projectId: "42",
    username,
    onUpdate: (name, value) => seen.push([name, value]),
  });
  providers.push(provider);
  return { provider, seen };
}
const handshakes = () => server.received.filter(({ method }) => method === "handshake");

it("goes on after the server was away, and tells then which variables there are, but no old values", async () => {
  const { provider, seen } = join("Player1234");
  const other = join("Ada");
  await expect.poll(handshakes).toHaveLength(2);
  provider.createVariable("☁ a", 0);
  // An empty text is a value too: a record leaves out just undefined and null.
  provider.updateVariable("☁ a", "");
  await expect
    .poll(() => other.seen)
    .toEqual([
      ["☁ a", 0],
      ["☁ a", ""],
    ]);
  expect(server.received[0]).toEqual({ method: "handshake", user: "player", project_id: "42" });

  await server.stop();
  // While the socket still counts as open, the rename could be sent into the dying connection and
  // be missing later.
  await expect.poll(() => provider.connection?.readyState).not.toBe(WebSocket.OPEN);
  provider.renameVariable("☁ a", "☁ b");
  provider.updateVariable("☁ b", 1);
  // The same port keeps the address that both providers hold valid.
  server = await startCloudServer(server.port);
  await expect.poll(handshakes).toHaveLength(2);
  const sent = () => server.received.filter(({ method }) => method !== "handshake");
  await expect
    .poll(sent)
    .toEqual([{ method: "rename", user: "player", project_id: "42", name: "☁ a", new_name: "☁ b" }]);
  other.provider.updateVariable("☁ b", 2);
  await expect.poll(() => seen).toEqual([["☁ b", 2]]);
});

it("sends only the last of many values, in its place between the changes of the variable", async () => {
  const { provider } = join("Ada");
  await expect.poll(handshakes).toHaveLength(1);
  // No timer can fire inside these loops, so at most five records follow the handshake: 0, 99,
  // delete, create and -99.
  for (let i = 0; i < 100; i++) provider.updateVariable("☁ a", i);
  provider.deleteVariable("☁ a");
  provider.createVariable("☁ a", 0);
  for (let i = 0; i < 100; i++) provider.updateVariable("☁ a", -i);
  await expect.poll(() => server.received.at(-1)!.value).toBe(-99);
  const sent = server.received.slice(1).map(({ method, value }) => [method, value]);
  expect(sent.slice(-4)).toEqual([
    ["set", 99],
    ["delete", undefined],
    ["create", 0],
    ["set", -99],
  ]);
  // The first value may have gone out at once.
  expect(sent.length).toBeLessThan(6);
});

it("comes back to the server where it was, though it knows another one", async () => {
  const spare = await startCloudServer();
  try {
    const { provider } = join("Ada", [server.address, spare.address]);
    await expect.poll(handshakes).toHaveLength(1);
    // 4000 is not a final code, so the provider tries again, beginning with the host that last let
    // it in.
    server.dismiss(4000);
    await expect.poll(() => [handshakes().length, spare.received.length]).toEqual([2, 0]);
    await server.stop();
    await expect.poll(() => spare.received).toHaveLength(1);
    provider.requestCloseConnection();
  } finally {
    await spare.stop();
  }
});

it.each([4002, 4003, 4004])("does not come back after it was dismissed with %i", async (code) => {
  const { provider } = join("Ada");
  const refuse = vi.spyOn(provider, "onInvalidUsername");
  await expect.poll(handshakes).toHaveLength(1);
  server.dismiss(code);
  await expect.poll(() => provider.connection?.readyState).toBe(WebSocket.CLOSED);
  // Whoever comes back does so before this one.
  await new Promise((resolve) => setTimeout(resolve, 5));
  join("Bo");
  await expect.poll(() => handshakes().length).toBeGreaterThan(1);
  expect(provider.connectionAttempts).toBe(1);
  expect(refuse).toHaveBeenCalledTimes(code === 4002 ? 1 : 0);
});
