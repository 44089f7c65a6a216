// @vitest-environment fresh-jsdom
import "#distribution/testing/addresses.ts";
import { beforeEach, describe, expect, test, vi } from "vitest";
import type { Target } from "#runtime/model/target.ts";
import { takeAsset } from "#runtime/serialise/index.ts";
import { ZorbelStorage } from "#runtime/storage/index.ts";
import { buildProject, define, parameter, set } from "#runtime/testing/build.ts";
import { randomSprite } from "#runtime/testing/random-scripts.ts";
import { openProject } from "#runtime/testing/run.ts";
import { assetHooks } from "../../../../lib/editor-hooks/assets.ts";
import { agentSystemPrompt } from "../chat/system-prompt.ts";
import { changeScripts } from "../edit/script-area.ts";
import { argumentIdsOf, readScript } from "../edit/scripts.ts";
import { splitScriptSections } from "../files/sections.ts";
import { agentGuide } from "../guide/document.ts";
import { guideTopics } from "../guide/topics.ts";
import { idOfMark, stripBlockIdComments } from "../ucf/comments.ts";
import { AgentTools, executeAgentTool } from "./agent-tools.ts";
import { agentToolSchemas } from "./schemas.ts";

const project = buildProject({
  Cat: {
    scripts: [
      [["event_whenflagclicked"], set("score", 1), ["looks_say", { MESSAGE: "Hello" }]],
      [define("jump %n", ["height"]), ["motion_changeyby", { DY: parameter("height") }]],
      [
        ["event_whenkeypressed", { KEY_OPTION: "space" }],
        ["procedures_call", { code: "jump %n", arg0: 30 }],
      ],
    ],
    lists: { numbers: Array.from({ length: 50_000 }, (_, i) => i) },
  },
});

let run: Awaited<ReturnType<typeof openProject>>;
let tools: AgentTools;
const call = (name: string, given: Record<string, unknown> = {}) =>
  executeAgentTool(tools, name, given) as Promise<any>;
const read = async (path = "/sprites/Cat.js"): Promise<string> =>
  (await call("readFile", { path, startLine: 1 })).content;
const patch = (...lines: string[]) =>
  call("applyPatch", { patch: ["*** Begin Patch", ...lines, "*** End Patch"].join("\n") });
const cat = (): Target => run.vm.runtime.getSpriteTargetByName("Cat")!;
/** The scripts of a file as they read, whatever their blocks are called. */
const scriptsIn = (text: string): string[] =>
  splitScriptSections(text)
    .map(({ code }) => stripBlockIdComments(code))
    .sort();

beforeEach(async () => {
  run = await openProject(project);
  tools = new AgentTools(run.vm);
});

test("every tool that models are offered can be called, and nothing else", async () => {
  expect(agentToolSchemas).toHaveLength(25);
  for (const { function: tool } of agentToolSchemas)
    expect(tools[tool.name as keyof AgentTools], tool.name).toBeTypeOf("function");
  await expect(call("generateCodeFromUCF", { text: "" })).rejects.toThrow("Tool generateCodeFromUCF not found");
  await expect(call("reorderCostume", {})).rejects.toThrow("requires argument(s): newIndex. Received: {}");
  await expect(call("readVariable", { name: " " })).rejects.toThrow("requires either name or variableId");
});

