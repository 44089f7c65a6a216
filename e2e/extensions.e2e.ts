/*
 * Runs the editor through the ways an extension can get into it: from a project, from the library,
 * as pasted code, over a socket and with a device. Each test acts through the page's dialogs or
 * its `vm`, then checks the palette, the workspace or the stage. One HTTP server on the loopback
 * address answers the extensions' fetches, records them, and later carries the WebSocket
 * connection too. The tests use the same imported `page` and `app`, so what one loads or changes
 * there may still be present in the next.
 */
import http from "node:http";
import type { AddressInfo } from "node:net";
import { afterAll, expect, it } from "vitest";
import { WebSocketServer } from "ws";
import type { Renderer } from "#runtime/renderer/index.ts";
import { buildProject, type Stack } from "#runtime/testing/build.ts";
import { type FakeDevice, installFakeBluetooth } from "#runtime/testing/fake-bluetooth.ts";
import { drawFigure, figureFiles, figurePage } from "#runtime/testing/skeleton-figure.ts";
import { loadProject } from "./editor.ts";
import { app, dispatch, page, part } from "./shared.ts";

/** Serves what the tests put into `files`. */
const files: Record<string, string> = {};
/**
 * Filled before the answer goes out, so an empty list proves that no fetch has reached the server
 * yet.
 */
const requests: string[] = [];
/**
 * The page has another origin than this server, so without the header the browser would keep the
 * answer from the extension. An address that is not in `files` gets a 404 with an empty body.
 */
const server = http.createServer(({ url = "" }, response) => {
  requests.push(url);
  response.writeHead(url in files ? 200 : 404, { "access-control-allow-origin": "*" }).end(files[url]);
});
// Port 0 lets the system pick a free port. It is known only once the server listens, so `site` has
// to be built after this wait.
await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
const site = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
afterAll(() => void server.close());

/**
 * Encoding keeps characters such as `#`, `%` and line breaks in the source from cutting off or
 * changing the address.
 */
const dataAddress = (source: string) => `data:application/javascript,${encodeURIComponent(source)}`;
const category = (id: string) => page.locator(`[data-category-id="${id}"]`);
const dialog = (title: string) => page.getByRole("dialog", { name: title });

/** An extension with a block that reads an address. */
const reader = `Zorbel.extensions.register({
  getInfo: () => ({ id: "reader", name: "Reader", blocks: [{ opcode: "read", blockType: "reporter", text: "read [URL]" }] }),
  read: async ({ URL }) => (await Zorbel.fetch(URL)).text(),
});`;

it("asks before an extension of a project runs, and before it reaches a site for the first time", async () => {
  const project = {
    ...buildProject({ Pip: { scripts: [[["reader_read"]]] } }),
    extensions: ["reader"],
    extensionURLs: { reader: dataAddress(reader) },
  };
  const prompt = dialog("Extension Security");
  // The load is started but not awaited at once, because the prompt comes up in the middle of it
  // and must be answered before it can end. A denied load ends as well, just without the
  // extension, which is why the same project can be loaded again.
  const load = async (answer: "Allow" | "Deny") => {
    const loading = loadProject(page, project);
    await prompt.getByText("The project wants to load a custom extension with the code:").waitFor();
    // The prompt has to show the readable source, not the encoded address the project carries.
    expect(await prompt.locator("textarea").inputValue()).toBe(reader);
    await prompt.getByRole("button", { name: answer }).click();
    await loading;
  };
  await load("Deny");
  expect(await page.evaluate(() => vm.extensionManager.isExtensionLoaded("reader"))).toBe(false);
  await load("Allow");
  await category("reader").waitFor();

  files["/a"] = "first";
  files["/b"] = "second";
  // Calls the block's function directly, without a script. Its key is the extension's id and the
  // opcode joined by an underscore.
  const read = (path: string) =>
    page.evaluate((URL) => vm.runtime._primitives.reader_read!({ URL }, {} as never), site + path);
  // Left pending on purpose: the fetch is held until the prompt is answered, and the empty
  // `requests` shows that asking comes before sending.
  const first = read("/a");
  await prompt.getByText(`${site}/a`).waitFor();
  expect(requests).toEqual([]);
  await prompt.getByRole("button", { name: "Allow" }).click();
  // Nobody answers a prompt for `/b`, so this passes only if the permission given for `/a` holds
  // for the whole site.
  expect([await first, await read("/b")]).toEqual(["first", "second"]);
});

/** An extension with one block that answers a text. */
const teller = (id: string, text: string) => `Zorbel.extensions.register({
  getInfo: () => ({ id: "${id}", name: "${id}", blocks: [{ opcode: "tell", blockType: "reporter", text: "${text}" }] }),
  tell: () => "${text}",
});`;

const openLibrary = () => part("gui_extension-button").first().click();

