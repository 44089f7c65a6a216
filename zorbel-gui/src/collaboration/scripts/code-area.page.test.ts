/*
 * Drives a block code area in a browser page and checks that it goes on showing what the project
 * stores, whoever makes the changes. Before each test a page is opened and `differences` is put on
 * it, which describes both sides block by block. The tests play this user with the mouse, the
 * keyboard and undo, and somebody else with changes wrapped in `others`. After an act of this
 * user, `settle` has to run before the stored scripts are read. The tests share `page` and
 * `errors`, so they must run one after the other.
 */
import type { Page } from "playwright-core";
import { beforeEach, expect, test } from "vitest";
import { openKitPage } from "#block-kit/testing/page.ts";

/**
 * These exist in the page, not in the test's own process. Code may use them inside functions given
 * to `page.evaluate`, which are sent over as text and so cannot reach the variables around them:
 * ids go along as arguments.
 */
declare const kit: any;
declare const workspace: any;
declare const vm: any;
declare const pip: any;
/**
 * Event types such as "create" or "comment_create", noted when something that this user is busy
 * with is kept although somebody else has deleted it.
 */
declare const claimed: string[];
declare const others: (change: () => void) => void;
declare const scriptMoves: Record<string, (vm: unknown, chance: { below(count: number): number }) => void>;
declare const seededRandom: (seed: number) => () => number;

let page: Page;
let errors: string[];

beforeEach(async () => {
  ({ page, errors } = await openKitPage("page=empty&scale=1&toolbox=1"));
  await page.addScriptTag({ type: "module", url: "/zorbel-gui/src/collaboration/testing/shared-code-area.ts" });
  // What follows uses the globals of the page, so it has to wait until the module says that they
  // are there.
  await page.waitForFunction("window.isReady");
  // The function travels as text, which is why all its helpers are nested in it.
  await page.evaluate(installCompare);
});

/** Puts `differences` on the page: what the code area shows otherwise than the project has it. */
function installCompare(): void {
  // Makes a flat record from nested XML, one line of text per id, so that a difference names the
  // block it is in. A loose `looks_hide` at 9000, 9000 becomes "block | looks_hide |  |
  // 9000.000000 | 9000.000000". The empty part is its place, which for an inner block is the id of
  // its parent and the name of the input, or "next".
  const describe = (text: string): Record<string, string> => {
    const found: Record<string, string> = {};
    const visit = (element: Element, place: string) => {
      const id = element.getAttribute("id") ?? "";
      const own = [element.localName, element.getAttribute("type"), place];
      // Undo adds up fractions.
      if (!place) own.push(...["x", "y"].map((name) => Number(element.getAttribute(name)).toFixed(6)));
      for (const child of element.children) {
        // Connections lead to further blocks, which get lines of their own. A shadow and the block
        // that covers it are both visited, with the same place.
        if (/value|statement|next/.test(child.localName)) {
          for (const inner of child.children) visit(inner, `${id} ${child.getAttribute("name") ?? "next"}`);
        } else {
          // Fields and the like count towards the block that they belong to. Sorting makes the
          // order of attributes irrelevant: a field with the name TEXT and the text hello gives
          // "hello,name=TEXT". Attributes starting with xmlns or variabletype are left out of the
          // comparison.
          const marks = [...child.attributes].map(({ name, value }) => `${name}=${value}`);
          own.push([...marks.filter((mark) => !/^(xmlns|variabletype)/.test(mark)), child.textContent].sort().join());
        }
      }
      found[id] = own.join(" | ");
    };
    // XML allows a single root, and a text without the outer element may hold several scripts side
    // by side.
    const root = kit.Xml.textToDom(text.startsWith("<xml") ? text : `<xml>${text}</xml>`);
    for (const child of root.children) visit(child, "");
    return found;
  };
  Object.assign(window, {
    differences(): string[] {
      const shown = describe(kit.Xml.domToText(kit.Xml.workspaceToDom(workspace)));
      const stored = describe(pip.blocks.toXML(pip.comments));
      // Variables are compared by name, sorted, as the two sides may list them in another order.
      // The code area's list has to match the sprite's own variables and the stage's together.
      const names = (list: any[]) => list.map(({ name }) => name).sort();
      const variables = [...Object.values(pip.variables), ...Object.values(vm.runtime.getTargetForStage().variables)];
      // Ids from both sides are joined, so a block that is missing on one of them is reported too,
      // as "undefined" there. An empty list means that both are the same.
      return [
        ...Object.keys({ ...shown, ...stored })
          .filter((id) => shown[id] !== stored[id])
          .map((id) => `${id}: shown ${shown[id]}, stored ${stored[id]}`),
        ...(String(names(workspace.getVariableMap().getAllVariables())) === String(names(variables))
          ? []
          : [`shown ${names(workspace.getVariableMap().getAllVariables())}, stored ${names(variables)}`]),
      ];
    },
  });
}
declare const differences: () => string[];