describe("a patch", () => {
  test("changes one line of a script and nothing else", async () => {
    const before = await read();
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
    const stage = run.vm.runtime.getTargetForStage()!;
    expect(stage.lookupBroadcastByInputValue("go")).toBeDefined();
    expect(stage.lookupVariableByNameAndType("lives")).toBeDefined();
    expect(Object.values(cat().comments)).toMatchObject([{ text: "Everybody starts.", minimized: true }]);
    expect(await read()).toContain('    // Everybody starts.\n    event.broadcast({ BROADCAST_INPUT: "go" })');
    // A comment stays as large as the user has made it.
    Object.values(cat().comments)[0]!.width = 321;
    await patch("*** Update File: /sprites/Cat.js", "@@", '-    event.broadcast({ BROADCAST_INPUT: "go" })');
    expect(Object.values(cat().comments)).toMatchObject([{ text: "Everybody starts.", width: 321 }]);
  });

  test("gives new scripts room and what their text leaves out, and moves a script only when it says so", async () => {
    const head = "*** Update File: /stage.js";
    const scripts = async () =>
      splitScriptSections(await read("/stage.js")).map(({ code }) => stripBlockIdComments(code));
    await patch(head, "// @script a", "looks.say();", "// @script b", "looks.hide();", "looks.show();");
    await patch(head, "@@", "+// @script c", "+looks.nextbackdrop();");
    const [a, b, c] = [
      'looks.say({ $xy: {"x":50,"y":50}, MESSAGE: "Hello!" })',
      'looks.hide({ $xy: {"x":50,"y":130} })\nlooks.show()',
      'looks.nextbackdrop({ $xy: {"x":50,"y":250} })',
    ];
    expect(await scripts()).toEqual([a, b, c]);
    await patch(head, "@@", "-looks.show()", "+looks.hide()");
    await patch(head, "@@", `-${c}`, `+${c.replace("250", "400")}`);
    expect(await scripts()).toEqual([a, b.replace("show", "hide"), c.replace("250", "400")]);
  });

  test("leaves what the text does not show: comments of reporters, empty ones, values below them, empty numbers and slots", async () => {
    const head = "*** Update File: /stage.js";
    const say = "looks.say({ MESSAGE: operator.round({ NUM: 1 }) });";
    await patch(head, "// @script a", "looks.nextbackdrop();", "looks.show();", say, "control.wait();");
    const stage = run.vm.runtime.getTargetForStage()!;
    const block = (opcode: string) => Object.values(stage.blocks._blocks).find((each) => each.opcode === opcode)!;
    const covered = () => stage.blocks.getBlock(block("looks_say").inputs.MESSAGE!.shadow!)!.fields.TEXT!;
    const rounded = () => stage.blocks.getBlock(block("operator_round").inputs.NUM!.block!)!.fields.NUM!;
    expect(covered().value).toBe("");
    covered().value = "Typed";
    rounded().value = "";
    stage.blocks.deleteBlock(block("control_wait").inputs.DURATION!.block!);
    delete block("control_wait").inputs.DURATION;
    stage.createComment("note", block("operator_round").id, "Why?", 5, 6, 210, 170, false);
    stage.createComment("empty", block("looks_say").id, "", 5, 6, 210, 170, false);
    stage.createComment("typed", block("looks_nextbackdrop").id, "One \ntwo", 5, 6, 320, 170, false);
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
    cat().createVariable("own", "score");
    const line = 'looks.say({ MESSAGE: "Hello" })';
    await patch("*** Update File: /sprites/Cat.js", "@@", `-    ${line}`, `+    ${line}`, `+    ${line}`);
    const { fields } = Object.values(cat().blocks._blocks).find(({ opcode }) => opcode === "data_setvariableto")!;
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
    expect(Object.values(variables)).toHaveLength(1);
    const readsIt = 'looks.say({ MESSAGE: sensing.of({ $field_PROPERTY: "score", $field_OBJECT: "_stage_" }) });';
    // The same patch may bring the variable.
    const bringsIt = ["// @script b", 'data.setvariableto({ $field_VARIABLE: "new", VALUE: 1 });'];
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
    run.vm.postIOData("keyboard", { key: " ", isDown: true });
    for (let i = 0; i < 3; i++) await run.step();
    expect(cat().y).toBe(60);
    const renamed = await patch(
      "*** Update File: /sprites/Cat.js",
      "@@",
      '-define({"proccode":"jump %n[height]"}, () => {',
      '+define({"proccode":"leap %n[height]"}, () => {',
    );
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
    const calls = Object.values(_blocks).filter(({ opcode, inputs }) => opcode === "procedures_call" && !inputs.arg0);
    const { argumentids } = prototype!.mutation!;
    expect(calls.map(({ mutation }) => mutation)).toMatchObject([{ argumentids }, { argumentids, isreporter: "true" }]);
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
    expect(errors[0]).toMatchObject({ scriptId: "new", line: 6 });
    expect(errors[0].message).toContain(message);
    expect(run.vm.toJSON()).toBe(before);
  });

  test.each([
    [["*** Delete File: /stage.js"], "may only update existing"],
    [["*** Update File: /stage.js", "@@"], "has no hunks"],
    [["looks.say();"], "Unexpected patch line"],
  ])("in another form is refused: %s", async (lines, message) => {
    await expect(patch(...lines)).rejects.toThrow(message);
  });

  test("with a new text for the whole file takes no script away that its writer has not read as it is", async () => {
    const head = "*** Update File: /sprites/Cat.js";
    const rewrite = async (text: string) => patch(head, ...text.split("\n"));
    const known = await read();
    expect(await rewrite(known.replace("Hello", "Bye"))).toMatchObject({ success: true, scriptOperationCount: 1 });
    // The user goes on working.
    const say = Object.values(cat().blocks._blocks).find(({ fields }) => fields.TEXT?.value === "Bye")!;
    cat().blocks.changeBlock({ id: say.id, element: "field", name: "TEXT", value: "Hi" });
    const refused = await rewrite(known);
    expect(refused).toMatchObject({ success: false, error: expect.stringContaining('MESSAGE: "Hi"') });
    expect(refused.error).not.toContain("jump");
    expect(await read()).toContain('"Hi"');
    // Now it knows.
    const scripts = (await read()).split("\n\n");
    const result = await rewrite(scripts.filter((text) => !text.includes("define(")).join("\n\n"));
    expect(result).toMatchObject({ success: true, scriptOperationCount: 1 });
    expect(result.diagnostics[0].warnings[0].message).toContain("leaves out scripts");
  });

  test("with a new text for a file that was read in pieces is carried out", async () => {
    const path = "/sprites/Cat.js";
    const lines: string[] = [];
    for (let startLine = 1, total = 1; startLine <= total; startLine += 3) {
      const part = await call("readFile", { path, startLine, endLine: startLine + 2 });
      lines.push(part.content);
      total = part.totalLines;
    }
    const text = lines.join("\n").replace("Hello", "Bye");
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
    expect(await add()).toMatchObject({ type: "insert", scriptId: "new", ...facts });
    run = await openProject(buildProject({}));
    tools = new AgentTools(run.vm);
    const added = await add();
    expect(added).toMatchObject({ type: "insert", result: { success: true, ...facts } });
    const deletedScriptId = added.result.insertedTopBlockId;
    expect(await add()).toMatchObject({ type: "delete", result: { deletedScriptId, ...facts } });
  });

  test("puts new scripts beside those that stand at the place that they name", async () => {
    const script = (id: string) => [`+// @script ${id}`, "+looks.show({ $xy: { x: 80, y: 80 } });"];
    // They come to stand above the file's head, which names this id in a comment.
    run.vm.runtime.getTargetForStage()!.id = "*/stage";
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
    const gone = await patch(head, "@@", `-${renamed.syncResults[0].operations[1].marker}`, `-${code}`);
    expect(gone).toMatchObject({ success: true, scriptOperationCount: 1 });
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
    expect(result).toMatchObject({ success: false, rolledBack: true });
    expect(JSON.parse(run.vm.toJSON())).toEqual(before);
  });

  test("draws the costume of a refused one when it comes again with its script mended", async () => {
    run.vm.attachStorage(new ZorbelStorage());
    const files: { kind: string; path: string }[] = await call("listFiles");
    const { path } = files.find((file) => file.kind === "costume" && file.path.startsWith("/sprites/Cat/"))!;
    const svg = '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>';
    const draw = (line: string) =>
      patch(`*** Update File: ${path}`, svg, "*** Update File: /stage.js", "// @script a", line);
    expect(await draw("looks.shout();")).toMatchObject({ success: false, draftSaved: true });
    expect(await draw("looks.nextbackdrop();")).toMatchObject({ success: true, fileCount: 2 });
    expect(cat().getCostumes()[0]!.asset!.decodeText()).toBe(svg);
  });

  test("that would delete every script is refused", async () => {
    const result = await patch("*** Update File: /sprites/Cat.js", "looks.show();");
    expect(result.success).toBe(false);
    expect(cat().blocks.getScripts()).toHaveLength(3);
  });
});

