/*
 * Runs several editor windows against a peer server in this process and checks that what happens
 * in one window arrives in the others. The shared page plays the host, who opens a room;
 * openWindows and enterRoom supply the guests, who enter with the room's ID. Tests then act in one
 * window, through its controls or straight on its vm, and read the vm or the visible text of
 * another. Changes travel on their own time, so the receiving side is mostly polled. The server's
 * address has to be in the environment before a window looks for it, which is why that is done
 * while the module loads.
 */
import type { AddressInfo } from "node:net";
import { PeerServer } from "peer";
import type { Page } from "playwright-core";
import { afterAll, expect, it, onTestFinished } from "vitest";
import type { EditorHost } from "#bridge/types.ts";
import { type Block, buildProject, set } from "#runtime/testing/build.ts";
import { startFakeProvider } from "#testing/fake-provider.ts";
import { grip } from "./code-area.ts";
import { EDITOR, loadProject, projectShown, SIZE } from "./editor.ts";
import { app, chooseInMenuBar, dispatch, page } from "./shared.ts";

/**
 * This exists in the editor window and not in the test process. The declaration gives types to
 * callbacks passed to evaluate, which run there and can use none of this module's variables.
 */
declare const pqHost: EditorHost;

// Where the windows find each other. It forgets soon who was looked for in vain.
const server = await new Promise<{ address(): unknown; close(): void }>((resolve) => {
  // Port 0 lets the system pick a free port, so runs side by side do not collide. The callback
  // comes once the server listens, and until then address() has no port to tell.
  PeerServer({ host: "127.0.0.1", port: 0, expire_timeout: 200, cleanup_out_msgs: 200 }, resolve);
});
// Runs after the imports above have been evaluated but before the first hook or test body, so code
// that reads the variable has to do so later than at import.
process.env.PQ_COLLABORATION_SERVER = `ws://127.0.0.1:${(server.address() as AddressInfo).port}/`;
afterAll(() => void server.close());

/**
 * Without exact, a button whose name merely contains the text would match too, and click fails
 * when it finds several.
 */
const press = (window: Page, name: string) => window.getByRole("button", { name, exact: true }).click();
/**
 * Parts of a longer message match as well. The first match is taken because waitFor fails on
 * several, and a text may stand in more than one place.
 */
const shows = (window: Page, text: string) => window.getByText(text).first().waitFor();
/**
 * The stage is the first target and is left out, so a project with a stage and Ant gives ["Ant"].
 */
const sprites = (window: Page) => window.evaluate(() => vm.runtime.targets.slice(1).map((target) => target.getName()));

/** More windows of the editor, each with the collaboration window open. */
async function openWindows(...usernames: string[]): Promise<Page[]> {
  // The names serve as a counter here. They are handed out below, once the windows are there.
  for (const _ of usernames) await page.evaluate(() => pqHost.openNewWindow());
  await app.window(EDITOR, { count: 1 + usernames.length });
  // The host's own window is dropped, so that index 0 belongs to the first name: for "Bo" and "Cy"
  // three windows are awaited and two returned.
  const windows = app.windows(EDITOR).filter((window) => window !== page);
  await Promise.all(
    windows.map(async (window, index) => {
      // Tests move the mouse to fixed places such as (600, 400), which mean the same in two
      // windows only when both have a known size.
      await window.setViewportSize(SIZE);
      await projectShown(window);
      await openDialog(window, usernames[index]!);
    }),
  );
  return windows;
}

/**
 * The name is set before the dialog opens, so the dialog has it from the start. It goes over as an
 * argument because the callback runs in the window.
 */
const openDialog = (window: Page, username: string) =>
  window.evaluate((name) => {
    AppStateStore.dispatch({ type: "pq/SET_USERNAME", username: name } as never);
    AppStateStore.dispatch({ type: "zorbel-gui/collaboration/OPEN_COLLABORATION_MODAL" } as never);
  }, username);

/** Opens a room, and another window in which somebody joins it. */
async function enterRoom(username: string): Promise<Page> {
  await chooseInMenuBar("Edit", "Collaboration");
  await press(page, "Create New Room");
  // Cuts the label off: "Room: abc" becomes "abc", which the guest's field takes.
  const room = (await page.getByText("Room: ").innerText()).replace("Room: ", "");
  const [window] = (await openWindows(username)) as [Page];
  await window.getByLabel("Room ID").fill(room);
  await press(window, "Join Room");
  // The host's sprites are read once and the guest's again and again until they agree, so callers
  // get a window that has the host's sprites.
  await expect.poll(() => sprites(window)).toEqual(await sprites(page));
  // Nothing here closes the dialog in either window. Tests that need the editor beneath it send
  // the closing action themselves.
  return window;
}