test("the code area follows whatever others do, without a step for undo", async () => {
  // More seeds can be asked for with the environment variable SEEDS. The scripts are not reset
  // between seeds, so a failure at seed 2 also depends on what seed 1 has left behind.
  const seeds = Number(process.env.SEEDS ?? 2);
  const found = await page.evaluate(async (count) => {
    for (let seed = 1; seed <= count; seed++) {
      const random = seededRandom(seed);
      const chance = { below: (limit: number) => Math.floor(random() * limit) };
      const log: string[] = [];
      for (let act = 0; act < 12; act++) {
        const names = Object.keys(scriptMoves);
        const name = names[chance.below(names.length)]!;
        log.push(name);
        others(() => {
          vm.runtime.targets = [...vm.runtime.targets];
          for (let i = chance.below(3); i >= 0; i--) scriptMoves[name]!({ runtime: { targets: [pip] } }, chance);
        });
        if (differences().length > 0) return { seed, log, differences: differences() };
        // Nothing happens afterwards either, as scripts being pushed apart.
        if (act % 4 === 0) await new Promise((done) => setTimeout(done, 60));
        // After acts 0, 4 and 8 there has been a pause of 60 milliseconds. The key `later` tells a
        // difference that came up by itself from one that was there at once.
        if (differences().length > 0) return { seed, log, later: differences() };
      }
    }
    // Changes by others must not become steps that this user could undo, so the stack has to be
    // empty after all the acts.
    return { undo: workspace.getUndoStack().length };
  }, seeds);
  expect(found).toEqual({ undo: 0 });
  expect(errors).toEqual([]);
});

/** A place on the body of a block where no field lies. */
const grip = (id: string) =>
  page.evaluate((id) => {
    // The rectangle is in coordinates of the browser window, which are also what the mouse
    // functions take.
    const { left, top } = workspace.getBlockById(id).pathObject.svgPath.getBoundingClientRect();
    return { x: left + 6, y: top + 10 };
  }, id);

/** Draws and tells now what waits for the next frame. */
const settle = () =>
  page.evaluate(() => {
    // Drawing comes first, so that events which it gives rise to are delivered by the flush as
    // well.
    kit.renderNow();
    kit.Events.flush();
  });

/** What somebody else does to the scripts that this user is busy with. */
const event = (json: object) => page.evaluate((json) => others(() => pip.blocks.blocklyListen(json)), json);
/**
 * Takes the first input of the stored block, so the block must have one. For `looks_say` this is
 * the shadow with the field TEXT.
 */
const shadowIn = (id: string) =>
  page.evaluate((id) => Object.values<any>(pip.blocks.getBlock(id).inputs)[0].shadow as string, id);
const idOf = (opcode: string) =>
  page.evaluate((opcode) => {
    return Object.values<any>(pip.blocks._blocks).find((block) => block.opcode === opcode).id as string;
  }, opcode);

