/*
 * Edits a script in a real browser page, by mouse, by keyboard and through the kit, and compares
 * the workspace's XML before and after. A fresh page is opened for each test and its XML kept, so
 * that one undo can be checked to restore exactly that text. Functions given to the page run there
 * and not in the test's process: values reach them as arguments, and plain data comes back.
 */
import type { Page } from "playwright-core";
import { beforeEach, expect, test } from "vitest";
import { openKitPage } from "./testing/page.ts";

let page: Page;
let errors: string[];
/**
 * What an undo has to lead back to. A test that first prepares the workspace must take this text
 * anew, or its preparation would count as part of the edit.
 */
let before: string;

beforeEach(async () => {
  ({ page, errors } = await openKitPage("page=script&scale=1&toolbox=1"));
  before = await written();
});

const written = () => page.evaluate(() => kit.Xml.domToText(kit.Xml.workspaceToDom(workspace)));

/** A place on the body of a block where no field lies. */
const grip = (id: string, palette = false) =>
  page.evaluate(
    ([id, palette]) => {
      // The palette shows its blocks in a workspace of its own, so their ids are not found in the
      // code area.
      const owner = palette ? workspace.getFlyout()!.getWorkspace() : workspace;
      const { left, top } = owner.getBlockById(id as string)!.pathObject.svgPath.getBoundingClientRect();
      // Measured in the window, as the mouse needs it, from the corner of the block's outline: a
      // corner at 200, 300 gives 206, 310. Scrolling or gliding afterwards makes the place stale.
      return { x: left + 6, y: top + 10 };
    },
    [id, palette] as const,
  );

type Place = { x: number; y: number };

async function drag(from: Place, to: Place): Promise<void> {
  await page.mouse.move(from.x, from.y);
  await page.mouse.down();
  // Twice at the end: the marker makes room, which moves what the block aims at.
  for (const part of [0.2, 0.5, 0.8, 1, 1]) {
    // From x = 100 to x = 700 the pointer stops at 220, 400, 580, 700 and 700. The steps between
    // let the press grow into a drag before the block reaches its target.
    await page.mouse.move(from.x + (to.x - from.x) * part, from.y + (to.y - from.y) * part);
  }
  await page.mouse.up();
  await settle();
}

/**
 * The pause begins inside a frame, so what was waiting for that frame is drawn, and short timers
 * that it set can still run before the test goes on.
 */
const settle = () => page.evaluate(() => new Promise((done) => requestAnimationFrame(() => setTimeout(done, 30))));

/** One step back, and everything is as it was. */
async function expectOneStepBack(): Promise<void> {
  // Without this an action that did nothing would pass, since the text would be equal at the end
  // as well.
  expect(await written()).not.toBe(before);
  await page.evaluate(() => workspace.undo(false));
  await settle();
  expect(await written()).toBe(before);
  expect(errors).toEqual([]);
}

/** The palette glides to a category. */
async function showCategory(id: string): Promise<void> {
  await page.evaluate((id) => (workspace.getToolbox() as any).setSelectedCategoryById(id), id);
  // A place measured during the glide would be wrong by the time the mouse gets there.
  await page.waitForFunction(() => (workspace.getFlyout() as any).scrollTarget === null);
}

/**
 * Null stands for a block at the top as well as for one that does not exist.
 */
const parentOf = (id: string) => page.evaluate((id) => workspace.getBlockById(id)?.getParent()?.id ?? null, id);

test("a reporter goes out of its slot and into another", async () => {
  await drag(await grip("var2"), { x: 700, y: 600 });
  expect(await parentOf("var2")).toBeNull();
  await expectOneStepBack();

  const slot = await grip("steps");
  // The block "steps" lies in a slot of "move", so a reporter dropped on it gets "move" as its
  // parent. The reporter's place is measured again because the undo has put it back.
  await drag(await grip("var2"), { x: slot.x + 4, y: slot.y });
  expect(await parentOf("var2")).toBe("move");
  await expectOneStepBack();
});

