/*
 * Drags scripts, comments and the background in a real browser page, by mouse, keys and raw touch
 * input, and checks what that leaves in the workspace. Before a test, `open` loads the same small
 * script into a new page and fills `page` and `errors`, which helpers and tests share. A test
 * mostly takes a point from `grip`, presses, moves and lets go, waits with `settle`, and compares
 * `written` or `steps` with what it expects. Functions given to `page.evaluate` run in the
 * browser, so they reach `kit` and `workspace` there but none of the constants here.
 */
import type { Page } from "playwright-core";
import { beforeEach, expect, test } from "vitest";
import { openKitPage } from "../testing/page.ts";

/**
 * Set anew by `open`. The helpers read it at the time of the call, so a test that opens a second
 * page goes on with that one.
 */
let page: Page;
let errors: string[];

/**
 * The comment has a place of its own, well to the right of its block, so a copy or a drag that
 * forgets to move it shows up in the XML.
 */
const text = `<xml>
  <block type="event_whenflagclicked" id="hat" x="40" y="40"><next>
    <block type="motion_movesteps" id="move"><comment id="note" x="300" y="60" w="200" h="100">far</comment></block>
  </next></block></xml>`;

async function open(query = "") {
  ({ page, errors } = await openKitPage(`page=empty&toolbox=1&scale=1${query}`));
  // The text goes in as an argument, because the function is run in the page and cannot see the
  // constant outside it.
  await page.evaluate((text) => kit.Xml.clearWorkspaceAndLoadFromXml(kit.Xml.textToDom(text), workspace), text);
  await settle();
}
beforeEach(() => open());

/**
 * Waits for the next frame and 60 ms more, so that work put off until a frame or a short timer is
 * done before anything is read.
 */
const settle = () => page.evaluate(() => new Promise((done) => requestAnimationFrame(() => setTimeout(done, 60))));
const written = () => page.evaluate(() => kit.Xml.domToText(kit.Xml.workspaceToDom(workspace)));
const steps = () =>
  page.evaluate(() => {
    // Events wait in a queue before they reach the undo stack. Without the flush a step that was
    // just made could be missed, and a count of 0 would prove nothing.
    kit.Events.flush();
    return workspace.getUndoStack().length;
  });
/**
 * A point just inside the upper left corner of a block. The `>` picks the outline of the block
 * itself and not that of a block nested in it.
 */
const grip = async (id: string) => {
  const { x, y } = (await page.locator(`[data-id="${id}"] > .blocklyPath`).first().boundingBox())!;
  return { x: x + 6, y: y + 10 };
};

test("a script dropped outside the code area is told to the listeners and stands where it stood", async () => {
  const before = await written();
  await page.evaluate(() => {
    const told: unknown[] = ((window as any).told = []);
    workspace.addChangeListener((event: any) => {
      // Only drag events are kept. The one for leaving the area carries no `xml`, hence the
      // `undefined` expected below.
      if (event.type.startsWith("drag_")) told.push([event.type, event.outside, event.xml?.getAttribute("type")]);
    });
    // What the editor does for tiles that take scripts.
    (workspace as any).isInsideBlocksArea = (event: PointerEvent) => event.clientX < 900;
  });
  // The second block is gripped, not the hat, so the drag also has to put back the connection
  // between the two.
  const { x, y } = await grip("move");
  await page.mouse.move(x, y);
  await page.mouse.down();
  await page.mouse.move(1000, 400, { steps: 4 });
  await page.mouse.up();
  await settle();
  await settle();
  expect(await page.evaluate(() => (window as any).told)).toEqual([
    ["drag_outside", true, undefined],
    ["drag_end", true, "motion_movesteps"],
  ]);
  expect(await written()).toBe(before);
  // The blocks were taken off and put back, yet the user has nothing to undo.
  expect(await steps()).toBe(0);
  expect(errors).toEqual([]);
});

