/*
 * Drives the find bar in a real editor page, with small projects built in code. `open` loads a
 * project and returns locators together with probes for the selected entry, the edited sprite and
 * the block that is lit up. The tests then type, click and press keys, and compare the labels, the
 * counter of the carousel and the place in the editor that was reached. What follows a key or
 * click with some delay is polled, and each test ends by checking that the page reported no
 * errors.
 */
import type { Locator } from "playwright-core";
import { expect, test } from "vitest";
import { type Block, buildProject, call, define, drawingId, get, set } from "#runtime/testing/build.ts";
import { type Look, openEditor } from "../../testing/open-editor.ts";

const FLAG: Block = ["event_whenflagclicked"];
const send = (message: string): Block => ["event_broadcast", { BROADCAST_INPUT: message }];
const wait: Block = ["control_wait", { DURATION: 1 }];

/**
 * The tests count on these numbers: Pip sends `go` three times and `stop` once and waits twice,
 * `score` is used three times over both sprites, and `land` is defined in Pip but called in Cat.
 */
const PROJECT = buildProject({
  Pip: {
    scripts: [
      [FLAG, set("score", ["operator_add", { NUM1: get("score"), NUM2: 1 }]), send("go"), wait],
      [define("jump %s over %s", ["height", "thing"]), wait, send("go")],
      [define("land"), call("jump %s over %s", 1, 2), send("go"), send("stop")],
    ],
  },
  Cat: { scripts: [[FLAG, set("score", 5), ["motion_movesteps", { STEPS: 3 }], call("land")]] },
});

async function open(look: Look = {}, addons: Record<string, object> = {}, source = PROJECT) {
  const opened = await openEditor({ "find-bar": {}, ...addons }, look);
  const { editor, page } = opened;
  // This function runs in the page and sees nothing of the test's scope, so the project goes in as
  // text.
  await editor.evaluate(
    async ({ vm }, [text, id]) => {
      // A drawing that is there; any other would be looked for on the network.
      const { assetId } = vm.runtime.targets[0]!.getCurrentCostume()!;
      const project = JSON.parse(text!.replaceAll(id!, assetId));
      // Spreads the scripts down the code area: the first starts at 220, the next at 420 and so
      // on, so that they do not all lie on one spot.
      for (const { blocks } of project.targets) {
        let y = 20;
        for (const block of Object.values<any>(blocks))
          if (block.topLevel) Object.assign(block, { x: 20, y: (y += 200) });
      }
      await vm.loadProject(JSON.stringify(project));
    },
    [JSON.stringify(source), drawingId],
  );
  const input = page.locator("#za-find-input");
  // The field is awaited, as the rest of the test would otherwise start before the add-on has
  // drawn it.
  await input.waitFor();
  const entries = page.locator(".za-find-dropdown > li");
  return {
    ...opened,
    input,
    entries,
    /** Of the entry that is selected. */
    selected: async () => (await page.locator(".za-find-dropdown .sel").allInnerTexts()).join(),
    edited: () => editor.evaluate(({ vm }) => vm.editingTarget!.getName()),
    /** The kind of the block that has just been shown, if all of it can be seen. */
    flashing: () =>
      editor.evaluate(({ hooks }) => {
        const blocks = hooks.blocklyWorkspace!.getAllBlocks(false) as any[];
        // The block being shown is recognised by the fill that is set inline on its outline.
        const block = blocks.find(({ svgPath_ }) => svgPath_?.style.fill);
        const box = block?.svgPath_.getBoundingClientRect();
        const view = document.querySelector(".za-find-dropdown")!.getBoundingClientRect();
        // The block must lie wholly to the right or left of the list. One that the list may cover
        // gives null, just as when no block is lit, so polling for a kind checks both.
        return block && (box.left > view.right || box.right < view.left) ? block.type : null;
      }),
  };
}

