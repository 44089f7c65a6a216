/*
 * Drives the agent's window in an editor page, with a fake provider answering in place of a model.
 * The helper openAgent starts the provider with a list of replies, opens the editor, stores one
 * agent and presses the button that shows the window. A test then writes messages and checks the
 * page, the editor's VM or the requests that reached the provider. Provider and page are shared
 * variables, so that the hook after each test can clean up and a test can queue further replies.
 */
import type { Page } from "playwright-core";
import { afterEach, expect, test } from "vitest";
import type { BlockSvg } from "#block-kit/blocks/block-svg.ts";
import { type FakeProvider, type Reply, startFakeProvider } from "#testing/fake-provider.ts";
import { type Look, openEditor } from "../../testing/open-editor.ts";

let provider: FakeProvider;
let openedPage: Page;
afterEach(async () => {
  // The next editor would open the window by itself.
  await openedPage.evaluate(() => localStorage.clear());
  await provider.stop();
});

/**
 * The provider is started with this key whatever key the agent is given, so a test can pass an
 * empty one, or type a wrong one, to be refused.
 */
const KEY = "secret-key";

/** Opens the agent's window. Its one model is that of the fake provider. */
async function openAgent({ key = KEY, kind = "openai", look = {} as Look, replies = [] as Reply[] } = {}) {
  provider = await startFakeProvider({ key: KEY, pace: 1 });
  provider.reply(...replies);
  const models = [{ id: "m", name: "Fake", modelId: "fake-large" }];
  const agent = { id: "1", name: "Fake", provider: kind, baseUrl: provider.baseUrl, apiKey: key, models };
  const opened = await openEditor({ kelvraagent: {} }, look);
  const { page } = opened;
  openedPage = page;
  await page.evaluate(
    (agents) => {
      // Emptied first, so that nothing stored earlier mixes with the one agent of the test.
      localStorage.clear();
      localStorage.AI_ASSISTANT_AGENTS = agents;
    },
    JSON.stringify([agent]),
  );
  await page.getByRole("button", { name: "KelvraAgent" }).click();
  await page.getByRole("region", { name: "KelvraAgent" }).waitFor();
  return opened;
}

/**
 * Enter goes to the text box because fill leaves the focus there.
 */
const write = async (page: Page, text: string) => {
  await page.getByPlaceholder("Type a message").fill(text);
  await page.keyboard.press("Enter");
};

/**
 * Adds one script to Pip. It repeats 4 times a move and a turn of 90 degrees, and 4 × 90 = 360
 * closes the square. The turn is the block that the test looks for as motion_turnright.
 */
const fly = [
  "*** Begin Patch",
  "*** Update File: /sprites/Pip.js",
  "@@",
  "+// @script fly",
  "+event.whenflagclicked({}, () => {",
  "+    control.repeat({ TIMES: 4 }, () => {",
  "+        motion.movesteps({ STEPS: 100 });",
  "+        motion.turnright({ DEGREES: 90 });",
  "+    });",
  "+});",
  "*** End Patch",
].join("\n");

