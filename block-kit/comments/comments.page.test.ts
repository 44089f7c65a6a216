/*
 * Checks comments in a real browser page, where focus, the browser's own undo, touch input and
 * drawing take part. A test opens a page with `openKitPage`, acts on it through the mouse, the
 * keyboard or calls run inside `page.evaluate`, and compares what the workspace then holds.
 * Functions given to `page.evaluate` run in the page, so they share nothing with the test but what
 * they return or leave on `window`. Events and drawing come later than the call that causes them,
 * hence the flushes, awaited frames and polls between a step and its check.
 */
import { expect, test } from "vitest";
import { openKitPage } from "../testing/page.ts";

test("typed text is told after a rest or before a save, once, and undone in one step", async () => {
  const { page, errors } = await openKitPage("page=empty&toolbox=1&scale=1");
  await page.evaluate(() => {
    const told: unknown[] = ((window as any).told = []);
    // The height comes before the width, so this is 200 wide and 120 high. The fixed id lets later
    // steps find the comment again.
    const comment = new kit.WorkspaceComment(workspace, "one", 120, 200, false, "note");
    comment.moveTo(60, 60);
    // Creation and move are told before the undo stack is emptied and the listener added. Told
    // later, they would land in the stack after all.
    kit.Events.flush();
    workspace.clearUndo();
    workspace.addChangeListener((event: any) => event.type === "comment_change" && told.push(event.newContents));
  });
  await page.locator("textarea.zorbelCommentTextarea").click();
  await page.keyboard.press("Control+End");
  // In one go, since a busy machine may be slow enough for a rest between two keys.
  const told = await page.evaluate(() => {
    const { told } = window as any;
    // Each inserted letter fires an input event, which starts the rest of 1000 ms anew. No timer
    // can run before this function returns, so only the flush can have the text told.
    for (const key of " two") document.execCommand("insertText", false, key);
    // A copy, because the listener goes on pushing into the same array and `early` would otherwise
    // show the later event too.
    const early = [...told];
    kit.Events.flush();
    return { early, afterSave: told };
  });
  expect(told).toEqual({ early: [], afterSave: [{ text: "one two" }] });

  // Keys belong to the text while it is edited.
  await page.keyboard.press("Backspace");
  // Backspace must take the last letter, leaving "one tw", and not delete the comment as it would
  // a selected item.
  expect(await page.evaluate(() => (workspace.getCommentById("note") as any) !== null)).toBe(true);
  await page.evaluate(() => {
    const field = document.activeElement as HTMLElement;
    // Leaving the field tells the Backspace and ends its step, so what follows gets a step of its
    // own.
    field.blur();
    field.focus();
    // Two flushes make two change events, "one tw!" and "one tw!?". Both carry the same group,
    // since only a rest or a blur clears the step, so a single undo goes back to "one tw".
    for (const key of "!?") {
      document.execCommand("insertText", false, key);
      kit.Events.flush();
    }
    workspace.undo(false);
  });
  expect(await page.locator("textarea.zorbelCommentTextarea").inputValue()).toBe("one tw");
  expect(errors).toEqual([]);
});

test("a new comment goes in one step, however slowly it was written", async () => {
  const { page } = await openKitPage("page=script&toolbox=1&scale=1");
  const written = () => page.evaluate(() => kit.Xml.domToText(kit.Xml.workspaceToDom(workspace)));
  const before = await written();
  // The first place is a block, whose menu gives a comment that hangs at it; the second is the
  // empty area, which gives a free one.
  for (const place of [".blocklyBlockCanvas [data-id=say] > .blocklyPath", ".blocklyMainBackground"]) {
    const { x, y } = (await page.locator(place).first().boundingBox())!;
    const [dx, dy] = place.includes("say") ? [6, 10] : [1100, 700];
    await page.mouse.click(x + dx, y + dy, { button: "right" });
    await page.locator(".goog-menuitem", { hasText: "Add Comment" }).click();
    for (const word of ["one", " two"]) {
      await page.keyboard.type(word);
      // Tells each word as a separate event, as a slow writer would cause. They still belong to
      // the step that made the comment, because the field noted that group when it got the focus.
      await page.evaluate(() => kit.Events.flush());
    }
    // Takes the focus out of the text, so that Ctrl+Z reaches the workspace and not the field.
    await page.mouse.click(1200, 800);
    expect(await written()).toContain("one two");
    await page.keyboard.press("Control+z");
    expect(await written()).toBe(before);
  }
});

