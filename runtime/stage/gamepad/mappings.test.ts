/*
 * Pins down what buttons and sticks do by default, given the keys a project uses or the mappings
 * it stores. Results are compared as short texts, in which a lone dash means that nothing is
 * assigned.
 */
import { expect, test } from "vitest";
import { getDefaultAxisMappings, getDefaultButtonMappings, type Mapping } from "./mappings.ts";

/** What a mapping does, in short. */
const shortly = (mapping: Mapping): string =>
  mapping.type === "mousedown" ? "click" : `${mapping.high || "-"}${mapping.low ? ` ${mapping.low}` : ""}`;

const keys = (...names: string[]) => ({ usedKeys: new Set(names), importedSettings: null });

// In the second row Space is taken first, then e; no third key is left, so the pair repeats as `_
// e _ e`. In the last row p goes to start before q goes to back, but back has the lower index,
// hence `q p`.
test.each([
  [[], "- - - -", "- -", "ArrowUp ArrowDown ArrowLeft ArrowRight"],
  [[" ", "e"], "_ e _ e", "- -", "ArrowUp ArrowDown ArrowLeft ArrowRight"],
  [["w", "s", "ArrowUp"], "ArrowUp ArrowUp ArrowUp ArrowUp", "- -", "ArrowUp ArrowDown ArrowLeft ArrowRight"],
  [["a", "d", "w", "p", "q"], "w w w w", "q p", "w s a d"],
])("a project with the keys %j", (used, face, menu, directions) => {
  const buttons = getDefaultButtonMappings(keys(...used), 17).map(shortly);
  const show = (from: number, to: number) =>
    buttons
      .slice(from, to)
      .map((key) => (key === " " ? "_" : key))
      .join(" ");
  expect([buttons.length, buttons[5]]).toEqual([17, "click"]);
  expect([show(0, 4), show(8, 10), show(12, 16)]).toEqual([face, menu, directions]);
});

test("sticks", () => {
  const axes = (...used: string[]) =>
    getDefaultAxisMappings(keys(...used), 4)
      .map(shortly)
      .join(", ");
  expect(axes()).toBe("+x -x, -y +y, +x -x, -y +y");
  expect(axes("ArrowLeft")).toBe("ArrowRight ArrowLeft, ArrowDown ArrowUp, +x -x, -y +y");
  expect(axes("ArrowLeft", "a", "d")).toBe("d a, s w, +x -x, -y +y");
});

test("mappings that a project brings are used as far as they are any", () => {
  // An unknown type and null both become empty mappings, and so does the fourth button, which has
  // no entry.
  const importedSettings = { buttons: [{ type: "key", high: "x" }, { type: "magic" }, null], axes: [] };
  const buttons = getDefaultButtonMappings({ usedKeys: new Set(), importedSettings }, 4);
  expect(buttons.map(shortly)).toEqual(["x", "-", "-", "-"]);
});