test("a reporter goes back into a slot that takes none of its kind by hand, as files have them", async () => {
  const file = `<xml><block type="operator_not" x="600" y="500"><value name="OPERAND"><block type="motion_xposition" id="x"/></value></block></xml>`;
  await page.evaluate((text) => kit.Xml.domToWorkspace(kit.Xml.textToDom(text), workspace), file);
  await settle();
  // Taken after loading, so that the one step back ends with the loaded block still there and the
  // reporter in its slot.
  before = await written();
  const from = await grip("x");
  // Pulls the reporter 100 pixels right and down, out of the slot. The undo then has to restore a
  // connection that a drag by hand would not make.
  await drag(from, { x: from.x + 100, y: from.y + 100 });
  await expectOneStepBack();
});

test("a loop from the palette wraps the blocks on which it is dropped", async () => {
  await showCategory("control");
  const target = await grip("say");
  // Both grips lie equally far from their blocks' corners, so the loop's corner comes 2 pixels
  // right of and 2 above that of "say".
  await drag(await grip("control_repeat", true), { x: target.x + 2, y: target.y - 2 });
  const loop = await parentOf("say");
  // The loop gets its id when it is dropped, so it is known here by its type.
  expect(await page.evaluate((id) => workspace.getBlockById(id ?? "")?.type, loop)).toBe("control_repeat");
  await expectOneStepBack();
});

test("a loop carried over free blocks leaves them where they are until it is dropped", async () => {
  await drag(await grip("turn"), { x: 700, y: 600 });
  before = await written();
  await showCategory("control");
  const [loop, free] = [await grip("control_repeat", true), await grip("turn")];
  // The loop has to be held further left and higher than the free block for its mouth to meet it:
  // a grip at 706, 610 gives 690, 564.
  const around = { x: free.x - 16, y: free.y - 46 };
  await page.mouse.move(loop.x, loop.y);
  await page.mouse.down();
  await page.mouse.move(around.x, around.y, { steps: 4 });
  await settle();
  // While the loop is still held, the parent is the marker that previews the drop, not a real
  // loop.
  expect(await page.evaluate(() => workspace.getBlockById("turn")?.getParent()?.isInsertionMarker())).toBe(true);
  await page.mouse.move(loop.x, loop.y, { steps: 4 });
  await page.mouse.up();
  await settle();
  // Carried back to the palette and let go there, the loop must leave no trace: neither a new
  // block nor a free block that the marker has shifted.
  expect(await written()).toBe(before);

  // The same way once more, now with the drop at its end, shows that the place was a good one and
  // the first half did not pass for want of a connection.
  await drag(loop, around);
  expect(await parentOf("turn")).not.toBeNull();
  await expectOneStepBack();
});

test("a copied block has hidden values of its own", async () => {
  const copy = await page.evaluate(() => {
    kit.Clipboard.copy(workspace.getBlockById("say") as never, { below: false });
    return kit.Xml.domToText(kit.Xml.blockToDom(kit.Clipboard.paste() as never));
  });
  const ids = [...copy.matchAll(/<shadow type="text" id="([^"]*)"/g)].map(([, id]) => id);
  // Makes sure that the pattern found the values at all; with an empty list the next check would
  // hold for nothing.
  expect(ids).toHaveLength(3);
  // The quotes around the id make it match as a whole attribute, not as a piece of a longer id.
  expect(ids.filter((id) => before.includes(`"${id}"`))).toEqual([]);
});

test("a pasted copy of a block inside a script lies beside its original", async () => {
  const places = await page.evaluate(() => {
    const original = workspace.getBlockById("turn") as never;
    kit.Clipboard.copy(original);
    // The two pastes run before any place is read. Three different places are wanted, so the
    // second copy must not cover the first one either.
    return [original, kit.Clipboard.paste(), kit.Clipboard.paste()].map((block: any) => {
      const { x, y } = block.getRelativeToSurfaceXY();
      return `${x} ${y}`;
    });
  });
  expect(new Set(places).size).toBe(3);
});