test("a duplicate hangs at the pointer until a click and is one step, its comment beside it", async () => {
  const before = await written();
  const { x, y } = await grip("move");
  await page.mouse.click(x, y, { button: "right" });
  await page.locator(".goog-menuitem", { hasText: "Duplicate" }).click();
  await page.mouse.move(700, 500, { steps: 4 });
  // The menu has closed and no button is held, but the copy already lies on the drag surface:
  // `carry` keeps the gesture alive.
  expect(await page.locator(".blocklyBlockDragSurface .blocklyDragging").count()).toBe(1);
  // The press of this click only clears `carries`; it is the release that ends the drag and drops
  // the copy.
  await page.mouse.click(700, 500);
  await settle();
  // How far each comment stands from its block, rounded to whole units. `insertCopy` shifts both
  // by the same amount, so original and copy must give the same pair.
  const distances = await page.evaluate(() =>
    (workspace.getTopComments(false) as any[]).map((comment) => {
      const block = comment.block_.getRelativeToSurfaceXY();
      const { x, y } = comment.getXY();
      return [x - block.x, y - block.y].map(Math.round).join();
    }),
  );
  expect(distances).toHaveLength(2);
  expect(distances[0]).toBe(distances[1]);
  const dropped = await written();
  await page.keyboard.press("Control+z");
  await settle();
  expect(await written()).toBe(before);
  await page.keyboard.press("Control+Shift+z");
  await settle();
  // The XML contains ids, so redo has to bring back the same blocks at the same place, not just
  // similar ones.
  expect(await written()).toBe(dropped);
  expect(errors).toEqual([]);
});

test("a script that is read from the right goes back to where it stood", async () => {
  await open("&rtl=1");
  const before = await written();
  // Such a script begins at its right edge, so the point is measured from there; `grip` measures
  // from the left.
  const box = (await page.locator('[data-id="hat"] > .blocklyPath').first().boundingBox())!;
  const [x, y] = [box.x + box.width - 8, box.y + box.height / 2];
  await page.mouse.move(x, y);
  await page.mouse.down();
  await page.mouse.move(x - 200, y + 100, { steps: 4 });
  await page.mouse.up();
  await settle();
  expect(await written()).not.toBe(before);
  await page.keyboard.press("Control+z");
  await settle();
  expect(await written()).toBe(before);
});

test("Escape and undo end a drag where it began, whatever is dragged, and leave no step", async () => {
  const before = await written();
  const comment = (await page.locator(".zorbelCommentTopBar").boundingBox())!;
  const background = await page.evaluate(() => Math.round(Math.hypot(workspace.scrollX, workspace.scrollY)));
  // Off the palette, over which the second one would be deleted.
  for (const [{ x, y }, end, key] of [
    [await grip("move"), 800, "Escape"],
    [await grip("move"), 800, "Control+z"],
    [await grip("hat"), 200, "Escape"],
    [{ x: comment.x + 90, y: comment.y + 10 }, 200, "Escape"],
    [{ x: 900, y: 600 }, 800, "Escape"],
  ] as const) {
    await page.mouse.move(x, y);
    await page.mouse.down();
    await page.mouse.move(end, 400, { steps: 4 });
    await page.keyboard.press(key);
    // The button is still down after the key. Neither this move nor the release may take up the
    // drag again or count as a click.
    await page.mouse.move(end + 20, 420);
    await page.mouse.up();
    await settle();
    expect(await written()).toBe(before);
  }
  // The last round drags the background, and scrolling does not show in the XML, so it is compared
  // on its own.
  expect(await page.evaluate(() => Math.round(Math.hypot(workspace.scrollX, workspace.scrollY)))).toBe(background);
  expect(await steps()).toBe(0);
  expect(errors).toEqual([]);
});

test("a copy that is not wanted takes the variables along that came with it", async () => {
  const names = () =>
    page.evaluate(() =>
      workspace
        .getVariableMap()
        .getAllVariables()
        .map((one) => one.getName()),
    );
  const before = await names();
  const hang = () =>
    page.evaluate(() => {
      // The field names a variable that the workspace lacks, so making the block also makes the
      // variable.
      const copy = kit.Xml.textToDom(
        '<block type="data_variable"><field name="VARIABLE" id="new">mine</field></block>',
      );
      kit.Clipboard.take(copy as never, { clientX: 700, clientY: 400 } as never);
    });
  await page.mouse.move(700, 400);
  await hang();
  // The variable exists while the copy is still hanging, before anything is dropped. That is why
  // Escape has more to remove than the block.
  expect(await names()).toEqual([...before, "mine"]);
  await page.keyboard.press("Escape");
  expect(await names()).toEqual(before);
  expect(await steps()).toBe(0);

  // The same copy once more, now dropped by a click: this time the variable has to stay.
  await hang();
  await page.mouse.click(720, 420);
  await settle();
  expect(await names()).toEqual([...before, "mine"]);
  expect(errors).toEqual([]);
});

