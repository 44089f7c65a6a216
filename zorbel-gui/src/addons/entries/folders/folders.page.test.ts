/*
 * Opens the editor with the add-on in a browser page and works it as a user does, with clicks,
 * drags, menus and prompts. `open` returns helpers around that one page; the tests set up sprites
 * or assets through the virtual machine, act on tiles, and compare the tiles with the names stored
 * in the project. A stored name such as F//b is item b in folder F, and its tile shows only b.
 * Results that may arrive late are polled, and every test ends by checking the errors that the
 * page reported.
 */
import type { Locator, Page } from "playwright-core";
import { expect, test } from "vitest";
import { type Look, openEditor } from "../../testing/open-editor.ts";

const COSTUMES = 1;
const SOUNDS = 2;

/** The editor with the add-on, and what its users see and do. */
async function open(look: Look = {}, others: Record<string, object> = {}) {
  const opened = await openEditor({ folders: {}, ...others }, look);
  const { dispatch, editor, page, part } = opened;
  const tiles = { sprites: part("sprite-selector_sprite"), assets: part("selector_list-item") };
  // The exact match keeps "Cat" from finding "Bobcat" as well.
  const tile = (name: string, list: keyof typeof tiles = "sprites") =>
    tiles[list].filter({ has: page.getByText(name, { exact: true }) });
  return {
    ...opened,
    tile,
    /** The names on the tiles, with what stands below those of folders. */
    shown: async (list: keyof typeof tiles = "sprites") =>
      (await tiles[list].locator('[class^="sprite-selector-item_sprite-info_"]').allInnerTexts()).map((text) =>
        text.replace(/\n(?!Opened|Folder).*/, "").replace("\n", " "),
      ),
    // The menu stays open, so a test can click one of its entries next.
    menu: async (item: Locator) => {
      await item.click({ button: "right" });
      return part("context-menu_menu-item").allInnerTexts();
    },
    choose: async (item: Locator, entry: string) => {
      await item.click({ button: "right" });
      await page.getByRole("menuitem", { name: entry, exact: true }).click();
    },
    answer: async (text: string) => {
      await page.getByRole("dialog").getByRole("textbox").fill(text);
      await page.keyboard.press("Enter");
    },
    showTab: (activeTabIndex: number) => dispatch({ type: "zorbel-gui/navigation/ACTIVATE_TAB", activeTabIndex }),
    // The first target is the stage. These are the stored names, with their folders, in project
    // order.
    sprites: () => editor.evaluate(({ vm }) => vm.runtime.targets.slice(1).map((target) => target.getName())),
    /** Copies of the first sprite, as somebody else in a room adds them. */
    addSprites: (names: string[]) =>
      editor.evaluate(async ({ vm }, wanted) => {
        const first = vm.runtime.targets[1]!;
        for (const name of wanted) {
          const copy = await first.duplicate();
          copy.sprite.name = name;
          const extensions = { ids: new Set<string>(), urls: new Map<string, string>(), missing: new Set<string>() };
          // The copy comes in by another way than the `addSprite` and `duplicateSprite` that the
          // add-on wraps, so it keeps the wanted name, folder and all.
          vm.admitTwin({ targets: [copy], extensions, damage: [] });
        }
      }, names),
    /** Gives the sprite costumes and sounds with these names. */
    setAssets: (names: string[]) =>
      editor.evaluate(({ vm }, wanted) => {
        const target = vm.editingTarget!;
        const [costume, sound] = [target.getCostumes()[0]!, target.getSounds()[0]!];
        // The copies differ in nothing but their names. The lists are replaced directly, so the
        // update has to be sent by hand afterwards.
        target.sprite.costumes = wanted.map((name) => ({ ...costume, name }));
        target.sprite.sounds = wanted.map((name) => ({ ...sound, name }));
        vm.emitTargetsUpdate();
      }, names),
  };
}

async function drag(page: Page, from: Locator, to: Locator): Promise<void> {
  // Both places are measured before the button goes down, so both tiles must be visible by then.
  const [start, end] = [(await from.boundingBox())!, (await to.boundingBox())!];
  await page.mouse.move(start.x + start.width / 2, start.y + start.height / 2);
  await page.mouse.down();
  await page.mouse.move(end.x + end.width / 2, end.y + end.height / 2, { steps: 4 });
  await page.mouse.up();
}

