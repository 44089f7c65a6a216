/*
 * Drives the add-on in an open editor and compares what its fields show with what the project
 * holds. `prepare` replaces the variables of stage and sprite by five known ones and hands back
 * helpers: `set` changes a value behind the panel's back, `values` reads the project itself. The
 * first test is one long session whose steps build on each other, so names and values carry over
 * to later checks. The other two cover changes from elsewhere while a field has the focus, and a
 * list of 10,000 items.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

type Opened = Awaited<ReturnType<typeof openEditor>>;

/** Gives the stage and its sprite variables, of which `values` tells. */
async function prepare({ editor, page }: Opened) {
  await editor.evaluate(({ vm }) => {
    const [stage, sprite] = vm.runtime.targets as [any, any];
    // `Object.keys` gives a list of its own, so deleting inside the loop skips nothing.
    for (const target of [stage, sprite]) for (const id of Object.keys(target.variables)) target.deleteVariable(id);
    stage.createVariable("score", "score").value = 7;
    stage.createVariable("fruits", "fruits", "list").value = [1, "two\nlines", 3];
    stage.createVariable("cloud", "☁ best").isCloud = true;
    // A field of one line cannot hold this line break, so the value shows whether a mere visit to
    // the field alters it.
    sprite.createVariable("speed", "speed").value = "a\nb";
    sprite.createVariable("empty", "empty", "list");
    vm.emitWorkspaceUpdate();
  });
  return {
    set: (id: string, value: unknown) =>
      editor.evaluate(
        ({ vm }, [variable, given]) => {
          // Writes straight to the variable of whichever target has this id, past the panel and
          // its fields.
          for (const { variables } of vm.runtime.targets) if (variables[variable]) variables[variable].value = given;
        },
        [id, value] as const,
      ),
    values: () =>
      editor.evaluate(({ vm }) =>
        Object.fromEntries(
          vm.runtime.targets.flatMap(({ variables }) =>
            Object.values(variables).map(({ id, name, value }) => [id, [name, value]]),
          ),
        ),
      ),
    field: (id: string) => page.locator(`#za-variable-manager-${id}`),
    name: (id: string) => page.locator(`tr:has(#za-variable-manager-${id}) .za-var-manager-name input`),
    // Gives the ids in page order, the sprite's rows before the stage's. Filtered rows drop out
    // through `:visible`, and a renamed variable still goes by its id.
    shownRows: () =>
      page
        .locator(".za-var-manager tr:visible .za-var-manager-value-input")
        .evaluateAll((all) => all.map(({ id }) => id.replace("za-variable-manager-", ""))),
  };
}

test.each([{}, { windows: false, locale: "ar", theme: "dark" }] as const)(
  "shows and edits all variables, %j",
  async (look) => {
    const opened = await openEditor({ "variable-manager": {} }, look);
    const { addBlocks, change, dispatch, editor, errors, page, part } = opened;
    const { field, name, set, shownRows, values } = await prepare(opened);
    await addBlocks('<block type="data_variable"><field name="VARIABLE" id="score">score</field></block>');
    const tab = page.locator("#za-variable-manager-tab");
    await tab.click();
    await expect.poll(shownRows).toEqual(["speed", "empty", "score", "fruits", "cloud"]);

    // Nothing is lost by a look into the fields.
    for (const id of ["speed", "empty", "fruits"]) await field(id).click();
    // The list changes while its field has the focus but nothing was typed, so leaving must not
    // write the old text back.
    await set("fruits", ["new"]);
    await tab.focus();
    expect(await values()).toMatchObject({
      speed: ["speed", "a\nb"],
      empty: ["empty", []],
      fruits: ["fruits", ["new"]],
    });

    await set("fruits", [1, "two\nlines", 3]);
    await expect.poll(() => field("fruits").inputValue()).toBe("1\ntwo\nlines\n3");
    await field("fruits").press("Control+End");
    // Typed behind the last line, this makes "3" into "34" and adds a line "5".
    await page.keyboard.type("4\n5");
    await set("fruits", []);
    await set("score", 8);
    // Leaves time for a refresh, which must pass over all fields while one is in use: the list
    // keeps what was typed, and the score still shows 7 although the project has 8.
    await page.waitForTimeout(250);
    expect([await field("fruits").inputValue(), await field("score").inputValue()]).toEqual([
      "1\ntwo\nlines\n34\n5",
      "7",
    ]);
    // Filling this field takes the focus from the list, which writes its text. The untouched items
    // keep their form, the number 1 and the text with a line break; "34" and "5" come back as
    // strings.
    await field("score").fill("9");
    expect(await values()).toMatchObject({ fruits: ["fruits", [1, "two\nlines", "34", "5"]] });
    await field("score").press("Enter");
    expect(await values()).toMatchObject({ score: ["score", "9"] });

    // Each row has an id, the name typed and the name that must result. The order counts: the
    // sprite's "speed" cannot become "points" because the first row has just given that name to a
    // stage variable. Spaces around a name go, the cloud sign gets its space, and an empty name is
    // refused.
    for (const [id, typed, result] of [
      ["score", " points ", "points"],
      ["speed", "points", "speed"],
      ["score", "speed", "points"],
      ["cloud", "☁top", "☁ top"],
      ["cloud", "", "☁ top"],
    ] as const) {
      await name(id).fill(typed);
      await name(id).press("Enter");
      // After a refused name the field must fall back to the present one, so field and project are
      // compared with the same result.
      expect([await name(id).inputValue(), (await values())[id]![0]]).toEqual([result, result]);
    }
    const shownNames = await editor.evaluate(({ vm }) =>
      Object.values(vm.editingTarget!.blocks._blocks).flatMap(({ fields }) => fields.VARIABLE?.value ?? []),
    );
    // The block added at the start refers to the variable by id and has to follow the new name.
    expect(shownNames).toContain("points");

    await page.locator(".za-var-manager-searchbox").fill("T");
    // Capital letters do not matter. "score" is found by its new name "points", while "speed" has
    // no "t" and goes.
    await expect.poll(shownRows).toEqual(["empty", "score", "fruits", "cloud"]);
    // The first row has the line above it, whatever is hidden before it.
    const firstRow = page.locator(".za-var-manager tr:visible").first();
    expect(await firstRow.evaluate((element) => getComputedStyle(element).borderTopStyle)).toBe("solid");
    await page.locator(".za-var-manager-searchbox").fill("oi");
    await expect.poll(shownRows).toEqual(["score"]);
    // Only "points" is left, so the sprite's section has no row to show and its heading hides as
    // well.
    expect(await page.locator(".za-var-manager-heading:visible").count()).toBe(1);
    await page.locator(".za-var-manager-searchbox").fill("");
    await editor.evaluate(({ vm }) => vm.setEditingTarget(vm.runtime.getTargetForStage()!.id));
    // With the stage being edited, its variables stand in the section for all sprites only and are
    // not listed twice.
    await expect.poll(shownRows).toEqual(["score", "fruits", "cloud"]);

    await dispatch({ type: "zorbel-gui/locales/SELECT_LOCALE", locale: "de" });
    await expect.poll(shownRows).toEqual(["score", "fruits", "cloud"]);
    await change("variable-manager", { enabled: false });
    // Waits until the editor shows the content of another tab, so that the checks below do not run
    // too early.
    await part("sound-editor_editor-container").or(part("selector_wrapper")).first().waitFor();
    expect([await tab.isVisible(), await page.locator(".za-var-manager").count()]).toEqual([false, 0]);
    await change("variable-manager", { enabled: true });
    await tab.click();
    await expect.poll(shownRows).toEqual(["score", "fruits", "cloud"]);
    expect(errors).toEqual([]);
  },
);