test("a block goes back alone when what it hung on was deleted meanwhile", async () => {
  const { x, y } = await grip("move");
  await page.mouse.move(x, y);
  await page.mouse.down();
  await page.mouse.move(800, 400, { steps: 4 });
  // The dragged block is off the hat by now, so it survives although `dispose(false)` takes along
  // whatever still hangs below.
  await page.evaluate(() => workspace.getBlockById("hat")!.dispose(false));
  await page.keyboard.press("Escape");
  await page.mouse.up();
  await settle();
  // A direct child of the canvas is a block at the top level, so this finds nothing if the block
  // is still on the drag surface or within another.
  const box = (await page.locator('.blocklyBlockCanvas > [data-id="move"] > .blocklyPath').first().boundingBox())!;
  expect(Math.hypot(box.x + 6 - x, box.y + 10 - y)).toBeLessThan(5);
  expect(await written()).toContain(
    '<xml xmlns="http://www.w3.org/1999/xhtml"><block type="motion_movesteps" id="move" x="40"',
  );
  expect(errors).toEqual([]);
});

test("two fingers stretch the drawing as far as they part, around their middle", async () => {
  const session = await page.context().newCDPSession(page);
  // The index of a place serves as the id of the finger, which keeps the two apart from one call
  // to the next. Without places, all fingers are lifted.
  const touch = (type: "touchStart" | "touchMove" | "touchEnd", ...places: number[]) => {
    const touchPoints = places.map((x, id) => ({ x, y: 400, id }));
    return session.send("Input.dispatchTouchEvent", { type, touchPoints });
  };
  // The point of the drawing that lies under x = 700 in the window, the middle between the
  // fingers.
  const surfaceX = () =>
    page.evaluate(() => (700 - workspace.getMetrics().absoluteLeft - workspace.scrollX) / workspace.scale);
  const middle = await surfaceX();
  await touch("touchStart", 660, 740);
  // The fingers start 80 apart and end 160 apart. `handlePinch` sees 1.25, 1.5, 1.75 and 2 times
  // the first distance and zooms by the change between them, which adds up to a scale of 2.
  for (const part of [50, 60, 70, 80]) await touch("touchMove", 700 - part, 700 + part);
  await touch("touchEnd");
  await settle();
  expect(await page.evaluate(() => workspace.scale)).toBeCloseTo(2);
  expect(await surfaceX()).toBeCloseTo(middle, 0);
});

test("the code area leaves a finger alone that has something else in hand", async () => {
  const session = await page.context().newCDPSession(page);
  const touch = (
    type: "touchStart" | "touchMove" | "touchEnd",
    ...touchPoints: { id: number; x: number; y: number }[]
  ) => session.send("Input.dispatchTouchEvent", { type, touchPoints });
  await page.evaluate(() => {
    const window = document.body.appendChild(document.createElement("div"));
    // `touch-action: none` keeps the browser from scrolling with the finger itself, which would
    // end the pointer moves.
    window.setAttribute(
      "style",
      "position: fixed; inset: 0 0 auto auto; width: 200px; height: 100px; touch-action: none",
    );
    const moves: number[] = ((globalThis as any).moves = []);
    addEventListener("pointermove", ({ clientY }) => moves.push(clientY));
  });
  const corner = (await page.locator("body > div").last().boundingBox())!;
  const held = { id: 1, x: corner.x + 20, y: 50 };
  const place = () => page.evaluate(() => [workspace.scrollX, workspace.scrollY]);
  const before = await place();
  await touch("touchStart", held);
  // The second finger begins a gesture in the code area. The first is not among its `pointers`, so
  // `handleMove` must ignore it.
  await touch("touchStart", held, { id: 2, x: 700, y: 400 });
  for (const y of [80, 120]) await touch("touchMove", { ...held, y }, { id: 2, x: 700, y: 400 });
  // Proves that the moves of the first finger did reach the page. Otherwise an unmoved background
  // would say nothing.
  await expect.poll(() => page.evaluate(() => (globalThis as any).moves)).toEqual([80, 120]);
  expect(await place()).toEqual(before);
  await touch("touchEnd");
  expect(errors).toEqual([]);
});

