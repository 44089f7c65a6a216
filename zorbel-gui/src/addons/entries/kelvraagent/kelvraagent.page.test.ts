import type { Page } from "playwright-core";
import { afterEach, expect, test } from "vitest";
import { type FakeProvider, type Reply, startFakeProvider } from "#testing/fake-provider.ts";
import { type Look, openEditor } from "../../testing/open-editor.ts";

let provider: FakeProvider;
afterEach(() => provider.stop());

const KEY = "secret-key";

/** Opens the agent's window. Its one model is that of the fake provider. */
async function openAgent({ key = KEY, look = {} as Look, replies = [] as Reply[] } = {}) {
  provider = await startFakeProvider({ key: KEY, pace: 1 });
  provider.reply(...replies);
  const models = [{ id: "m", name: "Fake", modelId: "fake-large" }];
  const agent = { id: "1", name: "Fake", provider: "openai", baseUrl: provider.baseUrl, apiKey: key, models };
  const opened = await openEditor({ kelvraagent: {} }, look);
  const { page } = opened;
  await page.evaluate(
    (agents) => {
      localStorage.clear();
      localStorage.AI_ASSISTANT_AGENTS = agents;
    },
    JSON.stringify([agent]),
  );
  await page.getByRole("button", { name: "KelvraAgent" }).click();
  await page.getByRole("region", { name: "KelvraAgent" }).waitFor();
  return opened;
}

const write = async (page: Page, text: string) => {
  await page.getByPlaceholder("Type a message").fill(text);
  await page.keyboard.press("Enter");
};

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

test("a message changes the project, and one press takes text and project back", async () => {
  const { editor, errors, page } = await openAgent({
    replies: [[{ text: "I write a script." }, { call: "applyPatch", args: { patch: fly } }], "The bird **flies** now."],
  });
  await write(page, "Make the bird fly in a square");
  await page.getByText("now.").waitFor();
  const opcodes = () =>
    editor.evaluate(({ vm }) => Object.values(vm.editingTarget!.blocks._blocks).map(({ opcode }) => opcode));
  expect(await opcodes()).toContain("motion_turnright");

  await page.getByText("Make the bird fly in a square").last().hover();
  await page.getByRole("button", { name: "Go back to before this message" }).click();
  await page.getByText("kept among the restore points").waitFor();
  expect(await opcodes()).toEqual([]);
  expect(await page.getByPlaceholder("Type a message").inputValue()).toBe("Make the bird fly in a square");
  expect(await page.getByText("now.").count()).toBe(0);
  expect(errors).toEqual([]);
});
