/*
 * Opens the editor with both add-ons on and reads the two switches from the store, at the start
 * and after a project is loaded.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

test("compiler and cloud variables are off from the start, until the user wants them", async () => {
  const { editor, errors } = await openEditor({ "pq-disable-compiler": {}, "pq-disable-cloud-variables": {} });
  const state = () =>
    editor.evaluate(({ store }) => {
      const { cloud, compilerOptions } = store.getState().zorbelGui.pq;
      return [compilerOptions.enabled, cloud];
    });
  expect(await state()).toEqual([false, false]);
  // The project is loaded into itself, to see that loading does not bring either switch back.
  await editor.evaluate(({ vm }) => vm.loadProject(vm.toJSON()));
  expect(await state()).toEqual([false, false]);
  expect(errors).toEqual([]);
});
