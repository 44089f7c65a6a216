/*
 * Checks that what is chosen in one editor window holds in the others. Each test opens a second
 * window beside the shared `page`, changes something in one of them and looks for it in the other,
 * through the state store, `localStorage`, the host's secrets or the buttons on show. News from
 * one window takes a while to reach the other, so most of these looks are polls. Several steps
 * open the same dialog in both windows first, so that a window has to follow while it already
 * shows the old state.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import type { EditorHost } from "#bridge/types.ts";
import { projectShown, SIZE } from "./editor.ts";
import { app, chooseInMenuBar, page } from "./shared.ts";

declare const pqHost: EditorHost;

async function openSecondWindow(): Promise<Page> {
  await chooseInMenuBar("File", "New window");
  // The first window counts too, so 2 stands for the new one being there.
  const other = await app.window("pq-editor://./editor", { count: 2 });
  await other.setViewportSize(SIZE);
  await projectShown(other);
  return other;
}

const open = (window: Page, modal: string) =>
  window.evaluate((name) => {
    // Dispatched straight to the store, which spares the way through the menus. The function runs
    // inside the page and cannot see variables from here, so the name is handed over as an
    // argument.
    AppStateStore.dispatch({ type: "zorbel-gui/modals/OPEN_MODAL", modal: name as never });
  }, modal);
const gui = (window: Page) => window.evaluate(() => AppStateStore.getState().zorbelGui);
/** The bytes of the picture behind the scripts. */
const pictureOf = (window: Page) =>
  window.evaluate(async () => {
    const { image } = AppStateStore.getState().zorbelGui.pq.editorBackground;
    // Without a picture the empty value itself comes back, which is how the test below sees that
    // the picture was cleared.
    return image && (await (await fetch(image)).text());
  });

test("what one window chooses shows in the other, whose own choices leave it as it is", async () => {
  const other = await openSecondWindow();
  await page.getByText("Settings", { exact: true }).first().click();
  await page.getByText("Switch To Dark Mode").click();
  const themeOf = async (window: Page) => (await gui(window)).theme.theme;
  await expect.poll(async () => (await themeOf(other)).gui).toBe("dark");
  await other.getByText("Settings", { exact: true }).first().click();
  await other.getByText("Accent", { exact: true }).click();
  await other.getByText("Purple", { exact: true }).click();
  // The accent is chosen in the second window after the first one chose dark. Both have to hold: a
  // window that sent its whole theme from before would undo the other's choice.
  await expect.poll(() => themeOf(page)).toMatchObject({ gui: "dark", accent: "purple" });

  for (const window of [page, other]) await open(window, "kelvraSettingsModal");
  const picture = (colour: string) => `<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9" fill="${colour}"/>`;
  const choosePicture = (window: Page, colour: string) =>
    window
      .locator('input[accept="image/*"]')
      .setInputFiles({ name: "wall.svg", mimeType: "image/svg+xml", buffer: Buffer.from(picture(colour)) });
  // Two rounds, since replacing a picture has to arrive as well as setting the first. The file's
  // name stays the same, so the content alone tells them apart.
  for (const colour of ["red", "blue"]) {
    await choosePicture(page, colour);
    await expect.poll(() => pictureOf(other)).toBe(picture(colour));
  }
  await other.getByLabel("Apply to").selectOption("both");
  await expect.poll(async () => (await gui(page)).pq.editorBackground.target).toBe("both");
  // Changing where the picture applies must not lose the picture, even though the change comes
  // from the window that did not choose it.
  expect(await pictureOf(page)).toBe(picture("blue"));
  // Shows that the picture is kept and not just held in the window's memory.
  await page.reload();
  await projectShown(page);
  await expect.poll(() => pictureOf(page)).toBe(picture("blue"));
  await other.getByRole("button", { name: "Clear", exact: true }).click();
  await expect.poll(() => pictureOf(page)).toBe(null);
  // Just the second window still has its dialog, as the reload took away the one in the first.
  await other.keyboard.press("Escape");

  for (const window of [page, other]) {
    await open(window, "toolboxLayoutModal");
    await window.getByText("Add Group").waitFor();
  }
  for (const [index, window] of [page, other].entries()) {
    // The first window adds a group and both have 1, then the second adds one and both have 2. A
    // window that went on from its old list would leave the count at 1.
    await window.getByText("Add Group").click();
    await expect.poll(async () => (await gui(page)).pq.toolboxLayout.groups.length).toBe(index + 1);
    await expect.poll(async () => (await gui(other)).pq.toolboxLayout.groups.length).toBe(index + 1);
  }
  for (const window of [page, other]) await window.keyboard.press("Escape");

  for (const window of [page, other]) await open(window, "spriteLibrary");
  for (const window of [page, other]) {
    // Forced, so that Playwright clicks without first checking that the button is visible and
    // uncovered. A sprite marked in the first window is no longer a "Favorite" button in the
    // second, so the second marks another one and the count goes from 1 to 2.
    await window.getByRole("button", { name: "Favorite", exact: true }).first().click({ force: true });
    await expect
      .poll(() => other.getByRole("button", { name: "Unfavorite", exact: true }).count())
      .toBe(window === page ? 1 : 2);
  }
  expect(await page.getByRole("button", { name: "Unfavorite", exact: true }).count()).toBe(2);
});