it("adds one extension with a click, and several at once, and offers none that needs a server which nobody has set", async () => {
  await openLibrary();
  const library = dialog("Choose an Extension");
  const sources = library.locator('[class^="extension-library_source_"]');
  // The first number is the sum of the others: 10 + 1 + 2 = 13. A change to the library's contents
  // needs both adjusted.
  await expect
    .poll(() => sources.allInnerTexts())
    .toEqual(["All\n13", "Official Zorbel\n10", "Pellora\n1", "Other\n2"]);
  expect(await library.locator("a[href]").count()).toBe(0);
  await library.getByRole("button", { name: "Pen", exact: false }).first().click();
  await category("pen").waitFor();
  // `count` does not wait, so the library must already be closed when the new category shows.
  expect(await library.count()).toBe(0);

  await openLibrary();
  // Selecting only marks a card, unlike the click above that adds Pen at once. Both marks must be
  // there for the button to say 2.
  for (const name of ["Music", "Makey Makey"]) {
    const card = part("library-item_library-item").filter({ hasText: name });
    await card.getByRole("button", { name: "Select", exact: true }).click();
  }
  await library.getByRole("button", { name: "Batch import 2 extensions" }).click();
  await page.getByRole("button", { name: "Normal Import" }).click();
  await category("makeymakey").waitFor();
  // Compares the entire list, so any further dialog recorded in it would fail the test.
  await expect.poll(() => app.dialogs).toEqual(["2 extensions imported, 0 failed"]);
  await library.waitFor({ state: "detached" });

  await openLibrary();
  await part("library-item_library-item").filter({ hasText: "Custom Reporters" }).getByText("Enable feature").click();
  // This entry is a feature, not a category of its own; enabling it should lead to the category
  // for custom blocks.
  const chosen = () => page.evaluate(() => AddonHooks.blocklyWorkspace.getToolbox().getSelectedCategoryId());
  await expect.poll(chosen).toBe("myBlocks");
});

it("loads pasted code, and each newer version that a code editor sends in its place", async () => {
  await dispatch({ type: "zorbel-gui/modals/OPEN_MODAL", modal: "customExtensionModal" } as never);
  const custom = dialog("Load Custom Extension");
  await custom.getByRole("tab", { name: "Text" }).click();
  await custom.locator("textarea").fill(teller("clock", "noon"));
  await custom.getByRole("button", { name: "Load" }).click();
  await category("clock").waitFor();
  // The project names no address for `clock`, so the extension must be loaded before it for the
  // block to get its label.
  await loadProject(page, buildProject({ Pip: { scripts: [[["clock_tell"]]] } }));
  const block = (text: string) => part("blocks_blocks").locator(".blocklyBlockCanvas .blocklyText", { hasText: text });
  await block("noon").first().waitFor();

  // Shares the HTTP server and therefore its port, which lets the address be derived from `site`.
  const toolbox = new WebSocketServer({ server });
  // The handlers are in place before the page connects, so no message is missed. A `status`
  // message is answered with new code under the same id, and the page's `loadResult` then settles
  // the promise.
  const reported = new Promise<object>((resolve) => {
    toolbox.on("connection", (client) => {
      client.on("message", (data) => {
        const message = JSON.parse(String(data));
        if (message.type === "status")
          client.send(JSON.stringify({ type: "extension", code: teller("clock", "midnight") }));
        if (message.type === "loadResult") resolve(message);
      });
    });
  });
  await page.evaluate(
    (own) => {
      // Keeps the browser's own class under a local name; the class below extends this one and not
      // the replacement. An address on port 1101 is turned towards the test's server, others pass
      // unchanged. This must happen before the button to connect is pressed.
      const { WebSocket } = window;
      window.WebSocket = class extends WebSocket {
        constructor(address: string) {
          super(address.replace("ws://localhost:1101", own));
        }
      } as typeof WebSocket;
    },
    site.replace("http", "ws"),
  );
  await dispatch({ type: "zorbel-gui/modals/OPEN_MODAL", modal: "kelvraSettingsModal" } as never);
  await page.getByRole("button", { name: "Connect to Kelvra VScode Toolbox Server" }).click();
  await page.getByText("Connected to Kelvra VScode Toolbox Server", { exact: true }).waitFor();
  expect(await reported).toMatchObject({ success: true, extensionId: "clock" });
  // The project is not loaded again, so the block already in the workspace must take on the new
  // text.
  await block("midnight").first().waitFor();
  expect(await block("noon").count()).toBe(0);
  toolbox.close();
});