/** What one does with pointer, keys and sprites shows at the other. */
async function seeEachOtherWork(ada: Page, cy: Page): Promise<void> {
  const show = (window: Page, action: "OPEN" | "CLOSE") =>
    window.evaluate((type) => {
      AppStateStore.dispatch({ type } as never);
    }, `zorbel-gui/collaboration/${action}_COLLABORATION_MODAL`);
  // An open dialog would lie over the code area and take the pointer and the keys that the steps
  // below rely on.
  for (const window of [ada, cy]) await show(window, "CLOSE");
  const cursor = cy.locator(".collaboration-remote-cursor");
  await ada.mouse.move(600, 400);
  await cursor.waitFor();
  // Kept as the reference for two checks: the same x after the trip to the edge, and a smaller y
  // after scrolling.
  const before = (await cursor.boundingBox())!;
  // His name stays in view beside the edge.
  const { right: edge } = await cy
    .locator(".injectionDiv")
    .first()
    .evaluate((area) => area.getBoundingClientRect());
  await ada.mouse.move(edge - 5, 400);
  // The right end of the label is measured apart from the cursor, because the label has to stay
  // inside. With the edge at 1000 the pointer goes to 995, the cursor has to lie beyond 970 and
  // the label must end at 1000 or before.
  const nameEnd = () => cursor.getByText("player").evaluate((name) => name.getBoundingClientRect().right);
  await expect.poll(async () => (await cursor.boundingBox())!.x).toBeGreaterThan(edge - 30);
  expect(await nameEnd()).toBeLessThanOrEqual(edge);
  await ada.mouse.move(600, 400);
  // Once the pointer is back, whatever kept the label in view must have left no shift behind.
  await expect.poll(async () => (await cursor.boundingBox())!.x).toBe(before.x);
  // The wheel acts on what is below the pointer, so the guest's own pointer goes to the code area
  // first. The host's cursor then has to move up with the scrolled blocks, which shows that it is
  // tied to a place among them and not to one on the screen.
  await cy.mouse.move(600, 500);
  await cy.mouse.wheel(0, 100);
  await expect.poll(async () => before.y - (await cursor.boundingBox())!.y).toBeGreaterThan(20);
  // The slash opens the chat field. No Enter follows the text, so the guest sees it while it is
  // still being written.
  await ada.keyboard.press("/");
  await ada.keyboard.type("Hello");
  await cursor.getByText("Hello").waitFor();
  // The blocks below the pointer can be reached while somebody writes.
  await ada.mouse.click(600, 400);
  await cursor.getByText("Hello").waitFor({ state: "hidden" });
  // A project that fills the window keeps its keys.
  const fillWindow = (isFullScreen: boolean) =>
    ada.evaluate((isFull) => {
      AppStateStore.dispatch({ type: "zorbel-gui/mode/SET_FULL_SCREEN", isFullScreen: isFull } as never);
    }, isFullScreen);
  await fillWindow(true);
  await ada.keyboard.press("/");
  // isVisible answers at once without waiting for the field.
  expect(await ada.locator(".collaboration-chat-input").isVisible()).toBe(false);
  await fillWindow(false);
  // So does one that is played beside the blocks.
  await ada.mouse.click(1000, 200);
  await ada.keyboard.press("/");
  expect(await ada.locator(".collaboration-chat-input").isVisible()).toBe(false);

  // The guest adds and the host deletes, so both directions are tried. Index 2 is the copy, after
  // the stage and Ant.
  await cy.evaluate(() => vm.duplicateSprite(vm.runtime.targets[1]!.id));
  await expect.poll(() => sprites(ada)).toEqual(["Ant", "Ant2"]);
  await ada.evaluate(() => void vm.deleteSprite(vm.runtime.targets[2]!.id));
  await expect.poll(() => sprites(cy)).toEqual(["Ant"]);
  await ada.getByPlaceholder("Project title here").fill("Ants");
  await ada.keyboard.press("Enter");
  await expect.poll(() => cy.getByPlaceholder("Project title here").inputValue()).toBe("Ants");
  // The caller goes on to use the member list and the count of users, which stand in the dialog.
  for (const window of [ada, cy]) await show(window, "OPEN");
}