// The last column is the marked part of the label. In other languages the English words still find
// the entry, but its label does not contain them, so nothing is marked. In the Arabic label,
// U+2068 and U+2069 keep the direction of the number apart from the text around it.
test.each<[look: Look, move: string, found: string]>([
  [{}, "[Cat] motion movesteps", 'set [score] to "5'],
  [{ windows: false }, "[Cat] motion movesteps", 'set [score] to "5'],
  [{ locale: "ar", theme: "dark" }, "[Cat] تحرك \u20683\u2069 خطوة", ""],
  [{ locale: "de" }, "[Cat] gehe 3 Schritte", ""],
])(
  "a word, English in every language, leads to a block of another sprite, and Ctrl+Left back again, %j",
  async (look, move, found) => {
    const { edited, entries, errors, flashing, input, page, selected } = await open(look);
    await page.keyboard.press("Control+f");
    // Capitals are typed on purpose, since the label has `movesteps` in small letters.
    await page.keyboard.type("MoveSteps");
    expect(await entries.allInnerTexts()).toEqual([move]);
    await entries.first().click();
    await expect.poll(flashing).toBe("motion_movesteps");
    expect(await edited()).toBe("Cat");
    // The jump to Cat has to be a step in the history, or there would be no way back to Pip.
    await page.keyboard.press("Control+ArrowLeft");
    await expect.poll(edited).toBe("Pip");
    await page.keyboard.press("Control+ArrowRight");
    await expect.poll(edited).toBe("Cat");

    // Escape also empties the field, so the next words are not added to the old ones.
    await page.keyboard.press("Escape");
    expect(await input.inputValue()).toBe("");
    // "[Cat] set [score] to 5" and "[Pip] jump ( ) over ( )": nobody types the signs of slots.
    await page.keyboard.type("set score to 5");
    expect(await entries.locator("b").allInnerTexts()).toEqual([found]);
    await input.fill("jump over");
    expect(await entries.locator("b").allInnerTexts()).toEqual(["jump ( ) over"]);
    // The name of the sprite is part of the label, so this leaves the two waits of Pip.
    await input.fill("pip] wait");
    await page.keyboard.press("ArrowDown");
    expect(await selected()).toContain("1 / 2");
    await expect.poll(flashing).toBe("control_wait");
    // The right arrow steps through the blocks of the entry and does not move the cursor in the
    // field.
    await page.keyboard.press("ArrowRight");
    expect(await selected()).toContain("2 / 2");
    // A click on the entry already selected leads on, and from 2 of 2 that wraps round to 1.
    await entries.first().click();
    expect(await selected()).toContain("1 / 2");
    // The first control steps back, so from 1 it wraps round to 2.
    await page.locator(".za-find-carousel-control").first().click();
    expect(await selected()).toContain("2 / 2");
    // Enter closes the list and stays at the block that was reached.
    await page.keyboard.press("Enter");
    await entries.first().waitFor({ state: "hidden" });
    expect(await edited()).toBe("Pip");
    expect(errors).toEqual([]);
  },
);

/**
 * Mixes what labels have to word: fields with a menu, an operator inside a condition, a reporter
 * inside a rounding, and a block of an extension.
 */
const OTHERS = buildProject({
  Stage: { scripts: [[["event_whenstageclicked"], ["control_stop", { STOP_OPTION: "other scripts in stage" }]]] },
  Pip: {
    scripts: [
      [FLAG, ["control_if_else", { CONDITION: ["operator_gt", { OPERAND1: get("score"), OPERAND2: 50 }] }]],
      [
        ["event_whenkeypressed", { KEY_OPTION: "space" }],
        set("score", ["operator_round", { NUM: ["motion_xposition"] }]),
        ["control_create_clone_of", { CLONE_OPTION: "_myself_" }],
        ["pen_changePenColorParamBy", { COLOR_PARAM: "color", VALUE: 10 }],
      ],
    ],
  },
});