test("a username and a key that one window has taken are there in all of them", async () => {
  const other = await openSecondWindow();
  await open(page, "usernameModal");
  await page.getByLabel("New username").fill("Ada");
  await page.keyboard.press("Enter");
  // This mounts all of the editor anew.
  await other.getByText("Settings", { exact: true }).first().click();
  await other.getByText("Language", { exact: true }).click();
  await other.getByText("Deutsch", { exact: true }).click();
  await other.getByText("Datei", { exact: true }).first().waitFor();
  // Mounting the second window's editor anew must not write an older name over this one.
  expect(await page.evaluate(() => localStorage["pq:username"])).toBe("Ada");

  // The system keeps nothing here.
  expect(await page.evaluate(() => pqHost.putSecret("agent:1", "a-key"))).toBe(false);
  // The call above answered false, and yet the other window can read the key: it is shared for as
  // long as the application runs.
  expect(await other.evaluate(() => pqHost.readSecret("agent:1"))).toBe("a-key");
  await other.evaluate(() => pqHost.putSecret("agent:1", ""));
  expect(await page.evaluate(() => pqHost.readSecret("agent:1"))).toBe(null);
});

test("the open list of restore points follows another window, which makes them as often as was chosen here", async () => {
  const other = await openSecondWindow();
  // One button for each restore point. Exact, so that "Delete all" is not counted.
  const buttons = (window: Page) => window.getByRole("dialog").getByRole("button", { name: "Delete", exact: true });
  await open(page, "restorePointModal");
  await page.getByRole("dialog").waitFor();
  // In milliseconds: less than the list offers.
  await page.evaluate(() => localStorage.setItem("pq:restore-point-interval", "1"));
  await expect
    .poll(async () => {
      // Every round of the poll renames the sprite in the second window, so that there is fresh
      // work to make a restore point of. Target 0 is the stage, so 1 is the first sprite.
      await other.evaluate(() => vm.renameSprite(vm.runtime.targets[1]!.id, "Ant"));
      return buttons(page).count();
    })
    .toBeGreaterThan(0);
  await other.evaluate(() => localStorage.setItem("pq:restore-point-interval", "-1"));
  await open(other, "restorePointModal");
  // There must be something in this list first, or the count of zero at the end would hold from
  // the start.
  await buttons(other).first().waitFor();
  await page.getByText("Delete all").click();
  await expect.poll(() => buttons(other).count()).toBe(0);
});
