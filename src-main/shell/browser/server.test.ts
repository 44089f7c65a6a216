/*
 * Runs a real page server on a free loopback port and tries its gates from outside: the host name,
 * the origin and the window's secret. One scheme and one window with a known secret are registered
 * before the start, and the tests share both.
 */
import http from "node:http";
import { afterAll, beforeAll, expect, test } from "vitest";
import { WebSocket } from "ws";
import { PageServer } from "./server.ts";

const server = new PageServer(() => {});
/**
 * Grows when a socket reaches the window, so it shows what the answers alone cannot.
 */
const connected: string[] = [];
let port: number;

beforeAll(async () => {
  server.handle("pq-editor", async ({ url }) => ({ status: 200, body: url }));
  server.addWindow("right secret", {
    connect(socket) {
      connected.push("window");
      socket.send("welcome");
    },
    keepBytes() {},
    takeBytes: () => new Uint8Array(3),
  });
  port = await server.start();
});
afterAll(() => server.stop());

function get(host: string, path = "/editor", headers = {}): Promise<number> {
  return new Promise((resolve, reject) => {
    http
      .get({ host: "127.0.0.1", port, path, headers: { host, ...headers } }, (response) => {
        response.resume();
        resolve(response.statusCode!);
      })
      .on("error", reject);
  });
}

test("only the exact host names are answered", async () => {
  expect(await get("pq-editor.localhost")).toBe(200);
  // The right name with a port added must fail too, as must a scheme that has no handler.
  const others = [
    `127.0.0.1:${port}`,
    "localhost",
    `pq-editor.localhost:${port}`,
    "pq-about.localhost",
    "evil.example",
  ];
  for (const host of others) expect([host, await get(host)]).toEqual([host, 404]);
});

/** What a connection gets to hear before it is closed, or within a moment. */
function listen(hello: string, origin = "http://pq-editor.localhost", host = "pq-editor.localhost"): Promise<string> {
  return new Promise((resolve) => {
    const socket = new WebSocket(`ws://127.0.0.1:${port}/.bridge`, { origin, headers: { host } });
    socket.on("open", () => socket.send(hello));
    socket.on("message", (data) => {
      resolve(String(data));
      socket.close();
    });
    socket.on("error", () => resolve("refused"));
    socket.on("close", () => resolve("closed"));
  });
}

test("a connection reaches a window only with its secret, from its own page", async () => {
  const hello = (secret: unknown) => JSON.stringify({ secret });
  expect(await listen(hello("wrong"))).toBe("closed");
  expect(await listen(hello(undefined))).toBe("closed");
  expect(await listen("{")).toBe("closed");
  expect(await listen(hello("right secret"), "http://evil.example")).toBe("refused");
  // Origin and host agree here, so their agreement alone must not be enough.
  expect(await listen(hello("right secret"), "http://evil.example", "evil.example")).toBe("refused");
  // Has to come before the right secret is tried, which adds an entry.
  expect(connected).toEqual([]);
  expect(await listen(hello("right secret"))).toBe("welcome");
});

test("bytes are given out only for the secret", async () => {
  const status = (headers: object) => get("pq-editor.localhost", "/.bridge/1", headers);
  expect(await status({})).toBe(404);
  expect(await status({ "x-pq-secret": "wrong" })).toBe(404);
  expect(await status({ "x-pq-secret": "right secret" })).toBe(200);
});