// The button stays down while others change the text inside the held block, delete another block,
// add one, and then delete and move the held block itself.
test("a drag goes on whatever others do, and who holds a block keeps it", async () => {
  const [say, repeat, hat] = [
    await idOf("looks_say"),
    await idOf("control_repeat"),
    await idOf("event_whenkeypressed"),
  ];
  const from = await grip(say);
  await page.mouse.move(from.x, from.y);
  await page.mouse.down();
  await page.mouse.move(from.x + 200, from.y + 60, { steps: 4 });
  await settle();
  const view = () => page.evaluate(() => [workspace.scrollX, workspace.scrollY]);
  const before = await view();
  const place = () => page.evaluate((id) => String(workspace.getBlockById(id)?.getRelativeToSurfaceXY()), say);
  const held = await place();
  await event({ type: "change", blockId: await shadowIn(say), element: "field", name: "TEXT", newValue: "hello" });
  await event({ type: "delete", blockId: repeat });
  // Lies far outside the visible part, so the content grows a lot while the scroll position must
  // stay as it was.
  await event({ type: "create", xml: '<block type="looks_hide" id="hide" x="9000" y="9000"/>' });
  // The held block survives this: it is created again for everybody, which `claimed` shows.
  await event({ type: "delete", blockId: say });
  expect(await page.evaluate(() => claimed)).toEqual(["create"]);
  expect(await place()).toBe(held);
  expect(await view()).toEqual(before);
  await event({ type: "move", blockId: say, newParentId: hat });
  expect(await place()).toBe(held);

  // It still snaps, and one step back takes it off again.
  const call = await grip(await idOf("procedures_call"));
  // The first stop is 20 pixels aside, the other two are at the goal. Both blocks are gripped 6
  // and 10 pixels from their corner, so the held one ends with its top 44 pixels below that of the
  // call, within reach of its lower connection.
  for (const shift of [20, 0, 0]) await page.mouse.move(call.x + shift, call.y + 44 + shift);
  await page.mouse.up();
  await settle();
  expect(await page.evaluate((id) => pip.blocks.getBlock(id).parent, say)).toBe(await idOf("procedures_call"));
  expect(await page.evaluate(() => differences())).toEqual([]);
  await page.evaluate(() => workspace.undo(false));
  await settle();
  expect(await page.evaluate((id) => pip.blocks.getBlock(id).parent, say)).not.toBe(await idOf("procedures_call"));
  expect(await page.evaluate(() => differences())).toEqual([]);
  expect(errors).toEqual([]);
});

test("who holds a block keeps the variable that somebody else deletes with it", async () => {
  const block = await idOf("data_setvariableto");
  // Read anew at each call, since the variable to look for at the end is the one that the block
  // names then.
  const field = () => page.evaluate((id) => pip.blocks.getBlock(id).fields.VARIABLE, block);
  const from = await grip(block);
  await page.mouse.move(from.x, from.y);
  await page.mouse.down();
  await page.mouse.move(from.x + 200, from.y + 60, { steps: 4 });
  await settle();
  await page.evaluate(
    ([blockId, varId]) =>
      others(() => {
        // The block goes first and its variable after it, both as one change, while this user
        // still holds the block.
        for (const each of [
          { type: "delete", blockId },
          { type: "var_delete", varId },
        ])
          pip.blocks.blocklyListen(each);
      }),
    [block, (await field()).id],
  );
  await page.mouse.up();
  await settle();
  // The value has to survive too, not just the name: a variable made afresh would not hold 3.
  expect(await page.evaluate((id) => pip.lookupVariableById(id)?.value, (await field()).id)).toBe(3);
  expect(await page.evaluate(() => differences())).toEqual([]);
  expect(errors).toEqual([]);
});

