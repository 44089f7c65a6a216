/*
 * Holds the reader and the writer of the text against each other on a real virtual machine. Blocks
 * are written, read and written again, and both texts must be equal; this is done with generated
 * sprites and with blocks built from the catalogue. Two tables follow: texts that are accepted in
 * a loose form and come out in the usual one, and texts that must be refused. Reader and writer
 * get their machine through `use`, whose setting is shared by the tests, so it has to be called
 * before anything is written or read.
 */
import { beforeAll, describe, expect, test } from "vitest";
import { blockCatalog, menuShadows } from "#runtime/blocks/catalog.ts";
import { buildProject } from "#runtime/testing/build.ts";
import { randomSprite } from "#runtime/testing/random-scripts.ts";
import { openProject } from "#runtime/testing/run.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { BlockKnowledge } from "../blocks/metadata.ts";
import { setUcfBlockInfoProvider, setUcfRuntime } from "./codec.ts";
import { ucfToBlocks } from "./read.ts";
import type { UcfBlock } from "./types.ts";
import { blocksToUcf } from "./write.ts";

/**
 * Neither `blocksToUcf` nor `ucfToBlocks` takes a machine as an argument, so it is handed to the
 * codec beforehand. The knowledge of blocks is built from the same runtime, so that names of
 * variables and descriptions of blocks come from one project.
 */
function use(vm: VirtualMachine): void {
  const knowledge = new BlockKnowledge(vm.runtime);
  setUcfRuntime(vm.runtime);
  setUcfBlockInfoProvider((opcode: string) => knowledge.describe(opcode));
}

beforeAll(async () => {
  const { vm } = await openProject(buildProject({}));
  for (const id of ["pen", "music", "videoSensing", "text2speech", "translate", "makeymakey", "pq"]) {
    await vm.extensionManager.loadExtensionURL(id);
  }
  use(vm);
});

/** Scripts as texts, each as it stands in a file of its own. */
const scriptsOf = (blocks: UcfBlock[], ids = false): string[] =>
  blocks
    .filter(({ topLevel }) => topLevel)
    .map((top) =>
      blocksToUcf(
        blocks.map((block) => (block === top ? block : { ...block, topLevel: false })),
        { includePosition: true, includeBlockIds: ids },
      ),
    );

/**
 * Comments are asked for in reading, or they would be missing from the second text. Ids of blocks
 * are not written, so the comparison does not hang on them.
 */
const again = (text: string): string =>
  blocksToUcf(ucfToBlocks(text, { isOneScript: true, includeComments: true }), { includePosition: true });

describe("a script that is written, read and written again is the same text", () => {
  test("with scripts that calculate with everything there is", async () => {
    for (let seed = 1; seed <= 40; seed++) {
      const { vm } = await openProject(buildProject({ Cat: randomSprite(seed) }));
      // The writer finds the present name of a variable by its id among the targets of the runtime
      // in use, so each new project has to be put in place before its scripts are written.
      use(vm);
      // The stage is the first target, so the sprite is the second.
      const scripts = scriptsOf(Object.values(vm.runtime.targets[1]!.blocks._blocks));
      // Without this the loop below would pass for a sprite with no scripts at all.
      expect(scripts.length).toBeGreaterThan(3);
      for (const text of scripts) expect(again(text)).toBe(text);
    }
  });

  test("with every block of the catalogue", () => {
    const shadowsOnly = new Set(Object.keys(menuShadows));
    for (const [opcode, entry] of Object.entries(blockCatalog)) {
      // These do not stand as ordinary statements or reporters: shadows and menus fill slots, and
      // the blocks of procedures need a mutation that the catalogue entry alone does not give.
      if (shadowsOnly.has(opcode) || /^procedures_|_menu$/.test(opcode)) continue;
      const blocks: UcfBlock[] = [];
      // Ids count up from the length of the list, so the block under test is `b0` and its shadows
      // are `b1`, `b2` and so on. A null parent makes a top block, and `more` comes last to
      // override the plain values.
      const add = (type: string, parent: string | null, more: Partial<UcfBlock> = {}) => {
        const id = `b${blocks.length}`;
        blocks.push({
          id,
          opcode: type,
          inputs: {},
          fields: {},
          next: null,
          parent,
          topLevel: !parent,
          shadow: false,
          ...more,
        });
        // The very object in the list is returned, so fields and inputs filled in later are part
        // of what gets written.
        return blocks.at(-1)!;
      };
      const block = add(opcode, null, { x: 1, y: 2 });
      for (const { name, value } of entry.fields) block.fields[name] = { name, value };
      for (const { name, shadow } of entry.inputs) {
        // Slots without a shadow stay empty.
        if (!shadow) continue;
        const { field: name2, value, opcode: type } = shadow;
        const inner = add(type, block.id, { shadow: true, fields: { [name2]: { name: name2, value } } });
        // The same id in both places means that nothing covers the shadow, as in a slot nobody has
        // touched.
        block.inputs[name] = { name, block: inner.id, shadow: inner.id };
      }
      const text = blocksToUcf(blocks, { includePosition: true });
      const read = ucfToBlocks(text, { isOneScript: true });
      expect(blocksToUcf(read, { includePosition: true }), opcode).toBe(text);
      // Equal texts would not show a shadow that is missing after reading, so the kinds of blocks
      // are compared as well. They are sorted because the reader may list them in another order.
      expect(read.map(({ opcode }) => opcode).sort(), opcode).toEqual(blocks.map(({ opcode }) => opcode).sort());
    }
  });
});

