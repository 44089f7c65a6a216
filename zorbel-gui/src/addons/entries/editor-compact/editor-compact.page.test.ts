/*
 * Measures the real layout in a browser page while the addon and its neighbours are turned on and
 * off. The first test compares heights and gaps, the next two follow the sound buttons and the
 * menu bar through changes of settings, sprite and window width, and the last checks that input
 * fields stay inside their panel. Layout settles some time after a change, so the values are
 * polled instead of read once.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

test.each([{}, { windows: false }, { locale: "ar", theme: "dark" }] as const)(
  "gives the editor the room that the menu bar and the stage's buttons need less, %j",
  async (look) => {
    const { change, errors, page, part } = await openEditor({ "editor-compact": {}, "find-bar": {} }, look);
    // The key's presence is enough, because `windows` is given here just to be false.
    const isInColumns = "windows" in look;
    const measures = async () => {
      const bar = (await part("gui_menu-bar-position").boundingBox())!;
      const header = (await part("stage-header_stage-menu-wrapper").boundingBox())!;
      const stage = (await part("stage-wrapper_stage-canvas-wrapper").locator("canvas").first().boundingBox())!;
      const code = (await page.locator(".injectionDiv > svg").first().boundingBox())!;
      const find = (await page.locator(".za-find-input").boundingBox())!;
      return {
        bar: bar.height,
        find: find.height,
        header: header.height,
        // Nothing lies between the buttons and the picture.
        gap: Math.round(stage.y - header.y - header.height),
        below: Math.round(code.y - bar.y - bar.height),
        end: Math.round(code.y + code.height),
      };
    };
    // Outside the column layout the code begins 34 lower, with the addon on (66 - 32) as well as
    // off (78 - 44).
    const compact = { bar: 32, find: 20, header: 32, gap: 1, below: isInColumns ? 32 : 66, end: expect.any(Number) };
    await expect.poll(measures).toEqual(compact);
    // The first poll accepts any end. The number read here is what the later ones have to meet.
    const { end } = await measures();
    await change("editor-compact", { enabled: false });
    // The code area ends where it did, and so was measured again.
    await expect.poll(measures).toEqual({ bar: 48, find: 24, header: 44, gap: 1, below: isInColumns ? 44 : 78, end });
    await change("editor-compact", { enabled: true });
    await expect.poll(measures).toEqual({ ...compact, end });
    expect(errors).toEqual([]);
  },
);

// Follows the hint of one icon through the setting, a new sprite and turning the addon off.
test("names the icons of the sound editor while their captions are hidden", async () => {
  const { change, dispatch, editor, part } = await openEditor({ "editor-compact": {} });
  const showTab = (activeTabIndex: number) => dispatch({ type: "zorbel-gui/navigation/ACTIVATE_TAB", activeTabIndex });
  await showTab(2);
  // The locator searches anew at each use, so the button needs this name in both states: from the
  // icon's `alt` while the caption is hidden, and from the caption otherwise.
  const faster = part("sound-editor_editor-container").getByRole("button", { name: "Faster", exact: true });
  const title = () => faster.locator("img").getAttribute("title");
  const hasCaption = () => faster.getByText("Faster").isVisible();
  await expect.poll(title).toBe("Faster");
  expect(await hasCaption()).toBe(false);

  await change("editor-compact", { hideLabels: false });
  await expect.poll(title).toBe(null);
  expect(await hasCaption()).toBe(true);
  await change("editor-compact", { hideLabels: true });

  // Another sprite has a sound editor of its own.
  await editor.evaluate(({ vm }) => vm.duplicateSprite(vm.editingTarget!.id));
  // Leaving the tab and coming back makes a new sound editor, which the script has to find and
  // name again.
  await showTab(0);
  await showTab(2);
  await expect.poll(title).toBe("Faster");
  await change("editor-compact", { enabled: false });
  await expect.poll(title).toBe(null);
});

test("shows words in the menu bar, and icons where these are wanted or have room alone", async () => {
  const { change, page, part } = await openEditor({ "editor-compact": {} });
  const edit = part("menu-bar_file-group").getByRole("menuitem", { name: "Edit" });
  const shown = async () => [
    await edit.locator("img").first().isVisible(),
    await edit.getByText("Edit", { exact: true }).isVisible(),
  ];
  // Pairs in the order that `shown` gives: whether the icon is visible, then whether the word is.
  const [icon, both, word] = [
    [true, false],
    [true, true],
    [false, true],
  ];
  await expect.poll(shown).toEqual(word);
  // Turning this addon on switches off the compact editor's own `menu-icons.css`, so its setting
  // decides from here on.
  await change("custom-menu-bar", { enabled: true, "menu-labels": "icons" });
  await expect.poll(shown).toEqual(icon);
  await change("custom-menu-bar", { "menu-labels": "both" });
  await expect.poll(shown).toEqual(both);
  await change("custom-menu-bar", { enabled: false });
  await expect.poll(shown).toEqual(word);
  // In a narrower window the words give way to icons although no setting has changed.
  await page.setViewportSize({ width: 1100, height: 700 });
  await expect.poll(shown).toEqual(icon);
});

test("keeps the numbers of a sprite in sight beside long captions", async () => {
  const { page, part } = await openEditor({ "editor-compact": {} }, { locale: "ru" });
  await page.setViewportSize({ width: 1024, height: 640 });
  const panel = part("sprite-info_sprite-info");
  await panel.getByText("Направление").waitFor();
  // The smallest distance from the right edge of an input to that of the panel. It turns negative
  // as soon as one input sticks out.
  const room = () =>
    panel.evaluate((element) => {
      const end = element.getBoundingClientRect().right;
      return Math.min(
        ...Array.from(element.querySelectorAll("input"), (input) => end - input.getBoundingClientRect().right),
      );
    });
  await expect.poll(room).toBeGreaterThan(4);
});