test("two fingers on blocks of the palette hold nothing once they are lifted", async () => {
  const session = await page.context().newCDPSession(page);
  const places = await page.evaluate(() =>
    [...document.querySelectorAll(".blocklyFlyout .blocklyDraggable > .blocklyPath")].slice(0, 2).map((block) => {
      const { left, top } = block.getBoundingClientRect();
      return { x: left + 6, y: top + 10 };
    }),
  );
  // The kinds of event form the outer loop, so the input for both fingers is sent for pressing
  // before any is sent for moving or lifting.
  for (const type of ["touchStart", "touchMove", "touchEnd"] as const) {
    for (const [id, { x, y }] of places.entries()) {
      const touchPoints = [{ id, x: type === "touchStart" ? x : x + 40, y }];
      await session.send("Input.dispatchTouchEvent", { type, touchPoints });
    }
  }
  // A gesture left behind here would still be the current one at the next press.
  expect(await page.evaluate(() => workspace.currentGesture_)).toBe(null);
  expect(errors).toEqual([]);
});

test("a finger that the system takes away deletes nothing and clicks nothing", async () => {
  const session = await page.context().newCDPSession(page);
  const before = await written();
  await page.evaluate(() => {
    const clicks: string[] = ((window as any).clicks = []);
    workspace.addChangeListener((event: any) => event.element === "stackClick" && clicks.push(event.blockId));
  });
  const { x, y } = await grip("move");
  // Over the palette, and still where it pressed.
  for (const end of [150, x]) {
    await session.send("Input.dispatchTouchEvent", { type: "touchStart", touchPoints: [{ x, y }] });
    await session.send("Input.dispatchTouchEvent", { type: "touchMove", touchPoints: [{ x: end, y }] });
    await session.send("Input.dispatchTouchEvent", { type: "touchCancel", touchPoints: [] });
    await settle();
  }
  expect(await written()).toBe(before);
  expect(await page.evaluate(() => (window as any).clicks)).toEqual([]);
  expect(await steps()).toBe(0);
  expect(errors).toEqual([]);
});

test("a drag may begin with a made-up press and ends with the next release", async () => {
  await page.mouse.move(500, 300);
  await page.mouse.down();
  await page.evaluate(() => {
    const block = workspace.getBlockById("hat")!;
    // A plain object with just the fields and methods needed here stands in for a real event; the
    // two methods have nothing to stop.
    const event = {
      type: "mousedown",
      clientX: 500,
      clientY: 300,
      preventDefault() {},
      stopPropagation() {},
      target: block.getSvgRoot(),
    };
    (workspace.getGesture(event as never) as any).startDragWithFakeEvent(event, block);
  });
  await page.mouse.move(600, 420, { steps: 3 });
  await page.mouse.up();
  await settle();
  const { x, y } = await page.evaluate(() => workspace.getBlockById("hat")!.getRelativeToSurfaceXY());
  // The hat began at 40, 40 and the pointer went from 500, 300 to 600, 420. At scale 1 that is 100
  // and 120 units, hence 140 and 160.
  expect([x, y]).toEqual([140, 160]);
  expect(await page.evaluate(() => workspace.isDragging())).toBe(false);
  expect(errors).toEqual([]);
});

test.each([
  ["pressed", 0],
  ["dragged", 60],
])("a script that vanishes while it is %s leaves nothing in the hand", async (_how, way) => {
  // Added to what is there, so that one script remains to be dragged once the other is gone.
  await page.evaluate(() =>
    kit.Xml.domToWorkspace(
      kit.Xml.textToDom('<xml><block type="looks_hide" id="left" x="40" y="300"/></xml>'),
      workspace,
    ),
  );
  await settle();
  const { x, y } = await grip("hat");
  await page.mouse.move(x, y);
  await page.mouse.down();
  await page.mouse.move(x + way, y + way, { steps: 3 });
  await page.evaluate(() => workspace.getBlockById("hat")!.dispose(false));
  // The button is still held, but there is nothing left to move. This must not fail or take hold
  // of anything else.
  await page.mouse.move(x + 100, y + 100, { steps: 3 });
  await page.mouse.up();

  const left = await grip("left");
  await page.mouse.move(left.x, left.y);
  await page.mouse.down();
  await page.mouse.move(left.x + 100, left.y, { steps: 3 });
  await page.mouse.up();
  await settle();
  // An ordinary drag works again, so the earlier gesture is over. The pointer went 100 to the
  // right; half of it is enough to tell.
  expect((await grip("left")).x).toBeGreaterThan(left.x + 50);
  expect(errors).toEqual([]);
});

