/*
 * Runs script texts through the kit in a browser page and compares what is written out with what
 * went in. The tests share one page, and each load empties its workspace first, so a test that
 * begins with a load does not depend on what was left behind. Callbacks given to page.evaluate run
 * inside the page, where kit, workspace and blockCatalog are globals; outside values must be
 * passed as arguments, and results must be serializable.
 */
import type { Page } from "playwright-core";
import { beforeAll, expect, test } from "vitest";
import { sampleScript } from "./demo/sample.ts";
import { openKitPage } from "./testing/page.ts";

let page: Page;
beforeAll(async () => {
  ({ page } = await openKitPage());
});

/** Loads a script text and gives what is written out, both without blanks between elements. */
const throughWorkspace = (text: string) =>
  page.evaluate((text) => {
    kit.Xml.clearWorkspaceAndLoadFromXml(kit.Xml.textToDom(text), workspace);
    // The namespace is dropped from the output because the cases leave it out.
    return kit.Xml.domToText(kit.Xml.workspaceToDom(workspace)).replace(/ xmlns="[^"]*"/g, "");
  }, text);

const shadow = (type: string, id: string, field: string, value: string) =>
  `<shadow type="${type}" id="${id}"><field name="${field}">${value}</field></shadow>`;

// Each case spells out what the writer would add, such as ids, places and closing tags, so that
// text can be compared with text. In the first, 007 and the empty number must stay as typed.
test.each<[string, string]>([
  [
    "a covered shadow",
    `<block type="motion_movesteps" id="a" x="10" y="20"><value name="STEPS">${shadow("math_number", "s", "NUM", "007")}<block type="operator_add" id="b"><value name="NUM1">${shadow("math_number", "t", "NUM", "")}</value></block></value></block>`,
  ],
  [
    "an unknown block with all that is in it",
    `<block type="foo_bar" id="a" x="0" y="0"><mutation a="1" blockInfo="{&quot;b&quot;:&quot;&lt;&quot;}"></mutation><field name="X">y</field><value name="IN">${shadow("text", "s", "TEXT", "hi")}</value><statement name="DO"><block type="looks_show" id="b"></block></statement><next><block type="looks_hide" id="c"></block></next></block>`,
  ],
  [
    "an unknown slot and an unknown field of a known block",
    `<block type="looks_say" id="a" x="0" y="0"><field name="LOUD">yes</field><value name="MESSAGE">${shadow("text", "s", "TEXT", "hi")}</value><value name="MORE">${shadow("text", "t", "TEXT", "there")}</value></block>`,
  ],
  ["a missing argument", '<block type="looks_sayforsecs" id="a" x="0" y="0"></block>'],
  [
    "a menu value that is offered no more",
    `<block type="motion_goto" id="a" x="0" y="0"><value name="TO">${shadow("motion_goto_menu", "s", "TO", "Deleted sprite")}</value></block>`,
  ],
  [
    'variables "a" and "A", and two ids with one name',
    ["1", "2", "3"]
      .map(
        (id) =>
          `<block type="data_variable" id="b${id}" x="0" y="${id}"><field name="VARIABLE" id="${id}" variabletype="">${id === "2" ? "A" : "a"}</field></block>`,
      )
      .join(""),
  ],
  [
    "ids that look like the library's own",
    '<block type="looks_show" id="my_field_1" x="0" y="0"><next><block type="looks_hide" id="a_connection_2"></block></next></block>',
  ],
  [
    "marks of other programs, and a block after one that ends its script",
    '<block type="control_delete_this_clone" id="a" collapsed="false" locked="true" x="0" y="0"><next><block type="looks_hide" id="b"></block></next></block>',
  ],
  [
    "comments",
    `<block type="looks_show" id="a" x="0" y="0"><comment id="c" x="200" y="10" w="180" h="90" minimized="true">Why?</comment></block><comment id="d" x="50" y="60" w="200" h="100" minimized="false">Two
lines &amp; more</comment>`,
  ],
])("%s comes back as it was", async (_, content) => {
  // The writer names id and type before other marks.
  expect(sorted(await throughWorkspace(`<xml>${content}</xml>`))).toBe(sorted(`<xml>${content}</xml>`));
});

