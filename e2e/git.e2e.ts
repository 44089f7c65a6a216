/*
 * Drives the Git dialog of the running application, from the first commit of a project to the
 * merge of two versions that have grown apart. The tests act on the shared page through menus,
 * buttons and keys, and answer the system's dialogs through app. Clicks return before their work
 * is done, so results are polled for instead of read once. The merge test needs its order: save,
 * commit and push one version, reopen the earlier file, commit another version, then pull.
 */
import path from "node:path";
import { expect, test } from "vitest";
import { hasGit, startGitServer, TOKEN, USER } from "#gui/git/testing/git-server.ts";
import { buildProject } from "#runtime/testing/build.ts";
import { scripts, take } from "./code-area.ts";
import { newFolder } from "./driver.ts";
import { loadProject } from "./editor.ts";
import { app, chooseInMenuBar, isChanged, openFile, page } from "./shared.ts";

const press = (name: string) => page.getByRole("button", { name, exact: true }).click();
/**
 * Matches a part of the class attribute, so text around it does not matter. It does not wait and
 * gives an empty list when nothing matches, so callers poll it.
 */
const messages = () => page.locator('[class*="git-modal_commit-message"]').allTextContents();

test("a commit is part of the work that is saved, or asked about when the window closes", async () => {
  const file = path.join(newFolder(), "game.zb3");
  await chooseInMenuBar("File", "Save as...");
  await app.saveTo(file);
  await expect.poll(isChanged).toBe(false);

  await chooseInMenuBar("Edit", "Git");
  await press("Initialize");
  await expect.poll(messages).toEqual(["Initial commit"]);
  await press("Close");
  // With runBeforeUnload this does not wait for the page to close, so the question can be answered
  // next.
  await page.close({ runBeforeUnload: true });
  await app.answer("Stay");

  await page.keyboard.press("Control+s");
  await expect.poll(isChanged).toBe(false);
  // The commit has to come back out of the file, as part of the project.
  await openFile(file);
  await chooseInMenuBar("Edit", "Git");
  await expect.poll(messages).toEqual(["Initial commit"]);
});

test("a commit leaves to Ctrl+Z what was done before it", async () => {
  await page.waitForFunction(() => AddonHooks.blocklyWorkspace);
  await take("motion", "motion_movesteps", [500, 300]);
  await expect.poll(() => scripts("Pip")).toHaveLength(1);
  await chooseInMenuBar("Edit", "Git");
  await press("Initialize");
  await expect.poll(messages).toEqual(["Initial commit"]);
  await press("Close");
  await page.keyboard.press("Control+z");
  await expect.poll(() => scripts("Pip")).toEqual([]);
});

test.runIf(hasGit)(
  "what two people have changed is named, and both versions of it can be kept",
  async ({ onTestFinished }) => {
    const server = await startGitServer();
    onTestFinished(() => server.stop());
    const said = () =>
      page.evaluate(() =>
        Object.values(vm.runtime.targets[1].blocks._blocks).flatMap(({ fields }) => fields.TEXT?.value ?? []),
      );
    // Changes the text in the page, commits it and fills in the login, so that a push or pull can
    // follow at once.
    const commit = async (text: string) => {
      await page.evaluate((value) => {
        const { blocks } = vm.runtime.targets[1];
        const { id } = Object.values(blocks._blocks).find(({ opcode }) => opcode === "text")!;
        blocks.changeBlock({ id, element: "field", name: "TEXT", value });
      }, text);
      await chooseInMenuBar("Edit", "Git");
      await page.getByLabel("Commit message").fill(text);
      await press("Commit");
      await expect.poll(async () => (await messages())[0]).toBe(text);
      await page.getByLabel("Username").fill(USER);
      await page.getByLabel("Personal Access Token / Password").fill(TOKEN);
      await page.getByLabel("Disable CORS proxy").check();
    };

    const scripts = [[["event_whenflagclicked"], ["looks_say", { MESSAGE: "hello" }]]];
    await loadProject(page, buildProject({ Cat: { scripts } as never }));
    await chooseInMenuBar("Edit", "Git");
    await press("Initialize");
    await page.getByLabel("https://github.com/you/project.git").fill(server.url);
    await press("Add");
    await page.getByText(server.url).waitFor();
    await press("Close");
    const file = path.join(newFolder(), "game.zb3");
    await chooseInMenuBar("File", "Save as...");
    await app.saveTo(file);
    await expect.poll(isChanged).toBe(false);
    // Committed after the file was saved, so the file lacks it. Once reopened, "ours" starts from
    // the same first commit as "theirs".
    await commit("theirs");
    await press("Push");
    await expect.poll(() => server.git("log", "--all", "--format=%s")).toContain("theirs");

    await openFile(file);
    await commit("ours");
    await press("Pull");
    await page.getByText(/Cat.*: the script “.*when ⚑ clicked/).waitFor();
    // Until the user chooses, the project keeps its own text; afterwards both texts are there,
    // ours first.
    expect(await said()).toEqual(["ours"]);
    await press("Keep both");
    await expect.poll(said).toEqual(["ours", "theirs"]);
    await expect.poll(async () => (await messages())[0]).toContain("Merge branch");
  },
);
