/*
 * Checks in a browser that scripts loaded with scriptsToDom, whose blocks are made only in part at
 * first, end up like the same scripts loaded with textToDom. longScripts builds one XML text,
 * beforeEach hands it to a newly opened page, and the tests load it there and watch how many
 * blocks exist. Order matters inside the tests: getAllBlocks makes the blocks that are still
 * missing, so counts of the early state are taken before it.
 */
import type { Page } from "playwright-core";
import { beforeEach, expect, test } from "vitest";
import { openKitPage } from "../testing/page.ts";
import type { CullingWorkspace } from "../workspace/culling.ts";

let page: Page;
let errors: string[];

/** Two scripts of many commands in all forms, one inside a loop, and many short ones far away, one of a custom block. */
function longScripts(): string {
  // Shared by blocks and shadows, so no number is used twice. Fixed ids let a test name the same
  // block after either way of loading.
  let count = 0;
  const block = (type: string, slots: Record<string, string> = {}, rest = "") => {
    const values = Object.entries(slots).map(([name, content]) =>
      name.startsWith("SUBSTACK")
        ? `<statement name="${name}">${content}</statement>`
        : `<value name="${name}">${content}</value>`,
    );
    // Waits for the commands below, which XML nests inside the block. The id is taken only then,
    // so the last command of a stack is numbered before those above it.
    return (next = "") =>
      `<block id="b${count++}" type="${type}">${rest}${values.join("")}${next && `<next>${next}</next>`}</block>`;
  };
  const number = () => `<shadow id="n${count++}" type="math_number"><field name="NUM">10</field></shadow>`;
  const sum = (depth: number): string =>
    block("operator_add", { NUM1: depth ? number() + sum(depth - 1) : number(), NUM2: number() })();
  // stack(a, b, c) becomes a(b(c(""))): it is built from the end, as each command must contain the
  // next.
  const stack = (...commands: ((next?: string) => string)[]) =>
    commands.reduceRight((next, command) => command(next), "");
  const commands = (i: number) => [
    block("motion_movesteps", { STEPS: number() + sum(i % 5) }),
    block("control_if_else", {
      SUBSTACK: stack(block("looks_show"), block("control_stop", {}, '<field name="STOP_OPTION">all</field>')),
    }),
    block("control_if", { CONDITION: block("operator_not")() }),
    block("control_repeat", { SUBSTACK: stack(...Array.from({ length: 12 }, () => block("looks_hide"))) }),
  ];
  const many = () => Array.from({ length: 20 }, (_, i) => commands(i)).flat();
  const noted = block("looks_show", {}, '<comment id="note" x="300" y="90" w="200" h="100">Look!</comment>');
  const forever = block("control_forever", { SUBSTACK: stack(...many(), noted) });
  // A string pattern replaces its first match only, so the position goes to the top block and not
  // to those nested in it.
  const at = (x: number, y: number, script: string) => script.replace("<block", `<block x="${x}" y="${y}"`);
  const short = Array.from({ length: 8 }, (_, i) => at(3000 + 300 * i, 40, stack(...commands(i))));
  const head = `<statement name="custom_block"><shadow id="head" type="procedures_prototype"><mutation proccode="jump" argumentids="[]" argumentnames="[]" argumentdefaults="[]" warp="false"></mutation></shadow></statement>`;
  short.push(at(3000, 900, stack(block("procedures_definition", {}, head), ...commands(0))));
  const free = '<comment id="free" x="900" y="40" w="200" h="100">Free</comment>';
  return `<xml xmlns="http://www.w3.org/1999/xhtml"><variables></variables>${at(40, 40, stack(block("event_whenflagclicked"), ...many(), forever))}${at(600, 40, stack(...many()))}${short.join("")}${free}</xml>`;
}

const text = longScripts();

beforeEach(async () => {
  ({ page, errors } = await openKitPage("page=empty&toolbox=1&scale=1"));
  await page.evaluate((scripts) => {
    Object.assign(globalThis, {
      load: (how: "textToDom" | "scriptsToDom") =>
        kit.Xml.clearWorkspaceAndLoadFromXml(kit.Xml[how](scripts), workspace),
      // Reads the table of blocks directly, since getAllBlocks would make the missing ones and
      // spoil the count.
      count: () => (workspace as unknown as { blockDB: Map<string, unknown> }).blockDB.size,
    });
  }, text);
});

declare const load: (how: "textToDom" | "scriptsToDom") => void;
declare const count: () => number;

test("a large workspace opens with what is in view, and is as high as it will be", async () => {
  const result = await page.evaluate(async () => {
    const size = () => {
      const { left, top, height } = workspace.getMetricsManager().getContentMetrics(true);
      return [left, top, Math.round(height)];
    };
    load("scriptsToDom");
    const [few, early] = [count(), size()];
    // One note stands free, the other belongs to the last command in the loop that ends the first
    // script, far below the view.
    const notes = workspace.getTopComments(false).length;
    workspace.scroll(0, -2000);
    (workspace as unknown as CullingWorkspace).renderVisibleTopBlocks();
    // The move is flushed so that undo finds it, and the script is back in its place before the
    // late size is taken.
    workspace.getBlockById("head")!.getRootBlock().moveBy(9, 9);
    kit.Events.flush();
    workspace.undo(false);
    const more = count();
    const all = workspace.getAllBlocks(false).length;
    return { isPart: few < more && more < all / 2, notes, early, late: size(), all: all === count() };
  });
  expect(result).toEqual({ isPart: true, notes: 2, early: result.late, late: result.late, all: true });
  expect(errors).toEqual([]);
});