test("a message under the value of a copied block comes along into another project", async () => {
  const heard = await page.evaluate(async () => {
    // The test's own wait cannot be called from here, as this function runs inside the page.
    const drawn = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done, 30)));
    const menu = `<shadow type="event_broadcast_menu"><field name="BROADCAST_OPTION" id="m" variabletype="broadcast_msg">new</field></shadow>`;
    const block = `<block type="event_broadcast" id="tell"><value name="BROADCAST_INPUT">${menu}<block type="operator_join"/></value></block>`;
    kit.Xml.domToWorkspace(kit.Xml.textToDom(`<xml>${block}</xml>`), workspace);
    kit.Clipboard.copy(workspace.getBlockById("tell") as never);
    workspace.clear();
    // Clearing the workspace leaves its variables, so they are deleted one by one. Otherwise the
    // message would still exist and the paste would have nothing to create.
    for (const variable of workspace.getVariableMap().getAllVariables()) workspace.deleteVariableById(variable.getId());
    kit.Clipboard.forgetIds();
    await drawn();
    const made: string[] = [];
    // Added after the wait, so that the list holds what the paste creates and nothing from the
    // clearing.
    workspace.addChangeListener((event: any) => event.type === "var_create" && made.push(event.varId));
    const copy = kit.Clipboard.paste(300, 200) as any;
    // Removing the block on top uncovers the menu beneath it, whose message can then be read.
    copy.getInputTargetBlock("BROADCAST_INPUT").dispose();
    await drawn();
    const field = copy.getInputTargetBlock("BROADCAST_INPUT").getField("BROADCAST_OPTION");
    return [field.getText(), made.includes(field.getValue())];
  });
  expect(heard).toEqual(["new", true]);
});

test("a definition in use goes with its calls, after a question", async () => {
  const questions: string[] = [];
  // Read when a dialog opens, not when the listener is added, so changing it later changes the
  // answers that follow.
  let answer = false;
  page.on("dialog", (dialog) => {
    questions.push(dialog.message());
    return answer ? dialog.accept() : dialog.dismiss();
  });
  const head = await grip("def");
  const remove = async () => {
    await page.mouse.click(head.x, head.y);
    await page.keyboard.press("Delete");
    await settle();
  };
  await remove();
  // The second way to delete a block, by dragging it away. It must ask as the key does, and a
  // refusal must put the definition back where it was.
  await drag(head, { x: 150, y: 400 });
  expect(await written()).toBe(before);
  answer = true;
  await remove();
  // Two refusals, by key and by drag, and one consent make three questions, each counting the one
  // call.
  expect(questions).toEqual(
    Array(3).fill('Delete the "jump count times if ready" block and all blocks that use it (1)?'),
  );
  const text = await written();
  expect(text).not.toContain("jump %n");
  // What followed the call now follows what stood above it.
  expect(await parentOf("pen")).toBe("key");
  await expectOneStepBack();
});

test("a call becomes a reporter beside its script, with its comment and what it holds", async () => {
  await page.evaluate(() => {
    (workspace as any).enableProcedureReturns();
    (workspace.getBlockById("call") as any).setCommentText("why", "why");
  });
  await settle();
  // The comment and the switched-on returns belong to the preparation, so the text is taken after
  // them.
  before = await written();
  /** From the block to its comment. */
  const distance = () =>
    page.evaluate(() => {
      const { comment } = workspace.getBlockById("call") as any;
      const [block, note] = [comment.block_.getRelativeToSurfaceXY(), comment.getXY()];
      return [note.x - block.x, note.y - block.y].map(Math.round);
    });
  // The block moves aside when it changes, so what must stay equal is the way from block to
  // comment, not the comment's place. Rounding takes out fractions of a pixel.
  const kept = await distance();
  const { x, y } = await grip("call");
  await page.mouse.click(x, y, { button: "right" });
  await page.locator(".goog-menuitem", { hasText: "Change To Reporter" }).click();
  await settle();
  expect(await distance()).toEqual(kept);
  expect(await parentOf("call")).toBeNull();
  // The value in the call's slot stays with it, while the block that stood below closes up to the
  // one above.
  expect(await parentOf("c1")).toBe("call");
  expect(await parentOf("pen")).toBe("key");
  await expectOneStepBack();
});

