/*
 * Follows the count in the menu bar while an editor is used: clones, added and deleted blocks, the
 * opened list, a change of language, and the addon switched off and on.
 */
import { expect, test } from "vitest";
import { openScripts } from "../../testing/open-scripts.ts";

/**
 * Three blocks count here: the hat, the say block and the join. The text under the join is a
 * shadow and does not.
 */
const scripts =
  '<block type="event_whenflagclicked" id="hat" x="40" y="40"><next><block type="looks_sayforsecs" id="say">' +
  '<value name="MESSAGE"><shadow type="text"/><block type="operator_join"/></value></block></next></block>';

test.each([{}, { windows: false, locale: "ar", theme: "dark" }] as const)(
  "the menu bar tells how many blocks there are, %j",
  async (look) => {
    const opened = await openScripts(scripts, { "block-count": {} }, look);
    const { addBlocks, change, dispatch, editor, errors, page } = opened;
    const toggle = page.locator(".za-block-count-toggle");
    const rows = page.locator(".za-block-count-list > li");
    // Polls, since a count follows a change only after the project has rested for a second.
    const shows = (text: string) => expect.poll(() => toggle.innerText()).toBe(text);
    await shows("3 blocks");
    // The clones share the blocks of their sprite, so five of them must add nothing: with
    // pen_clear the count goes from 3 to 4, not higher.
    await editor.evaluate(({ vm }) => {
      for (let i = 0; i < 5; i++) vm.runtime.addTarget(vm.editingTarget!.makeClone()!);
      vm.emitTargetsUpdate();
    });
    await addBlocks('<block type="pen_clear"/>');
    await shows("4 blocks");

    await toggle.click();
    // Nine rows for the categories of the palette, empty ones included, and one for the pen
    // extension, which comes last.
    expect(await rows.count()).toBe(10);
    expect((await rows.last().innerText()).split(/\s+/)).toEqual(["Pen", "1"]);
    await page.mouse.click(640, 700);
    await rows.first().waitFor({ state: "hidden" });

    // Disposing of the hat takes along what hangs on it, so pen_clear alone is left.
    await editor.evaluate(({ hooks }) => hooks.blocklyWorkspace!.getBlockById("hat")!.dispose());
    await shows("1 block");
    // The list has to open again after the change of language, with the widget in the menu bar of
    // that moment.
    await dispatch({ type: "zorbel-gui/locales/SELECT_LOCALE", locale: "de" });
    await page.getByText("Skripte").waitFor();
    await toggle.click();
    await rows.first().waitFor();
    await change("block-count", { enabled: false });
    await toggle.waitFor({ state: "hidden" });
    // The blocks go while the addon is off and hears of no change, so the right number has to come
    // from the count made on enabling.
    await editor.evaluate(({ hooks }) => hooks.blocklyWorkspace!.clear());
    await change("block-count", { enabled: true });
    await shows("0 blocks");
    expect(errors).toEqual([]);
  },
);
