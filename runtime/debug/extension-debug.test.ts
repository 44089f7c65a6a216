/*
 * Runs the debug service against a real WebSocket server on this machine, with the tests playing
 * the server's side. The setup fills `clients`, `received` and `events` through callbacks, and a
 * test connects the service, sends through an accepted socket and then polls those arrays until
 * the expected replies or events are there. The global `vm` is a fresh machine for each test, so
 * loaded extensions can be read from its runtime.
 */
import type { AddressInfo } from "node:net";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { type WebSocket as ServerSocket, WebSocketServer } from "ws";
import { VirtualMachine } from "../vm.ts";
import { ExtensionDebugService } from "./extension-debug.ts";

let server: WebSocketServer;
let service: ExtensionDebugService;
const events: unknown[] = [];
const received: any[] = [];
const clients: ServerSocket[] = [];

beforeEach(async () => {
  events.length = received.length = clients.length = 0;
  // Port 0 lets the system pick a free port, which can be read from `address()` only once the
  // server is listening.
  server = new WebSocketServer({ port: 0, host: "127.0.0.1" });
  server.on("connection", (client) => {
    clients.push(client);
    client.on("message", (data) => received.push(JSON.parse(String(data))));
  });
  await new Promise((resolve) => server.on("listening", resolve));
  const { port } = server.address() as AddressInfo;
  const { WebSocket } = await import("ws");
  vi.stubGlobal(
    "WebSocket",
    class extends WebSocket {
      constructor(address: string) {
        // Leads the service to the port picked above. An address without "1101" would pass
        // unchanged and miss this server.
        super(address.replace("1101", String(port)));
      }
    },
  );
  vi.stubGlobal("dispatchEvent", ({ detail }: CustomEvent) => events.push(detail));
  const vm = new VirtualMachine();
  // Extension code then runs among the globals of the test, which the `globalThis.wasThere` flag
  // below depends on.
  vm.securityManager.getSandboxMode = () => "unsandboxed";
  vi.stubGlobal("vm", vm);
  service = new ExtensionDebugService();
});
afterEach(() => {
  service.disconnect();
  server.close();
});

/**
 * Both values are pasted in unescaped, so they must not hold double quotes or line breaks. The
 * same id with another text makes another version of one extension.
 */
const code = (id: string, text: string) =>
  `Zorbel.extensions.register({ getInfo: () => ({ id: "${id}", blocks: [{ opcode: "a", text: "${text}" }] }) });`;
/**
 * One entry per load in order of arrival: the id where there is one, otherwise the error.
 */
const results = () =>
  received.filter(({ type }) => type === "loadResult").map(({ error, extensionId }) => extensionId ?? error);

it("loads each version in place of the last one, in the order in which they came", async () => {
  service.connect();
  await vi.waitFor(() => expect(events).toEqual([{ connected: true }]));
  const [client] = clients;
  // Five messages give four results, because the text that is not JSON gets no answer.
  for (const text of [code("pump", "one"), code("pump", "two"), "throw 1", code("pump", "two"), "not json"]) {
    client!.send(text === "not json" ? text : JSON.stringify({ type: "extension", code: text }));
  }
  await vi.waitFor(() => expect(results()).toHaveLength(4));
  expect(results()).toEqual(["pump", "pump", expect.stringContaining("Error in unsandboxed script"), "pump"]);
  const { runtime } = vm as unknown as VirtualMachine;
  expect(runtime._blockInfo.map(({ blocks }) => blocks[0]!.info.text)).toEqual(["two"]);
  expect(service.isConnected()).toBe(true);
});

it("keeps the address of an extension whose code fails when it comes again", async () => {
  service.connect();
  await vi.waitFor(() => expect(service.isConnected()).toBe(true));
  // The first run sets the flag and registers; the second finds it set and throws before it can
  // register.
  const once = `if (globalThis.wasThere) throw 1; globalThis.wasThere = true; ${code("pump", "one")}`;
  for (let i = 0; i < 2; i++) clients[0]!.send(JSON.stringify({ type: "extension", code: once }));
  await vi.waitFor(() => expect(results()).toEqual(["pump", expect.stringContaining("Error in unsandboxed script")]));
  expect(Object.keys((vm as unknown as VirtualMachine).extensionManager.getExtensionURLs())).toEqual(["pump"]);
});

it("does not wait for a version that never registers its extension", async () => {
  service.connect();
  await vi.waitFor(() => expect(service.isConnected()).toBe(true));
  // The code "1" runs without error but registers nothing, so only the second message leads to a
  // result.
  for (const text of ["1", code("pump", "one")]) clients[0]!.send(JSON.stringify({ type: "extension", code: text }));
  await vi.waitFor(() => expect(results()).toEqual(["pump"]), 4000);
});

it("keeps the newest version when a slow one is there after it", async () => {
  service.connect();
  await vi.waitFor(() => expect(service.isConnected()).toBe(true));
  const { extensionManager, runtime } = vm as unknown as VirtualMachine;
  const load = extensionManager.loadExtensionURL.bind(extensionManager);
  extensionManager.loadExtensionURL = async (url) => {
    // Holds back only the first version, which works because the URL contains the code's text. The
    // 2500 ms fit into the 4000 ms waited for below.
    if (url.includes("slow")) await new Promise((resolve) => setTimeout(resolve, 2500));
    return load(url);
  };
  for (const text of ["slow", "new"]) {
    clients[0]!.send(JSON.stringify({ type: "extension", code: code("pump", text) }));
  }
  await vi.waitFor(() => expect(results()).toEqual(["pump", "pump"]), 4000);
  expect(runtime._blockInfo.map(({ blocks }) => blocks[0]!.info.text)).toEqual(["new"]);
});

it("does not take the end of a replaced connection for that of the new one", async () => {
  service.connect();
  await vi.waitFor(() => expect(service.isConnected()).toBe(true));
  service.connect();
  await vi.waitFor(() => expect(clients).toHaveLength(2));
  await vi.waitFor(() => expect(clients[0]!.readyState).toBe(clients[0]!.CLOSED));
  // A late close of the first socket, if counted for the second, would add another `connected:
  // false` here.
  await vi.waitFor(() => expect(events).toEqual([{ connected: true }, { connected: false }, { connected: true }]));
  clients[1]!.send(JSON.stringify({ type: "comment", action: "sync", content: "x" }));
  clients[1]!.close();
  await vi.waitFor(() =>
    expect(events.slice(3)).toEqual([{ type: "comment", action: "sync", content: "x" }, { connected: false }]),
  );
});

it("says that no server is there until a later connection succeeds", async () => {
  // With the server gone before `connect`, nothing listens on the port and the attempt fails.
  await new Promise((resolve) => server.close(resolve));
  service.connect();
  await vi.waitFor(() =>
    expect(events).toEqual([{ connected: false, error: expect.any(String) }, { connected: false }]),
  );
  // Still true after the second event, which carries no error.
  expect(service.isConnectionFailed()).toBe(true);
});
declare const vm: unknown;