test.each([
  ["looks.hide();\nlooks.show();", ["event_whenflagclicked", "looks_hide", "looks_show", "looks_say"]],
  ["event.whenflagclicked({}, () => { looks.hide(); });", "reconnect_boundaries"],
  ["operator.add({ NUM1: 1, NUM2: 2 });", "reconnect_boundaries"],
  ['control.stop({ $field_STOP_OPTION: "all" });', "reconnect_boundaries"],
  ["// nothing", "parse_replacement"],
])("blocks give way only to some that fit between the others: %s", async (text, expected) => {
  const { blocks } = cat();
  const stack = () => {
    const ids = blocks.getScripts().filter((id) => blocks.getBlock(id)!.opcode === "event_whenflagclicked");
    for (let id = blocks.getNextBlock(ids[0]!); id; id = blocks.getNextBlock(id)) ids.push(id);
    return ids;
  };
  const before = stack();
  const result = await tools.replaceBlocksRangeByUCF(before[1]!, before[1]!, text);
  if (typeof expected === "string") {
    expect(result).toMatchObject({ success: false, stage: expected });
    expect(stack()).toEqual(before);
  } else {
    expect(stack().map((id) => blocks.getBlock(id)!.opcode)).toEqual(expected);
    expect(result).toMatchObject({ insertedTopBlockId: stack()[1], blockCount: 2 });
  }
});

