// @vitest-environment fresh-jsdom
import { expect, test } from "vitest";
import { blockCatalog } from "#runtime/blocks/catalog.ts";
import { kit } from "./kit.ts";
import { makeToolboxXML } from "./toolbox-xml.ts";

const parse = (text: string) => new DOMParser().parseFromString(text, "text/xml").documentElement;
/**
 * Takes only the direct block children in document order, so gaps between groups and nested
 * shadows don't shift a position.
 */
const opcodes = (root: Element, category: string) =>
  [...root.querySelectorAll(`category[id=${category}] > block`)].map((block) => block.getAttribute("type"));

// Positions count what is left after rows for the other target are dropped. In "looks", four
// speech rows, two costume rows and looks_switchbackdropto fill 0 to 6; the stage-only row behind
// them is left out, so looks_nextbackdrop stands at 7.
test("stored layouts find their blocks: positions in a category never change", () => {
  const root = parse(makeToolboxXML(false));
  const stored: [string, number, string][] = [
    ["motion", 2, "motion_turnleft"],
    ["motion", 12, "motion_sety"],
    ["motion", 17, "motion_direction"],
    ["looks", 7, "looks_nextbackdrop"],
    ["looks", 19, "looks_size"],
    ["sound", 8, "sound_volume"],
    ["events", 8, "event_whentouchingobject"],
    ["control", 10, "control_delete_this_clone"],
    ["control", 16, "control_clear_counter"],
    ["sensing", 14, "sensing_of"],
    ["sensing", 18, "sensing_loud"],
    ["operators", 17, "operator_mathop"],
  ];
  for (const [category, position, opcode] of stored) {
    expect(opcodes(root, category)[position], `${category} ${position}`).toBe(opcode);
  }
});

test("every block of the seven categories is offered on the sprite or the stage, each id once", () => {
  const ids = ["motion", "looks", "sound", "events", "control", "sensing", "operators"];
  const roots = [false, true].map((isStage) => parse(makeToolboxXML(false, isStage, "t1")));
  const offered = new Set(roots.flatMap((root) => ids.flatMap((id) => opcodes(root, id))));
  // The catalogue is the measure here: a block added to it without a row in the toolbox fails this
  // test, and so does a row for a hidden block.
  const expected = Object.keys(blockCatalog).filter((opcode) => {
    const { category, hidden } = blockCatalog[opcode];
    return ids.includes(category) && !hidden;
  });
  expect([...offered].sort()).toEqual(expected.sort());
  // Ids need to be unique within one toolbox only, since sprite and stage share many blocks.
  // Asking for both attributes leaves out categories, which have no type, and shadows without an
  // id.
  for (const root of roots) {
    const all = [...root.querySelectorAll("[type][id]")].map((found) => found.id);
    expect(new Set(all).size).toBe(all.length);
  }
  // Reporters with a monitor take an id made from the target's, here "t1".
  expect(roots[0].querySelector("[id=t1_xposition]")).not.toBeNull();
});

test("names of the project stand in the menus, whatever characters they hold", () => {
  const root = parse(makeToolboxXML(false, false, "t", [], 'a<b>&"c"', "sky", ""));
  const shadow = (opcode: string) => root.querySelector(`block[type=${opcode}] shadow`);
  expect(shadow("looks_switchcostumeto")?.textContent).toBe('a<b>&"c"');
  expect(shadow("looks_switchbackdropto")?.textContent).toBe("sky");
  // An empty name still counts as given, so the catalogue's value doesn't step in; the field is
  // left out and the menu takes its first entry.
  expect(shadow("sound_play")?.children.length).toBe(0);
});

test("texts to start with speak the language in force", () => {
  // A function, because the text is looked up while the toolbox is made; each call has to build it
  // anew to see the changed messages.
  const hello = () => parse(makeToolboxXML(false)).querySelector("block[type=looks_say] shadow")?.textContent;
  expect(hello()).toBe("Hello!");
  kit.Msg = { TEXT_HELLO_: "Hallo!" };
  expect(hello()).toBe("Hallo!");
});

test("an entry named data takes the place of the variables, extensions follow at the end", () => {
  const lists = '<category id="variables" name="V"/><category id="lists" name="L"/>';
  const root = parse(
    makeToolboxXML(false, false, "t", [
      { id: "pen", xml: '<category id="pen" name="Pen"/>' },
      { id: "data", xml: lists },
    ]),
  );
  // Six built-in categories, motion to sensing, come before index 6.
  const ids = [...root.children].map((category) => category.id);
  expect(ids.slice(6)).toEqual(["operators", "variables", "lists", "myBlocks", "pen"]);
});

// A vertical tab is forbidden in XML even when escaped, so it has to be dropped, while "<"
// survives as an entity.
test("names of costumes and sounds may hold what no XML can", () => {
  const root = parse(makeToolboxXML(false, false, "t1", [], "a\v<b", "", ""));
  expect(root.querySelector("field[name=COSTUME]")?.textContent).toBe("a<b");
});