/** An extension with a block that shows a skeleton in place of the sprite's costume, and keeps what that fires. */
const puppeteer = `Zorbel.extensions.register({
  getInfo: () => ({
    id: "puppeteer",
    name: "Puppeteer",
    blocks: [
      { opcode: "show", blockType: "command", text: "show [ATLAS] [JSON]", arguments: { ATLAS: { type: "string" }, JSON: { type: "string" } } },
    ],
  }),
  async show({ ATLAS, JSON }, { target }) {
    const { renderer } = Zorbel;
    const skin = renderer.getSkin(renderer.createSkeletonSkin());
    skin.on(skin.EVENT.EVENT, ({ event }) => (window.steps ??= []).push(event.int));
    await skin.setSkeleton(ATLAS, JSON, "", "walk", true);
    renderer.updateDrawable(target.drawableID, { skinId: skin.id });
  },
});`;

it("lets an extension without the sandbox put a skeleton onto a sprite, which then walks", async () => {
  // Looks in the browser's list of fetched resources for the skeleton script. It must be absent
  // once the extension is loaded and present after its block has run, which shows that the script
  // is fetched on demand.
  const loaded = () =>
    page.evaluate(() => performance.getEntriesByType("resource").some(({ name }) => /skeleton-[^/]*\.js$/.test(name)));
  await dispatch({ type: "zorbel-gui/modals/OPEN_MODAL", modal: "customExtensionModal" } as never);
  const custom = dialog("Load Custom Extension");
  await custom.getByRole("tab", { name: "Text" }).click();
  await custom.locator("textarea").fill(puppeteer);
  // The extension writes to `window.steps`, which the test reads from the page itself, so it has
  // to run there.
  await custom.getByText("Run without sandbox").click();
  await custom.getByRole("button", { name: "Load" }).click();
  await category("puppeteer").waitFor();
  expect(await loaded()).toBe(false);

  // The drawing is made in the page, and its result comes back to Node to be built into the two
  // texts the block takes.
  const [atlas, json] = figureFiles("newer", await page.evaluate(drawFigure, figurePage));
  const walk: Stack = [
    ["event_whenflagclicked"],
    ["puppeteer_show", { ATLAS: atlas, JSON: json }],
    ["motion_gotoxy", { X: 100, Y: 0 }],
  ];
  await loadProject(page, buildProject({ Pip: { scripts: [walk] } }));
  await page.evaluate(() => vm.greenFlag());
  // The list is undefined until the first event and keeps growing afterwards, hence the optional
  // access and the slice.
  await expect.poll(() => page.evaluate(() => (window as { steps?: number[] }).steps?.slice(0, 3))).toEqual([1, 2, 1]);
  expect(await loaded()).toBe(true);
  // The figure's chest is above its middle; to the left of it the costume would have been.
  const colors = await page.evaluate(() => {
    const renderer = vm.runtime.renderer as unknown as Renderer;
    const [width, height] = renderer.getNativeSize();
    const { clientWidth, clientHeight } = renderer.canvas;
    // Turns stage positions, counted from the centre, into canvas pixels. With a native width of
    // 480 on a canvas 960 wide, x = 100 gives (100 + 240) × 960 / 480 = 680, and x = 0 gives 480.
    return [100, 0].map((x) => {
      const { color } = renderer.extractColor(
        ((x + width / 2) * clientWidth) / width,
        (clientHeight * 155) / height,
        1,
      );
      return Object.values(color).join();
    });
  });
  expect(colors).toEqual(["47,126,216", "255,255,255"]);
});

/**
 * Exists only in the page, where the functions given to `evaluate` run; here it is just a type.
 */
declare const fakeDevice: FakeDevice;

it("connects the device of an extension, shows that in the palette, and tells when it is lost", async () => {
  // Has to come before the card is clicked, since that opens the dialog which lists devices.
  await page.evaluate(installFakeBluetooth, "BBC micro:bit [zuvot]");
  await openLibrary();
  await part("library-item_library-item").filter({ hasText: "micro:bit" }).first().click();
  const connection = dialog("micro:bit");
  await connection.getByText("BBC micro:bit [zuvot]").waitFor();
  await connection.getByRole("button", { name: "Connect" }).click();
  // The device answers only when told to, which holds this state long enough to be seen.
  await connection.getByText("Connecting...").waitFor();
  await page.evaluate(() => fakeDevice.answer());
  await connection.getByRole("button", { name: "Go to Editor" }).click();
  const status = page.locator(".blocklyFlyoutStatus");
  await expect.poll(() => status.getAttribute("href")).toContain("status-ready");
  await page.evaluate(() => fakeDevice.lose());
  await page.getByText("Lost connection to micro:bit.").waitFor();
  // Read once without polling: the palette must have changed by the time the message is visible.
  expect(await status.getAttribute("href")).toContain("status-not-ready");
  // A click on the status of a lost device has to open the dialog again and find the device anew.
  await status.click();
  await connection.getByText("BBC micro:bit [zuvot]").waitFor();
});
