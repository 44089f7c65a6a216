import { expect, test } from "vitest";
import { openKitPage } from "../testing/page.ts";

test("typed text is told after a rest or before a save, once, and undone in one step", async () => {
  const { page, errors } = await openKitPage("page=empty&toolbox=1&scale=1");
  await page.evaluate(() => {
    const told: unknown[] = ((window as any).told = []);
    const comment = new kit.WorkspaceComment(workspace, "one", 120, 200, false, "note");
    comment.moveTo(60, 60);
    kit.Events.flush();
    workspace.clearUndo();
    workspace.addChangeListener((event: any) => event.type === "comment_change" && told.push(event.newContents));
  });
  await page.locator("textarea.zorbelCommentTextarea").click();
  await page.keyboard.press("Control+End");
  await page.keyboard.type(" two");
  const told = () => page.evaluate(() => (window as any).told);
  expect(await told()).toEqual([]);
  await page.evaluate(() => kit.Events.flush());
  expect(await told()).toEqual([{ text: "one two" }]);

  // Keys belong to the text while it is edited.
  await page.keyboard.press("Backspace");
  expect(await page.evaluate(() => (workspace.getCommentById("note") as any) !== null)).toBe(true);
  await page.evaluate(() => kit.Events.flush());
  await page.evaluate(() => workspace.undo(false));
  expect(await page.locator("textarea.zorbelCommentTextarea").inputValue()).toBe("one two");
  expect(errors).toEqual([]);
});