test("leaving a field takes back nothing that changed while the user was elsewhere", async () => {
  const opened = await openEditor({ "variable-manager": {} }, { windows: false });
  const { editor, page } = opened;
  const { field, name, set, values } = await prepare(opened);
  await page.locator("#za-variable-manager-tab").click();
  // All fields stay as they are meanwhile.
  await field("fruits").click();
  // The list has the focus, so the score's field still shows 7 until the click below makes it
  // catch up.
  await set("score", 8);
  await field("score").click();
  await page.keyboard.press("Enter");
  // Leaving an unedited field writes its text if the value still reads the same, which turns the
  // number 8 into the string "8".
  expect((await values()).score).toEqual(["score", "8"]);
  await field("score").click();
  await set("score", 9);
  await page.keyboard.press("Enter");
  // Here the value became 9 after the field had shown "8". The two differ, so nothing is written
  // and 9 stays a number.
  expect((await values()).score).toEqual(["score", 9]);

  await field("fruits").press("Control+Home");
  await page.keyboard.type("0\n");
  await set("fruits", [1, "two\nlines", 3, "four"]);
  await field("score").click();
  // Both changes survive: the line typed at the top and the item that was added at the end
  // meanwhile.
  expect((await values()).fruits![1]).toEqual(["0", 1, "two\nlines", 3, "four"]);

  // Renames at the stage itself, as somebody else would, without the panel's name field.
  const rename = (newName: string) =>
    editor.evaluate(({ vm }, given) => vm.runtime.getTargetForStage()!.renameVariable("score", given), newName);
  await field("score").click();
  await rename("points");
  // The name field may still hold "score" at this point. A row hands on a name only after typing
  // in it, so the old one must not come back.
  await editor.evaluate(({ vm }) => void vm.runtime.emit("EDITS_WANTED"));
  expect((await values()).score![0]).toBe("points");
  await name("score").click();
  await rename("goals");
  await page.keyboard.press("Enter");
  // Enter leaves a name field that was entered but not edited; it takes over "goals" instead of
  // writing "points".
  expect((await values()).score![0]).toBe("goals");
  expect(await name("score").inputValue()).toBe("goals");
});

test("a long list is edited as a whole, where the user has clicked", async () => {
  const opened = await openEditor({ "variable-manager": {} }, { windows: false });
  const { page } = opened;
  const { field, set, values } = await prepare(opened);
  const items = Array.from({ length: 10_000 }, (_, i) => i);
  await set("empty", items);
  await page.locator("#za-variable-manager-tab").click();
  await expect.poll(() => field("empty").inputValue()).toMatch(/^0\n1\n/);
  await page
    .locator(".za-var-manager-list")
    .first()
    .evaluate((list) => {
      // At 27 pixels a line, this brings item 5000 to the top of the view.
      list.scrollTop = 27 * 5000;
    });
  // The click must wait until the field holds the lines that were scrolled to.
  await expect.poll(() => field("empty").inputValue()).toContain("5000\n5001\n");
  const place = (await page.locator(".za-var-manager-list").first().boundingBox())!;
  // Two and a half lines down is the middle of the third line, 5002. The click lands right of its
  // short text, so the cursor stands at the line's end.
  await page.mouse.click(place.x + place.width / 2, place.y + 27 * 2.5);
  await page.keyboard.type("!");
  await page.locator(".za-var-manager-searchbox").click();
  // Only the edited item becomes a string; the other 9,999 are still numbers in their old places.
  expect((await values()).empty![1]).toEqual(items.with(5002, "5002!" as never));
});