// The second look runs from right to left, yet the add-on's labels are looked up in English in
// both.
test.each([{}, { windows: false, locale: "ar", theme: "dark" }] as const)("sprites in folders, %j", async (look) => {
  const { addSprites, answer, choose, errors, menu, page, shown, sprites, tile } = await open(look);
  await addSprites(["Cat", "Dog", "Fruit//Fig", "Van"]);
  await choose(tile("Dog"), "create folder");
  await answer("Animals");
  await expect.poll(shown).toEqual(["Pip", "Cat", "Animals Folder", "Fruit Folder", "Van"]);
  await tile("Animals").click();
  await expect.poll(shown).toEqual(["Pip", "Cat", "Animals Opened", "Dog", "Fruit Folder", "Van"]);

  // Dog is inside the open folder, so Cat joins that folder. Coming from above, it lands after
  // Dog.
  await drag(page, tile("Cat"), tile("Dog"));
  await expect.poll(sprites).toEqual(["Pip", "Animals//Dog", "Animals//Cat", "Fruit//Fig", "Van"]);
  // Animals is not offered, as Cat is already in it.
  expect((await menu(tile("Cat"))).slice(-3)).toEqual(["create folder", "remove from folder", "add to folder: Fruit"]);
  await page.getByText("add to folder: Fruit").click();
  // With Cat moved to Fruit, the order is Animals//Dog, Fruit//Cat, Fruit//Fig, Van. The closed or
  // open folder moves as a whole, here to behind Van.
  await drag(page, tile("Animals"), tile("Van"));
  await expect.poll(sprites).toEqual(["Pip", "Fruit//Cat", "Fruit//Fig", "Van", "Animals//Dog"]);

  expect(await menu(tile("Fruit"))).toEqual(["rename folder", "remove folder"]);
  await page.getByText("rename folder").click();
  const alerted = page.waitForEvent("dialog");
  // The alert holds up the page until it is accepted, so the answer and the acceptance have to be
  // awaited together. Waiting starts before the answer, or the alert could be missed.
  await Promise.all([answer("a//b"), alerted.then((dialog) => dialog.accept())]);
  expect((await alerted).message()).toBe("Invalid folder name");
  // After the alert the prompt is there again.
  await answer("Food");
  await expect.poll(shown).toEqual(["Pip", "Food Folder", "Van", "Animals Opened", "Dog"]);
  await choose(tile("Food"), "remove folder");
  await expect.poll(sprites).toEqual(["Pip", "Cat", "Fig", "Van", "Animals//Dog"]);
  expect(errors).toEqual([]);
});

test("what the user adds comes into the open folder, and what others add or sort stays as they have it", async () => {
  const { addSprites, choose, editor, errors, shown, showTab, sprites, tile } = await open();
  await addSprites(["Animals//Cat", "Van"]);
  // Opening the folder and selecting Cat makes Animals the folder for what the user adds.
  await tile("Animals").click();
  await tile("Cat").click();
  // Bus comes as if from somebody else, so it stays outside the open folder and at the end.
  await addSprites(["Bus"]);
  await editor.evaluate(async ({ vm }) => {
    // Target 1 is Pip. Its copy is loaded by `addSprite`, which puts it into Animals and next to
    // Cat.
    const file = await vm.exportSprite(vm.runtime.targets[1]!.id);
    await vm.addSprite(await file.arrayBuffer());
  });
  expect(await sprites()).toEqual(["Pip", "Animals//Cat", "Animals//Pip", "Van", "Bus"]);
  // Counted with the stage, 3 is Animals//Pip and 5 the last place. The folder's items are then
  // apart, so it has two tiles, both open because openness goes by the folder's name.
  await editor.evaluate(({ vm }) => vm.reorderTarget(3, 5));
  await expect.poll(shown).toEqual(["Pip", "Animals Opened", "Cat", "Van", "Bus", "Animals Opened", "Pip"]);
  await choose(tile("Cat"), "delete");
  // The restored Cat returns to its old place with its old name and is not grouped anew.
  await editor.evaluate(({ store }) => store.getState().zorbelGui.restoreDeletion.restoreFun!());
  expect(await sprites()).toEqual(["Pip", "Animals//Cat", "Van", "Bus", "Animals//Pip"]);
  await showTab(SOUNDS);
  expect(errors).toEqual([]);
});