test("a text stays open while others work, and takes what they write only where nobody types", async () => {
  const say = await idOf("looks_say");
  const text = await shadowIn(say);
  const stored = () => page.evaluate((id) => pip.blocks.getBlock(id)?.fields.TEXT.value, text);
  const input = page.locator("input.blocklyHtmlInput");
  const write = (newValue: string) =>
    event({ type: "change", blockId: text, element: "field", name: "TEXT", newValue });
  const { x, y } = await grip(text);
  await page.mouse.click(x + 8, y);
  // The input is open but nothing has been typed yet, so it takes over the new text.
  await write("from elsewhere");
  expect(await input.inputValue()).toBe("from elsewhere");

  await page.keyboard.type("mine");
  await settle();
  // Now the input holds typed text, which must not be overwritten. The project takes the foreign
  // text nevertheless, and undo returns to it at the end.
  await write("theirs");
  const [hat] = await page.evaluate(() => pip.blocks.getScripts() as string[]);
  const left = () => input.evaluate((element) => element.getBoundingClientRect().x);
  const former = await left();
  await event({ type: "move", blockId: hat, newCoordinate: { x: 140, y: 90 } });
  // The open input has to travel with its block. Polling allows for its following a little later.
  await expect.poll(left).toBeCloseTo(former + 100, 0);
  await event({ type: "delete", blockId: hat });
  expect(await page.evaluate(() => claimed)).toEqual(["create"]);
  expect(await input.inputValue()).toBe("mine");
  await page.keyboard.type("!");
  await page.keyboard.press("Enter");
  await settle();
  expect(await stored()).toBe("mine!");
  expect(await page.evaluate(() => differences())).toEqual([]);
  // The step goes back to what stood there last.
  await page.evaluate(() => workspace.undo(false));
  await settle();
  expect(await stored()).toBe("theirs");
  expect(errors).toEqual([]);
});

test("who changes a custom block keeps it when somebody else deletes it", async () => {
  const head = await idOf("procedures_prototype");
  await page.evaluate((id) => {
    // Stands in for the dialog. The changed mutation is held back until `finish` is called, which
    // leaves time for somebody else to delete the definition in between.
    kit.Procedures.externalProcedureDefCallback = (mutation: Element, finish: (mutation: Element) => void) => {
      mutation.setAttribute("proccode", "hop %s");
      Object.assign(window, { finish: () => finish(mutation) });
    };
    kit.Procedures.editProcedureCallback_(workspace.getBlockById(id));
  }, head);
  await event({ type: "delete", blockId: await idOf("procedures_definition") });
  expect(await page.evaluate(() => claimed)).toEqual(["create"]);
  await page.evaluate(() => (window as unknown as { finish(): void }).finish());
  await settle();
  expect(await page.evaluate((id) => pip.blocks.getBlock(id).mutation.proccode, head)).toBe("hop %s");
  expect(await page.evaluate(() => differences())).toEqual([]);
  // With the edit finished nobody holds the block any longer, so this time the deletion goes
  // through.
  await event({ type: "delete", blockId: await idOf("procedures_definition") });
  expect(await page.evaluate((id) => workspace.getBlockById(id), head)).toBeNull();
  expect(errors).toEqual([]);
});

test("who writes in a comment keeps it when somebody else deletes it", async () => {
  await event({ type: "comment_create", commentId: "note", text: "Ask", xy: { x: 300, y: 60 } });
  const note = page.locator("textarea");
  await note.click();
  await page.keyboard.type(" Ada");
  await event({ type: "comment_delete", commentId: "note" });
  await page.keyboard.type(" first");
  await settle();
  // What was typed before the deletion and after it must both be there, so the text area has to
  // keep its focus and content throughout.
  expect(await page.evaluate(() => [claimed, pip.comments.note.text])).toEqual([["comment_create"], "Ask Ada first"]);
  await page.evaluate(() => (document.activeElement as HTMLElement).blur());
  await event({ type: "comment_delete", commentId: "note" });
  expect(await note.count()).toBe(0);
  expect(errors).toEqual([]);
});

