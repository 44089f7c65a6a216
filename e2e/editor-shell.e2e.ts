/*
 * Plays through what surrounds the editing of scripts: work that comes back after a crash, a
 * change of language, files that do not load, and a project's git history. The tests press menus
 * and buttons as a user does, but prepare and check much through `vm` and `AppStateStore`, which
 * the page has as globals. `page` stands for another window after `openFile` or `restart`, so the
 * helpers look it up at each call and keep no locator. The git helpers build on one another and
 * return when the dialog can be used again, so that steps can follow without waits of their own.
 */
import fs from "node:fs";
import path from "node:path";
import { expect, it, onTestFinished } from "vitest";
import { hasGit, startGitServer, TOKEN, USER } from "#gui/git/testing/git-server.ts";
import { openArchive } from "#runtime/serialise/archive.ts";
import { newFolder } from "./driver.ts";
import { projectShown, spritesInPlace } from "./editor.ts";
import { app, chooseInMenuBar, dispatch, openFile, page, restart } from "./shared.ts";

const spriteNames = () => page.evaluate(() => vm.runtime.targets.map((target) => target.getName()));
const openRestorePoints = () => dispatch({ type: "zorbel-gui/modals/OPEN_MODAL", modal: "restorePointModal" });
const restorePoint = () => page.locator('[class^="restore-point-modal_restore-point_"]').first();

it("brings unsaved work back after the application was killed", async () => {
  // Stored before the reload, so that the page starts with the short interval and the wait for a
  // restore point below stays short.
  await page.evaluate(() => localStorage.setItem("pq:restore-point-interval", "50"));
  await page.reload();
  await projectShown(page);
  await dispatch({ type: "projectTitle/SET_PROJECT_TITLE", title: "Birds" });
  await page.evaluate(() => vm.renameSprite(vm.runtime.targets[1].id, "Robin"));
  await openRestorePoints();
  await restorePoint().waitFor();
  // SIGKILL cannot be caught, so nothing can be saved on the way out. What comes back below was
  // written before, which is why the restore point has to be waited for first.
  app.process.kill("SIGKILL");

  await restart();
  // Without this check the test would also pass if the restart itself brought the sprite back, and
  // the restore point had done nothing.
  expect(await spriteNames()).not.toContain("Robin");
  await openRestorePoints();
  await restorePoint().click();
  await page.waitForFunction(() => AppStateStore.getState().zorbelGui.projectChanged);
  expect(await spriteNames()).toEqual(["Stage", "Robin"]);
  expect(await page.title()).toBe("Birds");
  expect(await page.evaluate(() => vm.assets.length)).toBe(4);
});

it("keeps project and title when the language changes, and mirrors the page", async () => {
  await dispatch({ type: "projectTitle/SET_PROJECT_TITLE", title: "Birds" });
  const stageLeft = async () => (await page.locator("canvas").first().boundingBox())!.x;
  const before = await stageLeft();
  const ticks = page.locator(".blocklyFlyoutCheckbox.checked");
  // Ticks one reporter in the palette, so that its monitor is shown. The counts below rest on it:
  // one tick after the change of language, none once the monitors are hidden.
  await page.locator(".blocklyFlyoutCheckbox").first().click();
  await dispatch({ type: "zorbel-gui/locales/SELECT_LOCALE", locale: "ar" });
  await page.locator('[dir="rtl"]').first().waitFor();
  // The stage changes sides when the page is mirrored, so its left edge has to come out smaller
  // than before.
  expect(await stageLeft()).toBeLessThan(before);
  expect(await page.title()).toBe("Birds");
  expect(await spriteNames()).toEqual(["Stage", "Pip"]);
  // The new palette follows what the project hides.
  await expect.poll(() => ticks.count()).toBe(1);
  await page.evaluate(() => {
    for (const id of vm.runtime.getMonitorState().keys()) vm.runtime.requestUpdateMonitor({ id, visible: false });
  });
  await expect.poll(() => ticks.count()).toBe(0);
});