// The first message uses up two replies: one with a text and the tool call, and one that closes
// the turn after the tool has run.
test("a message changes the project, and one press takes text and project back", async () => {
  const { editor, errors, page } = await openAgent({
    replies: [[{ text: "I write a script." }, { call: "applyPatch", args: { patch: fly } }], "The bird **flies** now."],
  });
  await write(page, "Make the bird fly in a square");
  // This word ends the second reply, so the patch has been applied once it is seen.
  await page.getByText("now.").waitFor();
  // Reads the blocks of the edited sprite anew at each call, since they change between the checks.
  const opcodes = () =>
    editor.evaluate(({ vm }) => Object.values(vm.editingTarget!.blocks._blocks).map(({ opcode }) => opcode));
  expect(await opcodes()).toContain("motion_turnright");

  // Keys mean the window's text, and not the block that is selected behind it.
  await editor.evaluate(({ hooks }) => (hooks.blocklyWorkspace!.getAllBlocks(false)[0] as BlockSvg).select());
  await page.getByText("now.").click();
  await page.keyboard.press("Delete");
  expect(await opcodes()).toContain("motion_turnright");

  // A draft stands in the box before going back, so that the check below can see that it is kept
  // behind the returned message.
  await page.getByPlaceholder("Type a message").fill("Then in a circle");
  await page.getByText("Make the bird fly in a square").last().hover();
  await page.getByRole("button", { name: "Go back to before this message" }).click();
  await page.getByText("kept among the restore points").waitFor();
  // Pip had no blocks before the patch, so none may remain.
  expect(await opcodes()).toEqual([]);
  expect(await page.getByPlaceholder("Type a message").inputValue()).toBe(
    "Make the bird fly in a square\n\nThen in a circle",
  );
  expect(await page.getByText("now.").count()).toBe(0);

  // Somebody may have opened another project since, and is asked first.
  provider.reply("Done");
  await write(page, "Make the bird fly in a square");
  await page.getByText("Done", { exact: true }).waitFor();
  // The contents stay the same, but loading them still counts as opening another project.
  await editor.evaluate(({ vm }) => vm.loadProject(JSON.parse(vm.toJSON())));
  // The wait for the dialog begins before the press, and the press is not awaited until the dialog
  // is dismissed. An open dialog holds up the page, so awaiting the click first would hang.
  const question = page.waitForEvent("dialog");
  await page.getByText("Make the bird fly in a square").last().hover();
  const back = page.getByRole("button", { name: "Go back to before this message" }).click();
  expect((await question).message()).toContain("the project that you had open before");
  await (await question).dismiss();
  await back;
  expect(await page.getByText("Done", { exact: true }).count()).toBe(1);
  expect(errors).toEqual([]);
});

test("a newcomer is led to the key, and can send a message again that was refused", async () => {
  const { page } = await openAgent({
    key: "",
    replies: [{ refuse: 402, message: "Insufficient balance" }, "Welcome!"],
  });
  await page.getByRole("button", { name: "Enter the key" }).click();
  const key = page.getByLabel("API key");
  // No button is pressed to fetch the models: entering a key is enough, and a wrong one shows the
  // provider's 401.
  await key.pressSequentially("wrong");
  await page.getByText("Could not fetch the model list: 401").waitFor();
  await key.fill(KEY);
  await page.getByText("Fetched 2 models").waitFor();
  // Whoever presses beside the settings, or looks at something else first, finds what he has entered.
  const { x, y } = (await page.getByRole("dialog", { name: "Settings" }).boundingBox())!;
  // Three pixels left of the dialog's edge, and so just outside it.
  await page.mouse.click(x - 3, y + 50);
  await page.getByRole("button", { name: "Appearance" }).click();
  await page.getByRole("button", { name: "Models" }).click();
  await page.getByRole("button", { name: "Save changes" }).click();

  await write(page, "Hello");
  await page.getByText("The account at the provider is used up").waitFor();
  await page.getByRole("button", { name: "Send again" }).click();
  await page.getByText("Welcome!").waitFor();
  // Without the first entry of the request, only one user message may be left: sending again must
  // not repeat the refused one.
  expect(provider.requests.at(-1)!.body.messages.slice(1)).toEqual([{ role: "user", content: "Hello" }]);
  expect(await page.getByText("used up").count()).toBe(0);
  // All of the storage is searched as one text, so the saved key may not be readable under any
  // name.
  expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toContain(KEY);
});

test("who cannot be asked says so before somebody enters a key, and the message stays where it was written", async () => {
  const { page } = await openAgent({ key: "", kind: "azure" });
  await write(page, "Hello");
  await page.getByText('The provider "azure" is not supported yet.').waitFor();
  expect(await page.getByPlaceholder("Type a message").inputValue()).toBe("Hello");
  expect(await page.getByRole("button", { name: "Send again" }).count()).toBe(0);
});