test("the code area follows the window's size while a value is shown, and the value its block", async () => {
  const middle = (selector: string) =>
    page.locator(selector).evaluate((found) => {
      const { left, right } = found.getBoundingClientRect();
      return (left + right) / 2;
    });
  await page.evaluate(() => (workspace as any).reportValue("move", "hello"));
  // The window shrinks by 100 pixels each way while the value is open, and the drawing must then
  // be exactly as large as the element around it.
  const { height, width } = page.viewportSize()!;
  await page.setViewportSize({ width: width - 100, height: height - 100 });
  await settle();
  const svg = (await page.locator(".injectionDiv > .blocklySvg").boundingBox())!;
  const area = (await page.locator(".injectionDiv").boundingBox())!;
  expect([svg.width, svg.height]).toEqual([area.width, area.height]);
  expect(await page.locator(".valueReportBox").innerText()).toBe("hello");
  // Compares the horizontal middles of the bubble and its block; less than 5 pixels between them
  // counts as centred.
  const away = (await middle(".blocklyDropDownDiv")) - (await middle('[data-id="move"] > .blocklyPath'));
  expect(Math.abs(away)).toBeLessThan(5);
  expect(errors).toEqual([]);
});

test("a stack dragged by its second block leaves the first where it is", async () => {
  await drag(await grip("turn"), { x: 700, y: 600 });
  // "move" keeps its place in the loop although the block that followed it has gone.
  expect(await parentOf("move")).toBe("repeat");
  await expectOneStepBack();
});

test("a number is typed, taken back by Escape, and is one step for undo", async () => {
  // Empties the list in place and returns what was in it. The listener holds the same array, so
  // later events still arrive, and each call gives those since the last one.
  const told = () => page.evaluate(() => (window as any).told.splice(0));
  await page.evaluate(() => {
    const list: unknown[] = ((window as any).told = []);
    workspace.addChangeListener((event: any) => event.type === "change" && list.push(event.newValue));
  });
  const { x, y } = await grip("steps");
  await page.mouse.click(x + 10, y);
  // The letter is not taken into a number, so these three keys leave 42 in the field.
  await page.keyboard.type("4x2");
  await page.keyboard.press("Escape");
  await settle();
  expect(await written()).toBe(before);
  // Whoever heard of the keys hears that they no longer hold.
  expect((await told()).at(-1)).toBe("10");

  await page.mouse.click(x + 10, y);
  await page.keyboard.type("4x2");
  await page.keyboard.press("Enter");
  await settle();
  // Several changes may be heard during typing; the last one must carry the final value, and all
  // of them must go back in one undo.
  expect((await told()).at(-1)).toBe("42");
  await expectOneStepBack();
});

test("a definition and its calls change together", async () => {
  await page.evaluate(() => {
    // Stands in for the dialog that edits a custom block and answers at once. The first argument
    // keeps its id and gets a new name, and the second is dropped.
    kit.Procedures.externalProcedureDefCallback = (mutation, callback) => {
      mutation.setAttribute("proccode", "hop %n");
      mutation.setAttribute("argumentids", '["a1"]');
      mutation.setAttribute("argumentnames", '["times"]');
      callback(mutation);
    };
    kit.Procedures.editProcedureCallback_(workspace.getBlockById("call") as never);
  });
  await settle();
  const text = await written();
  // The text occurs once for the definition and once for the call. The reporter inside the body
  // must bear the new name too, and the value 3 given in the call must survive.
  expect(text.match(/proccode="hop %n"/g)).toHaveLength(2);
  expect(text).toContain('id="argUse"><field name="VALUE">times</field>');
  expect(text).toContain('id="c1"><field name="NUM">3</field>');
  await expectOneStepBack();
});

