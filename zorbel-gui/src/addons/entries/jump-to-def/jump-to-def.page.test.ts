/*
 * Opens the editor with the jump-to-def add-on, places two definitions and two calls, and presses
 * on the calls. A press that finds a definition must flash it, bring it into view and raise no
 * stackClick; a press that finds none, or comes while the add-on is off, must count as an ordinary
 * click. All of it runs once with the default look and once from right to left in the dark theme.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

const mutation = (code: string) =>
  `<mutation proccode="${code}" argumentids="[&quot;a&quot;]" argumentnames="[&quot;height&quot;]" argumentdefaults="[&quot;1&quot;]" warp="false"/>`;
/**
 * Stands far from the calls, which have x 20, so that it can only be in view after the workspace
 * has scrolled to it.
 */
const definition = (id: string, code: string) =>
  `<block type="procedures_definition" id="${id}" x="900" y="2000"><statement name="custom_block"><shadow type="procedures_prototype">${mutation(code)}</shadow></statement></block>`;
/**
 * The argument holds a reporter over its shadow, with the call's id and " x" as its own id: "call"
 * contains "call x".
 */
const call = (id: string, code: string, y: number) =>
  `<block type="procedures_call" id="${id}" x="20" y="${y}">${mutation(code)}<value name="a"><shadow type="math_number"><field name="NUM">1</field></shadow><block type="motion_xposition" id="${id} x"/></value></block>`;

test.each([{}, { windows: false, locale: "ar", theme: "dark" }] as const)(
  "a middle click or Shift+click on a custom block leads to its definition, %j",
  async (look) => {
    const { addBlocks, change, editor, errors, page } = await openEditor({ "jump-to-def": {} }, look);
    await addBlocks(
      definition("other", "jump %n") +
        definition("wanted", "fly %n") +
        call("call", "fly %n", 20) +
        call("lost", "hop %n", 90),
    );
    await editor.evaluate(({ hooks }) => {
      const clicked: string[] = [];
      Object.assign(globalThis, { clicked });
      hooks.blocklyWorkspace!.addChangeListener((event: any) => {
        if (event.element === "stackClick") clicked.push(event.blockId);
      });
    });
    // Empties the list while reading it, so each check sees only the clicks since the last one.
    const clicked = () => page.evaluate(() => (globalThis as unknown as { clicked: string[] }).clicked.splice(0));
    const flashes = () =>
      editor.evaluate(
        ({ hooks }) =>
          (hooks.blocklyWorkspace!.getBlockById("wanted") as any).svgPath_.style.fill === "rgb(255, 255, 128)",
      );
    /** Begins each time with the calls in view. */
    const press = async (id: string, options: object) => {
      await editor.evaluate(({ hooks }) => {
        const workspace = hooks.blocklyWorkspace!;
        // From right to left, the calls lie at the other edge, so the origin goes 40 pixels from
        // the right instead of the left.
        workspace.scroll(workspace.RTL ? workspace.getMetrics().viewWidth - 40 : 40, 20);
      });
      await page.locator(`[data-id="${id}"] text`).first().click(options);
    };

    // The second case presses the reporter within the argument, which must lead to the definition
    // of the call around it.
    for (const [id, options] of [
      ["call", { button: "middle" }],
      ["call x", { modifiers: ["Shift"] }],
    ] as const) {
      await press(id, options);
      await expect.poll(flashes).toBe(true);
      const box = (await page.locator('[data-id="wanted"]').boundingBox())!;
      const view = (await page.locator(".injectionDiv").first().boundingBox())!;
      expect(box.y).toBeGreaterThan(view.y);
      expect(box.y + box.height).toBeLessThan(view.y + view.height);
      expect(await clicked()).toEqual([]);
    }

    // No definition has the code "hop %n", so the press is left to the editor.
    await press("lost", { button: "middle" });
    await expect.poll(clicked).toEqual(["lost"]);
    await press("call", {});
    await expect.poll(clicked).toEqual(["call"]);
    await change("jump-to-def", { enabled: false });
    await press("call", { button: "middle" });
    await expect.poll(clicked).toEqual(["call"]);
    expect(errors).toEqual([]);
  },
);
