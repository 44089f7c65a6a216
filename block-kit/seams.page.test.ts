/*
 * Tries out, in a running page, what the kit reaches inside the block library and the behaviour
 * that rests on it. One page serves all tests, so blocks and settings of one test are still there
 * in the next unless it clears the workspace by loading other XML. The steps run inside the page,
 * and plain values come back to be compared.
 */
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
    // Read in the same call that makes the block, since the queue is emptied with the next frame.
    const waiting = kit.Events.getQueue().map(({ type }) => type);
    kit.Events.flush();
    return { waiting, heard, left: kit.Events.getQueue().length };
  });
  expect(result).toEqual({ waiting: ["create"], heard: ["create"], left: 0 });
});

test("a workspace whose lists were emptied finds none of its former blocks", async () => {
  const left = await page.evaluate(() => {
    const { connectionDBList, ...lists } = workspace as any;
    const block = workspace.newBlock("looks_show", "show") as any;
    block.initSvg();
    block.render();
    // Shows that the drawn block did enter the connection lists; otherwise the zeros expected at
    // the end would prove nothing.
    const isTracked = Object.values(connectionDBList).some(({ connections }: any) => connections.length);
    kit.Xml.clearWorkspaceAndLoadFromXml(kit.Xml.textToDom("<xml/>"), workspace);
    const found = [
      workspace.getAllBlocks(false),
      workspace.getBlocksByType("looks_show"),
      workspace.getTopBoundedElements(),
      Object.values(connectionDBList).flatMap(({ connections }: any) => connections),
    ];
    // A renamed list could go unnoticed without this: setting topBlocks would just add a new
    // property to the workspace.
    const isKnown = ["blockDB", "typedBlocksDB", "topBlocks", "topBoundedElements"].every((name) => name in lists);
    return [isTracked, isKnown, workspace.getBlockById("show"), ...found.map(({ length }) => length)];
  });
  expect(left).toEqual([true, true, null, 0, 0, 0, 0]);
});

test("private members of connections, workspaces and the grid stand where the kit looks for them", async () => {
  const result = await page.evaluate(() => {
    const block = workspace.newBlock("control_if", "if");
    const slot = block.getInput("CONDITION")!.connection as any;
    const grid = workspace.getGrid() as any;
    // Set under the outer name and asked back through shouldSnap, so the value has to reach the
    // private member.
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

test("scripts that go before they are drawn leave nothing behind", async () => {
  await page.evaluate(() => {
    const [deleted, cleared] = ["looks_show", "looks_hide"].map((type) => {
      const block = workspace.newBlock(type) as any;
      block.initSvg();
      block.queueRender();
      return block;
    });
    // Weak references, as plain ones would themselves keep the blocks alive.
    Object.assign(globalThis, { gone: [deleted, cleared].map((block) => new WeakRef(block)) });
    deleted.dispose();
    kit.Xml.clearWorkspaceAndLoadFromXml(kit.Xml.textToDom("<xml/>"), workspace);
    // Events enter the undo list as they are delivered, so the queue is emptied before that list
    // is.
    kit.Events.flush();
    workspace.clearUndo();
  });
  const left = async () => {
    await page.requestGC();
    return page.evaluate(() => (globalThis as any).gone.filter((block: WeakRef<object>) => block.deref()).length);
  };
  await expect.poll(left).toBe(0);
});

test("the system's sound is opened with the first sound, once for all workspaces", async () => {
  const opened = await page.evaluate(async () => {
    const RealContext = AudioContext;
    let count = 0;
    // Counts the contexts that are opened: none when the first workspace is made, one after its
    // first sound, and still one through the second workspace and its sound.
    window.AudioContext = class extends RealContext {
      constructor() {
        super();
        count++;
      }
    };
    const counts: number[] = [];
    for (let i = 0; i < 2; i++) {
      const element = document.body.appendChild(document.createElement("div"));
      const other = kit.inject(element, { sounds: true });
      counts.push(count);
      const audio = other.getAudioManager() as any;
      while (audio.sounds.size < 2) await new Promise((resolve) => setTimeout(resolve, 10));
      await audio.play("click");
      counts.push(count);
      other.dispose();
      element.remove();
    }
    // Both workspaces are disposed by now, and the shared context still has to run for the page's
    // own.
    const { state } = (workspace.getAudioManager() as any).context;
    window.AudioContext = RealContext;
    return [counts, state];
  });
  expect(opened).toEqual([[0, 1, 1, 1], "running"]);
});

test("connections of scripts that were moved are found where they are, and nowhere else", async () => {
  const result = await page.evaluate(() => {
    const script = (id: string, n: number) => `<block type="looks_show" id="${id}" x="40" y="${n * 200}"/>`;
    const ids = ["one", "two", "three", "four"];
    kit.Xml.clearWorkspaceAndLoadFromXml(kit.Xml.textToDom(`<xml>${ids.map(script).join("")}</xml>`), workspace);
    const [one, two, three, four] = ids.map((id) => workspace.getBlockById(id) as any);
    // The scripts start at the heights 0, 200, 400 and 600. Now "one" goes to 900 and "three" to
    // 10, close to where "one" stood, so a search by former places would wrongly bring them
    // together.
    one.moveBy(0, 900);
    three.moveBy(0, -390);
    const near = (block: any): string[] =>
      block.nextConnection.neighbours(50).flatMap((found: any) => {
        const { id } = found.getSourceBlock();
        // The block's own connections can lie within the radius too and do not count.
        return id === block.id ? [] : id;
      });
    const found = [near(one), near(three)];
    // Goes from 600 to 890, beside "one" at 900. The searches above come first, so the lists have
    // to cope with another move after they were looked into.
    four.moveBy(0, 290);
    // Each has to be found in its list to be taken out of it.
    two.dispose();
    three.dispose();
    return [...found, near(one), near(four)];
  });
  expect(result).toEqual([[], [], ["four"], ["one"]]);
});
