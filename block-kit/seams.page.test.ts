import type { Page } from "playwright-core";
import { beforeAll, expect, test } from "vitest";
import { openKitPage } from "./testing/page.ts";

let page: Page;
beforeAll(async () => {
  ({ page } = await openKitPage());
});

test("the library's event queue is found and can be emptied", async () => {
  const result = await page.evaluate(() => {
    const heard: string[] = [];
    workspace.addChangeListener(({ type }) => heard.push(type));
    workspace.newBlock("looks_show");
    const waiting = kit.Events.getQueue().map(({ type }) => type);
    kit.Events.flush();
    return { waiting, heard, left: kit.Events.getQueue().length };
  });
  expect(result).toEqual({ waiting: ["create"], heard: ["create"], left: 0 });
});

test("private members of connections, workspaces and the grid stand where the kit looks for them", async () => {
  const result = await page.evaluate(() => {
    const block = workspace.newBlock("control_if", "if");
    const slot = block.getInput("CONDITION")!.connection as any;
    const grid = workspace.getGrid() as any;
    grid.snapToGrid_ = true;
    return {
      check: slot.check_,
      known: (workspace as any).blockDB_.if === block,
      spacing: grid.spacing_,
      snaps: workspace.getGrid()!.shouldSnap(),
    };
  });
  expect(result).toEqual({ check: ["Boolean"], known: true, spacing: 40, snaps: true });
});