test("undo brings back what was deleted, but not a second time what others have kept of it", async () => {
  const repeat = await idOf("control_repeat");
  const { root, kept } = await page.evaluate((id) => {
    const top = workspace.getBlockById(id).getRootBlock();
    const text = kit.Xml.domToText(kit.Xml.blockToDomWithXY(workspace.getBlockById(id)));
    // Without healing, the whole script goes, the loop inside it included.
    top.dispose(false);
    return { root: top.id as string, kept: text as string };
  }, repeat);
  // The loop must not be the top of its script, or there would be nothing left for undo to bring
  // back besides what others have kept.
  expect(root).not.toBe(repeat);
  await settle();
  await event({ type: "create", blockId: repeat, xml: kept });
  const count = () => page.evaluate(() => workspace.getBlocksByType("control_repeat").length);
  expect(await count()).toBe(1);
  await page.evaluate(() => workspace.undo(false));
  await settle();
  expect(await page.evaluate((id) => workspace.getBlockById(id) !== null, root)).toBe(true);
  expect(await count()).toBe(1);
  expect(await page.evaluate(() => differences())).toEqual([]);
  expect(errors).toEqual([]);
});

test("undo takes away a new block, and leaves in the script what somebody else has put below it", async () => {
  const [hat, repeat, say] = [
    await idOf("event_whenflagclicked"),
    await idOf("control_repeat"),
    await idOf("looks_say"),
  ];
  const scriptOf = (id: string) =>
    page.evaluate((first) => {
      const types = [];
      for (let block = workspace.getBlockById(first); block; block = block.getNextBlock()) types.push(block.type);
      return types;
    }, id);
  const before = await scriptOf(hat);
  for (const below of [repeat, say]) {
    await page.evaluate((id) => {
      // Drops earlier steps, so that the undo below can concern just the new block.
      workspace.clearUndo();
      const above = workspace.getBlockById(id);
      // The group makes creating and connecting one step, which a single undo takes back entirely.
      kit.Events.setGroup(true);
      const block = kit.Xml.domToWorkspace(
        kit.Xml.textToDom('<xml><block type="looks_show" id="mine"/></xml>'),
        workspace,
      );
      above.nextConnection.connect(workspace.getBlockById(block[0]).previousConnection);
      kit.Events.setGroup(false);
    }, below);
    await settle();
    const next = await page.evaluate(() => pip.blocks.getNextBlock("mine"));
    await event({ type: "create", xml: '<block type="looks_hide" id="theirs"/>' });
    // The follower is hung below the foreign block before that one goes under the new block, which
    // puts it between the two.
    if (next) await event({ type: "move", blockId: next, newParentId: "theirs" });
    await event({ type: "move", blockId: "theirs", newParentId: "mine" });
    await page.evaluate(() => workspace.undo(false));
    await settle();
    // At the end of a script it has lost what it hung at.
    const hide = next ? ["looks_hide"] : [];
    // With a follower, the foreign block ends up before the last one: in a script of three it is
    // inserted at index 2. Without one, nothing is inserted and the script must be as before,
    // while the foreign block lives on by itself.
    expect(await scriptOf(hat)).toEqual(before.toSpliced(before.length - (next ? 1 : 0), 0, ...hide));
    expect(await page.evaluate(() => [pip.blocks.getBlock("theirs").opcode, differences()])).toEqual([
      "looks_hide",
      [],
    ]);
    // Restores the script for the next pass, which compares with the same `before`.
    await event({ type: "delete", blockId: "theirs", ids: ["theirs"] });
    if (next) await event({ type: "move", blockId: next, newParentId: below });
  }
  expect(errors).toEqual([]);
});

test("a block that somebody else has moved during a drag goes there when the drag is taken back", async () => {
  const say = await idOf("looks_say");
  // At first it is part of a script, then one of its own.
  for (const x of [400, 550]) {
    // Measured in each pass, as the first one leaves the block somewhere else.
    const from = await grip(say);
    await page.mouse.move(from.x, from.y);
    await page.mouse.down();
    await page.mouse.move(from.x + 200, from.y + 60, { steps: 4 });
    await settle();
    await event({ type: "move", blockId: say, newCoordinate: { x, y: 300 } });
    // Escape takes the drag back while the button is still down. The block must then go to where
    // the other person put it, not to where the drag began.
    await page.keyboard.press("Escape");
    await page.mouse.up();
    await settle();
    expect(await page.evaluate(() => differences())).toEqual([]);
    expect(await page.evaluate((id) => pip.blocks.getBlock(id).x, say)).toBe(x);
  }
  expect(errors).toEqual([]);
});