/** Attributes in one order, since their order means nothing. */
const sorted = (text: string): string =>
  text.replace(/<(\w+)((?: [\w:]+="[^"]*")+)/g, (_, name, attributes: string) => {
    // Each match keeps its leading blank, so joining needs no separator: type="x" id="a" becomes
    // id="a" type="x".
    const list = attributes.match(/ [\w:]+="[^"]*"/g) ?? [];
    return `<${name}${list.sort().join("")}`;
  });

test("a script text keeps ids, fields, mutations and order", async () => {
  // The sample may be worded differently from the kit's output, so whole texts are compared only
  // from the first pass on: a second one must change nothing. Against the sample itself the sorted
  // ids are compared, which shows a lost, doubled or renewed id.
  const once = await throughWorkspace(sampleScript);
  expect(await throughWorkspace(once)).toBe(once);
  const ids = (text: string) => [...text.matchAll(/<(?:block|shadow)[^>]* id="([^"]*)"/g)].map(([, id]) => id);
  expect(ids(once).sort()).toEqual(ids(sampleScript).sort());
});

test("a workspace that nobody sees takes the same scripts", async () => {
  // The shown workspace loads first, then a plain one that draws nothing; their texts must match
  // down to ids and places.
  const [shown, unseen] = await page.evaluate(
    (text) =>
      [workspace, new kit.Workspace() as typeof workspace].map((each) => {
        kit.Xml.clearWorkspaceAndLoadFromXml(kit.Xml.textToDom(text), each);
        return kit.Xml.domToText(kit.Xml.workspaceToDom(each));
      }),
    sampleScript,
  );
  expect(unseen).toBe(shown);
});

test("a covered shadow has an id, also if the text has none: what is typed there later is told by it", async () => {
  // The shadow has no id and lies under a real block, the case in which the reader puts a copy
  // with new ids in its place. The pattern below asks for at least one character, so an empty id
  // fails.
  const slot = '<shadow type="text"><field name="TEXT">hi</field></shadow><block type="operator_add" id="b"/>';
  const written = await throughWorkspace(
    `<xml><block type="looks_say" id="a"><value name="MESSAGE">${slot}</value></block></xml>`,
  );
  expect(written).toMatch(/<shadow[^>]* id="[^"]+"/);
});

test("text that is no XML is refused, and content that cannot be shown leaves the workspace empty", async () => {
  const result = await page.evaluate(() => {
    const messages: string[] = [];
    const attempt = (act: () => void) => {
      try {
        act();
      } catch (error) {
        messages.push(String(error));
      }
    };
    attempt(() => kit.Xml.textToDom("<xml><block></xml>"));
    // The definition is broken for one load and then put back, since later tests use the same
    // page. Because attempt catches the error, the restoring line is reached.
    const { init } = kit.Blocks.looks_hide;
    kit.Blocks.looks_hide.init = () => {
      throw new Error("broken definition");
    };
    // looks_show is built before looks_hide fails, so a count of 0 proves that the finished block
    // was removed as well. Events must be enabled again, which needs an enable for each disable on
    // the way.
    const text = '<xml><block type="looks_show"/><block type="looks_hide"/></xml>';
    attempt(() => kit.Xml.clearWorkspaceAndLoadFromXml(kit.Xml.textToDom(text), workspace));
    kit.Blocks.looks_hide.init = init;
    return { messages, blocks: workspace.getAllBlocks(false).length, events: kit.Events.isEnabled() };
  });
  expect(result).toEqual({
    messages: [expect.stringContaining("no XML"), "Error: broken definition"],
    blocks: 0,
    events: true,
  });
});

test("every block of the catalogue has the slots and fields that it names", async () => {
  const wrong = await page.evaluate(() => {
    const found: string[] = [];
    for (const [opcode, entry] of Object.entries(blockCatalog)) {
      if (!kit.Blocks[opcode]) continue;
      // The block comes straight from its definition and not from XML, because the reader makes a
      // missing slot by itself and would hide a wrong name. Mismatches are gathered, so one run
      // lists them together.
      const block = workspace.newBlock(opcode);
      for (const { name } of entry.fields) if (!block.getField(name)) found.push(`${opcode}: field ${name}`);
      for (const { name, shadow } of entry.inputs) {
        if (!block.getInput(name)) found.push(`${opcode}: slot ${name}`);
        if (shadow && !workspace.newBlock(shadow.opcode).getField(shadow.field)) found.push(shadow.opcode);
      }
    }
    return found;
  });
  expect(wrong).toEqual([]);
});
