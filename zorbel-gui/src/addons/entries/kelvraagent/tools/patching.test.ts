// @vitest-environment fresh-jsdom
import "#distribution/testing/addresses.ts";
import { beforeEach, describe, expect, test } from "vitest";
import { ZorbelStorage } from "#runtime/storage/index.ts";
import { buildProject } from "#runtime/testing/build.ts";
import { splitScriptSections } from "../files/sections.ts";
import { call, cat, open, patch, pathOfDrawing, read, run, tools } from "../testing/open-tools.ts";
import { stripBlockIdComments } from "../ucf/comments.ts";

// Each test begins with a newly opened project, so blocks, variables and positions from one test
// do not reach the next.
beforeEach(() => open());

/** The scripts of a file as they read, whatever their blocks are called. */
const scriptsIn = (text: string): string[] =>
  splitScriptSections(text)
    .map(({ code }) => stripBlockIdComments(code))
    .sort();

// The lines given to patch form one patch. After "@@" a leading minus takes a line away, a plus
// adds one and a blank only marks the place; without "@@" the lines are the new text of the whole
// file.
describe("a patch", () => {
  test("changes one line of a script and nothing else", async () => {
    const before = await read();
    // Taken before the patch to show that the changed block keeps its id instead of being made
    // anew.
    const ids = Object.keys(cat().blocks._blocks);
    const result = await patch(
      "*** Update File: /sprites/Cat.js",
      "@@",
      '-    looks.say({ MESSAGE: "Hello" })',
      '+    looks.say({ MESSAGE: "Bye" })',
    );
    expect(result.diagnostics?.[0].errors).toEqual([]);
    expect(result).toMatchObject({ success: true, scriptOperationCount: 1 });
    expect(scriptsIn(await read())).toEqual(scriptsIn(before.replace("Hello", "Bye")));
    // Whoever remembers a block finds it again.
    expect(Object.keys(cat().blocks._blocks).sort()).toEqual(ids.sort());
    // The project runs to show that the blocks changed, not only the text read back.
    run.vm.greenFlag();
    await run.step();
    expect(run.said).toEqual(["Bye"]);
  });

  test("adds scripts with new data, which are there for all sprites", async () => {
    const result = await patch(
      "*** Update File: /sprites/Cat.js",
      "@@",
      " */",
      "+// @script new-game",
      "+event.whenflagclicked({}, () => {",
      "+    // Everybody starts.",
      '+    event.broadcast({ BROADCAST_INPUT: "go" });',
      '+    data.setvariableto({ $field_VARIABLE: "lives", VALUE: 3 });',
      "+});",
    );
    expect(result.success).toBe(true);
    // The new names must become data of the stage, which is what makes them available to all
    // sprites.
    const stage = run.vm.runtime.getTargetForStage()!;
    expect(stage.lookupBroadcastByInputValue("go")).toBeDefined();
    expect(stage.lookupVariableByNameAndType("lives")).toBeDefined();
    expect(Object.values(cat().comments)).toMatchObject([{ text: "Everybody starts.", minimized: true }]);
    expect(await read()).toContain('    // Everybody starts.\n    event.broadcast({ BROADCAST_INPUT: "go" })');
    // A comment stays as large as the user has made it.
    Object.values(cat().comments)[0]!.width = 321;
    // Takes away the block under the comment. The odd width of 321 shows that the same comment
    // lives on rather than a new one with the usual size.
    await patch("*** Update File: /sprites/Cat.js", "@@", '-    event.broadcast({ BROADCAST_INPUT: "go" })');
    expect(Object.values(cat().comments)).toMatchObject([{ text: "Everybody starts.", width: 321 }]);
  });

  test("gives new scripts room and what their text leaves out, and moves a script only when it says so", async () => {
    const head = "*** Update File: /stage.js";
    const scripts = async () =>
      splitScriptSections(await read("/stage.js")).map(({ code }) => stripBlockIdComments(code));
    await patch(head, "// @script a", "looks.say();", "// @script b", "looks.hide();", "looks.show();");
    await patch(head, "@@", "+// @script c", "+looks.nextbackdrop();");
    // Room grows with the script above: b stands 80 below the one block of a, and c stands 120
    // below the two blocks of b.
    const [a, b, c] = [
      'looks.say({ $xy: {"x":50,"y":50}, MESSAGE: "Hello!" })',
      'looks.hide({ $xy: {"x":50,"y":130} })\nlooks.show()',
      'looks.nextbackdrop({ $xy: {"x":50,"y":250} })',
    ];
    expect(await scripts()).toEqual([a, b, c]);
    // Changes only the second block of b, which must stay at 130.
    await patch(head, "@@", "-looks.show()", "+looks.hide()");
    // Here the text itself names another y, 400, and that alone moves the script.
    await patch(head, "@@", `-${c}`, `+${c.replace("250", "400")}`);
    expect(await scripts()).toEqual([a, b.replace("show", "hide"), c.replace("250", "400")]);
  });

  test("leaves what the text does not show: comments of reporters, empty ones, values below them, empty numbers and slots", async () => {
    const head = "*** Update File: /stage.js";
    const say = "looks.say({ MESSAGE: operator.round({ NUM: 1 }) });";
    await patch(head, "// @script a", "looks.nextbackdrop();", "looks.show();", say, "control.wait();");
    const stage = run.vm.runtime.getTargetForStage()!;
    const block = (opcode: string) => Object.values(stage.blocks._blocks).find((each) => each.opcode === opcode)!;
    // The text block hidden below the reporter in MESSAGE; the script's text shows the reporter
    // alone.
    const covered = () => stage.blocks.getBlock(block("looks_say").inputs.MESSAGE!.shadow!)!.fields.TEXT!;
    const rounded = () => stage.blocks.getBlock(block("operator_round").inputs.NUM!.block!)!.fields.NUM!;
    expect(covered().value).toBe("");
    covered().value = "Typed";
    rounded().value = "";
    // Both the block and the input entry go, so the slot is truly empty and does not point at a
    // missing block.
    stage.blocks.deleteBlock(block("control_wait").inputs.DURATION!.block!);
    delete block("control_wait").inputs.DURATION;
    // Three cases that a round trip through text could lose: a comment on a reporter, one without
    // text, and one with a blank before its line break.
    stage.createComment("note", block("operator_round").id, "Why?", 5, 6, 210, 170, false);
    stage.createComment("empty", block("looks_say").id, "", 5, 6, 210, 170, false);
    stage.createComment("typed", block("looks_nextbackdrop").id, "One \ntwo", 5, 6, 320, 170, false);
    // Touches another block of the same script, so everything around it has to come through the
    // change unharmed.
    expect(await patch(head, "@@", "-looks.show()", "+looks.hide()")).toMatchObject({ success: true });
    expect(covered().value).toBe("Typed");
    expect(rounded().value).toBe("");
    expect(block("control_wait").inputs).toEqual({});
    expect(stage.comments).toMatchObject({
      note: { blockId: block("operator_round").id, text: "Why?", width: 210 },
      empty: { blockId: block("looks_say").id },
      typed: { text: "One \ntwo", width: 320 },
    });
  });

  test("goes on with the variable for all sprites, where the sprite has one of the same name", async () => {
    // The sprite's own "score" could win in a lookup by name, so this shows that the block's
    // existing variable is kept.
    cat().createVariable("own", "score");
    const line = 'looks.say({ MESSAGE: "Hello" })';
    // The line comes back twice, which changes the script without touching the block that sets the
    // variable.
    await patch("*** Update File: /sprites/Cat.js", "@@", `-    ${line}`, `+    ${line}`, `+    ${line}`);
    const { fields } = Object.values(cat().blocks._blocks).find(({ opcode }) => opcode === "data_setvariableto")!;
    // The id goes in as an array, because a plain string with dots in it would be read as a path.
    expect(run.vm.runtime.getTargetForStage()!.variables).toHaveProperty([fields.VARIABLE!.id!]);
  });

  test("means a variable also by its id, with blanks around its name, and as a property of its holder", async () => {
    const { variables } = run.vm.runtime.getTargetForStage()!;
    const [score] = Object.values(variables).filter(({ name }) => name === "score");
    for (const name of [score!.id, " score "]) {
      const line = `looks.say({ MESSAGE: data.variable({ $field_VARIABLE: ${JSON.stringify(name)} }) });`;
      await patch("*** Update File: /sprites/Cat.js", "@@", " */", `+// @script ${name.trim()}`, `+${line}`);
    }
    const read = Object.values(cat().blocks._blocks).filter(({ opcode }) => opcode === "data_variable");
    expect(read.map(({ fields }) => fields.VARIABLE)).toMatchObject(Array(2).fill({ id: score!.id, value: "score" }));
    // A name taken for an unknown one would have created a second variable here.
    expect(Object.values(variables)).toHaveLength(1);
    const readsIt = 'looks.say({ MESSAGE: sensing.of({ $field_PROPERTY: "score", $field_OBJECT: "_stage_" }) });';
    // The same patch may bring the variable.
    const bringsIt = ["// @script b", 'data.setvariableto({ $field_VARIABLE: "new", VALUE: 1 });'];
    // Script c reads "new" as a property of the stage before script b, further down the same text,
    // sets it; no warning may result.
    const readsNew = ["// @script c", readsIt.replace("score", "new")];
    const result = await patch("*** Update File: /stage.js", "// @script a", readsIt, ...readsNew, ...bringsIt);
    expect(result.diagnostics[0].warnings).toEqual([]);
  });

  test("of a custom block leaves its calls their arguments", async () => {
    const line = 'motion.changeyby({ DY: argument.reporter_string_number({ $field_VALUE: "height" }) })';
    const result = await patch(
      "*** Update File: /sprites/Cat.js",
      "@@",
      `-    ${line}`,
      `+    ${line}`,
      `+    ${line}`,
    );
    expect(result.success).toBe(true);
    // The space key sets the call going, and y moves only if the call's argument still reaches the
    // body.
    run.vm.postIOData("keyboard", { key: " ", isDown: true });
    for (let i = 0; i < 3; i++) await run.step();
    expect(cat().y).toBe(60);
    const renamed = await patch(
      "*** Update File: /sprites/Cat.js",
      "@@",
      '-define({"proccode":"jump %n[height]"}, () => {',
      '+define({"proccode":"leap %n[height]"}, () => {',
    );
    // The call still says jump while the definition now says leap, which brings a warning that
    // names the old proccode.
    expect(renamed.diagnostics[0].warnings).toMatchObject([{ message: expect.stringContaining('"jump %n"') }]);
  });

  test("gives a custom block its values, whatever the text calls its slots", async () => {
    const up = 'motion.changeyby({ DY: argument.reporter_string_number({ $field_VALUE: "by" }) });';
    const result = await patch(
      "*** Update File: /sprites/Cat.js",
      "@@",
      " */",
      "+// @script a",
      `+define({ proccode: "rise %n[by]", argumentids: ["one"] }, () => { ${up} });`,
      "+// @script b",
      "+event.whenflagclicked(() => {",
      '+    procedures.call({ $mutation: { proccode: "rise %n", argumentids: ["other"] }, $args: [5] });',
      '+    procedures.call({ $mutation: { proccode: "rise %n", argumentids: ["other"] }, other: 70 });',
      "+});",
    );
    expect(result).toMatchObject({ success: true });
    run.vm.greenFlag();
    await run.step();
    // Starting from 0, 5 comes from $args by position and 70 from the slot under its own id,
    // although the definition calls that slot "one".
    expect(cat().y).toBe(75);
  });

  test("calls custom blocks in the shape that fits, and with the slots of their definitions", async () => {
    const call = 'procedures.call({ $mutation: { proccode: "jump %n" } })';
    await patch(
      "*** Update File: /sprites/Cat.js",
      "@@",
      " */",
      "+// @script a",
      `+${call};`,
      `+looks.say({ MESSAGE: ${call} });`,
    );
    const { _blocks } = cat().blocks;
    const [prototype] = Object.values(_blocks).filter(({ opcode }) => opcode === "procedures_prototype");
    // The calls added here pass no value, so the lack of inputs.arg0 tells them from the one that
    // the project already has.
    const calls = Object.values(_blocks).filter(({ opcode, inputs }) => opcode === "procedures_call" && !inputs.arg0);
    // The text leaves out argumentids, so they must come from the definition's prototype.
    const { argumentids } = prototype!.mutation!;
    expect(calls.map(({ mutation }) => mutation)).toMatchObject([{ argumentids }, { argumentids, isreporter: "true" }]);
    // toMatchObject overlooks extra keys, so the missing isreporter of the call in a stack needs a
    // check of its own.
    expect(calls[0]!.mutation).not.toHaveProperty("isreporter");
  });

  test.each([
    ["pen.penDown();", 'extension "pen" is not loaded'],
    ["looks.shout({ SUBSTACK: () => { looks.show(); } });", "looks_shout"],
    ["control.if({ CONDITION: sensing.touching() });", 'opcode "sensing_touching"'],
    ['control.if({ CONDITION: data.variable({ $field_VARIABLE: "score" }) });', "expects a Boolean block"],
    ["control.forever({ SUBSTACK: () => { looks.show(); } }); looks.hide();", "nothing can follow: control_forever"],
    ["looks.say({ TEXT: 1 });", "unexpected input: looks_say"],
    ["math.number({ $field_NUM: 5 });", "a value stands in a slot, not in a script"],
    ['procedures.call({ proccode: "jump %n" });', "needs the proccode of a custom block"],
    ['procedures.call({ $mutation: { proccode: "jump %n" }, height: 5 });', "takes its values by position"],
    ['data.showvariable({ $field_VARIABLE: " " });', "Missing menu field VARIABLE"],
    ["let i = 0;", "unsupported_statement: VariableDeclaration"],
    ["looks.say({ MESSAGE: );", "Unexpected token"],
    ["event.whenkeypressed({}, () => {});", "Missing menu field KEY_OPTION"],
  ])("with %s changes nothing and names the line", async (wrong, message) => {
    const before = run.vm.toJSON();
    const result = await patch(
      "*** Update File: /stage.js",
      "// @script good",
      "looks.nextbackdrop();",
      "// @script new",
      "",
      "looks.show();",
      wrong,
    );
    expect(result.success).toBe(false);
    const [{ errors }] = result.diagnostics;
    // Lines count through the whole file, marker and blank lines included: the faulty one comes
    // sixth, although it is only the fourth from its own marker.
    expect(errors[0]).toMatchObject({ scriptId: "new", line: 6 });
    expect(errors[0].message).toContain(message);
    // Equal text of the whole project proves that the good script was not put in either: one fault
    // holds back the entire patch.
    expect(run.vm.toJSON()).toBe(before);
  });

  test.each([
    [["*** Delete File: /stage.js"], "may only update existing"],
    [["*** Update File: /stage.js", "@@"], "has no hunks"],
    [["looks.say();"], "Unexpected patch line"],
  ])("in another form is refused: %s", async (lines, message) => {
    // A patch whose form is not accepted rejects, whereas faulty code in a well-formed one comes
    // back as a result with success false.
    await expect(patch(...lines)).rejects.toThrow(message);
  });

  test("with a new text for the whole file takes no script away that its writer has not read as it is", async () => {
    const head = "*** Update File: /sprites/Cat.js";
    // Sent without "@@", the text stands for the whole file, so a script missing from it counts as
    // deleted.
    const rewrite = async (text: string) => patch(head, ...text.split("\n"));
    const known = await read();
    expect(await rewrite(known.replace("Hello", "Bye"))).toMatchObject({ success: true, scriptOperationCount: 1 });
    // The user goes on working.
    const say = Object.values(cat().blocks._blocks).find(({ fields }) => fields.TEXT?.value === "Bye")!;
    // Changes the block directly, past the patch tool, so the text in known is out of date.
    cat().blocks.changeBlock({ id: say.id, element: "field", name: "TEXT", value: "Hi" });
    const refused = await rewrite(known);
    // The refusal shows the script as it reads now, and leaves out jump, which has not changed
    // since.
    expect(refused).toMatchObject({ success: false, error: expect.stringContaining('MESSAGE: "Hi"') });
    expect(refused.error).not.toContain("jump");
    expect(await read()).toContain('"Hi"');
    // Now it knows.
    const scripts = (await read()).split("\n\n");
    // Having read the current text, the writer may drop the definition, but is warned that scripts
    // are left out.
    const result = await rewrite(scripts.filter((text) => !text.includes("define(")).join("\n\n"));
    expect(result).toMatchObject({ success: true, scriptOperationCount: 1 });
    expect(result.diagnostics[0].warnings[0].message).toContain("leaves out scripts");
  });

  test("with a new text for a file that was read in pieces is carried out", async () => {
    const path = "/sprites/Cat.js";
    const lines: string[] = [];
    // Reads three lines at a time, 1 to 3, then 4 to 6. total begins at 1 only to let the first
    // round run, and the answer then gives the true number.
    for (let startLine = 1, total = 1; startLine <= total; startLine += 3) {
      const part = await call("readFile", { path, startLine, endLine: startLine + 2 });
      lines.push(part.content);
      total = part.totalLines;
    }
    const text = lines.join("\n").replace("Hello", "Bye");
    // The pieces together count as a full reading, so rewriting the whole file is not refused.
    expect(await patch(`*** Update File: ${path}`, text)).toMatchObject({ success: true, scriptOperationCount: 1 });
  });

  test("says under which markers the scripts stand now", async () => {
    const lines = ["*** Update File: /sprites/Cat.js", "@@", " */", "+// @script new", "+looks.show();"];
    const { marker } = (await patch(...lines)).syncResults[0].operations[0];
    expect((await read()).split("\n")).toContain(marker);
  });

  test("tells what became of each script, in few words when the project is large", async () => {
    const add = async () => {
      const result = await patch("*** Update File: /stage.js", "// @script new", "looks.nextbackdrop();");
      return result.syncResults[0].operations[0];
    };
    const facts = { blockCount: 1, syncMode: "vm-direct" };
    // This project gets the facts directly on the operation; the one opened next gets them under
    // result, with success.
    expect(await add()).toMatchObject({ type: "insert", scriptId: "new", ...facts });
    await open(buildProject({}));
    const added = await add();
    expect(added).toMatchObject({ type: "insert", result: { success: true, ...facts } });
    const deletedScriptId = added.result.insertedTopBlockId;
    // The second call gives the whole file anew, so its first operation deletes the script that
    // the first call put in.
    expect(await add()).toMatchObject({ type: "delete", result: { deletedScriptId, ...facts } });
  });

  test("puts new scripts beside those that stand at the place that they name", async () => {
    const script = (id: string) => [`+// @script ${id}`, "+looks.show({ $xy: { x: 80, y: 80 } });"];
    // They come to stand above the file's head, which names this id in a comment.
    run.vm.runtime.getTargetForStage()!.id = "*/stage";
    // All three scripts ask for 80, 80, and c comes in a later patch, so room has to be found
    // beside scripts already standing there.
    await patch("*** Update File: /stage.js", "@@", ...script("a"), ...script("b"));
    await patch("*** Update File: /stage.js", "@@", ...script("c"));
    const { blocks } = run.vm.runtime.getTargetForStage()!;
    expect(new Set(blocks.getScripts().map((id) => blocks.getBlock(id)!.y)).size).toBe(3);
  });

  test.each([
    [
      'event.whenkeypressed({ $field_KEY_OPTION: "spcae" }, () => { looks.show(); });',
      'The menu KEY_OPTION has no "spcae"',
    ],
    ['looks.switchbackdropto({ $field_BACKDROP: "One" });', 'The menu BACKDROP has no "One"'],
    ["motion.movesteps({ STEPS: 10 });", "The stage cannot move"],
    [
      'procedures.call({ $mutation: { proccode: "go %n[far]" } });\n// @script b\ndefine({ proccode: "stay" }, () => {});',
      'procedures.call proccode "go %n[far]"',
    ],
  ])("with %s is carried out with a warning", async (line, message) => {
    const result = await patch("*** Update File: /stage.js", "// @script a", line);
    expect(result.diagnostics[0].warnings.map((each: { message: string }) => each.message)).toEqual([
      expect.stringContaining(message),
    ]);
    expect(result.success).toBe(true);
  });

  test("leaves a script with another marker where it is, and deletes also the last one", async () => {
    const head = "*** Update File: /stage.js";
    const script = "looks.nextbackdrop({ $xy: { x: 80, y: 90 } });";
    const { marker } = (await patch(head, "// @script a", script)).syncResults[0].operations[0];
    const renamed = await patch(head, "@@", `-${marker}`, "+// @script b");
    const { blocks } = run.vm.runtime.getTargetForStage()!;
    expect(blocks.getScripts().map((id) => blocks.getBlock(id))).toMatchObject([{ x: 80, y: 90 }]);
    const [, code] = (await read("/stage.js")).split(/\n(?=looks)/);
    // Renaming reports two operations, and the second holds the new marker.
    const gone = await patch(head, "@@", `-${renamed.syncResults[0].operations[1].marker}`, `-${code}`);
    expect(gone).toMatchObject({ success: true, scriptOperationCount: 1 });
    // Removing the last script is allowed by a hunk that quotes it, unlike a new whole text that
    // merely lacks it.
    expect(blocks.getScripts()).toEqual([]);
  });

  test("that fails at its last file leaves no trace of the others", async () => {
    const files: { kind: string; path: string }[] = await call("listFiles");
    const { path } = files.find(({ kind }) => kind === "costume")!;
    const before = JSON.parse(run.vm.toJSON());
    // There is no storage for drawings here.
    const result = await patch(
      "*** Update File: /sprites/Cat.js",
      "@@",
      '-    looks.say({ MESSAGE: "Hello" })',
      '+    data.addtolist({ $field_LIST: "new", ITEM: data.variable({ $field_VARIABLE: "lives" }) });',
      `*** Update File: ${path}`,
      '<svg width="9" height="9"/>',
    );
    // The first file alone would bring a new list and change a script. The drawing after it fails,
    // and both must be undone.
    expect(result).toMatchObject({ success: false, rolledBack: true });
    // Parsed projects are compared, so the order of keys does not matter.
    expect(JSON.parse(run.vm.toJSON())).toEqual(before);
  });

  test("draws the costume of a refused one when it comes again with its script mended", async () => {
    // The drawing can only be stored once a storage is attached, unlike in the test above.
    run.vm.attachStorage(new ZorbelStorage());
    const path = await pathOfDrawing();
    const svg = '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>';
    const draw = (line: string) =>
      patch(`*** Update File: ${path}`, svg, "*** Update File: /stage.js", "// @script a", line);
    expect(await draw("looks.shout();")).toMatchObject({ success: false, draftSaved: true });
    expect(await draw("looks.nextbackdrop();")).toMatchObject({ success: true, fileCount: 2 });
    expect(cat().getCostumes()[0]!.asset!.decodeText()).toBe(svg);
  });

  test("that would delete every script is refused", async () => {
    // The text holds none of the three scripts the sprite has, so all of them would go.
    const result = await patch("*** Update File: /sprites/Cat.js", "looks.show();");
    expect(result.success).toBe(false);
    expect(cat().blocks.getScripts()).toHaveLength(3);
  });
});

