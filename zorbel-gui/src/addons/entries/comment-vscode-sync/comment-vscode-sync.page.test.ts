/*
 * Plays the outside editor by answering the page's socket inside the test. Two comments with the
 * same text show that messages are matched by id and not by content. The test goes from a failed
 * click without a connection to opening, editing from outside, undo, an edit while another sprite
 * is shown, and finally the loss of the connection.
 */
import type { WebSocketRoute } from "playwright-core";
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

declare const ZorbelExtensionDebug: { connect(): void };

const comment = (id: string, y: number) => `<comment id="${id}" x="40" y="${y}" w="200" h="100">same</comment>`;

test("an edit from outside changes the comment that it belongs to, and no other", async () => {
  const { addBlocks, change, editor, errors, page } = await openEditor({ "comment-vscode-sync": {} });
  const messages: Record<string, unknown>[] = [];
  let server: WebSocketRoute | undefined;
  await page.routeWebSocket(/:1101/, (socket) => {
    server = socket;
    socket.onMessage((text) => {
      const message = JSON.parse(String(text));
      // Other types of message on the same socket are left out, so that the list can be compared
      // as a whole.
      if (message.type === "comment") messages.push(message);
    });
  });
  const alerts: string[] = [];
  page.on("dialog", async (dialog) => {
    alerts.push(dialog.message());
    // An open dialog holds up the page, and the click that caused it would not return.
    await dialog.accept();
  });

  await addBlocks(comment("first", 40) + comment("second", 180));
  const buttons = page.locator(".za-comment-vscode-btn");
  const texts = () =>
    editor.evaluate(({ vm }) =>
      vm.runtime.targets.flatMap(({ comments }) => Object.values(comments).map(({ id, text }) => `${id}: ${text}`)),
    );
  // The default id is read at each call, so a comment must have been opened before the first send
  // without an id.
  const send = (content: string, { action = "update", commentId = messages[0]!.commentId } = {}) =>
    server!.send(JSON.stringify({ type: "comment", action, commentId, content }));

  await buttons.last().click();
  expect(alerts).toEqual(["Not connected to Kelvra Toolbox Server"]);
  await page.evaluate(() => ZorbelExtensionDebug.connect());
  await page.locator('.za-comment-vscode-btn[title="Edit in VSCode"]').nth(1).click();
  await buttons.and(page.getByTitle("Synced to VSCode")).waitFor();
  const [pip] = await editor.evaluate(({ vm }) => [vm.editingTarget!.id]);
  expect(messages).toEqual([
    {
      type: "comment",
      action: "open",
      commentId: expect.stringMatching(/^comment_[0-9a-z]{9}$/),
      content: "same",
      targetId: pip,
      targetName: "Pip",
      timestamp: expect.any(Number),
    },
  ]);

  // An unknown id and an action other than "update" must both change nothing. They are sent ahead
  // of the good message, so they have been dealt with once its text appears.
  send("nobody's", { commentId: "comment_000000000" });
  send("not yet", { action: "sync" });
  send("one\r\ntwo");
  await expect.poll(texts).toEqual(["first: same", "second: one\ntwo"]);
  expect(await page.locator(".zorbelCommentTextarea").last().inputValue()).toBe("one\ntwo");
  // The edit from outside is a single step for undo.
  await editor.evaluate(({ hooks }) => hooks.blocklyWorkspace!.undo(false));
  await expect.poll(texts).toEqual(["first: same", "second: same"]);

  // Meanwhile the user looks at the scripts of another one.
  const show = (id: string | undefined) =>
    editor.evaluate(({ vm }, target) => vm.setEditingTarget(target ?? vm.runtime.getTargetForStage()!.id), id);
  await show(undefined);
  await buttons.first().waitFor({ state: "detached" });
  send("three");
  await expect.poll(texts).toEqual(["first: same", "second: three"]);
  await show(pip);
  // The button is a new one, yet it still knows that its comment was opened.
  await buttons.and(page.getByTitle("Synced to VSCode")).waitFor();
  expect(await page.locator(".zorbelCommentTextarea").last().inputValue()).toBe("three");

  await server!.close();
  await buttons.first().and(page.getByTitle("Not connected")).waitFor();
  await change("comment-vscode-sync", { enabled: false });
  expect(await buttons.count()).toBe(0);
  await change("comment-vscode-sync", { enabled: true });
  // Both buttons come back for comments that were there already.
  expect(await buttons.count()).toBe(2);
  expect(errors).toEqual([]);
});