test("Ctrl+Z in a new comment takes back what was typed, then the comment; Escape leaves the text", async () => {
  const { page } = await openKitPage("page=script&toolbox=1&scale=1");
  const written = () => page.evaluate(() => kit.Xml.domToText(kit.Xml.workspaceToDom(workspace)));
  const field = page.locator("textarea.zorbelCommentTextarea:focus");
  const before = await written();
  const add = async () => {
    await page.mouse.click(1200, 700, { button: "right" });
    await page.locator(".goog-menuitem", { hasText: "Add Comment" }).click();
  };
  await add();
  // Nothing was typed, so no input event follows the key. The comment then finds its own group on
  // top of the undo stack and undoes the step that made it.
  await page.keyboard.press("Control+z");
  // Polled, since the comment decides in a timeout after the key, when the browser has had its
  // turn.
  await expect.poll(written).toBe(before);

  await add();
  await page.keyboard.type("one");
  await page.evaluate(() => kit.Events.flush());
  // The browser takes back "one" itself and fires an input event, which keeps the comment in
  // place. Only the second press finds nothing more to take back.
  await page.keyboard.press("Control+z");
  expect(await field.inputValue()).toBe("");
  await page.keyboard.press("Control+z");
  await expect.poll(written).toBe(before);

  await add();
  await page.keyboard.type("two");
  await page.keyboard.press("Escape");
  expect(await field.count()).toBe(0);
  // Escape blurs the field, and the blur tells the typed text without waiting for the rest.
  expect(await written()).toContain("two");
  // An older comment is left alone: whoever looks for what was typed there must not lose other work.
  await page.locator("textarea.zorbelCommentTextarea").click();
  // The click focused the field outside any step, so the noted group is empty and the key handler
  // stops before it could undo the workspace.
  await page.keyboard.press("Control+z");
  // Gives a wrongly started undo the time to happen, as it would run in a timeout.
  await page.evaluate(() => new Promise((done) => setTimeout(done)));
  expect(await written()).toContain("</comment>");
});

test("listeners know where comments stand, also on blocks that are pushed away or stay where they were pasted", async () => {
  const { page } = await openKitPage("page=empty&toolbox=1&scale=1");
  await page.evaluate(() => {
    // The last place that events told for each comment id. A comment at a block is told by the XML
    // of the block's create event, a free one by its own, and later moves of both by
    // `comment_move`.
    const heard: Record<string, string> = ((window as any).heard = {});
    // XML attributes are strings and coordinates are numbers, so both become rounded text such as
    // "40,200" that can be compared.
    const place = ({ x, y }: { x: unknown; y: unknown }) => [x, y].map((each) => Math.round(Number(each))).join();
    workspace.addChangeListener((event: any) => {
      const made = event.type === "create" ? event.xml.querySelector("comment") : null;
      if (made) heard[made.id] = place({ x: made.getAttribute("x"), y: made.getAttribute("y") });
      if (event.type === "comment_create") heard[event.commentId] = place(event.xy);
      if (event.type === "comment_move") heard[event.commentId] = place(event.newCoordinate);
    });
    (window as any).shown = () =>
      Object.fromEntries(workspace.getTopComments(false).map((comment: any) => [comment.id, place(comment.getXY())]));
  });
  const known = () => page.evaluate(() => [(window as any).heard, (window as any).shown()]);
  const agree = async () => {
    await page.evaluate(() => new Promise((done) => requestAnimationFrame(() => setTimeout(done, 60))));
    const [heard, shown] = await known();
    // Compares the whole maps, so a comment nobody was told of fails as well as one told at a
    // wrong place.
    expect(heard).toEqual(shown);
    return Object.keys(shown).length;
  };
  await page.evaluate(() => {
    kit.Xml.domToWorkspace(
      kit.Xml.textToDom(`<xml><block type="looks_show" id="show" x="40" y="40"/></xml>`),
      workspace,
    );
    const block = workspace.getBlockById("show") as any;
    block.setCommentText("why");
    // As drawing does it with scripts that lie on one another.
    block.moveBy(35, 30);
  });
  expect(await agree()).toBe(1);
  await page.mouse.move(600, 500);
  await page.evaluate(() => {
    const copy = kit.Clipboard.copyOf(workspace.getBlockById("show") as never);
    kit.Clipboard.take(copy, { clientX: 600, clientY: 500 });
  });
  // The pointer already rests at 600, 500, so press and release come without a move and the copy
  // stays where it was pasted.
  await page.mouse.down();
  await page.mouse.up();
  expect(await agree()).toBe(2);
});