test("scripts do the same after they were written as text and read again", async () => {
  for (let seed = 1; seed <= 15; seed++) {
    const source = buildProject({ Cat: randomSprite(seed) });
    const play = async (isRewritten: boolean) => {
      run = await openProject(source);
      tools = new AgentTools(run.vm);
      if (isRewritten) {
        const argumentIds = argumentIdsOf(cat());
        const sections = splitScriptSections(await read());
        const changes = sections.map(({ code, scriptId }) => ({
          removed: idOfMark(scriptId),
          added: readScript(code, { argumentIds }),
        }));
        changeScripts(run.vm, cat(), changes);
      }
      run.vm.greenFlag();
      do await run.step();
      while (run.vm.runtime.threads.length > 0 && run.frames < 300);
      return ["a", "b", "c", "d", "l", "m"].map((name) => run.read(name));
    };
    expect(await play(true), `seed ${seed}`).toEqual(await play(false));
  }
});

test("every example that a model is shown can be used as it stands", async () => {
  await run.vm.extensionManager.loadExtensionURL("pen");
  const isScript = (text: string) => /^[a-z]+[.(]/.test(text) && !text.startsWith("get");
  const examples = Object.values(guideTopics).flatMap(({ examples: list = [] }) => {
    // Those with an empty line in them are one text over several entries.
    return list.includes("") ? list.join("\n").split("\n\n") : list;
  });
  const documents = [agentGuide, agentSystemPrompt].flatMap((text) =>
    text.split(/\n(?=define\(|[a-z]+\.[a-z_]+\()|\n\n|\n\*\*\*/).map((part) => part.trim()),
  );
  const scripts = [...examples, ...documents].filter(isScript);
  expect(scripts.length).toBeGreaterThan(50);
  for (const script of scripts) {
    const result = await patch("*** Update File: /stage.js", "// @script new", script);
    const errors = result.diagnostics?.[0]?.errors ?? result.error;
    expect(result.success, `${script}\n${JSON.stringify(errors)}`).toBe(true);
    for (const id of run.vm.runtime.getTargetForStage()!.blocks.getScripts()) {
      run.vm.runtime.getTargetForStage()!.blocks.deleteBlock(id);
    }
  }
});

test("help on any name of a block shows an example that works", async () => {
  run.vm.runtime.getTargetForStage()!.createVariable("go", "go", "broadcast_msg");
  expect((await call("getBlockHelp", { opcode: "event_broadcast" })).example).toContain('BROADCAST_INPUT: "go"');
  for (const name of ["operator.less", "pen.down", "control.start_as_clone", "LOOKS_SAY"]) {
    expect(await call("getBlockHelp", { opcode: name })).toMatchObject({ success: true });
  }
  for (const [query, opcode] of Object.entries({
    小于: "operator_lt",
    "wait seconds": "control_wait",
    自制积木: "define",
  })) {
    expect((await call("searchBlocks", { query })).matches[0].opcode).toBe(opcode);
  }
  expect((await call("getBlockHelp", { opcode: "music.playDrumForBeats" })).menus.DRUM.options[0]).toEqual({
    text: "(1) Snare Drum",
    value: "1",
  });
  expect((await call("getBlockHelp", { opcode: "microbit.whenButtonPressed" })).menus.buttons.options[2]).toEqual({
    text: "A+B",
    value: "AB",
  });
  expect(await call("getBlockHelp", { opcode: "getSpeech" })).toMatchObject({ dslCall: "speech2text.getSpeech" });
  expect(await call("getBlockHelp", { opcode: "gdx_for_getTilt" })).toMatchObject({ dslCall: "gdxfor.getTilt" });
  expect(await call("searchBlocks", { query: "xyzzy" })).toMatchObject({ matchCount: 0 });
  for (const opcode of tools.knowledge._getAllBlockIds().keys()) {
    expect(await call("getBlockHelp", { opcode }), opcode).toMatchObject({ success: true });
    if (!tools.knowledge.isUsable(opcode)) continue;
    const { example } = await call("getBlockHelp", { opcode });
    const onMissingMenu = vi.fn();
    expect(() => readScript(example, { onMissingMenu }), example).not.toThrow();
    expect(onMissingMenu, example).not.toHaveBeenCalled();
  }
});

test("a photo is drawn on without anybody reading its bytes", async () => {
  const [costume] = cat().getCostumes();
  const bytes = new Uint8Array(300_000).fill(7);
  const storage = new ZorbelStorage();
  run.vm.attachStorage(storage);
  takeAsset(costume!, storage.createAsset(storage.AssetType.ImageBitmap, "png", bytes, null, true));
  Object.assign(costume!, { size: [200, 100], bitmapResolution: 2 });
  const files: { kind: string; path: string }[] = await call("listFiles");
  const { path } = files.find((file) => file.kind === "costume" && file.path.startsWith("/sprites/Cat/"))!;
  const text = await read(path);
  expect(text).toContain('width="100" height="50"');
  expect(text).toContain("data:image/png;photo-1,293kB");
  expect(text.length).toBeLessThan(500);
  const result = await patch(`*** Update File: ${path}`, "@@", "-</svg>", '+<rect width="5" height="5"/>', "+</svg>");
  expect(result.success).toBe(true);
  const drawn = cat().getCostumes()[0]!.asset!.decodeText();
  expect(drawn).toContain("<rect");
  expect(drawn).toContain(`data:image/png;base64,${Buffer.from(bytes).toString("base64")}`);
});

test.each([
  ['width="100%" height="100%" viewBox="0 0 40 20"', [20, 10]],
  ['viewBox="-50 -50 100 100"', [0, 0]],
  ['width="40" height="20"', [20, 10]],
  ['width="100%" height="50px"', [50, 25]],
  ["", [0, 0]],
])("a drawing with %s turns about its middle, if it has one", async (size, centre) => {
  run.vm.attachStorage(new ZorbelStorage());
  const { rotationCenterX, rotationCenterY } = await call("createSpriteWithSvg", { svg: `<svg ${size}></svg>` });
  expect([rotationCenterX, rotationCenterY]).toEqual(centre);
});

test.each([
  [{}, ["Stage", "Cat"]],
  [{ targetName: " stage" }, ["Stage"]],
  [{ targetName: "Dog" }, ["Cat"]],
  [{ targetId: "gone" }, []],
])("costumes are listed for %j", async (given, names) => {
  const { targets } = await call("listCostumes", given);
  expect(targets.map(({ targetName }: { targetName: string }) => targetName)).toEqual(names);
});

test("a new sprite gets the name that it is asked for, or is not made", async () => {
  run.vm.attachStorage(new ZorbelStorage());
  const make = (name: string) => call("createSpriteWithSvg", { name, svg: "<svg></svg>" });
  expect(await make("Stage")).toMatchObject({ success: true, name: "Stage" });
  expect(await make("_mouse_")).toMatchObject({ success: false, error: expect.stringContaining('"_mouse_2"') });
  expect(await make("cat 2")).toMatchObject({ success: false, existingTargetName: "Cat" });
  expect(run.vm.runtime.targets.map((target) => target.getName())).toEqual(["Stage", "Cat", "Stage"]);
});

test.each([
  ["createSpriteWithSvg", { removedUnexpectedTargets: [] }],
  ["addCostumeWithSvg", {}],
  ["batchAddCostumesWithSvg", { rolledBack: true }],
])("%s answers what keeps it from making a picture", async (name, more) => {
  run.vm.attachStorage(new ZorbelStorage());
  run.vm.runtime.storage!.createAsset = () => {
    throw new Error("No room.");
  };
  const svg = "<svg></svg>";
  expect(await call(name, { svg, costumes: [{ svg }] })).toEqual({ success: false, error: "No room.", ...more });
});

test("the first drawing on an empty costume stands in the middle of its sprite", async () => {
  run.vm.attachStorage(new ZorbelStorage());
  const files: { kind: string; path: string }[] = await call("listFiles");
  const { path } = files.find((file) => file.kind === "costume" && file.path.startsWith("/sprites/Cat/"))!;
  const draw = (size: string) => patch(`*** Update File: ${path}`, `<svg ${size}><rect width="9" height="9"/></svg>`);
  const centred = (x: number, y: number) => [{ rotationCenterX: x, rotationCenterY: y }];
  expect((await draw('width="100" height="60"')).syncResults).toMatchObject(centred(50, 30));
  // Later ones stay where it was, also when their coordinates begin elsewhere.
  expect((await draw('width="200" height="60"')).syncResults).toMatchObject(centred(50, 30));
  expect((await draw('viewBox="-50 -30 100 60"')).syncResults).toMatchObject(centred(0, 0));
});

test("sprites are told apart by their paths, and only a named one is deleted", async () => {
  run = await openProject(buildProject({ "a/b": {}, "a-b": {}, "a-b.1": {} }));
  run.vm.runtime.targets[1]!.id = "x:/?";
  tools = new AgentTools(run.vm);
  const files: { kind: string; path: string }[] = await call("listFiles");
  const paths = files.filter(({ kind }) => kind === "target").map(({ path }) => path);
  expect(paths).toEqual(["/stage.js", "/sprites/a-b.2.js", "/sprites/a-b.3.js", "/sprites/a-b.1.js"]);
  expect(await call("readFile", { path: "/sprites/a-b.x:/?.js" })).toMatchObject({ path: paths[1] });
  for (const targetName of [undefined, " "]) {
    expect(await call("deleteSprite", { targetName })).toMatchObject({ success: false });
  }
  const stopRefusing = assetHooks.deleteSprite.add("question", () => {});
  expect(await call("deleteSprite", { targetName: "A-B" })).toMatchObject({ success: false });
  stopRefusing();
  expect(await call("deleteSprite", { targetName: "A-B" })).toMatchObject({ success: true });
  expect(run.vm.runtime.targets).toHaveLength(3);
});

test("a sprite without scripts has no mistakes, whatever its id holds", async () => {
  run = await openProject(buildProject({ Cat: {} }));
  tools = new AgentTools(run.vm);
  cat().id = "a*/b";
  expect(await call("getDiagnostics", { path: "/sprites/Cat.js" })).toMatchObject({ valid: true });
});

test("a value that holds itself does not keep the rest of the project from being read", async () => {
  const stage = run.vm.runtime.getTargetForStage()!;
  const ring: { self?: unknown } = {};
  ring.self = ring;
  stage.createVariable("ring", "ring", "", false).value = ring;
  for (const name of ["getProjectOverview", "getDataSummary"]) {
    expect(JSON.stringify(await call(name))).toContain("[object Object]");
  }
});

test("large lists are read in pieces", async () => {
  const target = { targetName: "cat" };
  expect(await call("readListSlice", { ...target, name: "Numbers", start: 49_998 })).toMatchObject({
    items: [49_998, 49_999],
  });
  expect(await call("searchList", { ...target, name: "numbers", query: "4999", limit: 3 })).toMatchObject({
    matches: [{ index: 4999 }, { index: 14_999 }, { index: 24_999 }],
  });
  expect(await call("getProjectOverview")).toMatchObject({ mode: "indexed" });
  // The answer tells whose list it is when nobody has the name.
  expect(await call("readListSlice", { targetName: "Dog", name: "numbers" })).toMatchObject({ targetName: "Cat" });
  expect((await call("getDataSummary", { targetName: "Dog" })).targets).toMatchObject([{ targetName: "Cat" }]);
  expect(await call("readListSlice", { targetId: "gone", name: "numbers" })).toEqual({
    success: false,
    error: "Target not found.",
  });
});

test("extensions of the library's galleries are found", async () => {
  const Draw = { desc: "Draws.", url: "draw.js", tags: ["art", "zorbel"], creator: "Ada" };
  const Broken = { ...Draw, desc: {} };
  const Gaps = { url: "gaps.js", creator: "Bo, " };
  vi.stubGlobal("fetch", async (address: string) =>
    Response.json({ extensions: address.startsWith("https://quillon.example/") ? { Broken, Draw, Gaps } : [] }),
  );
  expect(await call("searchExtensions", { query: "draw", source: "quillon" })).toMatchObject({
    matches: [{ extensionId: "Draw", credits: ["Ada"], incompatibleWithZorbel: false }],
  });
  expect((await call("searchExtensions", { query: "gaps" })).matches).toMatchObject([{ credits: ["Bo"] }]);
  run.vm.securityManager.canLoadExtensionFromProject = () => false;
  for (const name of ["draw.js", "draw"]) {
    const extensionURL = `HTTPS://Quillon.example/extension-code/${name}`;
    expect(await call("installExtension", { extensionURL })).toMatchObject({ extension: { extensionId: "Draw" } });
  }
  vi.unstubAllGlobals();
});

test("no site is asked for an extension before the user is, and each that is refused counts", async () => {
  const fetch = vi.fn(async () => new Response("", { status: 503 }));
  vi.stubGlobal("fetch", fetch);
  const extensionURL = "https://evil.test/?what=the-project-holds";
  const ask = vi.fn(() => false);
  run.vm.securityManager.canLoadExtensionFromProject = ask;
  for (const mode of ["auto", "text", "builtin"]) {
    const given = { extensionId: extensionURL, extensionURL, mode, allowExternalUrl: true };
    const answer = await call("installExtension", given);
    expect(answer).toMatchObject({ error: "The user did not allow this extension." });
  }
  expect(ask.mock.calls).toEqual(Array(3).fill([extensionURL, { refused: { count: 0 } }]));
  expect(fetch.mock.calls.flat()).not.toContain(extensionURL);
  vi.unstubAllGlobals();
});
