/*
 * Checks that the agent's conversations, its window's place and an unsent draft survive several
 * editor windows and a restart. A fake provider, started anew for each test, hands out prepared
 * answers, and its address is put into localStorage as the agent's configuration. The tests queue
 * answers with `reply` before they write, since a message asks for one at once. Before a restart
 * the windows are closed as a user would close them, and the process must have ended.
 */
import type { Page } from "playwright-core";
import { afterEach, beforeEach, expect, it } from "vitest";
import { type FakeProvider, startFakeProvider } from "#testing/fake-provider.ts";
import { exitOf } from "./driver.ts";
import { drag, EDITOR, projectShown, SIZE } from "./editor.ts";
import { app, chooseInMenuBar, page, restart } from "./shared.ts";

let provider: FakeProvider;
beforeEach(async () => {
  provider = await startFakeProvider({ pace: 1 });
  // The model and agent entries have the form in which the editor keeps them. The base address has
  // to be set for each test, as it is that of the provider just started.
  const models = [{ id: "m", name: "Fake", modelId: "fake-large" }];
  const agent = { id: "1", name: "Fake", provider: "custom", baseUrl: provider.baseUrl, apiKey: "", models };
  await page.evaluate((agents) => localStorage.setItem("AI_ASSISTANT_AGENTS", agents), JSON.stringify([agent]));
});
afterEach(() => provider.stop());

const openAgent = (window: Page) => window.getByRole("button", { name: "KelvraAgent" }).click();
const write = async (window: Page, text: string) => {
  await window.getByPlaceholder("Type a message").fill(text);
  await window.keyboard.press("Enter");
};
/**
 * Does not wait for titles to appear, so callers poll it.
 */
const titlesIn = (window: Page) => window.locator('[class^="shell_history-title_"]').allTextContents();

it("keeps the conversations of two windows that are held at the same time, until they are deleted", async () => {
  const first = page;
  await chooseInMenuBar("File", "New window");
  await app.window(EDITOR, { count: 2 });
  // The order of the windows is not relied upon: the new one is whichever is not the first.
  const second = app.windows(EDITOR).find((window) => window !== first)!;
  await second.setViewportSize(SIZE);
  await projectShown(second);
  const both = [first, second];
  for (const window of both) await openAgent(window);
  const long = "All of it has to be there. ".repeat(100);
  // The same answer twice, because either window's request may arrive first. "zebra" stands at the
  // very end, after 100 × 27 = 2700 characters, so seeing it means that the answer has come in
  // completely.
  provider.reply(`${long}zebra`, `${long}zebra`);
  await Promise.all([write(first, "From the first"), write(second, "From the second")]);
  for (const window of both) await window.getByText("zebra").waitFor();
  for (const window of both) {
    // Sorted, since it is open which of the two was stored last.
    await expect.poll(async () => (await titlesIn(window)).sort()).toEqual(["From the first", "From the second"]);
  }
  // As people close them: what has just arrived is stored then.
  await Promise.all([exitOf(app.process), ...both.map((window) => window.close({ runBeforeUnload: true }))]);

  await restart();
  // `page` is a live import, and after the restart it means the new window.
  for (const title of ["From the first", "From the second"]) {
    await page.getByRole("button", { name: title }).first().click();
    await page.getByText("zebra").waitFor();
  }
  await page.getByRole("button", { name: "Delete chat" }).last().click();
  await expect.poll(() => titlesIn(page)).toHaveLength(1);
});

it("loses nothing when two windows go on with the same conversation", async () => {
  await openAgent(page);
  provider.reply("The answer");
  await write(page, "The question");
  await page.getByText("The answer").waitFor();
  await chooseInMenuBar("File", "New window");
  const second = await app.window(EDITOR, { count: 2 });
  await second.setViewportSize(SIZE);
  await projectShown(second);
  await openAgent(second);
  await second.getByRole("button", { name: "The question" }).click();
  await second.getByText("The answer").waitFor();

  // The first answer begins and then pauses for 60 seconds, the second is complete at once. So one
  // window is still receiving while the other finishes a turn of the same conversation.
  provider.reply([{ text: "Here it begins" }, { wait: 60_000 }], "It was quick there");
  await write(page, "From the first");
  // Makes sure that the first request has taken the slow answer before the second window asks.
  await page.getByText("Here it begins").waitFor();
  await write(second, "From the second");
  await second.getByText("It was quick there").waitFor();
  // Ends the answer without sitting out the pause.
  await page.getByRole("button", { name: "Stop generating" }).click();
  // Two entries, not one: the diverging continuations are both kept instead of one overwriting the
  // other.
  for (const window of [page, second]) await expect.poll(() => titlesIn(window)).toHaveLength(2);
  expect(await page.getByText("Here it begins").count()).toBe(1);
  expect(await second.getByText("From the second").count()).toBe(1);
});

it("stands after a restart as it stood, in one window only", async () => {
  await openAgent(page);
  provider.reply("The answer");
  await write(page, "The question");
  await page.getByText("The answer").waitFor();
  // The default is evaluated at each call, so after a restart it is the new page.
  const agentWindow = (window = page) => window.getByRole("region", { name: "KelvraAgent" });
  const title = (await agentWindow().locator("header").first().boundingBox())!;
  // Grips the header 50 to the right of its corner and lets go at 120, a way of 70; the window is
  // expected 69 further right.
  await drag(page, [title.x + 50, title.y + 10], [title.x + 120, title.y + 60]);
  const place = await agentWindow().boundingBox();
  expect(place).toMatchObject({ x: title.x + 69 });
  // Stays unsent, to see whether the draft is kept as well.
  await page.getByPlaceholder("Type a message").fill("The next quest");
  // What a closed window has just stored is there, too.
  await Promise.all([exitOf(app.process), page.close({ runBeforeUnload: true })]);

  await restart();
  await page.getByText("The answer").waitFor();
  expect(await agentWindow().boundingBox()).toEqual(place);
  expect(await page.getByPlaceholder("Type a message").inputValue()).toBe("The next quest");
  await chooseInMenuBar("File", "New window");
  const second = await app.window(EDITOR, { count: 2 });
  await projectShown(second);
  await second.getByRole("button", { name: "KelvraAgent" }).waitFor();
  // The button is there but the window is not: being open belongs to one editor window and is not
  // passed on to a new one.
  expect(await agentWindow(second).count()).toBe(0);
  // Nor does it go on there with a conversation that is about the project here.
  await openAgent(second);
  await second.getByRole("button", { name: "The question" }).waitFor();
  expect(await second.getByText("The answer").count()).toBe(0);

  // Closed there, it is still open here.
  await agentWindow(second).getByRole("button", { name: "Close", exact: true }).click();
  await agentWindow(second).waitFor({ state: "detached" });
  // Closed before the other one, so that the first window is the last to store its state.
  await second.close({ runBeforeUnload: true });
  await Promise.all([exitOf(app.process), page.close({ runBeforeUnload: true })]);
  await restart();
  await agentWindow().waitFor();
});
