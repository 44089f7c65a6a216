/*
 * Runs the extra keys in a real editor page, from the dropdown to the running script. Two blocks
 * serve as samples: a hat that moves the sprite by 1, and a key menu inside a reporter. Their
 * option lists are compared with settings off, on, and with the addon disabled.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

const BLOCKS = `<block type="event_whenkeypressed" id="hat" x="40" y="40"><field name="KEY_OPTION">space</field><next>
    <block type="motion_changexby"><value name="DX"><shadow type="math_number"><field name="NUM">1</field></shadow></value></block>
  </next></block>
  <block type="sensing_keypressed" x="40" y="240"><value name="KEY_OPTION"><shadow type="sensing_keyoptions" id="menu">
    <field name="KEY_OPTION">space</field></shadow></value></block>`;

test("blocks for keys know more of them, and scripts hear those", async () => {
  const { addBlocks, change, editor, errors, page } = await openEditor({ "editor-extra-keys": {} });
  await addBlocks(BLOCKS);
  const rows = page.locator(".blocklyDropdownMenu .goog-menuitem");
  const open = (id: string) => page.locator(`[data-id="${id}"] .blocklyDropdownText`).first().click();
  const keys = async (id: string) => {
    await open(id);
    const texts = await rows.allInnerTexts();
    await page.keyboard.press("Escape");
    return texts;
  };
  const own = await keys("menu");
  // Index 5 is where Enter is put in; the punctuation follows the last of the usual keys, 9.
  expect([own[5], ...own.slice(-4)]).toEqual(["enter", "9", "-", ",", "."]);

  await change("editor-extra-keys", { experimentalKeys: true, shiftKeys: true, pqKeys: true });
  const [hat, menu] = [await keys("hat"), await keys("menu")];
  expect(menu).toEqual(hat.filter((key) => !/^[!@#$%^&*()_+{}|:"?<>~]$/.test(key)));
  // The pattern above names the 21 Shift keys, which the hat offers and the reporter's menu lacks.
  expect(hat.length - menu.length).toBe(21);
  expect(hat.at(-1)).toBe("page down");

  for (const key of ["enter", "/", "#", "home"]) {
    await open("hat");
    await rows.getByText(key, { exact: true }).click();
    const x = await editor.evaluate(({ vm }) => {
      vm.editingTarget!.setXY(0, 0);
      // A focused element could keep the key press from the project.
      (document.activeElement as HTMLElement).blur();
      return vm.editingTarget!.x;
    });
    // Playwright writes named keys with a capital, so enter becomes Enter and home becomes Home; /
    // and # stay.
    await page.keyboard.press(key.replace(/^[eh]/, (letter) => letter.toUpperCase()));
    await expect.poll(() => editor.evaluate(({ vm }) => vm.editingTarget!.x), { message: key }).toBe(x + 1);
  }

  await change("editor-extra-keys", { enabled: false });
  expect(await keys("menu")).toEqual(own.filter((key, i) => key !== "enter" && i < own.length - 3));
  // The chosen key outlives the option that offered it.
  expect(await page.locator('[data-id="hat"] .blocklyDropdownText').first().textContent()).toBe("home");
  expect(errors).toEqual([]);
});