// For German the whole list has to agree, order included, and a nested reporter has an entry of
// its own beside the block it is in. For Russian two labels are enough. Each query leaves out
// signs or changes the case of letters, and the last column is what gets marked for it.
test.each([
  [
    "de",
    [
      "[Bühne] Wenn Bühne angeklickt wird",
      "[Bühne] stoppe [andere Skripte der Bühne]",
      "[Pip] Wenn Flagge angeklickt wird",
      '[Pip] falls <score > "50">, dann sonst',
      '[Pip] score > "50"',
      "score",
      "[Pip] Wenn Taste [Leertaste] gedrückt wird",
      "[Pip] setze [score] auf ((x-Position) gerundet)",
      "[Pip] (x-Position) gerundet",
      "[Pip] x-Position",
      "[Pip] erzeuge Klon von mir selbst",
      "[Pip] ändere Farbe des Stifts um 10",
    ],
    "score auf x-pos",
    "score] auf ((x-Pos",
  ],
  // Its add-ons have no word for the flag.
  ["ru", expect.arrayContaining(["[Pip] когда нажат ⚑", "[Pip] когда нажата клавиша [пробел]"]), "НАЖАТ ⚑", "нажат ⚑"],
])("blocks of all sprites stand there as the code area words them, %s", async (locale, labels, query, found) => {
  const { editor, entries, errors, input, page } = await open({ locale }, {}, OTHERS);
  // Pip is edited, and yet the blocks of the stage are expected in the list too.
  await editor.evaluate(({ vm }) => vm.setEditingTarget(vm.runtime.targets[1]!.id));
  await page.keyboard.press("Control+f");
  await entries.first().waitFor();
  expect(await entries.allInnerTexts()).toEqual(labels);
  await input.fill(query);
  expect(await entries.locator("b").allInnerTexts()).toEqual([found]);
  expect(errors).toEqual([]);
});

// Each text differs, so the 200 blocks make 200 entries; at 24 pixels a row that is 4800 pixels,
// far more than the window holds.
test("a long list stays in the window and can be scrolled to its last entry", async () => {
  const says = Array.from({ length: 200 }, (_, i): Block => ["looks_say", { MESSAGE: `text ${i}` }]);
  const { entries, errors, input, page } = await open({ locale: "de" }, {}, buildProject({ Pip: { scripts: [says] } }));
  await input.fill("text");
  const list = page.locator(".za-find-dropdown");
  const { height, y } = (await list.boundingBox())!;
  expect(y + height).toBeLessThan(page.viewportSize()!.height);
  await list.hover();
  // Much further than the list is long, so it stops at its end.
  await page.mouse.wheel(0, 100_000);
  // Rows out of view are not in the page, so this one can be found only after the scrolling has
  // drawn it.
  const last = entries.filter({ hasText: "text 199" });
  // The last row has to end at the lower edge of the list, so its top is one row of 24 pixels
  // above that. A wrong spacer below the rows would show here.
  await expect.poll(async () => Math.round((await last.boundingBox())?.y ?? 0)).toBe(Math.round(y + height - 24));
  await last.click();
  await expect.poll(() => last.getAttribute("aria-selected")).toBe("true");
  expect(errors).toEqual([]);
});

