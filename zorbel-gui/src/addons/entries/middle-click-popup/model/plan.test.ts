// @vitest-environment fresh-jsdom
import { expect, test } from "vitest";
import { type BlockSlot, type MenuOption, type PaletteBlockType, type SlotValue, shapes } from "./block-types.ts";
import { createBlock, planToXml } from "./plan.ts";

/**
 * Names the input and the field of the shadow in it, and has to match the XML that `readXml`
 * builds below.
 */
const place = { input: "A", field: "VALUE" };
/**
 * The tests hand over this very object, because a menu accepts only an entry from its own list and
 * not an equal one.
 */
const options: MenuOption[] = [{ value: "_mouse_", string: "mouse-pointer" }];
const slots: Record<string, BlockSlot> = {
  text: { kind: "text", place, defaultValue: "" },
  number: { kind: "number", place, defaultValue: "10" },
  colour: { kind: "colour", place, defaultValue: null, shown: "#000000" },
  boolean: { kind: "boolean", place: { input: "A" }, defaultValue: null },
  stack: { kind: "stack", place: { input: "A" }, defaultValue: null },
  menu: { kind: "menu", place, values: options, defaultValue: options[0]!, isRound: true },
};

/**
 * Stands in for a block of the palette. Only a slot with a field gets a shadow; boolean and stack
 * slots start without any element, so filling them has to make one.
 */
function typeOf(id: string, shape: keyof typeof shapes, inputs: BlockSlot[] = []): PaletteBlockType {
  const category = { name: "", colorPrimary: "", colorSecondary: "", colorTertiary: "" };
  const readXml = () => {
    const block = document.createElement("block");
    block.setAttribute("type", id);
    if (inputs[0]?.place.field)
      block.innerHTML = `<value name="A"><shadow><field name="VALUE">0</field></shadow></value>`;
    return block;
  };
  return { id, shape: shapes[shape], hat: "none", category, parts: inputs, inputs, readXml };
}

const reporter = createBlock(typeOf("size", "Round"));
const question = createBlock(typeOf("touching", "Boolean"));
const command = createBlock(typeOf("move", "Stack"));
/**
 * Puts one value into an outer block with a single slot and gives the XML inside it. The check of
 * the value happens in `planToXml`, so a refused one throws here.
 */
const fill = (slot: string, value: SlotValue) =>
  planToXml(createBlock(typeOf("outer", "Stack", [slots[slot]!]), [value])).innerHTML;

// The "<" comes out escaped because the value is set as text and not as markup.
test.each<[string, SlotValue, string]>([
  ["text", "a < b", '<value name="A"><shadow><field name="VALUE">a &lt; b</field></shadow></value>'],
  ["number", "-3.5", '<value name="A"><shadow><field name="VALUE">-3.5</field></shadow></value>'],
  ["menu", options[0]!, '<value name="A"><shadow><field name="VALUE">_mouse_</field></shadow></value>'],
  ["boolean", question, '<value name="A"><block type="touching"></block></value>'],
  ["stack", command, '<statement name="A"><block type="move"></block></statement>'],
])("a %s slot takes %j", (slot, value, expected) => {
  expect(fill(slot, value)).toBe(expected);
});

// Near misses: the colour has five digits instead of six, and the last row is a copy of the right
// entry, refused because it is another object.
test.each<[string, SlotValue, string]>([
  ["number", "abc", 'Cannot set numeric type input to string "abc".'],
  ["number", command, 'Cannot put block "move" into a round type input.'],
  ["text", options[0]!, "Cannot set round type input to value of type object"],
  ["colour", "#12345", 'Invalid color "#12345".'],
  ["boolean", reporter, 'Cannot put block "size" into a boolean type input.'],
  ["boolean", "true", "Boolean type inputs can only contain blocks."],
  ["stack", reporter, 'Cannot put block "size" into a block type input.'],
  ["menu", { ...options[0]! }, "Invalid enum value. Expected item from the values list."],
])("a %s slot refuses what does not belong there", (slot, value, message) => {
  expect(() => fill(slot, value)).toThrow(message);
});