test("what has arrived stays when the agent is stopped, and another chat can be read meanwhile", async () => {
  // The long wait keeps the reply open, so that only the stop button can end it during the test.
  const slow = [{ text: "This much has arrived" }, { wait: 60_000 }, { text: "Never" }];
  const { errors, page } = await openAgent({ look: { locale: "ar", theme: "dark", windows: false }, replies: [slow] });
  await page.getByPlaceholder("Type a message").fill("Hello");
  // The button that stops takes its place.
  await page.getByRole("button", { name: "Send", exact: true }).dblclick();
  await page.getByText("This much has arrived").waitFor();
  await page.getByRole("button", { name: "New chat" }).click();
  expect(await page.getByText("This much has arrived").count()).toBe(0);
  await page.getByRole("button", { name: "Go there" }).click();
  await page.getByRole("button", { name: "Stop generating" }).click();
  await page.getByRole("button", { name: "Send", exact: true }).waitFor();
  expect(await page.getByText("This much has arrived").count()).toBe(1);
  expect(errors).toEqual([]);
});

test("what the user did before he sent a message again is not undone with the agent's work", async () => {
  const svg = '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"><rect width="9" height="9"/></svg>';
  const draw = [{ call: "createSpriteWithSvg", args: { name: "Car", svg } }];
  // The refusal answers the first attempt; the tool call and "Done" both belong to the second.
  const { editor, page } = await openAgent({ replies: [{ refuse: 429, message: "Too many requests" }, draw, "Done"] });
  // The first target is the stage, which is left out.
  const sprites = () => editor.evaluate(({ vm }) => vm.runtime.targets.slice(1).map((target) => target.getName()));
  await write(page, "Draw a car");
  const again = page.getByRole("button", { name: "Send again" });
  await again.waitFor();
  // The rename falls between the two attempts. An undo that went back to before the first one
  // would bring the old name back.
  await editor.evaluate(({ vm }) => vm.renameSprite(vm.editingTarget!.id, "Bird"));
  await again.click();
  await page.getByText("Done", { exact: true }).last().waitFor();
  expect(await sprites()).toEqual(["Bird", "Car"]);
  await page.getByRole("button", { name: "Undo these changes" }).click();
  await page.getByText("kept among the restore points").waitFor();
  expect(await sprites()).toEqual(["Bird"]);
});

test("the agent leaves a project alone that is opened while it works", async () => {
  // The pause leaves time to load the project before the call arrives. The loaded project has a
  // Pip too, so the call would find its target if it were carried out.
  const late = [{ text: "It begins" }, { wait: 1000 }, { call: "deleteSprite", args: { targetName: "Pip" } }];
  const { editor, page } = await openAgent({ replies: [late] });
  await write(page, "Delete the bird");
  await page.getByText("It begins").waitFor();
  await editor.evaluate(({ vm }) => vm.loadProject(JSON.parse(vm.toJSON())));
  await page.getByText("Another project was opened meanwhile").waitFor();
  await page.getByRole("button", { name: "Send", exact: true }).waitFor();
  expect(await page.getByRole("button", { name: "Send again" }).count()).toBe(0);
  // The stage and Pip, both still there.
  expect(await editor.evaluate(({ vm }) => vm.runtime.targets.length)).toBe(2);
});

test("another language reaches the open window while the agent answers", async () => {
  const { editor, page } = await openAgent({
    replies: [[{ text: "It begins" }, { wait: 300 }, { text: " and ends" }]],
  });
  await write(page, "Hello");
  await page.getByText("It begins").waitFor();
  await page.getByPlaceholder("Type a message").fill("A draft");
  // Sent to the store during the pause between the two halves of the reply.
  await editor.evaluate(({ store }) => store.dispatch({ type: "zorbel-gui/locales/SELECT_LOCALE", locale: "zh-cn" }));
  await page.getByRole("button", { name: "新对话" }).waitFor();
  await page.getByText("It begins and ends").waitFor();
  // Found by its role, since the placeholder is a translated text.
  expect(await page.getByRole("textbox").last().inputValue()).toBe("A draft");
});