it("lets people meet in a room, work on one project there and part", async () => {
  await loadProject(page, buildProject({ Stage: {}, Ant: { scripts: [[["event_whenflagclicked"]]] } }));
  await chooseInMenuBar("Edit", "Collaboration");
  await press(page, "Create New Room");
  const room = (await page.getByText("Room: ").innerText()).replace("Room: ", "");
  const [bo, cy] = (await openWindows("Bo", "Cy")) as [Page, Page];

  // Bo pastes the ID from the clipboard further down, so the copy itself is tested. The text
  // "Copied" is awaited because writing to the clipboard takes time.
  await press(page, "Copy Room ID to Share");
  await shows(page, "Copied");
  const join = async (window: Page) => {
    await window.getByLabel("Room ID").fill(room);
    await press(window, "Join Room");
  };
  await press(bo, "Change username");
  await bo.getByLabel("New username:").fill("Bob");
  await bo.keyboard.press("Enter");
  await shows(bo, "You will be known as: Bob");
  // Enter has not pressed the button again.
  await expect.poll(() => bo.getByRole("dialog").count()).toBe(1);
  await bo.getByLabel("Room ID").focus();
  await bo.keyboard.press("Control+V");
  await press(bo, "Join Room");
  await expect.poll(() => sprites(bo)).toEqual(["Ant"]);

  // Bo is already in when the room becomes private, so Cy is the one who has to be approved.
  await page.getByLabel("Make Private").click();
  await join(cy);
  await shows(cy, "Waiting for Host Approval");
  // Checked after the waiting message has appeared. Earlier, the missing sprite would prove
  // nothing about approval.
  expect(await sprites(cy)).not.toContain("Ant");
  await press(page, "Approve");
  await expect.poll(() => sprites(cy)).toEqual(["Ant"]);
  // The host counts as a user: page, Bo and Cy make 3, and 2 once Bo has been removed.
  for (const window of [page, bo, cy]) await shows(window, "Connected - 3 users online");

  await seeEachOtherWork(page, cy);

  // The list has "Bob" since the change of name, and hasText finds "Bo" in it because it matches
  // parts of a text.
  await page.getByRole("listitem").filter({ hasText: "Bo" }).getByRole("button", { name: "Kick" }).click();
  await shows(bo, "You have been removed from the collaboration room by the host.");
  for (const window of [page, cy]) await shows(window, "Connected - 2 users online");

  // From here on only bo and cy can be used. Cy has to keep the project though its host is gone,
  // and opens a room of his own with it.
  await page.close();
  await shows(cy, `Could not connect to host. Room "${room}" may not exist or host may be offline.`);
  await press(cy, "Cancel");
  await press(cy, "Create New Room");
  await shows(cy, "Connected - 1 user online");
  expect(await sprites(cy)).toEqual(["Ant"]);
  // It has not come back by itself.
  await bo.getByLabel("Room ID").waitFor();
});