test("a comment goes with its block also when steps are redone faster than they are drawn", async () => {
  const { page } = await openKitPage("page=script&toolbox=1&scale=1");
  const [before, after] = await page.evaluate(async () => {
    const block = workspace.getTopBlocks(true)[0] as any;
    for (const step of [() => block.setCommentText("note"), () => block.moveBy(70, 50)]) {
      kit.Events.setGroup(true);
      step();
      kit.Events.setGroup(false);
      // Lets drawing settle after each step, so that the comment has found its place before the
      // block moves.
      for (let i = 0; i < 3; i++) await new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
    }
    const place = () => ({ ...block.comment.getXY() });
    const before = place();
    // Takes back the move, then the comment, and redoes them in that order, with no frame in
    // between. `place` reads `block.comment` anew, as redo may have made another object.
    for (const isRedo of [false, false, true, true]) workspace.undo(isRedo);
    return [before, place()];
  });
  expect(after).toEqual(before);
});

test("a comment that made room for a new block stands in the same place after undo and redo, and pushes no script", async () => {
  const { page } = await openKitPage("page=empty&toolbox=1&scale=1");
  const [before, after, undone, redone] = await page.evaluate(async () => {
    const drawn = async () => {
      for (let i = 0; i < 3; i++) await new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
    };
    const show = `<block type="looks_show" id="show"><comment id="note" x="300" y="90">why</comment></block>`;
    const script = `<xml><block type="event_whenflagclicked" id="hat" x="40" y="40"><next>${show}</next></block></xml>`;
    kit.Xml.domToWorkspace(kit.Xml.textToDom(script), workspace);
    await drawn();
    workspace.clearUndo();
    const block = (id: string) => workspace.getBlockById(id) as any;
    const places = () => {
      const other = block("other")?.getRelativeToSurfaceXY();
      return { note: { ...(workspace.getCommentById("note") as any).getXY() }, other: other && { ...other } };
    };
    kit.Events.setGroup(true);
    const hide = workspace.newBlock("looks_hide") as any;
    hide.initSvg();
    hide.moveBy(400, 300);
    // Goes between the hat and "show", which moves down. The comment's own move below belongs to
    // the same group, so one undo must reverse both.
    block("hat").nextConnection.connect(hide.previousConnection);
    kit.renderNow(workspace);
    (workspace.getCommentById("note") as any).moveBy(0, 200);
    kit.Events.setGroup(false);
    await drawn();
    // As close to the end of the longer script as people may leave it.
    const { x, y } = block("show").nextConnection;
    const other = `<xml><block type="looks_nextcostume" id="other" x="${x + 8}" y="${y + 8}"/></xml>`;
    // Keeps the other script out of the undo stack, so undo and redo touch only the group above.
    kit.Events.disable();
    kit.Xml.domToWorkspace(kit.Xml.textToDom(other), workspace);
    kit.Events.enable();
    await drawn();
    const after = places();
    const seen = [];
    for (const isRedo of [false, true]) {
      workspace.undo(isRedo);
      await drawn();
      seen.push(places());
    }
    return [{ x: 300, y: 90 }, after, ...seen] as any;
  });
  expect([undone.note, redone]).toEqual([before, after]);
  expect(undone.other).toEqual(after.other);
});

test.each(["", "&rtl=1"])("comments cover neither their script nor one another (%s)", async (query) => {
  const { page, errors } = await openKitPage(`page=script&scale=1${query}`);
  const covered = await page.evaluate(async () => {
    // "say" and "cast" stand above wider blocks.
    for (const id of ["say", "cast", "move"]) (workspace.getBlockById(id) as any).setCommentText(id);
    kit.Clipboard.copy(workspace.getBlockById("say") as never);
    kit.Clipboard.paste();
    const free = new kit.WorkspaceComment(workspace, "free");
    free.moveTo(workspace.RTL ? -40 : 40, 200);
    const boxes = () =>
      (workspace.getTopComments(false) as any[]).map((comment) =>
        comment.view.root.querySelector(".zorbelCommentRect").getBoundingClientRect(),
      );
    // Boxes that merely share an edge do not touch: with one ending at 100 and the next starting
    // at 100, the comparison is false.
    const touch = (a: DOMRect, b: DOMRect) =>
      a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
    const paths = (script: Element) =>
      [...script.querySelectorAll(".blocklyPath")].map((path) => path.getBoundingClientRect());
    const found: string[] = [];
    const check = (when: string, scripts: Element[], own: DOMRect[]) => {
      own.forEach((box, i) => {
        if (own.some((other, j) => j > i && touch(box, other))) found.push(`${when}: a comment lies on another`);
        if (scripts.flatMap(paths).some((path) => touch(box, path))) found.push(`${when}: a comment lies on code`);
      });
    };
    const script = workspace.getBlockById("flag")!.getSvgRoot();
    check("new", [script], boxes().slice(0, 3));
    // Without scripts, only the comments are compared with one another here.
    check("copied", [], boxes().slice(0, 5));
    workspace.cleanUp();
    await new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
    check(
      "tidied",
      [...workspace.getTopBlocks(false)].map((block) => block.getSvgRoot()),
      boxes(),
    );
    return found;
  });
  expect(covered).toEqual([]);
  expect(errors).toEqual([]);
});

