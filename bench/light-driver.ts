import fs from "node:fs";
import type { AddressInfo } from "node:net";
import path from "node:path";
import { chromium, type Page } from "playwright-core";
import WebSocket, { WebSocketServer } from "ws";
import { App } from "../e2e/driver.ts";
import { SIZE } from "../e2e/editor.ts";

/**
 * The test driver listens to the network, for which the page's process keeps what was loaded and each address, where pictures
 * are addresses themselves: up to a hundred megabytes. Whoever measures what the page holds drives it by a connection that
 * asks for none of it.
 */
export async function driveLightly({ app, page }: { app: App; page: Page }): Promise<{ app: App; page: Page }> {
  const address = page.url();
  const [port, place] = fs.readFileSync(path.join(app.dataFolder, "profile/DevToolsActivePort"), "utf8").split("\n");
  await app.browser.close();
  const server = new WebSocketServer({ host: "127.0.0.1", port: 0 });
  server.on("connection", (driver) => {
    const browser = new WebSocket(`ws://127.0.0.1:${port}${place}`, { perMessageDeflate: false });
    const ready = new Promise((resolve) => browser.once("open", resolve));
    driver.on("message", async (data) => {
      await ready;
      const text = String(data);
      const { id, method, sessionId } = JSON.parse(text);
      if (method === "Network.enable") driver.send(JSON.stringify({ id, sessionId, result: {} }));
      else browser.send(text);
    });
    browser.on("message", (data) => driver.send(String(data)));
    driver.on("close", () => browser.close());
    browser.on("close", () => driver.close());
  });
  await new Promise((resolve) => server.once("listening", resolve));
  const own = `ws://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const browser = await chromium.connectOverCDP(own, { noDefaults: true, isLocal: true });
  browser.once("disconnected", () => server.close());
  const again = new App(app.process, browser, app.dataFolder);
  const found = again.pages().find((one) => one.url() === address)!;
  await found.setViewportSize(SIZE);
  return { app: again, page: found };
}