it("shows the others each command of the code area as one edit, and its undo as another", async () => {
  const receive = (name: string): Block => ["event_whenbroadcastreceived", { BROADCAST_OPTION: name }];
  // The else branch is filled, so switching to "if" has to deal with a block for which the new
  // shape has no place.
  const choice: Block = ["control_if_else", { SUBSTACK2: [["looks_show"]] }];
  const project = {
    Ant: { scripts: [[receive("start"), set("score", 5), choice]] },
    Fox: { scripts: [[receive("stop")]] },
  };
  await loadProject(page, buildProject(project));
  const bo = await enterRoom("Bo");
  // The host's commands need the pointer, so the host's dialog closes. Bo's may stay open, as his
  // window is read but not clicked.
  await dispatch({ type: "zorbel-gui/collaboration/CLOSE_COLLABORATION_MODAL" });
  await bo.evaluate(() => {
    const history = vm.runtime.scriptKeeper as unknown as { carryOut(change: () => void): void };
    // The method loses its object when taken out like this, hence carryOut.call(history, change)
    // in the wrapper. The counter lies on the window because separate evaluate calls share nothing
    // but globals.
    const { carryOut } = history;
    Object.assign(window, { edits: 0 });
    history.carryOut = (change) => {
      (window as unknown as { edits: number }).edits++;
      carryOut.call(history, change);
    };
  });
  const scripts = (window: Page) =>
    window.evaluate(() => {
      vm.runtime.flushWorkspace();
      const { targets } = JSON.parse(vm.toJSON()) as { targets: Record<string, unknown>[] };
      // Just what the commands can change is compared, for the stage and the sprites alike, since
      // a message or variable may lie in either.
      return targets.map(({ blocks, broadcasts, variables }) => ({ blocks, broadcasts, variables }));
    });
  const before = await scripts(page);
  expect(await scripts(bo)).toEqual(before);
  const gripOf = async (type: string) => {
    const [x, y] = await grip(type, "scripts");
    return { x, y };
  };
  const chooseFor = async (type: string, entry: string) => {
    const { x, y } = await gripOf(type);
    await page.mouse.click(x, y, { button: "right" });
    // The entry "if" needs an exact match, as those two letters occur in many longer texts.
    await page.locator(".goog-menuitem").getByText(entry, { exact: true }).click();
  };
  const commands: Record<string, () => Promise<unknown>> = {
    switch: () => chooseFor("control_if_else", "if"),
    convert: () => chooseFor("data_setvariableto", 'Convert to "For this sprite only"'),
    async merge() {
      await page.locator(".blocklyBlockCanvas").first().getByText("start").click();
      await page.locator(".goog-menuitem").getByText("Rename message").click();
      // Fox already listens for "stop", so giving "start" this name makes two messages one.
      await page.keyboard.type("stop");
      await page.keyboard.press("Enter");
    },
    // Alt goes down before the button and up after it, so it is held for the whole drag. The move
    // in 5 steps gives the code area movements to follow instead of one jump.
    async copy() {
      const { x, y } = await gripOf("data_setvariableto");
      await page.keyboard.down("Alt");
      await page.mouse.move(x, y);
      await page.mouse.down();
      await page.mouse.move(x + 150, y + 150, { steps: 5 });
      // Long enough for the host to compare projects with the others, for whom the copy is not there yet.
      await page.waitForTimeout(700);
      await page.mouse.up();
      await page.keyboard.up("Alt");
    },
  };
  for (const [name, run] of Object.entries(commands)) {
    // The undo brings the project back to its state before the command, so the commands do not
    // build on one another. Four commands with their undos make 8 edits, each counted from 0.
    for (const act of [run, () => page.keyboard.press("Control+z")]) {
      await bo.evaluate(() => Object.assign(window, { edits: 0 }));
      await act();
      const wanted = await scripts(page);
      // A command that did nothing would leave both windows equal and pass the comparison below.
      if (act === run) expect(wanted, name).not.toEqual(before);
      else expect(wanted, name).toEqual(before);
      await expect.poll(() => scripts(bo), { message: name }).toEqual(wanted);
      // Read after the projects agree, when the edit has surely arrived. A command sent in two
      // parts would give 2 here.
      expect(await bo.evaluate(() => (window as unknown as { edits: number }).edits), name).toBe(1);
    }
  }
});

it("keeps what two people type into one comment at the same moment, and takes back one's own", async () => {
  const project = buildProject({ Ant: {} }) as { targets: { comments: object }[] };
  // With no block ID the comment stands free in the code area.
  const note = { blockId: null, text: "Ants are small.", x: 200, y: 100, width: 200, height: 200, minimized: false };
  project.targets[1]!.comments = { note };
  await loadProject(page, project);
  const bo = await enterRoom("Bo");
  const windows = [page, bo];
  const comments = () =>
    Promise.all(
      windows.map((window) =>
        window.evaluate(() => Object.values(vm.runtime.targets[1]!.comments).map(({ text }) => text)),
      ),
    );
  for (const window of windows) {
    await window.evaluate(() => {
      AppStateStore.dispatch({ type: "zorbel-gui/collaboration/CLOSE_COLLABORATION_MODAL" } as never);
    });
    await window.locator(".zorbelCommentTextarea").click();
  }
  await page.keyboard.press("Control+Home");
  await bo.keyboard.press("Control+End");
  // Typing at the same time with pauses makes the two texts overlap: 14 characters at 20 ms take
  // about 280 ms, and 11 take about 220.
  await Promise.all([
    page.keyboard.type("Look at them!\n", { delay: 20 }),
    bo.keyboard.type("\nThey bite.", { delay: 20 }),
  ]);
  const whole = "Look at them!\nAnts are small.\nThey bite.";
  await expect.poll(comments).toEqual([[whole], [whole]]);
  await page.evaluate(() => (document.activeElement as HTMLElement).blur());
  const undone = "Ants are small.\nThey bite.";
  // On a slow machine it may have been typed in several steps.
  const undo = () => page.evaluate(() => AddonHooks.blocklyWorkspace.undo(false)).then(comments);
  await expect.poll(undo).toEqual([[undone], [undone]]);
});

