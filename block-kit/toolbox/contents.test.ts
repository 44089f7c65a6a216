// @vitest-environment fresh-jsdom
import { expect, test } from "vitest";
import { readContents } from "./contents.ts";

/**
 * The wrapper gives the text the single root that XML demands.
 */
const elements = (text: string) => [
  ...new DOMParser().parseFromString(`<xml>${text}</xml>`, "text/xml").documentElement.children,
];

test("toolbox text becomes the palette's rows", () => {
  const text = `
    <category id="a" name="A"><block type="x" gap="8"/><sep gap="36"/><sep gap="24"/><block type="y"/></category>
    <category id="v" name="V" custom="VARIABLE"/>
    <category id="e" name="E" showStatusButton="true"><button text="Go" callbackKey="EXTENSION_CALLBACK" callbackData="1"/>
      <label text="hint"/><unknown/></category>`;
  // For a key without content of its own the reader falls back to the category's children.
  const custom = (key: string) =>
    key === "VARIABLE" ? elements('<button text="New" callbackkey="CREATE_X"/>') : undefined;
  // Joining turns an undefined status or a null callbackData into nothing, and trim removes the
  // space left behind. The second "e" of the last category is its statusOf.
  const rows = readContents(elements(text), custom).map((entry) =>
    entry.kind === "block" ? entry.element.getAttribute("type") : Object.values(entry).join(" ").trim(),
  );
  // The 8 of block x gives way to 36 and that to 24; the unknown element leaves no entry.
  expect(rows).toEqual([
    "category a A",
    "x",
    // Of several gaps in a row the last one counts.
    "gap 24",
    "y",
    "category v V",
    "button New CREATE_X",
    "category e E e",
    "button Go EXTENSION_CALLBACK 1",
    "label hint",
  ]);
});
