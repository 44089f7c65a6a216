// @vitest-environment fresh-jsdom
import { expect, it } from "vitest";
import { addGroup, toggleBlockHidden, toggleBlockInGroup } from "./edit-layout.ts";
import { readLayoutFile, writeLayoutFile } from "./layout-file.ts";
import { applyToolboxLayout, listDefaultToolboxBlocks, normalizeToolboxLayout } from "./toolbox-layout.ts";

/**
 * Blocks without a type take no place, so the keys in motion are motion:a:0, motion:b:1 and
 * motion:c:2. Groups are inserted before extras, the first category with a custom attribute.
 */
const toolbox = `<xml>
  <category id="motion"><label/><block type="a"/><sep/><block/><block type="b"/><block type="c"/></category>
  <category id="events"><block type="e"/></category>
  <category id="extras" custom="DATA"/><category id="myBlocks"/>
</xml>`;

/** Each category with its block types. */
function arranged(layout: object, xml = toolbox): string[] {
  const text = applyToolboxLayout(xml, { enabled: true, ...layout });
  const root = new DOMParser().parseFromString(text, "text/xml").documentElement;
  return [...root.children].map((category) => {
    // A block without a type shows as "-", which proves that it stays where it was.
    const types = [...category.querySelectorAll("block")].map((block) => block.getAttribute("type") ?? "-");
    return `${category.id}: ${types.join(" ")}`.trim();
  });
}

const reference = (categoryId: string, type: string, index: number) => ({
  key: `${categoryId}:${type}:${index}`,
  categoryId,
  type,
  index,
});
const rest = ["events: e", "extras:", "myBlocks:"];

// Hiding needs the whole key: motion:a:2 hides nothing, because c has place 2. Groups are more
// lenient. The key event:e:0 matches no block even after its category is read as events, so e is
// found by its type. Group 2 disappears because this toolbox has no sound category, while group 3
// keeps c twice since each reference is cloned.
it.each<[string, object, string[]]>([
  ["nothing is changed", {}, ["motion: a - b c", ...rest]],
  [
    "only typed blocks count for the place of a hidden one",
    { hiddenBlocks: { motion: ["motion:b:1", "motion:a:2"], events: ["motion:a:0"] } },
    ["motion: a - c", ...rest],
  ],
  [
    "groups stand before the first category of its own kind, with hidden blocks too",
    {
      hiddenBlocks: { motion: ["motion:a:0"] },
      groups: [
        { id: "1", blocks: [reference("event", "e", 0), reference("motion", "a", 0)] },
        { id: "2", blocks: [reference("sound", "x", 0)] },
        { id: "3", blocks: [reference("motion", "c", 2), reference("motion", "c", 2)] },
      ],
    },
    ["motion: - b c", "events: e", "customToolbox-1: e a", "customToolbox-3: c c", "extras:", "myBlocks:"],
  ],
  [
    "a block is found by its type where it stands at another place",
    { groups: [{ id: "1", blocks: [reference("motion", "c", 7), { type: "b" }, {}] }] },
    ["motion: a - b c", "events: e", "customToolbox-1: c", "extras:", "myBlocks:"],
  ],
  [
    "a name may hold what no XML can",
    { groups: [{ id: "1", name: "a\vb", blocks: [reference("motion", "a", 0)] }] },
    ["motion: a - b c", "events: e", "customToolbox-1: a", "extras:", "myBlocks:"],
  ],
  ["what is damaged is passed over", { hiddenBlocks: { motion: 5 }, groups: "none" }, ["motion: a - b c", ...rest]],
])("%s", (_name, layout, expected) => {
  expect(arranged(layout)).toEqual(expected);
});

it("returns the very same text while it is switched off", () => {
  // Only the boolean true switches a layout on; the text "true" counts as off.
  const layout = { enabled: "true", hiddenBlocks: { motion: ["motion:a:0"] } };
  expect(applyToolboxLayout(toolbox, layout)).toBe(toolbox);
});

it("fills in what a group lacks, or has in a form that cannot be shown", () => {
  const odd = { name: { a: 1 }, colour: [] };
  // The first group lends its own colour to the missing secondary one, and the unknown field is
  // dropped. In the second, an object as name and an array as colour give way to defaults,
  // numbered by position.
  const { groups } = normalizeToolboxLayout({ groups: [{ colour: "#123456", id: "mine", more: 1 }, odd] });
  expect(groups).toEqual([
    { id: "mine", name: "Custom 1", colour: "#123456", secondaryColour: "#123456", blocks: [] },
    { id: "custom-2", name: "Custom 2", colour: "#4c97ff", secondaryColour: "#3373cc", blocks: [] },
  ]);
});

it("tells groups with the same id apart", () => {
  // The second "a" becomes "a-", so the third, already called "a-", has to grow to "a--".
  const { groups } = normalizeToolboxLayout({ groups: [{ id: "a" }, { id: "a" }, { id: "a-" }] });
  expect(groups.map(({ id }) => id)).toEqual(["a", "a-", "a--"]);
});

it("puts a block that is shown again back into its category alone", () => {
  const [block] = listDefaultToolboxBlocks();
  // Null gives a layout that is off, so the true expected below comes from addGroup. Reading
  // groups[0] relies on the default layout having no groups.
  const withGroup = addGroup(normalizeToolboxLayout(null), "Mine");
  const inGroup = toggleBlockInGroup(withGroup, withGroup.groups[0].id, block);
  const hidden = toggleBlockHidden(inGroup, block);
  expect([hidden.enabled, hidden.hiddenBlocks.motion, hidden.groups[0].blocks.length]).toEqual([true, [block.key], 1]);
  const shown = toggleBlockHidden(hidden, block);
  expect([shown.hiddenBlocks.motion, shown.groups[0].blocks]).toEqual([[], []]);
});

it("reads what it has written, bare layouts too, and refuses everything else", () => {
  // Normalized beforehand, so that reading it again adds no defaults and the comparison can be
  // exact.
  const layout = normalizeToolboxLayout({ enabled: true, groups: [{ blocks: [reference("motion", "a", 0)] }] });
  for (const text of [writeLayoutFile(layout), JSON.stringify({ layout }), JSON.stringify(layout)]) {
    expect(readLayoutFile(text)).toEqual(layout);
  }
  // The first three parse but are no plain objects, the fourth fails in JSON.parse, and the last
  // two throw when a field of null is read.
  for (const text of ["[]", "null", "5", "no JSON", '{"groups":[null]}', '{"groups":[{"blocks":[null]}]}']) {
    expect(() => readLayoutFile(text)).toThrow();
  }
});
