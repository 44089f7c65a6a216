/*
 * Checks that a drag with Alt leaves the script in place and drops a copy, either with everything
 * below the block or, with Ctrl as well, of that block alone. Most cases are undone and compared
 * with the start, so they do not build on each other.
 */
import { expect, test } from "vitest";
import { openScripts } from "../../testing/open-scripts.ts";

/**
 * A stack of three blocks to copy from, and the definition of a custom block, which must not be
 * doubled.
 */
const SCRIPT = `<block type="looks_show" id="one" x="60" y="60"><next><block type="looks_hide" id="two"><next>
  <block type="looks_nextcostume" id="three"/></next></block></next></block>
  <block type="procedures_definition" id="head" x="60" y="260"><statement name="custom_block">
  <shadow type="procedures_prototype"><mutation proccode="jump" argumentids="[]" argumentnames="[]"
  argumentdefaults="[]" warp="false"/></shadow></statement></block>`;

test("Alt leaves the script where it is and takes a copy, with Ctrl of one block alone", async () => {
  const { change, drag, errors, scripts, undo, written } = await openScripts(SCRIPT, { "block-duplicate": {} });
  const before = await written();
  /** The scripts that a drag adds or leaves; it is taken back. */
  const after = async (id: string, ...keys: string[]) => {
    await drag(id, 250, 40, ...keys);
    // The definition is left out, so that the lists show what became of the stack.
    const result = (await scripts()).filter((script) => script !== "definition");
    await undo();
    expect(await written()).toBe(before);
    return result;
  };
  const whole = "show hide nextcostume";
  expect(await after("two", "Alt")).toEqual([whole, "hide nextcostume"]);
  expect(await after("two", "Alt", "Control")).toEqual([whole, "hide"]);
  // Ctrl by itself changes nothing here, since block-cherry-picking is not among the opened
  // addons.
  expect(await after("two", "Control")).toEqual(["show", "hide nextcostume"]);
  // Even with Alt there must be one definition afterwards, so this case reads the unfiltered
  // scripts.
  await drag("head", 250, 40, "Alt");
  expect(await scripts()).toEqual([whole, "definition"]);
  await undo();
  await change("block-duplicate", { enabled: false });
  expect(await after("two", "Alt")).toEqual(["show", "hide nextcostume"]);
  expect(errors).toEqual([]);
});