it("keeps what a guest had when the host opens another project", async () => {
  await loadProject(page, buildProject({ Stage: {}, Ant: {} }));
  // The title is what the restore point is recognised by at the end, so it is set before the guest
  // gets the project.
  await dispatch({ type: "projectTitle/SET_PROJECT_TITLE", title: "Ants" });
  const bo = await enterRoom("Bo");
  await loadProject(page, buildProject({ Stage: {}, Fox: {} }));
  await expect.poll(() => sprites(bo)).toEqual(["Fox"]);
  await bo.evaluate(() => {
    AppStateStore.dispatch({ type: "zorbel-gui/modals/OPEN_MODAL", modal: "restorePointModal" } as never);
  });
  // The class is matched by its beginning because the rest of the name is generated.
  await bo.locator('[class^="restore-point-modal_restore-point_"]').getByText("Ants").waitFor();
});

it("lets a guest answer whether an extension of the room may run", async () => {
  const source = `Zorbel.extensions.register({
    getInfo: () => ({ id: "clock", name: "Clock", blocks: [{ opcode: "tell", blockType: "reporter", text: "tell" }] }),
    tell: () => "noon",
  });`;
  // The whole extension travels inside its address, so no server has to deliver it. Encoding keeps
  // its quotes and line breaks from spoiling the address.
  const address = `data:application/javascript,${encodeURIComponent(source)}`;
  // Loaded before the room exists, so Bo meets the extension by joining and is the one who is
  // asked.
  await page.evaluate((url) => vm.extensionManager.loadExtensionURL(url), address);
  const bo = await enterRoom("Bo");
  await press(bo, "Allow");
  await bo.locator('[data-category-id="clock"]').waitFor();
  await bo.locator(".response-wait-overlay").waitFor({ state: "detached" });
});

it("asks a guest whether he leaves the room before he takes back what his agent has done", async () => {
  const provider = await startFakeProvider({ pace: 1 });
  // Registered before anything can fail, so the provider is stopped after a failed test too.
  onTestFinished(() => provider.stop());
  await loadProject(page, buildProject({ Ant: {} }));
  const bo = await enterRoom("Bo");
  const models = [{ id: "m", name: "Fake", modelId: "fake-large" }];
  const agent = { id: "1", name: "Fake", provider: "custom", baseUrl: provider.baseUrl, apiKey: "", models };
  await bo.evaluate(
    (agents) => {
      localStorage.setItem("AI_ASSISTANT_AGENTS", agents);
      AppStateStore.dispatch({ type: "zorbel-gui/collaboration/CLOSE_COLLABORATION_MODAL" } as never);
    },
    JSON.stringify([agent]),
  );
  const lines = ["*** Update File: /sprites/Ant.js", "// @script new", "event.whenflagclicked({}, () => {});"];
  // The answers are laid ready before Bo writes: first the call that applies the patch, then the
  // closing text. The patch adds a script of one block, hence the counts of 1 in both windows.
  provider.reply([{ call: "applyPatch", args: { patch: lines.join("\n") } }], "It is done");
  await press(bo, "KelvraAgent");
  await bo.getByPlaceholder("Type a message").fill("Begin");
  await bo.keyboard.press("Enter");
  await shows(bo, "It is done");
  const countBlocks = () =>
    Promise.all(
      [page, bo].map((window) => window.evaluate(() => Object.keys(vm.runtime.targets[1]!.blocks._blocks).length)),
    );
  await expect.poll(countBlocks).toEqual([1, 1]);
  // This answers the question with no: Bo stays in the room and the agent's work remains. The
  // second try answers yes.
  app.confirmWith = false;
  await press(bo, "Undo these changes");
  await expect.poll(() => app.dialogs.at(-1)).toContain("Leave the room");
  await shows(bo, "It is done");
  app.confirmWith = true;
  await press(bo, "Undo these changes");
  await shows(bo, "kept among the restore points");
  // Bo has left the room, so his undo no longer reaches the host: 1 block there, 0 with him.
  expect(await countBlocks()).toEqual([1, 0]);
});