test.each(["costume", "sound"] as const)("each tile acts on its own %s, and the choice stays", async (kind) => {
  const opened = await open({}, { "move-to-top-bottom": {} });
  const { addSprites, choose, editor, errors, page, setAssets, shown, showTab, tile } = opened;
  await addSprites(["Van"]);
  await setAssets(["a", "F//b", "F//c", "d", "G//e"]);
  await showTab(kind === "costume" ? COSTUMES : SOUNDS);
  const item = (name: string) => tile(name, "assets");
  const state = (sprite = "Pip") =>
    editor.evaluate(
      ({ hooks, vm }, [wanted, name]) => {
        const target = vm.runtime.getSpriteTargetByName(name)!;
        const names = (wanted === "costume" ? target.getCostumes() : target.getSounds()).map((asset) => asset.name);
        // The selection is an index into the project's own list, where folder tiles do not count.
        return [names.join(" "), names[hooks.editor.assets.selectedIndex(wanted)!]];
      },
      [kind, sprite] as const,
    );
  await item("F").click();
  await item("c").click();
  await expect.poll(() => shown("assets")).toEqual(["a", "F Opened", "b", "c", "d", "G Folder"]);
  // The tile of c is the fourth, but its number is 3, its place among the assets themselves.
  expect(await item("c").innerText()).toMatch(/^3/);

  // Coming from below, d lands before b and joins F, while c stays selected.
  await drag(page, item("d"), item("b"));
  expect(await state()).toEqual(["a F//d F//b F//c G//e", "F//c"]);
  await choose(item("b"), "duplicate");
  await expect.poll(state).toEqual(["a F//d F//b F//b2 F//c G//e", "F//b2"]);
  await choose(item("d"), "delete");
  // Dropping on another sprite gives it a copy with the folder in its name. Pip keeps its own c.
  await drag(page, item("c"), tile("Van"));
  await expect.poll(async () => (await state("Van"))[0]).toMatch(/ F\/\/c$/);

  await editor.evaluate(async ({ vm }, wanted) => {
    const target = vm.editingTarget!;
    if (wanted === "sound") await vm.addSound({ ...target.getSounds()[0]!, name: "new" });
    else await vm.addCostume("", { ...target.getCostumes()[0]!, name: "new" });
  }, kind);
  // The new item joins F, the folder around the selection, and stands behind the last item of F
  // instead of at the end.
  expect((await state())[0]).toBe("a F//b F//b2 F//c F//new G//e");
  // At the top b is outside its folder, so it loses the prefix. Moving the tile of F takes all its
  // items along.
  await choose(item("b"), "move to top");
  expect(await state()).toEqual(["b a F//b2 F//c F//new G//e", "b"]);
  await choose(item("F"), "move to bottom");
  expect((await state())[0]).toBe("b a G//e F//b2 F//c F//new");
  expect(errors).toEqual([]);
});

test("the search looks through what folders show, though it was there first", async () => {
  const { change, errors, page, part, tile, ...editor } = await open({}, { "search-sprites": {} });
  await editor.addSprites(["Cats//Tom", "Bobcat", "Dogs//Rex"]);
  await tile("Cats").waitFor();
  // This finds the folder by its own name, Cats, and Bobcat by the end of its name.
  await part("sprite-selector_scroll-wrapper").locator(".za-search-sprites-box").fill("cat");
  await expect.poll(editor.shown).toEqual(["Cats Folder", "Bobcat"]);
  // A drop goes to its place among all, not among those that were found.
  await drag(page, tile("Bobcat"), tile("Cats"));
  await expect.poll(editor.sprites).toEqual(["Pip", "Bobcat", "Cats//Tom", "Dogs//Rex"]);
  expect(errors).toEqual([]);
});

test("a folder goes into the backpack item by item, and no further after a failure", async () => {
  const { addSprites, editor, errors, page, part, tile } = await open({ windows: false });
  await addSprites(["F//a", "F//b", "F//c"]);
  await part("backpack_backpack-header").click();
  const items = part("backpack_backpack-item");
  // The name is the last line of an item's text.
  const names = async () => (await items.allInnerTexts()).map((text) => text.split("\n").at(-1));
  const save = async () => {
    await drag(page, tile("F"), part("backpack_backpack-list"));
    await page.getByText("Save entire folder to backpack?").waitFor();
    await page.keyboard.press("Enter");
  };
  await save();
  // The backpack shows the newest first, so this order means that c was saved first and a last.
  await expect.poll(names).toEqual(["F//a", "F//b", "F//c"]);

  await editor.evaluate(({ vm }) => {
    // Bound before the replacement below, so that the other sprites can still be exported.
    const exportSprite = vm.exportSprite.bind(vm);
    const failing = vm.runtime.getSpriteTargetByName("F//b")!.id;
    const exportOthers = (id: string) =>
      id === failing ? Promise.reject(new Error("Full")) : exportSprite(id, "base64");
    vm.exportSprite = exportOthers as never;
  });
  await save();
  await part("backpack_status-message").getByText("Full").waitFor();
  // Pip shows that saving still works, and its arrival gives the list a settled state. Of the
  // second try only F//c is there: b failed and a was not tried any more.
  await drag(page, tile("Pip"), part("backpack_backpack-list"));
  await expect.poll(names).toEqual(["Pip", "F//c", "F//a", "F//b", "F//c"]);
  expect(errors).toEqual([expect.stringContaining("Full")]);
});