// The other add-on is on as well, since both listen to clicks on blocks.
test("a middle click or Shift+click on a block shows where its message, variable or custom block is used", async () => {
  const { change, editor, edited, entries, errors, flashing, page, selected } = await open({}, { "jump-to-def": {} });
  type Options = Parameters<Locator["click"]>[0] & { place?: number };
  /** Clicks a word of a block, and tells which entries there are then. */
  const press = async (text: string, { place = -1, ...options }: Options = {}) => {
    // Closes the list of the press before; otherwise its entries would satisfy the wait at the
    // end.
    await page.keyboard.press("Escape");
    await editor.evaluate(async ({ hooks, vm }) => {
      // Earlier presses may have led to Cat, so Pip's code is brought back and scrolled to a fixed
      // place before the click.
      const workspace = await hooks.editor.code.showTarget(vm.runtime.targets[1]!.id);
      workspace!.scroll(20, 0);
    });
    await page
      .locator(".blocklyBlockCanvas")
      .first()
      .getByText(text, { exact: true })
      .nth(place)
      .click({ button: "middle", ...options });
    await entries.first().waitFor();
    return entries.allInnerTexts();
  };
  await press("broadcast", { button: "left", modifiers: ["Shift"] });
  // The carousel starts at the block that was clicked, here the third that sends `go`, and not at
  // the first.
  expect(await selected()).toMatch(/\[Pip\] event broadcast \[go\].*3 \/ 3/s);
  // The block that sends `stop` has another message and so must not be listed.
  expect(await entries.count()).toBe(1);

  await press("define");
  // The two uses are the definition in Pip and the call in Cat, which the arrow key leads to next.
  expect(await selected()).toMatch(/\[Pip\] land.*1 \/ 2/s);
  await page.keyboard.press("ArrowRight");
  await expect.poll(flashing).toBe("procedures_call");

  const uses = await press("score", { place: 0 });
  // The first entry is left out of the comparison; the other two are the blocks that set the
  // variable, one from each sprite.
  expect(uses.slice(1)).toEqual(["[Pip] set [score] to (score + 1)", '[Cat] set [score] to "5"']);
  const seen = [];
  // Four looks at three uses go once round: 2, 3, 1 and 2 again, passing through Cat on the way.
  for (let i = 0; i < 4; i++) {
    seen.push(`${/\d \/ \d/.exec(await selected())} ${await edited()}`);
    await page.keyboard.press("ArrowRight");
  }
  expect(seen).toEqual(["2 / 3 Pip", "3 / 3 Cat", "1 / 3 Pip", "2 / 3 Pip"]);

  // A call is for the other add-on, as long as that is on.
  await change("jump-to-def", { enabled: false });
  await press("over");
  // The definition comes first, so the call that was clicked is the second of two.
  expect(await selected()).toMatch(/\[Pip\] jump \( \) over \( \).*2 \/ 2/s);
  expect(errors).toEqual([]);
});

// Two windows differ in width and in the open tab, so going to the block has to bring up the code
// of Cat and still keep clear of the list.
test("a block is shown beside the list though its sprite's window is wider and has the costumes open", async () => {
  const { dispatch, edited, entries, errors, flashing, page, part } = await open();
  await page.getByRole("button", { name: "Lock window" }).click();
  await part("sprite-selector_sprite").last().click();
  await expect.poll(edited).toBe("Cat");
  // Sent while Cat is edited, so that it is Cat that has the costumes open.
  await dispatch({ type: "zorbel-gui/navigation/ACTIVATE_TAB", activeTabIndex: 1 });
  await part("sprite-selector_sprite").first().click();
  await expect.poll(edited).toBe("Pip");
  const { height, width, x, y } = (await page.getByRole("region", { name: "Pip" }).boundingBox())!;
  // Drags the right edge of Pip's window to where its left edge is, which leaves it narrower than
  // Cat's.
  await page.mouse.move(x + width - 1, y + height / 2);
  await page.mouse.down();
  await page.mouse.move(x, y + height / 2);
  await page.mouse.up();
  await page.keyboard.press("Control+f");
  await page.keyboard.type("movesteps");
  await page.keyboard.press("ArrowDown");
  // This passes only when the block lies beside the list, as `flashing` gives null for one that
  // may be covered.
  await expect.poll(flashing).toBe("motion_movesteps");
  expect(await entries.allInnerTexts()).toEqual(["[Cat] motion movesteps"]);
  expect(errors).toEqual([]);
});

