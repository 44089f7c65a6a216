/*
 * Plays the outside program that works on the editor's project through the agent's tools. Here the
 * test is the WebSocket server and the editor connects to it: before each test the port is written
 * into localStorage, the page is reloaded, and the tools' manifest arrives as the first message.
 * Tool calls then go out as JSON with an id and come back under the same id. The tests compare
 * three views of the project, namely the files the tools show, the block workspace and the virtual
 * machine, and mix tool calls with the user's own mouse and keys.
 */
import { once } from "node:events";
import type { AddressInfo } from "node:net";
import { afterEach, beforeEach, expect, it } from "vitest";
import { type WebSocket, WebSocketServer } from "ws";
import { buildProject, set } from "#runtime/testing/build.ts";
import { grip, shownTypes } from "./code-area.ts";
import { drag, loadProject, projectShown } from "./editor.ts";
import { chooseInMenuBar, page } from "./shared.ts";

/** A program beside the editor. */
let server: WebSocketServer;
let socket: WebSocket;
let manifest: any;
/**
 * Runs on through the tests, so no id occurs twice.
 */
let count = 0;

/**
 * Sends one tool call and reads messages until the answer with its id arrives; others are dropped.
 * An error is returned like a result and not thrown, so a test must look at what it gets, as the
 * call of "noSuchTool" does. Without an answer it waits until the test times out.
 */
async function call(name: string, given: Record<string, unknown> = {}): Promise<any> {
  const id = String(++count);
  socket.send(JSON.stringify({ id, method: "callTool", params: { name, arguments: given } }));
  for (;;) {
    const [data] = await once(socket, "message");
    const answer = JSON.parse(String(data));
    if (answer.id === id) return answer.error ?? answer.result;
  }
}

const patch = (...lines: string[]) => call("applyPatch", { patch: lines.join("\n") });
const read = async (path: string): Promise<string> => (await call("readFile", { path, startLine: 1 })).content;
/**
 * In Blockly `false` means undo, `true` would mean redo. It works on the workspace on show, so the
 * sprite in question has to be selected.
 */
const undo = () => page.evaluate(() => AddonHooks.blocklyWorkspace.undo(false));

beforeEach(async () => {
  // Port 0 lets the system pick a free one, which is known only once the server listens.
  server = new WebSocketServer({ host: "127.0.0.1", port: 0 });
  await once(server, "listening");
  const { port } = server.address() as AddressInfo;
  await page.evaluate((chosen) => {
    localStorage.setItem("KELVRAAGENT_BRIDGE_CONFIG", JSON.stringify({ enabled: true, port: chosen, token: "" }));
  }, port);
  // Listening starts before the reload, as the editor may connect while the page is still loading.
  const connection = once(server, "connection");
  await page.reload();
  const [connected, request] = await connection;
  socket = connected;
  // The stored token is empty, yet 32 hexadecimal digits are expected in the address.
  expect(request.url).toMatch(/^\/agent\?token=[0-9a-f]{32}$/);
  const [data] = await once(socket, "message");
  manifest = JSON.parse(String(data)).result;
  await projectShown(page);
  await page.waitForFunction(() => AddonHooks.blocklyWorkspace);
});
afterEach(() => {
  // Closing the server alone would leave open connections standing.
  for (const client of server.clients) client.terminate();
  server.close();
});

it("lets a program beside the editor build a game, and one undo takes a patch back", async () => {
  expect(manifest.tools).toHaveLength(25);
  const script = [["event_whenflagclicked"], set("score", 1), ["looks_say", { MESSAGE: "Hello" }]] as const;
  await loadProject(page, buildProject({ Pip: { scripts: [[...script] as any] }, Bee: {} }));
  // Kept to compare the whole text after the undo, not only the line that was changed.
  const before = await read("/sprites/Pip.js");
  const changed = await patch(
    "*** Update File: /sprites/Pip.js",
    "@@",
    '-    looks.say({ MESSAGE: "Hello" })',
    '+    looks.say({ MESSAGE: "Bye" })',
  );
  expect(changed).toMatchObject({ success: true });
  expect(await read("/sprites/Pip.js")).toContain('"Bye"');
  await undo();
  // Polled, as the files may follow the workspace with a delay.
  await expect.poll(() => read("/sprites/Pip.js")).toBe(before);

  // Nobody has to look at the scripts while they change.
  await page.getByRole("tab", { name: "Costumes" }).click();
  // The marker "new" asks for an additional script, so no existing lines have to be quoted.
  const lines = ["// @script new", "event.whenflagclicked({}, () => {", "    looks.hide();", "});"];
  expect(await patch("*** Update File: /sprites/Bee.js", ...lines)).toMatchObject({ success: true });
  expect(await read("/sprites/Bee.js")).toContain("looks.hide()");
  // What the user is drawing stays open.
  expect(await page.evaluate(() => vm.editingTarget?.getName())).toBe("Pip");
  await page.getByRole("tab", { name: "Code" }).click();
  // Bee was patched out of sight; only now do its blocks enter the workspace, where the undo below
  // can reach them.
  await page.evaluate(() => vm.setEditingTarget(vm.runtime.getSpriteTargetByName("Bee")!.id));
  // The hat block and "hide".
  await expect.poll(() => page.evaluate(() => AddonHooks.blocklyWorkspace.getAllBlocks(false).length)).toBe(2);
  await undo();
  await expect.poll(() => read("/sprites/Bee.js")).not.toContain("looks");

  const svg = '<svg xmlns="http://www.w3.org/2000/svg" width="40" height="20"><rect width="40" height="20"/></svg>';
  expect(await call("createSpriteWithSvg", { name: "Car", svg, x: 30 })).toMatchObject({ success: true, name: "Car" });
  // Costumes count from 0: the one the sprite was created with has index 0, the added one 1.
  expect(await call("addCostumeWithSvg", { targetName: "Car", svg })).toMatchObject({ costumeIndex: 1 });
  expect(await call("installExtension", { extensionId: "pen" })).toMatchObject({ addedExtensionIds: ["pen"] });
  const pen = ["// @script draw", "event.whenflagclicked({}, () => {", "    pen.penDown();", "});"];
  expect(await patch("*** Update File: /sprites/Car.js", ...pen)).toMatchObject({ success: true });
  // What it takes away, the user can bring back.
  const sprites = () => page.evaluate(() => vm.runtime.targets.map((target) => target.getName()));
  for (const targetName of ["Bee", "Car"]) await call("deleteSprite", { targetName });
  expect(await sprites()).toEqual(["Stage", "Pip"]);
  // Chosen once, yet both deleted sprites are expected back, in their former order.
  await chooseInMenuBar("Edit", "Restore Sprite");
  await expect.poll(sprites).toEqual(["Stage", "Pip", "Bee", "Car"]);
  expect(await call("noSuchTool")).toEqual({ message: "Tool noSuchTool not found" });
});

