import type { AddressInfo } from "node:net";
import { PeerServer } from "peer";
import type { Page } from "playwright-core";
import { afterAll, expect, it } from "vitest";
import type { EditorHost } from "#bridge/types.ts";
import { buildProject } from "#runtime/testing/build.ts";
import { EDITOR, loadProject, projectShown, SIZE } from "./editor.ts";
import { app, chooseInMenuBar, dispatch, page } from "./shared.ts";

declare const pqHost: EditorHost;

// Where the windows find each other. It forgets soon who was looked for in vain.
const server = await new Promise<{ address(): unknown; close(): void }>((resolve) => {
  PeerServer({ host: "127.0.0.1", port: 0, expire_timeout: 200, cleanup_out_msgs: 200 }, resolve);
});
process.env.PQ_COLLABORATION_SERVER = `ws://127.0.0.1:${(server.address() as AddressInfo).port}/`;
afterAll(() => void server.close());

const press = (window: Page, name: string) => window.getByRole("button", { name, exact: true }).click();
const shows = (window: Page, text: string) => window.getByText(text).first().waitFor();
const sprites = (window: Page) => window.evaluate(() => vm.runtime.targets.slice(1).map((target) => target.getName()));

/** More windows of the editor, each with the collaboration window open. */
async function openWindows(...usernames: string[]): Promise<Page[]> {
  for (const _ of usernames) await page.evaluate(() => pqHost.openNewWindow());
  await app.window(EDITOR, { count: 1 + usernames.length });
  const windows = app.windows(EDITOR).filter((window) => window !== page);
  await Promise.all(
    windows.map(async (window, index) => {
      await window.setViewportSize(SIZE);
      await projectShown(window);
      await openDialog(window, usernames[index]!);
    }),
  );
  return windows;
}

const openDialog = (window: Page, username: string) =>
  window.evaluate((name) => {
    AppStateStore.dispatch({ type: "pq/SET_USERNAME", username: name } as never);
    AppStateStore.dispatch({ type: "zorbel-gui/collaboration/OPEN_COLLABORATION_MODAL" } as never);
  }, username);

/** What one does with pointer, keys and sprites shows at the other. */
async function seeEachOtherWork(ada: Page, cy: Page): Promise<void> {
  const show = (window: Page, action: "OPEN" | "CLOSE") =>
    window.evaluate((type) => {
      AppStateStore.dispatch({ type } as never);
    }, `zorbel-gui/collaboration/${action}_COLLABORATION_MODAL`);
  for (const window of [ada, cy]) await show(window, "CLOSE");
  const cursor = cy.locator(".collaboration-remote-cursor");
  await ada.mouse.move(600, 400);
  await cursor.waitFor();
  const before = (await cursor.boundingBox())!;
  await cy.mouse.move(600, 500);
  await cy.mouse.wheel(0, 100);
  await expect.poll(async () => before.y - (await cursor.boundingBox())!.y).toBeGreaterThan(20);
  await ada.keyboard.press("/");
  await ada.keyboard.type("Hello");
  await cursor.getByText("Hello").waitFor();
  await ada.keyboard.press("Escape");
  await cursor.getByText("Hello").waitFor({ state: "hidden" });

  await cy.evaluate(() => vm.duplicateSprite(vm.runtime.targets[1]!.id));
  await expect.poll(() => sprites(ada)).toEqual(["Ant", "Ant2"]);
  await ada.evaluate(() => void vm.deleteSprite(vm.runtime.targets[2]!.id));
  await expect.poll(() => sprites(cy)).toEqual(["Ant"]);
  await ada.getByPlaceholder("Project title here").fill("Ants");
  await ada.keyboard.press("Enter");
  await expect.poll(() => cy.getByPlaceholder("Project title here").inputValue()).toBe("Ants");
  for (const window of [ada, cy]) await show(window, "OPEN");
}

it("lets people meet in a room, work on one project there and part", async () => {
  await loadProject(page, buildProject({ Stage: {}, Ant: { scripts: [[["event_whenflagclicked"]]] } }));
  await chooseInMenuBar("Edit", "Collaboration");
  await press(page, "Create New Room");
  const room = (await page.getByText("Room: ").innerText()).replace("Room: ", "");
  const [bo, cy] = (await openWindows("Bo", "Cy")) as [Page, Page];

  await press(page, "Copy Room ID to Share");
  await shows(page, "Copied");
  const join = async (window: Page) => {
    await window.getByLabel("Room ID").fill(room);
    await press(window, "Join Room");
  };
  await bo.getByLabel("Room ID").focus();
  await bo.keyboard.press("Control+V");
  await press(bo, "Join Room");
  await expect.poll(() => sprites(bo)).toEqual(["Ant"]);

  await page.getByLabel("Make Private").click();
  await join(cy);
  await shows(cy, "Waiting for Host Approval");
  expect(await sprites(cy)).not.toContain("Ant");
  await press(page, "Approve");
  await expect.poll(() => sprites(cy)).toEqual(["Ant"]);
  for (const window of [page, bo, cy]) await shows(window, "Connected - 3 users online");

  await seeEachOtherWork(page, cy);

  await page.getByRole("listitem").filter({ hasText: "Bo" }).getByRole("button", { name: "Kick" }).click();
  await shows(bo, "You have been removed from the collaboration room by the host.");
  for (const window of [page, cy]) await shows(window, "Connected - 2 users online");

  await page.close();
  await shows(cy, `Could not connect to host. Room "${room}" may not exist or host may be offline.`);
  await press(cy, "Cancel");
  await press(cy, "Create New Room");
  await shows(cy, "Connected - 1 user online");
  expect(await sprites(cy)).toEqual(["Ant"]);
  // It has not come back by itself.
  await bo.getByLabel("Room ID").waitFor();
});

it("keeps what a guest had when the host opens another project", async () => {
  await loadProject(page, buildProject({ Stage: {}, Ant: {} }));
  await dispatch({ type: "projectTitle/SET_PROJECT_TITLE", title: "Ants" });
  await chooseInMenuBar("Edit", "Collaboration");
  await press(page, "Create New Room");
  const room = (await page.getByText("Room: ").innerText()).replace("Room: ", "");
  const [bo] = (await openWindows("Bo")) as [Page];
  await bo.getByLabel("Room ID").fill(room);
  await press(bo, "Join Room");
  await expect.poll(() => sprites(bo)).toEqual(["Ant"]);
  await loadProject(page, buildProject({ Stage: {}, Fox: {} }));
  await expect.poll(() => sprites(bo)).toEqual(["Fox"]);
  await bo.evaluate(() => {
    AppStateStore.dispatch({ type: "zorbel-gui/modals/OPEN_MODAL", modal: "restorePointModal" } as never);
  });
  await bo.locator('[class^="restore-point-modal_restore-point_"]').getByText("Ants").waitFor();
});