test("a comment that is too long to be shown stays whole when somebody clicks on it", async () => {
  const { page } = await openKitPage("page=empty&toolbox=1&scale=1");
  const found = await page.evaluate(() => {
    // 600,000 letters in 100,000 lines. The first 50,000 letters still hold over 8000 lines, so
    // the limit of 3000 lines decides, and about 18,000 letters are shown.
    const text = "line\r\n".repeat(1e5);
    const comment = new kit.WorkspaceComment(workspace, text);
    const { textarea } = comment.view!;
    textarea.focus();
    // The blur ends typing, but without an input event the text is not read back from the field,
    // which holds only the beginning and has other line ends.
    textarea.blur();
    return [comment.getText() === text, textarea.value.length < 1e5];
  });
  expect(found).toEqual([true, true]);
});

test("a finger takes a comment by its bar, though it touches the text below as well", async () => {
  const { page } = await openKitPage("page=empty&toolbox=1&scale=1");
  await page.evaluate(() => new kit.WorkspaceComment(workspace, "one", 120, 200, false, "note").moveTo(60, 60));
  const session = await page.context().newCDPSession(page);
  const bar = (await page.locator(".zorbelCommentTopBar").boundingBox())!;
  // Three quarters down a bar 32 high is 24. With a radius of 12 the finger reaches to 36, over
  // the text below.
  const [x, y] = [bar.x + bar.width / 2, bar.y + (bar.height * 3) / 4];
  for (const way of [0, 20, 40, 60]) {
    const touchPoints = [{ x: x + way, y, radiusX: 12, radiusY: 12 }];
    await session.send("Input.dispatchTouchEvent", { type: way ? "touchMove" : "touchStart", touchPoints });
  }
  await session.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] });
  // The comment stood at 60 and the finger went 60 to the right, at scale 1.
  expect(await page.evaluate(() => (workspace.getCommentById("note") as any).getXY().x)).toBe(120);
});

test("a finger pulls a comment larger, unless the system takes it away", async () => {
  const { page, errors } = await openKitPage("page=empty&toolbox=1&scale=1");
  await page.evaluate(() => new kit.WorkspaceComment(workspace, "one", 120, 200, false, "note").moveTo(60, 60));
  const session = await page.context().newCDPSession(page);
  const size = async () => {
    const { width, height } = (await page.locator(".zorbelCommentRect").boundingBox())!;
    return [width, height].map(Math.round);
  };
  const pull = async (end: "touchEnd" | "touchCancel") => {
    const box = (await page.locator(".zorbelCommentResize").boundingBox())!;
    const [x, y] = [box.x + box.width / 2, box.y + box.height / 2];
    await session.send("Input.dispatchTouchEvent", { type: "touchStart", touchPoints: [{ x, y }] });
    for (const way of [20, 40, 60, 80]) {
      const touchPoints = [{ x: x + way, y: y + way }];
      await session.send("Input.dispatchTouchEvent", { type: "touchMove", touchPoints });
    }
    await session.send("Input.dispatchTouchEvent", { type: end, touchPoints: [] });
  };
  const [width, height] = await size();
  await pull("touchEnd");
  await expect.poll(size).toEqual([width + 80, height + 80]);
  // The moves enlarge the comment again, but a cancelled pointer reports the size from the start
  // of this pull, so the 80 gained before remain and no more are added.
  await pull("touchCancel");
  await expect.poll(size).toEqual([width + 80, height + 80]);
  expect(errors).toEqual([]);
});