test("a call that was copied before its custom block was changed follows it, also back again", async () => {
  const codes = await page.evaluate(() => {
    kit.Procedures.externalProcedureDefCallback = (mutation, callback) => {
      mutation.setAttribute("proccode", "hop");
      mutation.setAttribute("argumentids", "[]");
      callback(mutation);
    };
    const call = workspace.getBlockById("call") as any;
    kit.Clipboard.copy(call);
    const paste = () => {
      const made = kit.Clipboard.paste() as any;
      // The paste has to be in the history before the undo below, which would otherwise take back
      // the change of the custom block.
      kit.Events.flush();
      // Inputs with a connection are the slots for arguments: none for "hop", two for the original
      // with its number and its condition.
      const found = [made.getProcCode(), made.inputList.filter((input: any) => input.connection).length];
      workspace.undo(false);
      return found;
    };
    kit.Procedures.editProcedureCallback_(call);
    const changed = paste();
    // The pasted block has already been undone, so this step takes back the change itself. The
    // second paste comes from the same copy as the first.
    workspace.undo(false);
    return [changed, paste()];
  });
  expect(codes).toEqual([
    ["hop", 0],
    ["jump %n times if %b", 2],
  ]);
  expect(await written()).toBe(before);
  expect(errors).toEqual([]);
});

test("a copy of a definition is changed without the calls of the first one, which alone is offered before", async () => {
  const offered = () =>
    page.evaluate(() => {
      const palette = workspace.getFlyout()!.getWorkspace();
      return palette.getBlocksByType("procedures_call").map((call: any) => call.getProcCode());
    });
  await showCategory("myBlocks");
  await page.evaluate(() => {
    const copy = kit.Xml.blockToDom(workspace.getBlockById("def") as any) as Element;
    kit.Xml.domToWorkspaceBlock(copy, workspace);
  });
  await settle();
  // Two definitions now share one code, but the palette must offer a single call for them.
  expect(await offered()).toEqual(["jump %n times if %b"]);
  await page.evaluate(() => workspace.undo(false));
  const codes = await page.evaluate(() => {
    kit.Procedures.externalProcedureDefCallback = (mutation, callback) => {
      mutation.setAttribute("proccode", "hop %n times if %b");
      callback(mutation);
    };
    const code = () => (workspace.getBlockById("call") as any).getProcCode();
    const definition = workspace.getBlockById("def") as any;
    const copy = kit.Xml.domToWorkspaceBlock(kit.Xml.blockToDom(definition) as Element, workspace);
    kit.Procedures.editProcedureCallback_(copy as never);
    // Read between the two edits: changing the copy must leave the call alone, while changing the
    // first definition must reach it.
    const kept = code();
    kit.Procedures.editProcedureCallback_(definition);
    return [kept, code()];
  });
  expect(codes).toEqual(["jump %n times if %b", "hop %n times if %b"]);
});

test("a new custom block that is wider than the view begins inside it, also as the first block of all", async () => {
  const { start, view } = await page.evaluate(() => {
    workspace.clear();
    kit.Procedures.externalProcedureDefCallback = (mutation, callback) => {
      // A name of 800 characters makes the block wider than the view, so it cannot fit and its
      // beginning has to be the part in sight.
      mutation.setAttribute("proccode", "hop ".repeat(200));
      callback(mutation);
    };
    kit.Procedures.createProcedureDefCallback_(workspace);
    const [definition] = workspace.getTopBlocks(false);
    // With true the view is measured in the workspace's own units, the same in which the block's
    // place is given.
    const { left, top, width, height } = workspace.getMetricsManager().getViewMetrics(true);
    return {
      start: definition.getRelativeToSurfaceXY(),
      view: { left, top, right: left + width, bottom: top + height },
    };
  });
  expect(start.x).toBeGreaterThanOrEqual(view.left);
  expect(start.x).toBeLessThan(view.right);
  expect(start.y).toBeGreaterThanOrEqual(view.top);
  expect(start.y).toBeLessThan(view.bottom);
  expect(errors).toEqual([]);
});

test("emptying the code area leaves the variables, and another script text replaces them", async () => {
  const names = await page.evaluate(() => {
    const all = () =>
      workspace
        .getVariableMap()
        .getAllVariables()
        .map((variable) => variable.getName());
    workspace.clear();
    // The names are read before the next text is loaded, because loading replaces the variables.
    const emptied = all();
    const text = '<xml><variables><variable id="lives" type="">lives</variable></variables></xml>';
    kit.Xml.clearWorkspaceAndLoadFromXml(kit.Xml.textToDom(text), workspace);
    return [emptied, all()];
  });
  expect(names).toEqual([["score", "names", "game over"], ["lives"]]);
});

