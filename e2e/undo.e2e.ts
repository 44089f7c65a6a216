import { beforeEach, expect, it } from "vitest";
import { buildProject, set, variableId } from "#runtime/testing/build.ts";
import { scripts, select, shownTypes } from "./code-area.ts";
import { loadProject } from "./editor.ts";
import { page } from "./shared.ts";

/** Both count lives, each its own. */
const project = buildProject({
  Ant: {
    scripts: [[["event_whenthisspriteclicked"], set("lives", 5)]],
    variables: { lives: 3 },
    lists: { log: ["a"] },
  },
  Bee: { scripts: [] },
});

beforeEach(async () => {
  await page.waitForFunction(() => AddonHooks.blocklyWorkspace);
  await loadProject(page, project);
  await select("Ant");
  await expect.poll(shownTypes).toEqual(["event_whenthisspriteclicked"]);
});

const variables = (name: string) =>
  page.evaluate((wanted) => {
    const target = vm.runtime.targets.find((each) => each.getName() === wanted)!;
    return Object.values(target.variables).map(({ name, value }) => `${name} = ${value}`);
  }, name);

const scriptOfAnt = "event_whenthisspriteclicked data_setvariableto";

it("gives a copied script variables of its own in another sprite, and leaves the original alone", async () => {
  await page.evaluate(() => AddonHooks.blocklyWorkspace.getTopBlocks()[0].select());
  await page.keyboard.press("Control+c");
  await select("Bee");
  await expect.poll(shownTypes).toEqual([]);
  await page.keyboard.press("Control+v");
  await expect.poll(() => scripts("Bee")).toEqual([scriptOfAnt]);
  expect([await variables("Bee"), await variables("Stage")]).toEqual([["lives = 3"], []]);
  await page.keyboard.press("Control+z");
  await expect.poll(() => scripts("Bee")).toEqual([]);
  expect([await scripts("Ant"), await variables("Ant")]).toEqual([[scriptOfAnt], ["lives = 3", "log = a"]]);

  // On the stage there is nothing of one's own, and clicks have another hat.
  await select("Stage");
  await page.keyboard.press("Control+v");
  await expect.poll(() => scripts("Stage")).toEqual(["event_whenstageclicked data_setvariableto"]);
  expect(await variables("Stage")).toEqual(["lives = 3"]);

  const other = buildProject({ Cat: { scripts: [] } }) as { targets: { variables: object }[] };
  other.targets[1].variables = { [variableId("lives")]: ["points", 1] };
  await loadProject(page, other);
  await select("Cat");
  await expect.poll(shownTypes).toEqual([]);
  await page.keyboard.press("Control+v");
  await expect.poll(() => variables("Cat")).toEqual(["points = 1", "lives = 0"]);
});

it("keeps a new variable that another sprite has come to use", async () => {
  await page.evaluate(() => AddonHooks.blocklyWorkspace.createVariable("score", "", "score"));
  await select("Bee");
  await expect.poll(shownTypes).toEqual([]);
  const xml = '<block type="data_showvariable"><field name="VARIABLE" id="score">score</field></block>';
  await page.evaluate((xml) => vm.editingTarget!.blocks.blocklyListen({ type: "create", xml }), xml);
  await select("Ant");
  await expect.poll(shownTypes).toEqual(["event_whenthisspriteclicked"]);
  await page.keyboard.press("Control+z");
  expect([await scripts("Bee"), await variables("Stage")]).toEqual([["data_showvariable"], ["score = 0"]]);
});