// Strings, because localStorage holds nothing else.
it.each(["true", "false"])("stands where it stays from its first picture on, in windows: %s", async (windows) => {
  await page.evaluate((chosen) => localStorage.setItem("pq:customUI", chosen), windows);
  await page.reload();
  await projectShown(page);
  await spritesInPlace(page);
  // Each is the share of the page that moved, times how far that went.
  const shifts = await page.evaluate(async () => {
    const seen: number[] = [];
    const observer = new PerformanceObserver((list) => {
      for (const entry of list.getEntries()) seen.push((entry as PerformanceEntry & { value: number }).value);
    });
    // With `buffered` the observer also gets the shifts from before it existed, thus those of the
    // loading that has just ended.
    observer.observe({ type: "layout-shift", buffered: true });
    // A new observer is told in a task of its own what was before.
    while (!seen.length) await new Promise((resolve) => setTimeout(resolve, 20));
    // There is at least one entry by now. `Math.max` of an empty list is -Infinity, which would
    // pass the comparison below without anything having been measured.
    return seen;
  });
  // Half of the page moving by one hundredth of its size gives 0.5 * 0.01 = 0.005, which is
  // already too much.
  expect(Math.max(...shifts)).toBeLessThan(0.005);
});

it("stays as large as it is under two fingers that part", async () => {
  const session = await page.context().newCDPSession(page);
  for (const type of ["touchStart", "touchMove", "touchMove", "touchMove", "touchEnd"] as const) {
    // The fingers begin at 980 and 1020, 40 apart, and go to 850 and 1150, 300 apart. A page that
    // followed them would be drawn several times as large.
    const way = type === "touchStart" ? 20 : 150;
    for (const [id, x] of [1000 - way, 1000 + way].entries()) {
      await session.send("Input.dispatchTouchEvent", { type, touchPoints: [{ id, x, y: 700 }] });
    }
  }
  // The page would be drawn larger some frames later.
  await page.evaluate(() => new Promise((done) => setTimeout(done, 100)));
  expect(await page.evaluate(() => visualViewport!.scale)).toBe(1);
});

it("shows why a damaged file did not load, and opens the default project", async () => {
  const file = path.join(newFolder(), "Damaged.zb3");
  // Begins with the signature of a zip archive, but no archive follows.
  fs.writeFileSync(file, Buffer.from("PK\u0003\u0004 cut off"));
  await openFile(file);
  expect(await page.getByRole("dialog").locator("textarea").inputValue()).toContain("Stack:");
  expect(await page.evaluate(() => AppStateStore.getState().zorbelGui.pq.fileHandle)).toBeNull();
  expect(await page.title()).toBe("Project");
});

it("begins with the project that ships when the user's own default one does not load, and says so", async () => {
  await page.evaluate(() => {
    // Can be parsed as JSON, but its three bytes are no project, so it is the loading that fails
    // and not the reading of the entry.
    localStorage["zorbel-gui.customDefaultProject"] = JSON.stringify({ data: [1, 2, 3] });
  });
  await page.reload();
  await projectShown(page);
  expect(await page.getByRole("dialog").locator("textarea").inputValue()).toContain("no project");
});

it("survives an error while drawing: the work is in a restore point, and the page loads again", async () => {
  await page.evaluate(() => vm.renameSprite(vm.runtime.targets[1].id, "Robin"));
  await dispatch({ type: "zorbel-gui/alerts/SHOW_ALERT", alertId: "cloudInfo" });
  await page.evaluate(() => {
    // No component can draw this.
    AppStateStore.getState().zorbelGui.alerts.alertsList[0].content = { broken: true };
    // The change above goes past the store, which tells nobody about it. This second alert makes
    // the list be drawn again, and only then does the broken content raise its error.
    AppStateStore.dispatch({ type: "zorbel-gui/alerts/SHOW_ALERT", alertId: "importingAsset" });
  });
  await page.getByRole("button", { name: "Reload" }).waitFor();
  await expect.poll(() => app.dialogs).toContain("Data has been saved to restore point");
  await page.getByRole("button", { name: "Reload" }).click();
  // The old page has to be gone first, or the next wait could be content with what still stands
  // there.
  await page.getByRole("button", { name: "Reload" }).waitFor({ state: "detached" });
  await projectShown(page);
  await openRestorePoints();
  await restorePoint().click();
  await page.waitForFunction(() => AppStateStore.getState().zorbelGui.projectChanged);
  expect(await spriteNames()).toContain("Robin");
});

const gitWindow = () => page.getByRole("dialog");
const pressInGit = async (button: string) => {
  await gitWindow().getByRole("button", { name: button, exact: true }).click();
  await gitIsReady();
};
/** One of these is there in every state, and can be pressed when nothing is under way. */
const gitIsReady = () =>
  gitWindow()
    .getByRole("button", { name: /^(Initialize|Refresh)$/, disabled: false })
    .waitFor();