/**
 * The body uses the parameter `x`, which the rows below declare in different ways.
 */
const body = "() => { motion.changexby({ DX: argument.reporter_string_number({ $field_VALUE: 'x' }) }); }";

// Each row has a title, the text to read and a piece that the rewritten text must contain. The
// piece may stop in the middle, as the definitions do before their body.
test.each([
  [
    "a parameter right behind a word",
    `define({ proccode: "go x:%n[x]" }, ${body})`,
    `define({"proccode":"go x: %n[x]"}, `,
  ],
  [
    "parameters whose names and ids stand beside the code",
    `define({ proccode: "go %n", argumentids: ["id"], argumentnames: ["x"], argumentdefaults: [1] }, ${body})`,
    'define({"proccode":"go %n[x]"}, ',
  ],
  [
    "parameters whose names stand in reporters",
    `define({ proccode: "go %n", $args: [argument.reporter_string_number({ $field_VALUE: "x" })] }, ${body})`,
    'define({"proccode":"go %n[x]"}, ',
  ],
  [
    "a definition by its opcode",
    `procedures.definition({ proccode: "go %n[x]" }, ${body})`,
    `define({"proccode":"go %n[x]"}, `,
  ],
  [
    "a call of a code without blanks",
    'procedures.call({ $mutation: { proccode: "go x:%n" }, $args: [5] })',
    'procedures.call({ $mutation: {"proccode":"go x: %n"}, $args: [5] })',
  ],
  [
    "a call of an add-on block, whose hidden letters show",
    'procedures.call({ $mutation: { proccode: "\u200b\u200blog\u200b\u200b %s" }, $args: [5] })',
    String.raw`{"proccode":"\u200b\u200blog\u200b\u200b %s"}`,
  ],
  [
    "a call that names its parameters",
    'procedures.call({ $mutation: { proccode: "go %n[x] far %b[now]" }, $args: [5] })',
    'procedures.call({ $mutation: {"proccode":"go %n far %b"}, $args: [5] })',
  ],
  [
    "a call for the value of a custom block",
    'looks.say({ MESSAGE: procedures.call_with_return({ $mutation: { proccode: "double %n" }, $args: [5] }) })',
    'MESSAGE: procedures.call({ $mutation: {"proccode":"double %n"}, $args: [5] })',
  ],
  [
    "a loop that is written like a function",
    "control.repeat({ TIMES: 3 }, () => { looks.show(); })",
    "SUBSTACK: () => {\n    looks.show();\n} })",
  ],
  ["a word of a menu in other capitals", 'control.stop({ $field_STOP_OPTION: "All" })', 'STOP_OPTION: "all"'],
  ["a word as a menu shows it", 'motion.goto({ $field_TO: "mouse-pointer" })', '"_mouse_"'],
  ["a short colour", 'pen.setPenColorToColor({ COLOR: "#f0A" })', 'COLOUR: "#ff00AA"'],
])("%s is read as it is meant", (_what, text, meant) => {
  expect(blocksToUcf(ucfToBlocks(text))).toContain(meant);
});

test.each([
  ["a hat with two bodies, of which one would get lost", "event.whenflagclicked({ DO: () => looks.hide() }, () => {})"],
  ["a variable without a name", "data.setvariableto({ $field_VARIABLE: null, VALUE: 1 })"],
])("%s is refused", (_what, text) => {
  // One pattern serves both rows, so either message satisfies either row.
  expect(() => ucfToBlocks(text)).toThrow(/missing_substack_info|has no value/);
});