test("a reporter dropped on the head of a custom block, or on an argument in it, takes the place of neither", async () => {
  await page.evaluate(() => {
    // The id in `argumentids` is the name of the `value` below, which is how the argument finds
    // its place in the head.
    const mutation = `<mutation proccode="hop %s" argumentids='["a"]' argumentnames='["far"]' argumentdefaults='[""]' warp="false"/>`;
    const argument = `<value name="a"><shadow type="argument_reporter_string_number" id="far"><field name="VALUE">far</field></shadow></value>`;
    const head = `<shadow type="procedures_prototype" id="head">${mutation}${argument}</shadow>`;
    const xml = `<xml><block type="procedures_definition" x="40" y="40"><value name="custom_block">${head}</value></block>
      <block type="motion_xposition" id="reporter" x="40" y="300"/></xml>`;
    kit.Xml.clearWorkspaceAndLoadFromXml(kit.Xml.textToDom(xml), workspace);
  });
  await settle();
  for (const place of ["head", "far"]) {
    // Both points are read anew in each round, since the reporter stays where the last drop left
    // it.
    const [from, to] = [await grip("reporter"), await grip(place)];
    await page.mouse.move(from.x, from.y);
    await page.mouse.down();
    await page.mouse.move(to.x, to.y, { steps: 4 });
    await page.mouse.up();
    await settle();
    expect(await page.evaluate(() => workspace.getBlockById("reporter")!.getParent()), place).toBe(null);
    expect(await page.evaluate(() => workspace.getBlockById("far")?.getParent()?.id), place).toBe("head");
  }
  expect(errors).toEqual([]);
});

const glide = `<block type="motion_glidesecstoxy"/>`;
test.each([
  [
    "a reporter",
    `<value name="MESSAGE"><block type="motion_xposition" id="former"/></value><next>${glide}</next>`,
    `<block type="motion_yposition" id="newcomer" x="40" y="300"/>`,
  ],
  [
    "a command",
    `<next><block type="looks_hide" id="former"/></next>`,
    `<block type="motion_glidesecstoxy" id="newcomer" x="40" y="300"><next><block type="control_stop"/></next></block>`,
  ],
])("%s that is pushed out stands beside the script, which would hide it", async (_what, inside, newcomer) => {
  await page.evaluate((scripts) => {
    const xml = kit.Xml.textToDom(`<xml>${scripts}</xml>`);
    kit.Xml.clearWorkspaceAndLoadFromXml(xml, workspace);
  }, `<block type="looks_say" id="say" x="40" y="40">${inside}</block>${newcomer}`);
  await settle();
  // Both points have the same distance from their block's corner, so the newcomer is dropped with
  // its corner on that of the former block.
  const [from, to] = [await grip("newcomer"), await grip("former")];
  await page.mouse.move(from.x, from.y);
  await page.mouse.down();
  await page.mouse.move(to.x, to.y, { steps: 4 });
  await page.mouse.up();
  const isCovered = () =>
    page.evaluate(() => {
      // The selector also finds blocks nested in the given one, so for `say` it yields the whole
      // script, newcomer included. The first box of `former` is its own outline.
      const boxes = (id: string) =>
        [...document.querySelectorAll(`[data-id="${id}"] .blocklyPath`)].map((path) => path.getBoundingClientRect());
      const [own] = boxes("former");
      return boxes("say").some(
        ({ left, top, right, bottom }) =>
          left < own!.right && own!.left < right && top < own!.bottom && own!.top < bottom,
      );
    });
  // Polled, since the drop and the move aside may be finished some time after the release.
  await expect.poll(() => page.evaluate(() => workspace.getBlockById("newcomer")!.getParent()?.id)).toBe("say");
  await expect.poll(isCovered).toBe(false);
  // One undo must take back both the drop and the push, so that the former block is in its old
  // place again.
  await page.keyboard.press("Control+z");
  await expect.poll(() => page.evaluate(() => workspace.getBlockById("former")!.getParent()?.id)).toBe("say");
  expect(errors).toEqual([]);
});
