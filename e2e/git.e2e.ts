import path from "node:path";
import { expect, test } from "vitest";
import { newFolder } from "./driver.ts";
import { app, chooseInMenuBar, openFile, page } from "./shared.ts";

const press = (name: string) => page.getByRole("button", { name, exact: true }).click();
const messages = () => page.locator('[class*="git-modal_commit-message"]').allTextContents();

test("a commit is part of the work that is saved, or asked about when the window closes", async () => {
  const file = path.join(newFolder(), "game.zb3");
  await chooseInMenuBar("File", "Save as...");
  await app.saveTo(file);
  const isChanged = () => page.evaluate(() => AppStateStore.getState().zorbelGui.projectChanged);
  await expect.poll(isChanged).toBe(false);

  await chooseInMenuBar("Edit", "Git");
  await press("Initialize");
  await expect.poll(messages).toEqual(["Initial commit"]);
  await press("Close");
  await page.close({ runBeforeUnload: true });
  await app.answer("Stay");

  await page.keyboard.press("Control+s");
  await expect.poll(isChanged).toBe(false);
  await openFile(file);
  await chooseInMenuBar("Edit", "Git");
  await expect.poll(messages).toEqual(["Initial commit"]);
});