test("with the window hidden an edit still reaches the listeners", async () => {
  const heard = await page.evaluate(async () => {
    // Frames never come from here on, as in a window that is not shown, so the events have to be
    // delivered in some other way.
    window.requestAnimationFrame = () => 0;
    Object.defineProperty(document, "hidden", { value: true });
    document.dispatchEvent(new Event("visibilitychange"));
    const types: string[] = [];
    workspace.addChangeListener(({ type }) => types.push(type));
    workspace.getBlockById("names")?.dispose(false);
    workspace.getBlockById("colour")?.moveBy(10, 10);
    await new Promise((done) => setTimeout(done, 250));
    // Marks the border in the list: what stands before it arrived by itself within 250
    // milliseconds, and what stands after it came through the flush.
    types.push("later");
    workspace.getBlockById("list")?.dispose(false);
    kit.Events.flush();
    return types.filter((type) => ["move", "later", "delete"].includes(type));
  });
  expect(heard).toEqual(["move", "later", "delete"]);
});

test("a cloud variable bears its mark, whatever it is called", async () => {
  const names = await page.evaluate(() => {
    kit.prompt = (_message, _text, answer) => answer("score", [], { scope: "global", isCloud: true });
    let id = "";
    kit.Variables.createVariable(workspace, (made) => (id = made ?? ""));
    const variable = workspace.getVariableMap().getVariableById(id) as Parameters<
      typeof kit.Variables.renameVariable
    >[1];
    // Renaming changes this same object, so the first name has to be kept beforehand.
    const first = variable.name;
    // The new name is answered without the mark, which the renaming must put in front again.
    kit.prompt = (_message, _text, answer) => answer("points");
    kit.Variables.renameVariable(workspace, variable);
    return [first, variable.name];
  });
  expect(names).toEqual(["☁ score", "☁ points"]);
});

test("whoever chose a name that is taken goes on with it", async () => {
  const { asked, names } = await page.evaluate(() => {
    const asked: string[] = [];
    // The first variable takes "speed". The second is refused that name, is asked again with it
    // filled in, and becomes "height". Renaming "speed" to "height" is refused in turn, and
    // "width" ends it.
    const answers = ["speed", "speed", "height", "height", "width"];
    window.alert = () => {};
    kit.prompt = (_message, text, answer) => {
      asked.push(text);
      answer(answers.shift()!);
    };
    kit.Variables.createVariable(workspace);
    kit.Variables.createVariable(workspace);
    const map = workspace.getVariableMap();
    const speed = map.getVariable("speed") as Parameters<typeof kit.Variables.renameVariable>[1];
    kit.Variables.renameVariable(workspace, speed);
    return { asked, names: ["speed", "height", "width"].filter((name) => map.getVariable(name)) };
  });
  expect(asked).toEqual(["", "", "speed", "speed", "height"]);
  expect(names).toEqual(["height", "width"]);
});

test("one undo takes back a new message and what it was chosen for", async () => {
  const states = await page.evaluate(() => {
    const hat = workspace.newBlock("event_whenbroadcastreceived");
    const read = () => {
      // Hands on the waiting events, so that creating the hat is a step of its own and the undo
      // below does not take back more than the choice of the message.
      kit.Events.flush();
      const messages = workspace.getVariableMap().getVariablesOfType("broadcast_msg");
      return [hat.getField("BROADCAST_OPTION")!.getText(), messages.map((message) => message.getName()).join()];
    };
    const before = read();
    kit.prompt = (_message, _text, answer) => answer("news");
    const field = hat.getField("BROADCAST_OPTION") as InstanceType<typeof kit.FieldVariable>;
    // Picks the menu's entry for a new message with a made-up item; the prompt above then names it
    // at once.
    field.onItemSelected(null, { getValue: () => "NEW_BROADCAST_MESSAGE_ID" } as never);
    const after = read();
    workspace.undo(false);
    const undone = read();
    workspace.undo(true);
    return { before, after, undone, redone: read() };
  });
  expect(states.after[0]).toBe("news");
  // Each state holds the hat's shown text and the list of messages, so the undo must restore both,
  // and the redo must bring both back.
  expect([states.undone, states.redone]).toEqual([states.before, states.after]);
});
