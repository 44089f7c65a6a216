// @vitest-environment fresh-jsdom
import "#distribution/testing/addresses.ts";
import { beforeEach, expect, test, vi } from "vitest";
import { buildProject } from "#runtime/testing/build.ts";
import { randomSprite } from "#runtime/testing/random-scripts.ts";
import { agentSystemPrompt } from "../chat/system-prompt.ts";
import { changeScripts } from "../edit/script-area.ts";
import { argumentIdsOf, readScript } from "../edit/scripts.ts";
import { splitScriptSections } from "../files/sections.ts";
import { agentGuide } from "../guide/document.ts";
import { guideTopics } from "../guide/topics.ts";
import { call, cat, open, patch, read, run, tools } from "../testing/open-tools.ts";
import { idOfMark } from "../ucf/comments.ts";
import type { AgentTools } from "./agent-tools.ts";
import { agentToolSchemas } from "./schemas.ts";

beforeEach(() => open());

test("every tool that models are offered can be called, and nothing else", async () => {
  // The number has to be changed by hand when a tool is added or removed, which makes such a
  // change a deliberate one.
  expect(agentToolSchemas).toHaveLength(25);
  for (const { function: tool } of agentToolSchemas)
    expect(tools[tool.name as keyof AgentTools], tool.name).toBeTypeOf("function");
  // generateCodeFromUCF is a method of the tools but has no schema, so calling it by name is
  // refused. The two calls after it fail on their arguments before the tool runs; a name of blanks
  // counts as missing.
  await expect(call("generateCodeFromUCF", { text: "" })).rejects.toThrow("Tool generateCodeFromUCF not found");
  await expect(call("reorderCostume", {})).rejects.toThrow("requires argument(s): newIndex. Received: {}");
  await expect(call("readVariable", { name: " " })).rejects.toThrow("requires either name or variableId");
});

test("scripts do the same after they were written as text and read again", async () => {
  for (let seed = 1; seed <= 15; seed++) {
    const source = buildProject({ Cat: randomSprite(seed) });
    // Opens the same project afresh, rewrites its scripts from their own text if asked, and plays
    // it. Both runs start from one source, so a difference at the end can only come from the
    // rewriting.
    const play = async (isRewritten: boolean) => {
      await open(source);
      if (isRewritten) {
        // The ids of the arguments are taken from the sprite before its scripts are replaced, and
        // are given to the reader for each section.
        const argumentIds = argumentIdsOf(cat());
        const sections = splitScriptSections(await read());
        const changes = sections.map(({ code, scriptId }) => ({
          removed: idOfMark(scriptId),
          added: readScript(code, { argumentIds }),
        }));
        changeScripts(run.vm, cat(), changes);
      }
      run.vm.greenFlag();
      // The first step is taken before the threads are looked at, and the limit of 300 frames ends
      // projects whose scripts would go on for ever.
      do await run.step();
      while (run.vm.runtime.threads.length > 0 && run.frames < 300);
      // These values are what "the same" means here: two runs are equal when all six end up equal.
      return ["a", "b", "c", "d", "l", "m"].map((name) => run.read(name));
    };
    expect(await play(true), `seed ${seed}`).toEqual(await play(false));
  }
});