// An expected array lists the opcodes of the stack afterwards; a string names the stage at which
// the replacement is refused. A hat, a reporter and a stop of all cannot stand with blocks above
// and below, and a comment alone gives no block.
test.each([
  ["looks.hide();\nlooks.show();", ["event_whenflagclicked", "looks_hide", "looks_show", "looks_say"]],
  ["event.whenflagclicked({}, () => { looks.hide(); });", "reconnect_boundaries"],
  ["operator.add({ NUM1: 1, NUM2: 2 });", "reconnect_boundaries"],
  ['control.stop({ $field_STOP_OPTION: "all" });', "reconnect_boundaries"],
  ["// nothing", "parse_replacement"],
])("blocks give way only to some that fit between the others: %s", async (text, expected) => {
  const { blocks } = cat();
  // Ids from the hat down, the hat first, so index 1 is the first block below it.
  const stack = () => {
    const ids = blocks.getScripts().filter((id) => blocks.getBlock(id)!.opcode === "event_whenflagclicked");
    for (let id = blocks.getNextBlock(ids[0]!); id; id = blocks.getNextBlock(id)) ids.push(id);
    return ids;
  };
  const before = stack();
  // The same id as start and end makes a range of one block.
  const result = await tools.replaceBlocksRangeByUCF(before[1]!, before[1]!, text);
  if (typeof expected === "string") {
    expect(result).toMatchObject({ success: false, stage: expected });
    expect(stack()).toEqual(before);
  } else {
    // One block gives way to two, and the neighbours stay.
    expect(stack().map((id) => blocks.getBlock(id)!.opcode)).toEqual(expected);
    expect(result).toMatchObject({ insertedTopBlockId: stack()[1], blockCount: 2 });
  }
});