const saveAs = async (name: string) => {
  const file = path.join(newFolder(), name);
  await chooseInMenuBar("File", "Save as...");
  await app.saveTo(file);
  // `saveTo` returns when the dialog has closed, which may be before the file is written.
  await expect.poll(() => fs.existsSync(file)).toBe(true);
  return file;
};
const openGit = async () => {
  await chooseInMenuBar("Edit", "Git");
  await gitIsReady();
};
const commit = async (message: string) => {
  await gitWindow().getByPlaceholder("Commit message").fill(message);
  await pressInGit("Commit");
};
const gitProblem = () => gitWindow().getByRole("alert").innerText();
/**
 * The stage is target 0, so this is the x of the first sprite.
 */
const place = () => page.evaluate(() => vm.runtime.targets[1].x);

it("goes back and forward in a project's history, which lies in its file and nowhere else", async () => {
  await openGit();
  await pressInGit("Initialize");
  // Initializing has already made the "Initial commit", and nothing has changed since.
  await commit("Nothing new");
  expect(await gitProblem()).toBe("Failed to commit: No changes to commit");
  // The focus has to be on the button again after the failure, so that somebody with a keyboard
  // can go on from there.
  await expect.poll(() => page.evaluate(() => document.activeElement?.textContent)).toBe("Commit");
  // The sprite's x tells the states apart: 0 in the initial commit, 50 in the second one, and 70
  // later, which is never committed.
  await page.evaluate(() => vm.runtime.targets[1].setXY(50, 0));
  await commit("To the right");
  await page.evaluate(() => vm.runtime.targets[1].setXY(70, 0));
  // The newest commit comes first in the list, so the last button belongs to the initial one.
  await gitWindow().getByRole("button", { name: "Restore" }).last().click();
  await gitIsReady();
  expect(await place()).toBe(0);
  await gitWindow().getByRole("combobox", { name: "Branch", exact: true }).selectOption("main");
  await gitIsReady();
  // The branch ends at the second commit. The 70 from before the restoring is in no commit and has
  // to be looked for among the restore points.
  expect(await place()).toBe(50);
  await page.keyboard.press("Escape");
  // What was not committed is not lost.
  await openRestorePoints();
  await restorePoint().waitFor();
  await page.keyboard.press("Escape");

  await openFile(await saveAs("history.zb3"));
  await openGit();
  expect(await gitWindow().getByRole("listitem").allInnerTexts()).toEqual([
    expect.stringContaining("To the right"),
    expect.stringContaining("Initial commit"),
  ]);
  await page.keyboard.press("Escape");
  await chooseInMenuBar("File", "New");
  // There is no sprite while the project is being made.
  await page.waitForFunction(() => vm.runtime.targets[1]?.x === 0);
  await openGit();
  await gitWindow().getByRole("button", { name: "Initialize" }).waitFor();
});

it.runIf(hasGit)(
  "sends a project to a code host, and lets the token that stood in its address get nowhere else",
  async () => {
    const server = await startGitServer();
    onTestFinished(() => server.stop());
    await openGit();
    await pressInGit("Initialize");
    // Puts user and token between `//` and the host, the way people paste such addresses.
    await gitWindow()
      .getByRole("textbox", { name: "https://" })
      .fill(server.url.replace("//", `//${USER}:${TOKEN}@`));
    await pressInGit("Add");
    await pressInGit("Push");
    expect(server.git("log", "--format=%s")).toBe("Initial commit\n");

    await page.keyboard.press("Escape");
    const file = fs.readFileSync(await saveAs("shared.zb3"));
    const project = await (await openArchive(file)).read("project.json");
    const { entries } = JSON.parse(new TextDecoder().decode(project!)).meta.platform.git;
    const config = entries.find((entry: { path: string }) => entry.path === ".git/config").data;
    // The data is base64. With user and token still in the address this text would not be found,
    // as they would stand right after the `//`.
    expect(atob(config)).toContain(`url = ${server.url}`);
    const logs = path.join(app.dataFolder, "logs");
    const log = fs.readdirSync(logs).map((name) => fs.readFileSync(path.join(logs, name), "utf8"));
    const storage = await page.evaluate(() => JSON.stringify(localStorage));
    // Shows that the address did reach the storage. Otherwise the missing token below would prove
    // nothing about it.
    expect(storage).toContain(server.url);
    expect([storage, ...log].join("")).not.toContain(TOKEN);
  },
);