test("every example that a model is shown can be used as it stands", async () => {
  // Loaded before the examples are tried, as pen blocks belong to an extension.
  await run.vm.extensionManager.loadExtensionURL("pen");
  // Keeps texts that begin like a call, such as "pen.down(" or "define(", and leaves out names of
  // tools that begin with "get".
  const isScript = (text: string) => /^[a-z]+[.(]/.test(text) && !text.startsWith("get");
  const examples = Object.values(guideTopics).flatMap(({ examples: list = [] }) => {
    // Those with an empty line in them are one text over several entries.
    return list.includes("") ? list.join("\n").split("\n\n") : list;
  });
  // The lookahead splits before a line that begins with define( or a dotted call and keeps that
  // beginning in the next part. Empty lines and line ends before "***" split too.
  const documents = [agentGuide, agentSystemPrompt].flatMap((text) =>
    text.split(/\n(?=define\(|[a-z]+\.[a-z_]+\()|\n\n|\n\*\*\*/).map((part) => part.trim()),
  );
  const scripts = [...examples, ...documents].filter(isScript);
  // Guards against a filter that matches almost nothing, with which the loop below would pass
  // without testing much.
  expect(scripts.length).toBeGreaterThan(50);
  for (const script of scripts) {
    const result = await patch("*** Update File: /stage.js", "// @script new", script);
    // Only used for the message, so that a failure shows the script together with what was wrong
    // with it.
    const errors = result.diagnostics?.[0]?.errors ?? result.error;
    expect(result.success, `${script}\n${JSON.stringify(errors)}`).toBe(true);
    // Clears the stage after each example, so that the next one is judged without the scripts
    // before it.
    for (const id of run.vm.runtime.getTargetForStage()!.blocks.getScripts()) {
      run.vm.runtime.getTargetForStage()!.blocks.deleteBlock(id);
    }
  }
});

test("help on any name of a block shows an example that works", async () => {
  // The example for a broadcast takes the name of a message from the project, so one has to exist
  // first.
  run.vm.runtime.getTargetForStage()!.createVariable("go", "go", "broadcast_msg");
  expect((await call("getBlockHelp", { opcode: "event_broadcast" })).example).toContain('BROADCAST_INPUT: "go"');
  // Dotted names and capital letters must lead to the block as well as its plain opcode does.
  for (const name of ["operator.less", "pen.down", "control.start_as_clone", "LOOKS_SAY"]) {
    expect(await call("getBlockHelp", { opcode: name })).toMatchObject({ success: true });
  }
  // Searches in Chinese and in plain English words have to put the expected block first, not
  // merely somewhere in the list.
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
  // A name without its extension is enough, and the name in dslCall may be spelled differently
  // from the opcode's prefix.
  expect(await call("getBlockHelp", { opcode: "getSpeech" })).toMatchObject({ dslCall: "speech2text.getSpeech" });
  expect(await call("getBlockHelp", { opcode: "gdx_for_getTilt" })).toMatchObject({ dslCall: "gdxfor.getTilt" });
  expect(await call("searchBlocks", { query: "xyzzy" })).toMatchObject({ matchCount: 0 });
  // Every known block must have help, but only usable ones need an example that can be read.
  // onMissingMenu makes sure that reading succeeds without the reader having to report a menu.
  for (const opcode of tools.knowledge._getAllBlockIds().keys()) {
    expect(await call("getBlockHelp", { opcode }), opcode).toMatchObject({ success: true });
    if (!tools.knowledge.isUsable(opcode)) continue;
    const { example } = await call("getBlockHelp", { opcode });
    const onMissingMenu = vi.fn();
    expect(() => readScript(example, { onMissingMenu }), example).not.toThrow();
    expect(onMissingMenu, example).not.toHaveBeenCalled();
  }
});

test("a sprite without scripts has no mistakes, whatever its id holds", async () => {
  await open(buildProject({ Cat: {} }));
  // The id contains the characters that end a block comment, which would cut a comment short if
  // they were written into one unchanged.
  cat().id = "a*/b";
  expect(await call("getDiagnostics", { path: "/sprites/Cat.js" })).toMatchObject({ valid: true });
});

test("a value that holds itself does not keep the rest of the project from being read", async () => {
  const stage = run.vm.runtime.getTargetForStage()!;
  const ring: { self?: unknown } = {};
  // JSON.stringify throws on a value that contains itself, so the check below also fails if the
  // tool passes the ring on as it is. It has to arrive as text.
  ring.self = ring;
  stage.createVariable("ring", "ring", "", false).value = ring;
  for (const name of ["getProjectOverview", "getDataSummary"]) {
    expect(JSON.stringify(await call(name))).toContain("[object Object]");
  }
});

test("large lists are read in pieces", async () => {
  const target = { targetName: "cat" };
  // The slice starts two before the end, so only two items come back. The names differ in case
  // from those in the project and are still found.
  expect(await call("readListSlice", { ...target, name: "Numbers", start: 49_998 })).toMatchObject({
    items: [49_998, 49_999],
  });
  // 34999 and 44999 contain the query as well; the limit of 3 stops the matches at 24999.
  expect(await call("searchList", { ...target, name: "numbers", query: "4999", limit: 3 })).toMatchObject({
    matches: [{ index: 4999 }, { index: 14_999 }, { index: 24_999 }],
  });
  expect(await call("getProjectOverview")).toMatchObject({ mode: "indexed" });
  // The answer tells whose list it is when nobody has the name.
  expect(await call("readListSlice", { targetName: "Dog", name: "numbers" })).toMatchObject({ targetName: "Cat" });
  expect((await call("getDataSummary", { targetName: "Dog" })).targets).toMatchObject([{ targetName: "Cat" }]);
  // An unknown name falls back to the target that has the list, but an unknown id does not.
  expect(await call("readListSlice", { targetId: "gone", name: "numbers" })).toEqual({
    success: false,
    error: "Target not found.",
  });
});

test("extensions of the library's galleries are found", async () => {
  // Broken has an object where a text belongs, and Gaps lacks both desc and tags. Neither may keep
  // Draw from being found.
  const Draw = { desc: "Draws.", url: "draw.js", tags: ["art", "zorbel"], creator: "Ada" };
  const Broken = { ...Draw, desc: {} };
  const Gaps = { url: "gaps.js", creator: "Bo, " };
  vi.stubGlobal("fetch", async (address: string) =>
    Response.json({ extensions: address.startsWith("https://quillon.example/") ? { Broken, Draw, Gaps } : [] }),
  );
  // The list must have exactly one entry, so Broken is left out although its address and tags are
  // the same as Draw's.
  expect(await call("searchExtensions", { query: "draw", source: "quillon" })).toMatchObject({
    matches: [{ extensionId: "Draw", credits: ["Ada"], incompatibleWithZorbel: false }],
  });
  // The creator "Bo, " ends in a comma, and the empty part after it must not become a credit.
  expect((await call("searchExtensions", { query: "gaps" })).matches).toMatchObject([{ credits: ["Bo"] }]);
  // Permission is refused here, yet the installs below succeed, so an extension that the gallery
  // lists does not depend on this answer. Capitals in the address and a missing ".js" still lead
  // to Draw.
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
  // Three modes give three questions, each with the full address, so no mode gets past the user.
  expect(ask.mock.calls).toEqual(Array(3).fill([extensionURL, { refused: { count: 0 } }]));
  // Other addresses may be fetched; only the one that the user refused must not be among them.
  expect(fetch.mock.calls.flat()).not.toContain(extensionURL);
  vi.unstubAllGlobals();
});