it("patches scripts that the user holds or types into, and leaves his own steps to him", async () => {
  const script = [["event_whenflagclicked"], ["looks_show"], ["looks_say", { MESSAGE: "Hello" }]];
  await loadProject(page, buildProject({ Pip: { scripts: [script as any] } }));
  // The script has to be drawn before its place on the screen can be asked for.
  await expect.poll(shownTypes).toEqual(["event_whenflagclicked"]);
  const replace = (one: string, other: string) =>
    patch("*** Update File: /sprites/Pip.js", "@@", `-    looks.${one}()`, `+    looks.${other}()`);
  const [x, y] = await grip("event_whenflagclicked", "scripts");
  await page.mouse.move(x, y);
  // The button stays down during the patch, so the block is being dragged while its script
  // changes.
  await page.mouse.down();
  await page.mouse.move(x + 50, y + 50, { steps: 3 });
  expect(await replace("show", "hide")).toMatchObject({ success: true });
  await page.mouse.up();
  // It can be dragged as before.
  await drag(page, [x, y], [x + 100, y + 100]);
  // The interrupted drag covered only 50, so a place beyond x + 50 can come only from the second
  // one.
  await expect.poll(async () => (await grip("event_whenflagclicked", "scripts"))[0]).toBeGreaterThan(x + 50);

  await page.mouse.click(...(await grip("text", "scripts")));
  await page.keyboard.type("Hi");
  expect(await replace("hide", "nextcostume")).toMatchObject({ success: true });
  // The flag "s" lets the dot match line breaks, because the two calls stand on different lines.
  // The half-typed "Hi" is already in the file and has survived the patch.
  expect(await read("/sprites/Pip.js")).toMatch(/nextcostume.*"Hi"/s);
  // His next keys still mean the text, and not the block.
  await page.keyboard.press("Backspace");
  await page.keyboard.type("o");
  await page.keyboard.press("Enter");
  await expect.poll(() => read("/sprites/Pip.js")).toMatch(/nextcostume.*"Ho"/s);
  // Two steps back: first the user's last typing, from "Ho" to "Hi", then the patch, from
  // "nextcostume" to "hide". The "Hi" typed before the patch is a step of its own and stays.
  await undo();
  await undo();
  await expect.poll(() => read("/sprites/Pip.js")).toMatch(/hide.*"Hi"/s);
});

it("leaves the user at the sprite for which he makes something", async () => {
  await loadProject(page, buildProject({ Pip: {}, Bee: {} }));
  await page.locator('[data-category-id="variables"]').click();
  await page.locator(".blocklyFlyoutButton").filter({ hasText: "Make a Variable" }).click();
  await page.keyboard.type("mine");
  await page.getByText("For this sprite only").click();
  const lines = ["// @script new", "event.whenflagclicked({}, () => {", "    looks.hide();", "});"];
  // Patches another sprite while the dialog is open; the variable must still go to the sprite for
  // which the dialog was opened.
  expect(await patch("*** Update File: /sprites/Bee.js", ...lines)).toMatchObject({ success: true });
  await page.getByRole("button", { name: "OK" }).click();
  // Names the first target that has a variable, the stage included, so a variable put in the wrong
  // place shows up as another name.
  const owner = () =>
    page.evaluate(() => vm.runtime.targets.find(({ variables }) => Object.values(variables).length > 0)?.getName());
  await expect.poll(owner).toBe("Pip");
});

it("lets the user go on drawing while it adds sprites and costumes", async () => {
  await loadProject(page, buildProject({ Pip: {}, Bee: {} }));
  await page.getByRole("tab", { name: "Costumes" }).click();
  // Found by its title or by its value, whichever the page offers.
  const title = page.locator('[title="Costume"], input[value="one"]').first();
  await title.waitFor();
  const svg = '<svg xmlns="http://www.w3.org/2000/svg" width="40" height="20"><rect width="40" height="20"/></svg>';
  expect(await call("createSpriteWithSvg", { name: "Car", svg })).toMatchObject({ success: true });
  // Index 3 is the fourth costume: the new one becomes Pip's current costume, while the editor
  // goes on showing "one".
  expect(await call("addCostumeWithSvg", { targetName: "Pip", svg })).toMatchObject({ currentCostumeIndex: 3 });
  expect(await page.evaluate(() => vm.editingTarget?.getName())).toBe("Pip");
  expect(await title.inputValue()).toBe("one");
});
