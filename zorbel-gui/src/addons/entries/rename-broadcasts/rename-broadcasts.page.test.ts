/*
 * Renames a message through the dropdown and the prompt in a project that has the same sprite
 * twice, then compares the stage's variables with the fields of both sprites' blocks. It tries a
 * new name, one that another message has and the message's own, with undo and redo in between, and
 * last looks at the dropdown with the add-on off.
 */
import { expect, test } from "vitest";
import { openScripts } from "../../testing/open-scripts.ts";

const hat = (
  id: string,
  name: string,
  y: number,
) => `<block type="event_whenbroadcastreceived" id="${id}" x="60" y="${y}">
  <field name="BROADCAST_OPTION" variabletype="broadcast_msg">${name}</field></block>`;

test("a message gets another name, or merges with the one that has it, in all sprites", async () => {
  const { change, editor, errors, page, part, redo, undo } = await openScripts(
    hat("one", "start", 60) + hat("two", "stop", 140),
    {
      "rename-broadcasts": {},
    },
  );
  await editor.evaluate(async ({ hooks, vm }) => {
    // Blockly hands out its events with a delay; without this the copy could be made before the VM
    // knows the blocks.
    hooks.blockly!.Events.flush();
    const pip = vm.editingTarget!.id;
    await vm.duplicateSprite(pip);
    // The copy is now the sprite that is not being edited, so its blocks have to follow without
    // being in the code area.
    vm.setEditingTarget(pip);
  });
  /** The messages of the project, and those that the scripts of each sprite name. */
  const messages = () =>
    editor.evaluate(({ hooks, vm }) => {
      hooks.blockly!.Events.flush();
      const [stage, ...sprites] = vm.runtime.targets;
      const known = Object.values(stage!.variables).filter(({ type }) => type === "broadcast_msg");
      // A message's value has to follow its name. If it does not, both are listed and the
      // comparison fails.
      return [
        known.map(({ name, value }) => (name === value ? name : `${name} ${value}`)).sort(),
        ...sprites.map(({ blocks }) =>
          Object.values(blocks._blocks).map(({ fields }) => {
            const { id, value } = fields.BROADCAST_OPTION!;
            // Looked up by the field's id, so an id without a variable and a text that lags behind
            // both show as gone.
            return stage!.variables[id!]?.name === value ? value : `${value} is gone`;
          }),
        ),
      ];
    });
  const renameFirst = async (name: string) => {
    await page.locator('[data-id="one"] .blocklyDropdownText').click();
    await page.locator(".blocklyDropdownMenu").getByText("Rename message").click();
    await part("prompt_body").locator("input").fill(name);
    await page.keyboard.press("Enter");
  };
  const before = await messages();
  expect(before).toEqual([
    ["start", "stop"],
    ["start", "stop"],
    ["start", "stop"],
  ]);

  await renameFirst("begin");
  const renamed = [
    ["begin", "stop"],
    ["begin", "stop"],
    ["begin", "stop"],
  ];
  expect(await messages()).toEqual(renamed);
  await undo();
  expect(await messages()).toEqual(before);
  await redo();
  expect(await messages()).toEqual(renamed);

  // Trimmed and compared without case, this is "stop", so "begin" merges into it: one message is
  // left, and both hats of each sprite name it.
  await renameFirst(" Stop ");
  const merged = [["stop"], ["stop", "stop"], ["stop", "stop"]];
  expect(await messages()).toEqual(merged);
  await undo();
  expect(await messages()).toEqual(renamed);
  await redo();
  expect(await messages()).toEqual(merged);
  // Brings back two messages, with the first block naming "begin" again.
  await undo();
  // Its own name.
  await renameFirst("begin");
  expect(await messages()).toEqual(renamed);

  await change("rename-broadcasts", { enabled: false });
  await page.locator('[data-id="one"] .blocklyDropdownText').click();
  expect(await page.locator(".blocklyDropdownMenu .goog-menuitem").allInnerTexts()).toEqual([
    "begin",
    "stop",
    "New message",
  ]);
  expect(errors).toEqual([]);
});