test("costumes and sounds are found in their tabs, and with the add-on off nothing is left", async () => {
  const { change, dispatch, editor, edited, entries, errors, input, page, part } = await open();
  await editor.evaluate(async ({ vm }) => {
    // The stage comes first among the targets and is skipped here.
    const [, pip, cat] = vm.runtime.targets;
    for (const [target, name] of [
      [pip, "pop"],
      [cat, "miau"],
      [cat, "purr"],
    ] as const) {
      // The bytes are all zero, as the test looks for the sounds by name and does not play them.
      const asset = vm.runtime.storage!.createAsset("Sound" as never, "wav" as never, new Uint8Array(44), null, true);
      await vm.addSound(
        {
          name,
          asset,
          dataFormat: "wav",
          format: "",
          md5: `${asset.assetId}.wav`,
          rate: 48000,
          sampleCount: 0,
        } as never,
        target!.id,
      );
    }
  });
  // Opens a tab, waits for its panel and selects the first entry with the down arrow, which also
  // goes there.
  const find = async (activeTabIndex: number, text: string) => {
    await dispatch({ type: "zorbel-gui/navigation/ACTIVATE_TAB", activeTabIndex });
    await part("asset-panel_wrapper").waitFor();
    await input.fill(text);
    await page.keyboard.press("ArrowDown");
    return entries.allInnerTexts();
  };
  const tile = part("asset-panel_wrapper").locator('[class*="sprite-selector-item_is-selected"]');
  // The name without a sprite belongs to the stage, which is the one edited; those of other
  // sprites carry their names.
  expect(await find(1, "three")).toEqual(["three", "[Pip] three", "[Cat] three"]);
  expect(await edited()).toBe("Stage");
  // Two steps down from the first entry reach the third, which is Cat's costume.
  await page.keyboard.press("ArrowDown");
  await page.keyboard.press("ArrowDown");
  await expect.poll(edited).toBe("Cat");
  await expect.poll(() => tile.innerText()).toContain("three");
  // The list may have been scrolled since.
  await editor.evaluate(async ({ vm }) => {
    // Cat is edited by now, so its list grows by twelve copies and becomes long enough to scroll.
    for (let i = 0; i < 12; i++) await vm.duplicateCostume(0);
  });
  await find(1, "cat] three");
  await expect.poll(() => tile.innerText()).toContain("three");
  const list = part("asset-panel_wrapper").locator("[data-scrolls]").first();
  // The costume stays selected while the list is moved away from it, so the same search has to
  // scroll to it although the selection does not change.
  await list.evaluate((element) => element.scrollTo(0, 0));
  await input.blur();
  await find(1, "cat] three");
  const box = (await list.boundingBox())!;
  // The tile's top has to be above the lower edge of the list, which means that it has been
  // scrolled into view.
  await expect.poll(async () => (await tile.boundingBox())!.y).toBeLessThan(box.y + box.height);
  // Leaves Cat, so that finding its sound has to change the sprite again.
  await editor.evaluate(({ vm }) => vm.setEditingTarget(vm.runtime.targets[1]!.id));
  expect(await find(2, "purr")).toEqual(["[Cat] purr"]);
  await expect.poll(edited).toBe("Cat");
  await expect.poll(() => tile.innerText()).toContain("purr");

  // Back to the code first, where the field is then expected to vanish and the shortcut to open
  // nothing.
  await dispatch({ type: "zorbel-gui/navigation/ACTIVATE_TAB", activeTabIndex: 0 });
  await change("find-bar", { enabled: false });
  await input.waitFor({ state: "hidden" });
  await page.keyboard.press("Control+f");
  expect(await entries.count()).toBe(0);
  await change("find-bar", { enabled: true });
  // The field has to outlast the change of language; the German tab name tells that the editor has
  // been drawn anew.
  await dispatch({ type: "zorbel-gui/locales/SELECT_LOCALE", locale: "de" });
  await page.getByText("Skripte").waitFor();
  await input.waitFor();
  // Exactly one field: switching on again and changing the language must not leave a second one
  // behind.
  expect(await input.count()).toBe(1);
  expect(errors).toEqual([]);
});
