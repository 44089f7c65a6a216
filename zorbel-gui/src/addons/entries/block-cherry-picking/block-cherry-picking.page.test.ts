/*
 * Checks in a real page whether a drag takes one block or everything below it too, depending on
 * Ctrl and on the invertDrag setting. Most cases drag a block of the same three-block script,
 * compare the scripts that result and undo the drag, so that the next case starts from the same
 * state. The second test drags with a finger, where keys held earlier must have no say.
 */
import { expect, test } from "vitest";
import { openScripts } from "../../testing/open-scripts.ts";

/**
 * The block "two" has a neighbour above and one below, so taking it out shows whether the gap
 * closes.
 */
const SCRIPT = `<block type="looks_show" id="one" x="60" y="60"><next><block type="looks_hide" id="two"><next>
  <block type="looks_nextcostume" id="three"/></next></block></next></block>`;

test("Ctrl takes one block out of a script, which closes up", async () => {
  const opened = await openScripts(SCRIPT, { "block-cherry-picking": {} });
  const { choose, change, drag, errors, grip, openMenu, page, scripts, undo, written } = opened;
  const before = await written();
  /** What the scripts are after a drag, which is taken back. */
  const after = async (id: string, ...keys: string[]) => {
    await drag(id, 250, 60, ...keys);
    const result = await scripts();
    await undo();
    // The comparison makes sure that undo takes back both the move and the closing of the gap.
    expect(await written()).toBe(before);
    return result;
  };
  // With Ctrl "two" leaves alone and "three" moves up to "one"; without it "three" goes along.
  expect(await after("two", "Control")).toEqual(["show nextcostume", "hide"]);
  expect(await after("two")).toEqual(["show", "hide nextcostume"]);
  // Into the palette, which deletes it.
  await drag("two", -200, 60, "Control");
  expect(await scripts()).toEqual(["show nextcostume"]);
  await undo();
  expect(await written()).toBe(before);

  // Done by hand instead of with drag, because Escape has to come while the button is still down.
  // The cancelled drag must leave no trace.
  await page.keyboard.down("Control");
  const { x, y } = await grip("two");
  await page.mouse.move(x, y);
  await page.mouse.down();
  await page.mouse.move(x + 250, y + 60, { steps: 4 });
  await page.keyboard.press("Escape");
  await page.mouse.up();
  expect(await written()).toBe(before);
  await page.keyboard.up("Control");

  // Ctrl held while Duplicate is chosen narrows the copy to one block; the click then puts the
  // copy down.
  await openMenu("two");
  await page.keyboard.down("Control");
  await choose("Duplicate");
  await page.keyboard.up("Control");
  await page.mouse.click(x + 250, y + 60);
  expect(await scripts()).toEqual(["show hide nextcostume", "hide"]);
  await undo();

  await change("block-cherry-picking", { invertDrag: true });
  expect(await after("two")).toEqual(["show nextcostume", "hide"]);
  expect(await after("two", "Control")).toEqual(["show", "hide nextcostume"]);
  // The first block of a script takes the rest along even with the controls flipped.
  expect(await after("one")).toEqual(["show hide nextcostume"]);
  // invertDrag is still on here, so this also shows that a disabled addon ignores its setting.
  await change("block-cherry-picking", { enabled: false });
  expect(await after("two", "Control")).toEqual(["show", "hide nextcostume"]);
  expect(errors).toEqual([]);
});

test("a finger takes the whole script, whatever keys were held before", async () => {
  const { drag, grip, page, scripts, undo } = await openScripts(SCRIPT, {
    "block-cherry-picking": { invertDrag: true },
    "block-duplicate": {},
  });
  // This leaves Ctrl and Alt as the last keys that a drag has seen, with both addons there to act
  // on them.
  await drag("two", 250, 60, "Control", "Alt");
  await undo();
  // A DevTools session sends raw touch events, so the finger can stay down and move step by step.
  const session = await page.context().newCDPSession(page);
  const touch = (type: "touchStart" | "touchMove" | "touchEnd", ...touchPoints: { x: number; y: number }[]) =>
    session.send("Input.dispatchTouchEvent", { type, touchPoints });
  const { x, y } = await grip("two");
  await touch("touchStart", { x, y });
  for (const step of [20, 100, 250]) await touch("touchMove", { x: x + step, y: y + step / 4 });
  await touch("touchEnd");
  // With the flipped controls a mouse would have taken "two" alone; the finger takes "three"
  // along.
  expect(await scripts()).toEqual(["show", "hide nextcostume"]);
});