test("the menu of the code area tells how many blocks there are without reading them", async () => {
  const [told, early, late] = await page.evaluate(() => {
    load("scriptsToDom");
    (workspace as any).showContextMenu(new PointerEvent("pointerdown", { clientX: 600, clientY: 300 }));
    const items = [...document.querySelectorAll(".goog-menuitem")].map(({ textContent }) => textContent);
    const before = count();
    const blocks = workspace.getAllBlocks(false).filter((block) => !block.isShadow());
    return [items.some((text) => text === `Delete ${blocks.length} Blocks`), before, count()];
  });
  expect(told).toBe(true);
  expect(early).toBeLessThan(late as number);
});

test("what is in view is there at once, also in the middle of a script", async () => {
  const seen = await page.evaluate(() => {
    const ws = workspace as unknown as CullingWorkspace;
    ws.deferIntersectionChecks_ = true;
    load("scriptsToDom");
    ws.deferIntersectionChecks_ = false;
    // At scale 1 the view now begins about 2000 units down, inside the first script, whose top
    // stands at 40.
    ws.scrollY = -2000;
    ws.renderVisibleTopBlocks();
    ws.resize();
    const { left, top } = workspace.getInjectionDiv().getBoundingClientRect();
    const x = left + workspace.getMetrics().absoluteLeft + 50;
    // A point that meets no block gives undefined, and a block that is not drawn has no path with
    // an outline, so either makes the check false.
    const blocks = [100, 300, 500].map((y) => document.elementFromPoint(x, top + y)?.closest("[data-id]"));
    return [Math.round(workspace.scrollY), blocks.every((block) => block?.querySelector(".blocklyPath[d]"))];
  });
  expect(seen).toEqual([-2000, true]);
});

test("whatever is done with it at once has the same result as with all blocks there", async () => {
  const results = await page.evaluate(async () => {
    // The ids are read after the plain load and hold for both ways, since the text itself carries
    // them.
    const id = (type: string, n: number) => workspace.getBlocksByType(type)[n]!.id;
    load("textToDom");
    const [middle, inside] = [id("control_repeat", 10), id("motion_movesteps", 30)];
    const acts: Record<string, () => void> = {
      nothing: () => {},
      "scrolling about": () => {
        for (const y of [-7000, -3000, 0]) workspace.scroll(0, y);
      },
      "taking a part away": () => workspace.getBlockById(middle)!.unplug(false),
      "undoing a step from before": () => {
        // A hand-made event plays a move recorded before the load, so undo has to act on a block
        // that may not have been made yet.
        const step = { type: "move", blockId: middle, oldCoordinate: { x: 2000, y: 2000 } };
        workspace.getUndoStack().push(kit.Events.fromJson(step, workspace));
        workspace.undo(false);
      },
      "deleting one command": () => workspace.getBlockById(inside)!.dispose(true),
      "deleting a script that is in view": () => {
        const hat = document.querySelector<SVGElement>("[data-id] > .blocklyPath")!.parentElement!.dataset.id!;
        workspace.getBlockById(hat)!.dispose(false);
      },
      "adding a block of a known id": () => {
        // The id already belongs to a block of the text, perhaps one not yet made, so the new
        // block must get another.
        const known = kit.Xml.textToDom(`<block type="looks_show" id="${middle}"/>`);
        if (kit.Xml.domToBlock(known, workspace).id === middle) throw new Error("two blocks have one id");
        workspace.undo(false);
      },
    };
    // Sorted, because the order in which scripts are written is not part of the comparison.
    const written = () => [...kit.Xml.workspaceToDom(workspace).children].map(kit.Xml.domToText).sort().join("");
    return Object.entries(acts).map(([name, act]) => {
      // Each act starts from a new load in both ways, so no act sees what another has done.
      const [plain, read] = (["textToDom", "scriptsToDom"] as const).map((how) => {
        load(how);
        act();
        kit.renderNow();
        // Blocks without an id of their own get one by chance.
        return written().replaceAll(/ id="[^"]{20}"/g, "");
      });
      return [name, plain === read ? "the same" : `${plain!.length} and ${read!.length} characters`];
    });
  });
  expect(results.filter(([, result]) => result !== "the same")).toEqual([]);
  expect(errors).toEqual([]);
});

test("the rest comes by itself, and blocks stand where they would", async () => {
  const places = () =>
    page.evaluate(() =>
      workspace.getAllBlocks(false).flatMap((block) => {
        const { x, y } = block.getRelativeToSurfaceXY();
        // An empty array drops a block with an output from the flat list, so only the others are
        // compared.
        return block.outputConnection ? [] : `${block.id} ${Math.round(x)} ${Math.round(y)}`;
      }),
    );
  await page.evaluate(() => load("textToDom"));
  const expected = await places();
  const all = await page.evaluate(() => count());
  await page.evaluate(() => load("scriptsToDom"));
  // Only the count is asked here; calling places() first would make the blocks itself and prove
  // nothing about their coming alone.
  await expect.poll(() => page.evaluate(() => count())).toBe(all);
  expect((await places()).sort()).toEqual(expected.sort());
  expect(errors).toEqual([]);
});
