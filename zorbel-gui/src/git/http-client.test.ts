/*
 * Runs the git client against a local server that falls silent, before or during its answer, and
 * expects the request to fail in the end. The sockets are real, and only the client's timeouts are
 * moved forward by hand.
 */
import { once } from "node:events";
import http from "node:http";
import type { AddressInfo } from "node:net";
import { afterEach, expect, it, vi } from "vitest";
import { gitHttpClient } from "./http-client.ts";

afterEach(() => void vi.useRealTimers());

it.each([
  ["never answers", () => {}],
  ["stops in the middle of its answer", (response: http.ServerResponse) => void response.write("half")],
])("gives up on a server that %s", async (_, answer) => {
  const server = http.createServer((_request, response) => answer(response));
  server.listen(0, "127.0.0.1");
  await once(server, "listening");
  const { port } = server.address() as AddressInfo;
  // Only these two are faked, and only once the server listens.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const request = gitHttpClient.request({ url: `http://127.0.0.1:${port}/` });
  // Attached before the clock moves, so that the rejection finds a handler.
  const failure = expect(request).rejects.toThrow(`The connection to 127.0.0.1:${port} failed`);
  await once(server, "request");
  await vi.advanceTimersByTimeAsync(600_000);
  await failure;
  // The answers never end, and close alone would wait for their connections.
  server.closeAllConnections();
  server.close();
});
