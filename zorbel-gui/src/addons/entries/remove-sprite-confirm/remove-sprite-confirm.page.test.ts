/*
 * Deletes sprites by the tile's button, with the question first dismissed and then accepted, and
 * once directly through the VM. It counts questions and targets, and presets the store's restore
 * entry to "Sound", so that only a deletion that went through turns it into "Sprite".
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

test("asks before this window's user deletes a sprite, and nobody else", async () => {
  const { change, editor, errors, page, part } = await openEditor({ "remove-sprite-confirm": {} });
  const questions: string[] = [];
  let answer = false;
  // Once a page has a dialog listener, Playwright waits for it to accept or dismiss each dialog,
  // so both answers are given here.
  page.on("dialog", (dialog) => {
    questions.push(dialog.message());
    return answer ? dialog.accept() : dialog.dismiss();
  });
  const state = () =>
    editor.evaluate(({ store, vm }) => [
      vm.runtime.targets.length,
      store.getState().zorbelGui.restoreDeletion.deletedItem,
    ]);
  const duplicate = () => editor.evaluate(({ vm }) => vm.duplicateSprite(vm.editingTarget!.id));
  const remove = part("sprite-selector_sprite").locator('[class^="delete-button_delete-button_"]');
  await duplicate();
  await duplicate();
  await editor.evaluate(({ store }) =>
    store.dispatch({
      type: "zorbel-gui/restore-deletion/RESTORE_UPDATE",
      state: { restoreFun: async () => {}, deletedItem: "Sound" },
    }),
  );

  await remove.click();
  expect(questions).toEqual(["Do you want to delete the sprite?"]);
  // The stage, the first sprite and its two copies make four, and a dismissed question leaves them
  // all.
  expect(await state()).toEqual([4, "Sound"]);

  answer = true;
  await remove.click();
  expect(await state()).toEqual([3, "Sprite"]);

  // As somebody else in the room does.
  await editor.evaluate(({ vm }) => void vm.deleteSprite(vm.editingTarget!.id));
  expect(questions).toHaveLength(2);
  // The VM's deletion left two targets. The copy makes three, so the button has a sprite to take
  // away.
  await duplicate();
  await change("remove-sprite-confirm", { enabled: false });
  await remove.click();
  expect(await state()).toEqual([2, "Sprite"]);
  expect(questions).toHaveLength(2);
  expect(errors).toEqual([]);
});
